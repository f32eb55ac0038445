// Which files can be converted, and what the sequences are called that come of them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/bulb_layout.h"
#include "platform/base/error.h"

namespace converter {

// By the end of a name. What a film or a picture holds decides how it is read.
enum class FileKind { Film, OlderSequence, Picture, Unknown };
FileKind GetFileKind(std::string_view path);

// Those that a folder offers: all that have a kind, and messages of the older generation (".msg"), which have none.
struct SourceFile {
    std::string name;
    uint64_t size = 0;
    int64_t writeTime = 0;
};
struct SourceFolder {
    std::vector<SourceFile> files;
    platform::Error error = 0;         // then some may be missing
    std::vector<std::string> foreign;  // names with letters that the suite does not know, in UTF-8
};
SourceFolder FindSourceFiles(std::string_view folder);
inline constexpr char kForeignNames[] =
    "Signs do not know all letters of these names. Rename the files to convert them:";

std::string SequenceName(std::string_view fileName);  // "Intro.SQX" for "Intro.bmp", "1_2.SQX" for "1:2.bmp"
std::string StillSequenceName(std::string_view typed);

// The sign whose folder, or a library in it, is given: "…\16x96.Mono1.I.Sign\Default.Lib". Nothing for other folders.
std::optional<SignSize> GetSignFromFolder(std::string_view folder);
inline constexpr char kNoSignFolder[] =
    "Could not determine exact Orvid dimensions and type!.\nCheck the destination directory.";
std::string GetSignDisplayName(std::string_view folder);  // "16x96.Mono1.I"

}  // namespace converter
