/*
 * Converts commands between script lines, stored capture records and the Command structure.
 * Reading splits off name, server and sign, then checks the arguments against the command's row;
 * the first fault is kept, and later steps leave it alone. Line and Stored both write through
 * Written, which refuses a command with a fault. RowOf is asked for known ids only, so the tests
 * for Id::Unknown have to stay ahead of it.
 */
#include "libs/commands/commands.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "common/sign_types.h"
#include "libs/datafile/capture_file.h"
#include "libs/datafile/script_file.h"
#include "platform/base/text.h"

namespace commands {

namespace {

using platform::EqualNoCase;
using platform::Format;

// --- Reading

// A mode whose value has no range takes every number.
bool IsDimValue(int32_t mode, int32_t value) {
    if (mode == LX_DIM_PHOTOCELL) return value >= -64 && value <= 64;
    return mode != LX_DIM_MANUAL_LEVEL || (value >= 0 && value <= 255);
}

// Counts in tenths and cuts off the rest: "2.5" and "2.59" both give 25. A text that is no number
// leaves 0.
int32_t Tenths(std::string_view text) {
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    // from_chars also reads "nan" and "inf". Converting NaN or a number too large for int32_t is
    // undefined, so NaN is caught here and the clamp bounds the rest.
    if (std::isnan(number)) return 0;
    return static_cast<int32_t>(std::clamp(number * 10, -1e6, 1e6));
}

// Gives what is wrong with the value, or nothing. `before` is the number of the argument before it.
std::string ReadValue(const Argument& argument, int32_t before, Command::Value& value) {
    switch (argument.kind) {
        case Argument::Number:
            if (value.number < argument.lowest || value.number > argument.highest)
                return Format("The %s must be from %d to %d", argument.name.c_str(), argument.lowest, argument.highest);
            break;
        case Argument::Word: {
            const auto word = std::ranges::find_if(
                argument.words, [&](const std::string& one) { return EqualNoCase(one, value.text); });
            if (word == argument.words.end())
                return Format("\"%s\" is no %s", value.text.c_str(), argument.name.c_str());
            // The number is the word's place counted from `lowest`: with a lowest of 1, the third
            // word gives 3.
            value.number = argument.lowest + static_cast<int32_t>(word - argument.words.begin());
            break;
        }
        case Argument::Switch:
            // The first word gives 1; any other text gives 0 and is no fault.
            value.number = EqualNoCase(value.text, argument.words[0]);
            break;
        case Argument::DimValue:
            // Here `before` is the dimming mode.
            if (!IsDimValue(before, value.number)) return "The value is out of the range of its dimming mode";
            break;
        case Argument::Fraction:
            value.number = Tenths(value.text);
            break;
        default:
            break;
    }
    return {};
}

void ReadArguments(Dialect dialect, Command& command) {
    const std::vector<Argument>& arguments = RowOf(command.id).arguments;
    // Has to go from left to right, because a dimming value is judged by the number that was found
    // for the argument before it. Arguments beyond those of the row stay as they are.
    for (size_t i = 0; i < arguments.size() && command.IsValid(); ++i) {
        // An argument that is absent is a fault unless the row names this dialect among those
        // where it is optional.
        if (i < command.arguments.size())
            command.fault = ReadValue(arguments[i], i ? command.arguments[i - 1].number : 0, command.arguments[i]);
        else if (std::ranges::find(arguments[i].optional, dialect) == arguments[i].optional.end())
            command.fault = "The " + arguments[i].name + " is missing";
    }
}

// --- Writing

// The tokens after the name, as a line holds them.
std::optional<std::vector<std::string>> Written(const Command& command) {
    if (!command.IsValid() || command.id == Id::Unknown) return std::nullopt;
    const Row& row = RowOf(command.id);
    std::vector<std::string> tokens;
    bool isHeld = true;
    const auto write = [&](std::string_view text, bool asksForQuotes) {
        const auto token = QuoteToken(text, asksForQuotes);
        // An empty text fills the place of a token that cannot be quoted. isHeld then stays false,
        // and the whole result is nothing.
        isHeld = isHeld && token;
        tokens.push_back(token.value_or(""));
    };
    if (row.address != Address::None) write(command.server, false);
    // Asks for quotes around a preview sign, as the loop below does for arguments that are names.
    if (row.address > Address::Server) write(command.sign, command.sign.starts_with(kPreviewPrefix));
    // There may be more arguments than the row has. They are written too, so the index is tested
    // before the row is looked at.
    for (size_t i = 0; i < command.arguments.size(); ++i)
        write(command.arguments[i].text, i < row.arguments.size() && row.arguments[i].kind == Argument::Name);
    return isHeld ? std::optional(tokens) : std::nullopt;
}

}  // namespace

Command Parse(Dialect dialect, std::string_view line) {
    CLxFileScript script;
    // The tokens belong to `script`, but the command copies their texts and can outlive it.
    script.ParseLine(line);
    return Parse(dialect, script.Tokens());
}

Command Parse(Dialect dialect, std::span<const std::string> tokens) {
    Command command;
    if (tokens.empty()) {
        command.fault = "The line is empty";
        return command;
    }
    command.id = Find(dialect, tokens[0]);
    if (command.id == Id::Unknown) command.fault = "\"" + tokens[0] + "\" is no command";
    tokens = tokens.subspan(1);

    // After an unknown name a server and a sign are assumed, so both are still filled in beside
    // the fault.
    const Address address = command.id == Id::Unknown ? Address::Sign : RowOf(command.id).address;
    // Takes the next token off the front. When none is left the text stays empty, and an earlier
    // fault is not overwritten.
    const auto take = [&](const char* what, std::string& text) {
        if (tokens.empty()) {
            if (command.IsValid()) command.fault = Format("The %s is missing", what);
            return;
        }
        text = tokens[0];
        tokens = tokens.subspan(1);
    };
    if (address != Address::None) take("server", command.server);
    if (address > Address::Server) take("sign", command.sign);

    // The lowest number is left out: what counts from 1 here counts from 0 elsewhere.
    constexpr int32_t kLowest = -std::numeric_limits<int32_t>::max();
    // Gives every text its leading number for now; ReadValue replaces it for words, switches and
    // fractions.
    for (const std::string& token : tokens)
        command.arguments.push_back({token, std::max(platform::LeadingInt(token), kLowest)});
    if (command.id != Id::Unknown) ReadArguments(dialect, command);
    return command;
}

Command Parse(const CLxFileCRtdCmd& stored) {
    const std::vector<Id>& offer = Offered(Dialect::Capture);
    const int place = stored.GetCommand();
    // Tested before the list is indexed. For a place outside it, the number itself serves as the
    // name.
    const bool isKnown = place >= 0 && place < static_cast<int>(offer.size());
    std::vector<std::string> tokens = {isKnown ? RowOf(offer[place]).name : std::to_string(place)};
    for (std::string_view text : stored.m_params) {
        // A closing quote comes off only after an opening one. Its test looks at what is left, so
        // a text of one single quote becomes empty instead of being cut twice.
        if (text.starts_with('"')) {
            text.remove_prefix(1);
            if (text.ends_with('"')) text.remove_suffix(1);
        }
        tokens.emplace_back(text);
    }
    return Parse(Dialect::Capture, tokens);
}

std::optional<std::string> Line(const Command& command) {
    const auto tokens = Written(command);
    if (!tokens) return std::nullopt;
    std::string line = RowOf(command.id).name;
    for (const std::string& token : *tokens) line += ' ' + token;
    return line;
}

std::optional<CLxFileCRtdCmd> Stored(const Command& command) {
    const auto tokens = Written(command);
    // Tokens prove that the id is known, so the row is asked for only then. A negative place, from
    // here or from PlaceIn, gives nothing.
    const int place = tokens ? RowOf(command.id).PlaceIn(Dialect::Capture) : -1;
    if (place < 0) return std::nullopt;
    CLxFileCRtdCmd stored;
    stored.SetCommand(place);
    stored.m_params = *tokens;
    return stored;
}

Command ForPreview(Command command) {
    // Changes its own copy. Each call puts one more prefix before the sign, so a command should
    // pass through once.
    if (command.id != Id::Unknown && RowOf(command.id).actsOnPreview) command.sign.insert(0, kPreviewPrefix);
    return command;
}

int32_t SelectedFrame(const Command& command, int32_t current) {
    const std::string frame = command.Text(0);
    // Limits before it adds, so the highest number stays where it is instead of overflowing; 7
    // gives 8.
    if (EqualNoCase(frame, "N")) return std::min(current, std::numeric_limits<int32_t>::max() - 1) + 1;
    // Stops at 0: 7 gives 6, and 0 stays 0.
    if (EqualNoCase(frame, "P")) return std::max(current - 1, 0);
    return command.Number(0);
}

}  // namespace commands
