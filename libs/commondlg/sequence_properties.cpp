/*
 * Reads and writes what people see and change about a sequence file without playing it.
 * ReadProperties fills the structure, SaveProperties puts back the keywords, comments, thumbnail
 * frame and compression, and ReadPicture fetches the bulbs of one frame. Each function opens the
 * file by its path and closes it again, so nothing stays locked between calls.
 */
#include "libs/commondlg/sequence_properties.h"

#include <algorithm>

#include "common/bulb_layout.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/base/text.h"

using namespace platform;

constexpr size_t kMostLetters = 254;

void CLxCmnSeqFileProperties::FormatKeyWords() {
    std::string formatted;
    for (std::string_view word : Split(keywords, "; ,\t\n")) formatted.append(word).append("; ");
    // Each word takes two letters more than its own length: 50 words of three letters make 250 and
    // fit, 51 make 255, and then the keywords stay as they were typed.
    if (formatted.size() <= kMostLetters) keywords = formatted;
}

std::optional<CLxCmnSeqFileProperties> ReadProperties(const std::string& path) {
    CLxSequenceFile file;
    if (!file.Open(path, LxOpenRead)) return {};
    const tag_LX_SOS_FRM& start = *file.SosData();
    const tag_LX_RIFF_FILE_DATA* header = file.RiffHdr();
    CLxCmnSeqFileProperties properties{.path = path,
                                       .rows = start.rows,
                                       .columns = start.columns,
                                       .color = ToSignColor(start.color),
                                       .pixelTech = ToPixelTech(start.pixelTech),
                                       .frameCount = file.FrameCount(),
                                       .isPreviewOnly = start.previewOnly != 0,
                                       .keywords = std::string(file.GetPtrToKeywords()),
                                       .comments = std::string(file.GetPtrToComments())};
    // A stored 9 in a file of 4 frames becomes 4. The inner max keeps the upper limit at 1 for a
    // file without frames, as std::clamp needs limits in order.
    properties.thumbnailFrame = std::clamp<int>(start.thumbnailFrame, 1, std::max(properties.frameCount, 1));
    // Without a header the compression stays LX_COMPRESS_OFF.
    if (header) properties.compression = static_cast<tag_LX_COMPRESS_TYPE>(header->compression);
    File editor;
    // Tries to open the file for writing, and a result other than zero means read-only. Sharing is
    // allowed because it is still open for reading above.
    properties.isReadOnly = properties.isPreviewOnly || editor.Open(path, Access::ReadWrite, Share::ReadWrite);
    return properties;
}

std::string SaveProperties(const CLxCmnSeqFileProperties& properties) {
    CLxSequenceFile file;
    // The text is copied into the returned string before the file object that holds it is gone.
    if (!file.Open(properties.path, LxOpenEdit)) return file.GetPtrToErrorString();
    file.SetKeywordsString(properties.keywords);
    file.SetCommentsString(properties.comments);
    file.SosData()->thumbnailFrame = static_cast<uint16_t>(properties.thumbnailFrame);
    if (tag_LX_RIFF_FILE_DATA* header = file.RiffHdr()) header->compression = properties.compression;
    return file.Update() ? std::string() : file.GetPtrToErrorString();
}

std::vector<std::byte> ReadPicture(const CLxCmnSeqFileProperties& properties, int frame) {
    constexpr size_t kHead = 8, kTail = 2;  // of the chunk that the picture is copied as
    CLxSequenceFile file;
    if (!file.Open(properties.path, LxOpenRead)) return {};
    auto* shown = dynamic_cast<CLxGphFrame*>(file.Frame(frame));
    // Other kinds of frame have no picture of their own.
    if (!shown) return {};
    // The size comes from the properties and not from the file opened here, so they must belong to
    // the same sequence.
    const size_t size = BulbBytes(properties.rows, properties.columns, properties.color);
    std::vector<std::byte> chunk(kHead + size + kTail);
    if (!shown->GetBulbObj()->CopyEx(chunk, 0, 1)) return {};
    // Cuts off both ends: for a picture of 160 bytes the chunk has 170, and bytes 8 to 167 are
    // returned.
    return {chunk.begin() + kHead, chunk.begin() + static_cast<ptrdiff_t>(kHead + size)};
}
