/*
 * Carries a video unit's configuration between the unit and a text file. Saving reads the unit
 * first and asks for a file once the lines are there. Sending asks for the file first, then sends
 * it line by line under a progress window and shows the collected answers in one box.
 */
#include "apps/video/config_file.h"

#include <string>
#include <string_view>
#include <vector>

#include "apps/video/text_box.h"
#include "libs/asking/ask_service.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"

namespace video {

using namespace platform;

namespace {

FileQuestion FileToChoose(FileQuestion::Kind kind) {
    return {.kind = kind, .extension = "rxc", .filters = {{"Ravex Config Files", "*.rxc"}}};
}

// The unit ends its configuration with "OK".
std::string LinesOfConfig(std::string_view text) {
    std::string lines;
    for (const std::string_view line : Split(text, "\r\n")) {
        // Anything from the line with "OK" on is dropped, and so are blank lines:
        // "A\r\n\r\nB\r\nOK\r\n" becomes "A\r\nB\r\n".
        if (line.find("OK") != line.npos) break;
        if (!Trim(line).empty()) lines.append(Trim(line)).append("\r\n");
    }
    return lines;
}

}  // namespace

void SaveConfig(const UnitSign& of, const Listener& listener, QWidget* window) {
    AskService(
        listener, of.service,
        [sign = of.name](CLxCmnSS& signs, std::string& lines) {
            OutBytes text(2048);
            if (!signs.RxGetConfig(sign, text)) return false;
            lines = LinesOfConfig(text.Text());
            return true;
        },
        [window](const std::string& lines) {
            const auto path = AskForFile(FileToChoose(FileQuestion::Save), window);
            // No path means that the person has chosen no file, which is not a failure.
            if (!path) return;
            if (const Error error = WriteWhole(*path, lines)) TellFailure(*path, error, PromptIcon::Error);
        },
        ShowFailure);
}

void SendConfig(const UnitSign& to, QWidget* window) {
    const auto path = AskForFile(FileToChoose(FileQuestion::Open), window);
    if (!path) return;
    const auto answers =
        RunWithProgress(window, "Send Configuration Settings", [path = *path, to](Progress& progress) -> std::string {
            std::string text, answers;
            // A file that cannot be read is reported as the answer, so it appears in the same box.
            if (const Error error = ReadWhole(path, text)) return path + "\n" + ErrorText(error);
            CLxCmnSS signs;
            // The lines are views into text, which therefore has to stay unchanged while they are
            // sent.
            const std::vector<std::string_view> lines = Split(text, "\r\n");
            for (int64_t i = 0; const std::string_view line : lines) {
                // Stopping here still returns the answers of the lines sent so far.
                if (!progress.Report(i++, std::ssize(lines), line)) break;
                OutBytes answer(line.size() + 64);
                const bool isTaken = signs.RxSendCommand(to.service, to.name, std::string(line) + "\r\n", answer, "OK");
                answers += answer.Text();
                // A refusal that came with an answer explains itself. Without one, the line is
                // named together with the last error.
                if (!isTaken && answer.Text().empty())
                    answers.append(line).append(": ") += signs.GetLastError() + "\r\n";
            }
            return answers;
        });
    if (answers) ShowText("RAVEX Configuration", *answers, window);
}

}  // namespace video
