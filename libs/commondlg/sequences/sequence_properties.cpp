/*
 * Copies the properties of a sequence between an open file and a record. SetSeqFileInfo() writes
 * back keywords, comments, compression and thumbnail frame, and leaves the rest of the record
 * aside. SaveSeqFileInfo() puts it between Open() and Update(), which stores the file.
 */
#include "libs/commondlg/sequences/sequence_properties.h"

#include "platform/base/text.h"

void CLxCmnSeqFileProperties::FormatKeyWords() {
    std::string formatted;
    // The last word gets a separator too, so a formatted text comes out the same when it is
    // formatted again. The words point into keywords, which therefore must not change before the
    // loop is done.
    for (const std::string_view word : KeyWords(keywords)) formatted.append(word).append("; ");
    if (formatted.size() <= kLongestFileText) keywords = std::move(formatted);
}

std::vector<std::string_view> KeyWords(std::string_view text) {
    return platform::Split(text, "; ,\t\r\n");
}

std::optional<CLxCmnSeqFileProperties> GetSeqFileInfo(CLxSequenceFile& file, std::string_view path) {
    const tag_LX_SOS_FRM* start = file.SosData();
    if (!start) return std::nullopt;
    const tag_LX_RIFF_FILE_DATA* header = file.RiffHdr();
    // Only the start record is required; without a RIFF header the compression counts as 0.
    return CLxCmnSeqFileProperties{
        .rows = start->rows,
        .columns = start->columns,
        .color = ToSignColor(start->color),
        .pixelTech = ToPixelTech(start->pixelTech),
        .compression = header ? header->compression : 0,
        .isPreviewOnly = start->previewOnly != 0,
        .frameCount = file.FrameCount(),
        .thumbnailFrame = file.ThumbnailFrame(),
        .keywords = std::string(file.GetPtrToKeywords()),
        .comments = std::string(file.GetPtrToComments()),
        .path = std::string(path),
    };
}

std::string SetSeqFileInfo(CLxSequenceFile& file, const CLxCmnSeqFileProperties& properties) {
    // A text that has not changed is not written, and so cannot fail for want of room.
    auto set = [](std::string_view stored, std::string_view text, auto write) { return stored == text || write(text); };
    const bool hasRoom =
        set(file.GetPtrToKeywords(), properties.keywords, [&](auto text) { return file.SetKeywordsString(text); }) &&
        set(file.GetPtrToComments(), properties.comments, [&](auto text) { return file.SetCommentsString(text); });
    // The keywords may already be set in the open file when this fails. SaveSeqFileInfo() then
    // returns without Update().
    if (!hasRoom || !file.SosData() || !file.RiffHdr()) return "The file has no place for these properties.";
    file.RiffHdr()->compression = properties.compression;
    file.SosData()->thumbnailFrame = static_cast<uint16_t>(properties.thumbnailFrame);
    return {};
}

std::string SaveSeqFileInfo(const CLxCmnSeqFileProperties& properties) {
    CLxSequenceFile file;
    if (!file.Open(properties.path, LxOpenEdit)) return file.GetPtrToErrorString();
    const std::string reason = SetSeqFileInfo(file, properties);
    if (!reason.empty()) return reason;
    return file.Update() ? std::string() : file.GetPtrToErrorString();
}
