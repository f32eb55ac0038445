/*
 * Turns a field into the text that a command has for it, and back. Hear stores a text in number,
 * isOn or text, depending on the kind, and Said reads the same member. Find matches a text with
 * the options for Hear, and Fault judges what is stored without changing it.
 */
#include "libs/cmdpages/field.h"

#include <algorithm>

#include "platform/base/text.h"

namespace {

// "5" and "05" as well.
bool SaysTheSame(std::string_view a, std::string_view b) {
    const auto isNumber = [](std::string_view text) { return text.find_first_not_of("0123456789") == text.npos; };
    // An empty text holds no character that is not a digit and would pass as a number, hence the
    // tests for it.
    if (a.empty() || b.empty() || !isNumber(a) || !isNumber(b)) return platform::EqualNoCase(a, b);
    return platform::LeadingInt(a) == platform::LeadingInt(b);
}

}  // namespace

std::string Field::Said() const {
    if (HasOptions()) return number < 0 ? text : options[static_cast<size_t>(number)].said;
    if (kind == Check) return isOn ? "TRUE" : "FALSE";
    return IsText() ? text : std::to_string(number);
}

void Field::Hear(std::string_view said) {
    if (HasOptions()) {
        if (const int found = Find(said); found >= 0) {
            number = found;
        } else if (takesOthers && !said.empty()) {
            // The size before the push is the place of the new option: with 3 options number
            // becomes 3.
            number = static_cast<int>(options.size());
            options.push_back({std::string(said), std::string(said)});
        }
    } else if (kind == Check) {
        isOn = platform::EqualNoCase(said, "TRUE") || platform::LeadingInt(said) != 0;
    } else if (IsText()) {
        text = said;
    } else {
        number = platform::LeadingInt(said);
    }
}

int Field::Find(std::string_view said) const {
    auto found = std::ranges::find_if(options, [&](auto& one) { return SaysTheSame(one.said, said); });
    // Only when no option matches in full, so that "Stop" finds "Stop" even if "Stop all" stands
    // before it. An empty text begins every option and would find the first.
    if (found == options.end() && takesBeginnings && !said.empty())
        found = std::ranges::find_if(options, [&](auto& one) { return platform::StartsWithNoCase(one.said, said); });
    return found == options.end() ? -1 : static_cast<int>(found - options.begin());
}

std::string Field::Fault() const {
    if (HasOptions()) return number < 0 ? missing : "";
    if (!IsText()) return number < 0 ? negative : "";
    return text.empty() ? missing : text.size() > longest ? tooLong : "";
}

std::vector<Field::Option> OptionsOf(std::vector<std::string> texts) {
    std::vector<Field::Option> options;
    for (std::string& text : texts) options.push_back({text, text});
    return options;
}

std::vector<Field::Option> CountedOptions(const char* format, int first, int last) {
    std::vector<Field::Option> options;
    for (int i = first; i <= last; ++i) {
        std::string shown = format;
        // The format must hold "%d"; without it find returns npos and replace throws
        // std::out_of_range.
        shown.replace(shown.find("%d"), 2, std::to_string(i));
        options.push_back({shown, std::to_string(i)});
    }
    return options;
}
