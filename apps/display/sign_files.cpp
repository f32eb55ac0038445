/*
 * Lists the files of a library folder and, on request, reads frames and running time from
 * sequences and videos. ReadSignFiles takes the rows of the folder, then either copies the details
 * from the former list or opens the file through ReadDetails, which goes by the extension. A file
 * that cannot be read keeps zeros.
 */
#include "apps/display/sign_files.h"

#include <algorithm>

#include "libs/datafile/sequence_file.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/picture/video_file.h"

namespace display {

using platform::Format;

namespace {

void ReadSequence(const std::string& path, SignFile& file) {
    CLxSequenceFile sequence;
    if (!sequence.Open(path, LxOpenRead) || !sequence.SosData()) return;
    file.frames = static_cast<uint32_t>(sequence.FrameCount());
    file.milliseconds = sequence.SosData()->runTime;
    file.includesOthers = sequence.SosData()->includeCount != 0;
}

void ReadVideo(const std::string& path, SignFile& file) {
    platform::File opened;
    if (opened.Open(path, platform::Access::Read, platform::Share::ReadWrite)) return;
    const auto video = platform::VideoFile::Open(opened.Descriptor());
    if (!video) return;
    const platform::VideoInfo& info = video->Info();
    // Start 1 and length 250 give 251, less one is 250. With scale 1 and rate 25 that is 250 * 1 *
    // 1000 / 25 = 10000 ms, worked out in 64 bits because long videos would overflow 32.
    file.frames = info.start + info.length;
    if (file.frames) --file.frames;  // they are numbered from `start`
    if (info.rate) file.milliseconds = uint64_t{file.frames} * info.scale * 1000 / info.rate;
}

void ReadDetails(const std::string& path, SignFile& file) {
    const std::string_view extension = platform::ExtensionOf(path);
    if (platform::EqualNoCase(extension, ".AVI")) return ReadVideo(path, file);
    if (platform::EqualNoCase(extension, ".SQX")) ReadSequence(path, file);
}

}  // namespace

std::string_view ExtensionOf(FileType type) {
    switch (type) {
        case FileType::Sequence:
            break;
        case FileType::Schedule:
            return "SDX";
        case FileType::Video:
            return "AVI";
    }
    return "SQX";
}

std::string SignFile::SecondsText() const {
    return Format("%8.2f%c", static_cast<double>(milliseconds) / 1000, includesOthers ? '+' : ' ');
}

std::string SignFile::KilobytesText() const {
    // Rounds to the nearest: 1535 bytes give 1 KB, 1536 give 2.
    const auto kilobytes = static_cast<unsigned long long>((size + 512) / 1024);
    return kilobytes < 1000 ? Format("%6lluKB", kilobytes)
                            : Format("%3llu,%03lluKB", kilobytes / 1000, kilobytes % 1000);
}

std::vector<SignFile> ReadSignFiles(std::string_view folder, FileType type, bool withDetails,
                                    const std::vector<SignFile>& known) {
    std::vector<SignFile> files;
    for (FileRow& row : ReadFiles(folder, ExtensionOf(type))) {
        SignFile& file = files.emplace_back(SignFile{std::move(row)});
        if (!withDetails || type == FileType::Schedule) continue;
        // A former entry without frames does not count, so a file that could not be read is tried
        // again. Folder and type are not compared; `known` has to come from the same ones.
        const auto same = std::ranges::find_if(known, [&](const SignFile& former) {
            return former.frames && former.writeTime == file.writeTime && former.size == file.size &&
                   former.name == file.name;
        });
        if (same != known.end())
            file = *same;
        else
            ReadDetails(platform::Join(folder, file.name + "." + std::string(ExtensionOf(type))), file);
    }
    return files;
}

SignFile ReadSignFile(const std::string& path) {
    // Name, size and time of writing stay at their defaults here.
    SignFile file;
    ReadDetails(path, file);
    return file;
}

}  // namespace display
