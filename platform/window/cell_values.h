// How the cells of lists show, compare and read values.
#pragma once

#include <concepts>
#include <string>
#include <string_view>

#include "platform/base/text.h"

namespace platform {

inline std::string CellText(std::string_view text) {
    return std::string(text);
}
// Takes exactly bool: with a plain bool parameter, a string literal would convert to it rather
// than to string_view.
template <std::same_as<bool> Flag>
std::string CellText(Flag flag) {
    return flag ? "TRUE" : "FALSE";
}
template <std::integral Number>
requires(!std::same_as<Number, bool>) std::string CellText(Number number) {
    return std::to_string(number);
}
// Six significant digits at most: 1234567.0 shows as "1.23457e+06".
template <std::floating_point Number>
std::string CellText(Number number) {
    return Format("%g", static_cast<double>(number));
}

// Texts that differ only in case count as equal, since neither is less than the other.
template <class Value>
bool IsCellLess(const Value& a, const Value& b) {
    if constexpr (std::convertible_to<Value, std::string_view>) {
        return CompareNoCase(a, b) < 0;
    } else {
        return a < b;
    }
}

inline void ReadCell(std::string_view text, std::string& value) {
    value = text;
}
// Whatever isn't "TRUE" in some spelling of its case reads as false, "1" and "yes" included.
inline void ReadCell(std::string_view text, bool& value) {
    value = EqualNoCase(text, "TRUE");
}
template <std::integral Number>
requires(!std::same_as<Number, bool>) void ReadCell(std::string_view text, Number& value) {
    value = static_cast<Number>(LeadingInt(text));
}

}  // namespace platform
