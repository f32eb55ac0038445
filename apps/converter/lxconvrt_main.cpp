/*
 * Runs the converter at once or with its window. When the command line gives both a source and a
 * destination, main converts between them and ends with 0 for success or 1. With one of them or
 * none, it opens the dialog and ignores what was given.
 */
#include <span>
#include <string_view>

#include "apps/converter/convert_dialog.h"
#include "libs/datafile/first_start.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/program.h"

// The folder behind an option, in the form of the suite or in that of the machine: "-sC:\In", "-s /home/me/in".
static std::string FolderAfter(char option, std::span<char*> arguments) {
    for (size_t i = 1; i < arguments.size(); ++i) {
        std::string_view folder = arguments[i];
        // The letter counts in either case, and the first match wins.
        if (folder.size() < 2 || folder[0] != '-' || platform::UpperChar(folder[1]) != option) continue;
        folder.remove_prefix(2);
        if (folder.empty() && i + 1 < arguments.size()) folder = arguments[i + 1];
        // A backslash marks the form of the suite, which is kept; other paths are translated, or
        // taken as typed when that gives nothing.
        const bool isStored = folder.find('\\') != folder.npos;
        const auto path = isStored ? std::nullopt : platform::StoredPath(folder);
        return path.value_or(platform::FromUtf8(folder));
    }
    return {};
}

int main(int argc, char** argv) {
    const std::span arguments(argv, static_cast<size_t>(argc));
    const std::string source = FolderAfter('S', arguments), destination = FolderAfter('D', arguments);
    if (!source.empty() && !destination.empty()) return converter::ConvertFolder(source, destination) ? 0 : 1;
    platform::Program program(argc, argv, "LXCONVRT", "Orvid Converter");
    MakeSuiteFolders();
    converter::CConvertDialog window;
    window.show();
    return program.Run();
}
