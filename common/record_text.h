// Texts in records of a fixed layout: an array of bytes, filled up with zeros.
#pragma once

#include <algorithm>
#include <string_view>

// The text in a field of a record. It ends at a zero or with the field.
template <size_t size>
std::string_view FieldText(const char (&field)[size]) {
    return std::string_view(field, size).substr(0, std::string_view(field, size).find('\0'));
}

// Puts a text into a field, or as much of it as leaves room for a zero.
template <size_t size>
void SetFieldText(char (&field)[size], std::string_view text) {
    text = text.substr(0, size - 1);
    std::fill(std::copy(text.begin(), text.end(), field), field + size, '\0');
}
