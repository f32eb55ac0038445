/*
 * Decides by the extension which program opens or prints a file, and starts it. OpenFile tries the
 * program of the suite and then the desktop's; PrintFile prints text itself and hands the rest to
 * their program with "-print". IsPrintable repeats the choice that PrintFile makes, so the two
 * have to change together.
 */
#include "libs/commondlg/files/file_programs.h"

#include <vector>

#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/suite_programs.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/service/other_program.h"
#include "platform/window/desktop.h"
#include "platform/window/posted_calls.h"
#include "platform/window/printing.h"

using platform::Ask;

namespace {

// Gives the extension without its dot, as a view into `path`. An empty one is left alone, since
// substr(1) would throw on it.
std::string_view KindOfFile(std::string_view path) {
    const std::string_view extension = platform::ExtensionOf(path);
    return extension.substr(extension.empty() ? 0 : 1);
}

// Of the suite; empty for files that no program of it edits.
std::string_view ProgramFor(std::string_view extension) {
    if (platform::EqualNoCase(extension, "REG")) return "LXSHELL.exe";  // a backup of the configuration
    const FileKind* kind = FindKind(extension);
    return kind ? kind->program : std::string_view();
}

bool Start(std::string_view program, const std::vector<std::string>& arguments) {
    // Zero counts as success, and so becomes true for the callers.
    return platform::StartProgram(SuiteProgramPath(program), arguments) == 0;
}

// Scripts and download lists.
bool HoldsText(std::string_view extension) {
    return platform::EqualNoCase(extension, "SCX") || platform::EqualNoCase(extension, "DLX");
}

void PrintText(QWidget* window, const std::string& path) {
    // Copies the path and hands its result over instead of touching the window, as it runs in the
    // background. No value means that reading failed; an empty file gives an empty text.
    auto read = [path] {
        std::optional<std::string> text(std::in_place);
        if (platform::ReadWhole(path, *text)) text.reset();
        return text;
    };
    platform::InBackground(window, read, [=](const std::optional<std::string>& text) {
        if (!text) {
            Ask({"ERROR: Could not print " + path});
            return;
        }
        const auto lines = platform::SplitLines(*text);
        platform::Print(window, platform::TextPages(path, {lines.begin(), lines.end()}));
    });
}

}  // namespace

void OpenFile(QWidget* window, const std::string& path) {
    // Holds its own copy of the path, so it does not depend on the caller's string if it is called
    // later.
    const auto tell = [path](platform::Error error) {
        if (error) Ask({"ERROR: Could not edit " + path});
    };
    const std::string_view program = ProgramFor(KindOfFile(path));
    // If the suite's program does not start, nothing is said yet: the desktop has its turn, and
    // only its failure brings the message.
    if (program.empty() || !Start(program, {path})) platform::OpenWithDesktop(window, path, tell);
}

void PrintFile(QWidget* window, const std::string& path) {
    const std::string_view extension = KindOfFile(path);
    if (HoldsText(extension)) return PrintText(window, path);
    // There is no second choice as in OpenFile, so a failed start is told at once.
    if (!Start(ProgramFor(extension), {"-print", path})) Ask({"ERROR: Could not print " + path});
}

bool IsPrintable(std::string_view extension) {
    return HoldsText(extension) || !ProgramFor(extension).empty();
}
