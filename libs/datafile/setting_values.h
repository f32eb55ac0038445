// The two sides of a list of settings: a ValueReader takes the values out of a key, a ValueWriter puts them into one.
// Both look alike, so that each list is written once:
//
//     template <class Values>
//     void List(Values& values, OutputSettings& output) {
//         values.Text("Name", output.name);
//         values.Number("Baud_Rate", output.baudRate);
//     }
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/base/text.h"
#include "platform/store/settings.h"

// Numbers separated by commas and blanks, as in "16, 16, 8": as many as there is room for, and zeros for the rest.
template <size_t kCount>
std::array<uint32_t, kCount> ParseNumbers(std::string_view text) {
    std::array<uint32_t, kCount> numbers{};
    auto next = numbers.begin();
    for (std::string_view piece : platform::Split(text, ", ")) {
        if (next == numbers.end()) break;
        *next++ = static_cast<uint32_t>(platform::LeadingInt(piece));
    }
    return numbers;
}
// Up to the first zero.
template <size_t kCount>
std::string FormatNumbers(const std::array<uint32_t, kCount>& numbers) {
    std::string text;
    for (auto at = numbers.begin(); at != numbers.end() && *at; ++at)
        text.append(text.empty() ? "" : ", ").append(std::to_string(*at));
    return text;
}

// What is missing, or of another type, leaves its target as it was. What has an optional is never needed.
class ValueReader {
public:
    ValueReader(platform::Hive hive, std::string_view path) {
        const auto key = platform::SettingsKey::Open(hive, path);
        m_isComplete = key.has_value();
        if (key) m_stored = key->Values();
    }

    bool IsComplete() const { return m_isComplete; }     // the key is there, with all that is needed
    void Need(bool isNeeded) { m_isNeeded = isNeeded; }  // for what follows; at first everything is

    void Text(std::string_view name, std::string& target) { Take(Stored(name, &platform::Setting::ToText), target); }
    // A value that is stored as a text: `parse` gives it for the text, `format` the other way.
    template <class T, class Parse, class Format>
    void Text(std::string_view name, T&& target, Parse parse, Format) {
        const auto text = Stored(name, &platform::Setting::ToText);
        Take(text ? std::optional(parse(*text)) : std::nullopt, target);
    }

    template <class T>
    void Number(std::string_view name, T& target) {
        Number(name, target, [](uint32_t stored) { return stored; });
    }
    // `valid` gives the number that stands for the stored one.
    template <class T, class Valid>
    void Number(std::string_view name, T& target, Valid valid) {
        const auto number = Stored(name, &platform::Setting::ToNumber);
        Take(number ? std::optional(valid(*number)) : std::nullopt, target);
    }

private:
    template <class T>
    std::optional<T> Stored(std::string_view name, std::optional<T> (platform::Setting::*get)() const) const {
        for (const platform::Setting& value : m_stored)
            if (platform::EqualNoCase(value.name, name)) return (value.*get)();
        return std::nullopt;
    }

    template <class Value, class T>
    void Take(std::optional<Value> value, T& target) {
        if (!value)
            m_isComplete &= !m_isNeeded;
        else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
            target = static_cast<T>(*value);
        else
            target = std::move(*value);
    }
    template <class Value, class T>
    void Take(std::optional<Value> value, std::optional<T>& target) {
        if (value) target = std::move(*value);
    }

    std::vector<platform::Setting> m_stored;
    bool m_isComplete;
    bool m_isNeeded = true;
};

class ValueWriter {
public:
    const std::vector<platform::Setting>& Settings() const { return m_settings; }

    void Need(bool) {}

    void Text(std::string_view name, const std::string& text) {
        m_settings.push_back(platform::Setting::Text(name, text));
    }
    template <class T, class Parse, class Format>
    void Text(std::string_view name, const T& value, Parse, Format format) {
        Text(name, format(value));
    }
    template <class T, class Parse, class Format>
    void Text(std::string_view name, const std::optional<T>& value, Parse, Format format) {
        if (value) Text(name, format(*value));
    }

    template <class T>
    void Number(std::string_view name, T number) {
        m_settings.push_back(platform::Setting::Number(name, static_cast<uint32_t>(number)));
    }
    template <class T>
    void Number(std::string_view name, const std::optional<T>& number) {
        if (number) Number(name, *number);
    }
    template <class T, class Valid>
    void Number(std::string_view name, T number, Valid valid) {
        Number(name, valid(static_cast<uint32_t>(number)));
    }

private:
    std::vector<platform::Setting> m_settings;
};

// Both go by the function List for the thing.
template <class Thing>
bool ReadValues(std::string_view path, Thing& thing, platform::Hive hive = platform::Hive::Machine) {
    ValueReader values(hive, path);
    List(values, thing);
    return values.IsComplete();
}
// In one step: nobody ever reads only some of the new values.
template <class Thing>
[[nodiscard]] bool WriteValues(std::string_view path, Thing thing, platform::Hive hive = platform::Hive::Machine,
                               platform::OnDisk when = platform::OnDisk::Now) {
    ValueWriter values;
    List(values, thing);
    return platform::WriteSettings(hive, path, values.Settings(), when) == 0;
}
