/*
 * Keeps the kinds of data files in one constant table and finds them by dialog type or by
 * extension.
 */
#include "libs/commondlg/files/file_kinds.h"

#include <algorithm>

#include "platform/base/text.h"

namespace {

// KindsOf uses the type as an index, so the order of the rows has to follow the values of the
// enum. A row put in between would give the types after it a wrong kind.
constexpr FileKind kKinds[] = {
    {"SQX", "Sequences", "Orvid Seq", false, "LxEdit.exe"},
    {"SDX", "Schedules", "Orvid Sched", false, "LxSched.exe"},
    {"SCX", "Scripts", "Orvid Script", true},
    {"SEQ", "Orvan Seq's", "Orvan Seq"},
    {"DLX", "DownLoad files", "Orvid DownLoad", true},
    {"SPX", "Palette files", "Orvid Palette"},
    {"AVI", "AVIs", "Unknown"},
};

}  // namespace

std::vector<FileKind> KindsOf(tag_LX_FILE_TYPE type) {
    switch (type) {
        case LX_FILE_SEQUENCE:
        case LX_FILE_SCHEDULE:
        case LX_FILE_SCRIPT:
        case LX_FILE_OLD_SEQUENCE:
        case LX_FILE_DOWNLOAD:
        case LX_FILE_PALETTE:
            return {kKinds[type]};
        case LX_FILE_SEQUENCE_OR_PALETTE:
            // The order here is the order in which the dialog offers them.
            return {*FindKind("SQX"), *FindKind("SPX")};
        case LX_FILE_ANY:
            return {std::begin(kKinds), std::end(kKinds)};
        case LX_FILE_SEQUENCE_OR_VIDEO:
            return {*FindKind("SQX"), *FindKind("AVI")};
        case LX_FILE_NONE:
            break;
    }
    return {};
}

// Case does not matter: "sqx" finds "SQX". The pointer leads into the constant table, so it stays
// valid and nobody has to free it.
const FileKind* FindKind(std::string_view extension) {
    auto found = std::ranges::find_if(
        kKinds, [&](const FileKind& kind) { return platform::EqualNoCase(kind.extension, extension); });
    return found == std::end(kKinds) ? nullptr : found;
}
