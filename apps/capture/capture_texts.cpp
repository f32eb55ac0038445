/*
 * Turns the parts of a capture file into the text that people read, without changing the file.
 * PrintedLines walks the whole file from top to bottom and hands rules, the input port and
 * commands to small helpers, which set them in columns of fixed width. Codes of characters pass
 * through CharacterText, so a byte gets the same name in a list and on paper. Numbers that the
 * file counts from 0 are shown from 1.
 */
#include "apps/capture/capture_texts.h"

#include <algorithm>
#include <utility>

#include "common/control_names.h"
#include "libs/commands/rows.h"
#include "platform/base/text.h"

namespace captureeditor {

using platform::Format;

namespace {

// `format` must take the number first and the text second, as "%3d(%s)" does, which gives "
// 2(STX)" for 2.
std::string CodeText(const char* format, int code) {
    return Format(format, code, CharacterText(code).c_str());
}

bool HasRange(const CLxFileCRtdSync& rule) {
    return rule.GetRangeFirst() != 0 && rule.GetRangeLast() != 0;
}

// Never cuts: a longer text stays whole and pushes the columns behind it to the right.
std::string Padded(std::string text, size_t width) {
    if (text.size() < width) text.resize(width, ' ');
    return text;
}

std::string RuleLine(const CLxFileCRtdSync& rule) {
    std::string line = "    " + Padded(rule.GetDescription(), 19);
    // With two names of three letters the range takes 8 + 12 characters, so a width of 21 leaves
    // one blank before the single bytes. Without a range, 21 blanks keep these in their column.
    if (HasRange(rule))
        line += Padded(CodeText("%3d(%s)", rule.GetRangeFirst()) + CodeText(" to %3d(%s)", rule.GetRangeLast()), 21);
    else
        line += std::string(21, ' ');
    for (uint16_t byte : rule.m_indivBytes)
        if (byte) line += Padded(CodeText("%3d(%s)", byte), 9);
    return line;
}

std::string InputLine(const CLxFileCRtdPort& port) {
    std::string line = port.GetDescription();
    const std::pair<const char*, int> lines[] = {{"  CTS:%d", port.GetCTSTrans()},
                                                 {"  DSR:%d", port.GetDSRTrans()},
                                                 {"  RLSD:%d", port.GetRLSDTrans()},
                                                 {"  RING:%d", port.GetRINGTrans()}};
    // -1 stands for a line without a transmission; otherwise it is an index, so 0 prints as
    // "CTS:1".
    for (const auto& [format, transmission] : lines)
        if (transmission != -1) line += Format(format, transmission + 1);
    return line;
}

}  // namespace

std::string CharacterText(int code) {
    if (code == 0) return "   ";
    // Padded so that "CR " lines up with "STX". Codes past the table are shown as the character
    // itself.
    if (code > 0 && code < std::ssize(kControlNames)) return Padded(kControlNames[static_cast<size_t>(code)], 3);
    return std::string(1, static_cast<char>(code));
}

std::string RangeText(const CLxFileCRtdSync& rule) {
    if (!HasRange(rule)) return {};
    return CodeText("%3d (%s)  to  ", rule.GetRangeFirst()) + CodeText("%3d (%s)", rule.GetRangeLast());
}

std::string BytesText(const CLxFileCRtdSync& rule) {
    std::string text;
    for (uint16_t byte : rule.m_indivBytes)
        if (byte) text += CodeText("%3d (%s)   ", byte);
    return text;
}

std::string CommandName(const CLxFileCRtdCmd& command) {
    const auto& offered = commands::Offered(commands::Dialect::Capture);
    const int place = command.GetCommand();
    // A command is stored as its place in the offered list; a place outside it has no name, which
    // CommandText reports as invalid.
    return place >= 0 && place < std::ssize(offered) ? commands::RowOf(offered[static_cast<size_t>(place)]).name : "";
}

std::string CommandText(const CLxFileCRtdCmd& command) {
    std::string text = CommandName(command);
    if (text.empty()) return "*** Invalid command ***";
    for (const std::string& parameter : command.m_params) text += ' ' + parameter;
    return text;
}

std::vector<std::string> PrintedLines(const CLxFileCRtd& file) {
    std::vector<std::string> lines;
    const auto addTitle = [&](const std::string& title) {
        lines.insert(lines.end(), {"", "", title, std::string(130, '-')});
    };
    addTitle("Input Port");
    lines.push_back(InputLine(*file.GetInputPtr()));
    addTitle("Output Ports");
    for (int i = 0; i < file.GetOutputCount(); ++i) {
        // Ports of type kNone are left out but still counted, so the numbers stay those of the
        // ports' places.
        const CLxFileCRtdPort& output = *file.GetOutputPtr(i);
        if (output.GetType() != CLxFileCRtdPort::kNone)
            lines.push_back(Format("%2d:  ", i + 1) + output.GetDescription());
    }
    for (int i = 0; i < file.GetTransCount(); ++i) {
        const CLxFileCRtdTrans& transmission = *file.GetTransPtr(i);
        addTitle(Format("Trans %d", i + 1));
        lines.push_back(transmission.GetDescription() + "  -  " + (transmission.GetEnabled() ? "Enabled" : "Disabled"));
        lines.insert(lines.end(), {"", "Capture Configuration"});
        for (int j = 0; j < transmission.GetSyncCount(); ++j) lines.push_back(RuleLine(*transmission.GetSyncPtr(j)));
        lines.insert(lines.end(), {"", "Output Commands"});
        for (int j = 0; j < transmission.GetCmdCount(); ++j)
            lines.push_back("    " + CommandText(*transmission.GetCmdPtr(j)));
    }
    return lines;
}

}  // namespace captureeditor
