// What the columns of a list make of its records.
#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "platform/base/text.h"
#include "platform/window/row_model.h"

namespace platform {

// How cells show, compare and read values.
inline std::string CellText(std::string_view text) {
    return std::string(text);
}
template <std::same_as<bool> Flag>
std::string CellText(Flag flag) {
    return flag ? "TRUE" : "FALSE";
}
template <std::integral Number>
requires(!std::same_as<Number, bool>) std::string CellText(Number number) {
    return std::to_string(number);
}
template <std::floating_point Number>
std::string CellText(Number number) {
    return Format("%g", static_cast<double>(number));
}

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
inline void ReadCell(std::string_view text, bool& value) {
    value = EqualNoCase(text, "TRUE");
}
template <std::integral Number>
requires(!std::same_as<Number, bool>) void ReadCell(std::string_view text, Number& value) {
    value = static_cast<Number>(LeadingInt(text));
}

// Numbers stand on the right.
template <class Record>
struct ListColumn : ColumnTitle {
    // Shows a value and sorts by it: a member of the record, or what a function makes of the record. What a person
    // enters in place becomes the member's value.
    template <class Value>
    ListColumn(std::string_view title, Value value)
        : ListColumn(title, value, [value](const Record& record) { return CellText(std::invoke(value, record)); }) {
        using Type = std::remove_cvref_t<std::invoke_result_t<Value, const Record&>>;
        if constexpr (std::is_member_object_pointer_v<Value> && requires(Type & read) { ReadCell("", read); }) {
            write = [value](Record& record, const std::string& text) {
                ReadCell(text, record.*value);
                return true;
            };
        }
    }

    // Sorts by the value and shows a text of its own.
    template <class Value, class Text>
    ListColumn(std::string_view title, Value value, Text text)
        : ColumnTitle{std::string(title), PlaceOf<std::invoke_result_t<Value, const Record&>>()},
          text([text](const Record& record) { return std::string(std::invoke(text, record)); }),
          isLess([value](const Record& a, const Record& b) {
              return IsCellLess(std::invoke(value, a), std::invoke(value, b));
          }) {}

    template <class Value, class Text>
    ListColumn(std::string_view title, Value value, Text text, Qt::AlignmentFlag place)
        : ListColumn(title, value, text) {
        alignment = place;
    }

    std::function<std::string(const Record&)> text;
    std::function<bool(const Record&, const Record&)> isLess;
    std::function<bool(Record&, const std::string&)> write = {};

private:
    template <class Value>
    static constexpr Qt::AlignmentFlag PlaceOf() {
        using Type = std::remove_cvref_t<Value>;
        return std::is_arithmetic_v<Type> && !std::same_as<Type, bool> ? Qt::AlignRight : Qt::AlignLeft;
    }
};

// Columns of records that are texts already, by their titles.
template <class Record, class Titles>
std::vector<ListColumn<Record>> TextColumns(const Titles& titles) {
    std::vector<ListColumn<Record>> columns;
    for (size_t column = 0; const auto& title : titles) {
        columns.push_back({title, [column](const Record& texts) -> const std::string& { return texts[column]; }});
        ++column;
    }
    return columns;
}

}  // namespace platform
