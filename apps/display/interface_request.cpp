/*
 * Builds the text of a request for statistics from a command line and the operator's values. Body
 * collects fields of fixed width and remembers whether a number was too large for its field, which
 * makes the whole request fail at the end. The display fields come first in both layouts, and the
 * request command decides what follows them.
 */
#include "apps/display/interface_request.h"

#include <algorithm>
#include <array>

#include "libs/equipment/rtd_protocol.h"
#include "platform/base/text.h"

namespace display {

using platform::EqualNoCase;
using platform::Format;

namespace {

constexpr int32_t kShortCommand = 1;   // with names of 8 characters
constexpr int32_t kListCommand = 801;  // with any number of values

// Fields of fixed width, one after another.
class Body {
public:
    // Pads with zeros: 7 in 5 digits becomes 00007. A negative value, or 123 in 2 digits, spoils
    // the whole body, as every later field would be misplaced or misread.
    void Number(int32_t value, int digits) {
        const std::string number = Format("%0*d", digits, value);
        if (value < 0 || number.size() > static_cast<size_t>(digits)) m_fits = false;
        m_text += number;
    }
    void Text(std::string_view text, size_t width) {
        m_text.append(text.substr(0, width));
        m_text.append(width - std::min(width, text.size()), ' ');
    }
    void Character(std::string_view text) { Text(text, 1); }

    std::optional<std::string> Result() const { return m_fits ? std::optional(m_text) : std::nullopt; }

private:
    std::string m_text;
    bool m_fits = true;
};

std::string Trimmed(const std::string& text) {
    const size_t first = text.find_first_not_of(' ');
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

// Home gives H, Guest gives V, and nothing or Both gives B. Any other text passes on its first
// letter as typed.
char SideOf(const std::string& text) {
    for (const char* home : {"Hom", "Home"})
        if (EqualNoCase(text, home)) return 'H';
    for (const char* guest : {"Vis", "Visitor", "Visiting", "G", "Guest"})
        if (EqualNoCase(text, guest)) return 'V';
    return text.empty() || EqualNoCase(text, "Both") ? 'B' : text[0];
}

// Which sequence shows the data, and where. Blank when nothing is to be shown.
void AddDisplay(Body& body, const commands::Command& request, size_t nameWidth) {
    // The blanks are as wide as the fields below: 2+1+5+1+4 = 13 and two names, so 29 with names
    // of 8 and 77 with names of 32. What follows keeps its position.
    if (!request.Number(3)) return body.Text("", 13 + 2 * nameWidth);
    const std::string mode = request.Text(5);
    body.Number(request.Number(4), 2);
    body.Character(mode.empty() ? mode : mode.substr(mode.size() - 1));
    body.Number(request.Number(6), 5);
    body.Character(request.Text(7));
    body.Text(Trimmed(request.Text(8)), nameWidth);
    body.Text(Trimmed(request.Text(9)), nameWidth);
    body.Number(request.Number(10), 4);
}

}  // namespace

std::optional<std::string> BuildStatsRequest(const DataInterface& interface, const commands::Command& request,
                                             const std::vector<std::string>& values) {
    const bool isShort = interface.requestCommand == kShortCommand;
    const std::string format = request.Text(0);
    Body body;
    AddDisplay(body, request, isShort ? 8 : 32);
    body.Number(request.Number(2), 5);
    if (isShort) {
        body.Character(format.find("Season") != format.npos ? "S" : "G");
        body.Character(format.find("Team") != format.npos ? "T" : "I");
        body.Character(std::string(1, SideOf(values.empty() ? "" : values[0])));
        body.Number(values.size() < 2 ? 0 : platform::LeadingInt(values[1]), 2);
        body.Character("N");
    } else if (interface.requestCommand == kListCommand) {
        body.Text(interface.name, 32);
        body.Text(format, 32);
        body.Character(request.Number(3) ? "1" : "0");
        body.Text("", 8);
        std::string list = "\x02";
        // Comparing addresses finds the first value, also among equal ones. The values 7 and Smith
        // become 7, a tab and Smith after the leading control character.
        for (const std::string& value : values) list += (&value == &values[0] ? "" : "\t") + value;
        body.Text(list, list.size());
    }
    const auto text = body.Result();
    if (!text) return std::nullopt;
    return BuildRtdMessage(static_cast<uint32_t>(interface.requestCommand), *text, 0);
}

}  // namespace display
