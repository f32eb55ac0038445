/*
 * Turns a download list into tab-separated text and back: the writer joins fields through Line,
 * while the reader lets the SERVICE line create the list and later lines add commands to it.
 */
#include "libs/datafile/download_list.h"

#include "platform/base/text.h"

namespace {

constexpr std::string_view kService = "SERVICE", kSend = "SEND", kStartSchedule = "START SCHEDULE";

std::string Line(std::initializer_list<std::string_view> fields) {
    std::string line;
    for (std::string_view field : fields) line.append(field).append("\t");
    // The last tab becomes the line feed, so at least one field is needed.
    line.back() = '\n';
    return line;
}

}  // namespace

std::string WriteDownloadList(const DownloadList& list) {
    std::string text = Line({kService, list.service, list.phoneEntry});
    for (const DownloadCommand& command : list.commands) {
        text += command.startsSchedule
                    ? Line({kStartSchedule, command.sign, command.path, command.server, command.option})
                    : Line({kSend, command.path, command.server, command.option});
    }
    return text;
}

std::optional<DownloadList> ReadDownloadList(std::string_view text) {
    std::optional<DownloadList> list;
    for (const std::string_view line : platform::Split(text, "\r\n")) {
        const auto fields = platform::Split(line, "\t");
        // Fields past the end of a short line read as empty.
        auto field = [&](size_t index) { return std::string(index < fields.size() ? fields[index] : ""); };
        // Until a SERVICE line has made the list, any other line ends the reading; afterwards
        // unknown commands are skipped.
        if (!list) {
            if (field(0) != kService) return std::nullopt;
            list = {.service = field(1), .phoneEntry = field(2)};
        } else if (field(0) == kSend) {
            list->commands.push_back({.path = field(1), .server = field(2), .option = field(3)});
        } else if (field(0) == kStartSchedule) {
            list->commands.push_back({true, field(1), field(2), field(3), field(4)});
        }
    }
    return list;
}
