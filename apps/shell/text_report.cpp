/*
 * Writes a report into the data folder as UTF-8 text, and then prints it, previews it or tells
 * where it lies. SendReport runs the steps in order and stops at the first that fails; the helpers
 * have told the person by then.
 */
#include "apps/shell/text_report.h"

#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/printing.h"
#include "platform/window/progress.h"

namespace shell {

using namespace platform;

std::string InDataFolder(std::string_view name) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return Join(folder, name);
}

bool DataFolderAnswers() {
    const std::string folder = InDataFolder("");
    // Asked before any file is touched, so that a folder that does not answer gives a message
    // instead of a long wait.
    const bool answers = MayWaitFor(folder);
    if (!answers) TellFailure(folder, kErrorNoAnswer, PromptIcon::Error);
    return answers;
}

bool WriteText(const std::string& path, std::string_view text) {
    // The work holds copies of path and text, so it does not lean on the caller's.
    const auto write = [path, text = std::string(text)](Progress& progress) {
        progress.Report(0, 0, path);
        return WriteWhole(path, text);
    };
    // No result means that the work was broken off, which is told as an error like any other.
    const Error error = RunWithProgress(nullptr, FileName(path), write).value_or(kErrorOperationAborted);
    if (error) TellFailure(path, error, PromptIcon::Error);
    return error == 0;
}

void SendReport(QWidget* parent, std::string_view file, std::string title, std::vector<std::string> lines,
                ReportTo to) {
    if (!DataFolderAnswers()) return;
    std::string text = "\xEF\xBB\xBF";  // by which editors know how the letters are written
    // The text is built before the switch, because printing and preview move the lines away.
    for (const std::string& line : lines) text += ToUtf8(line) + "\r\n";
    const std::string path = InDataFolder(file);
    if (!WriteText(path, text)) return;
    switch (to) {
        case ReportTo::Printer:
            Print(parent, TextPages(std::move(title), std::move(lines)));
            break;
        case ReportTo::File:
            Ask({"Report has been sent to " + path, "", PromptIcon::Information});
            break;
        case ReportTo::View:
            ShowPrintPreview(parent, TextPages(std::move(title), std::move(lines)));
            break;
    }
}

}  // namespace shell
