// The words with which scripts, command frames and capture files operate signs, one command a line:
//
//     PlaySequence Local "Main Sign" C:\Orvid\Intro.SQX N 3
//
// Parse checks a line by the rows of rows.h, and Line writes one; run.h does what they say.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commands/rows.h"

class CLxFileCRtdCmd;

namespace commands {

struct Command {
    struct Value {
        std::string text;    // as written, without quotes
        int32_t number = 0;  // as its argument counts, otherwise what the text begins with
    };

    Id id = Id::Unknown;
    std::string server;
    std::string sign;
    std::vector<Value> arguments = {};  // those that follow the sign
    std::string fault = {};             // what is wrong with the line, for people to read; empty when nothing is

    bool IsValid() const { return fault.empty(); }

    // Arguments count from 0. A missing one is empty and 0.
    std::string Text(size_t argument) const { return argument < arguments.size() ? arguments[argument].text : ""; }
    int32_t Number(size_t argument) const { return argument < arguments.size() ? arguments[argument].number : 0; }
};

// The command of a line, of the texts that CLxFileScript splits one into, or of a capture file. One at fault holds what
// could be read all the same; one without a known name is read as if it was for a sign.
Command Parse(Dialect dialect, std::string_view line);
Command Parse(Dialect dialect, std::span<const std::string> tokens);
Command Parse(const CLxFileCRtdCmd& stored);

// The way back. Nothing for a command at fault, and where a text cannot stand in a line: one with a line end, or one
// with a double quote that would need quotes around it.
std::optional<std::string> Line(const Command& command);
std::optional<CLxFileCRtdCmd> Stored(const Command& command);

// The same for the preview of its sign, where the command acts on that.
Command ForPreview(Command command);

// The frame that "SelectFrame" asks for while `current` is on show.
int32_t SelectedFrame(const Command& command, int32_t current);

}  // namespace commands
