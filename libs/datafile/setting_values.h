// Read or write values of one key, each by its name and by where it goes or comes from; a null pointer is passed over.
// Both look alike, so that one list of values can serve both.
#pragma once

#include <concepts>
#include <optional>
#include <string>
#include <string_view>

#include "platform/store/settings.h"

class ValueReader {
public:
    ValueReader(platform::Hive hive, std::string_view path)
        : m_key(platform::SettingsKey::Open(hive, path)), m_ok(m_key.has_value()) {}

    // The key exists and has every value that it was asked for.
    bool Ok() const { return m_ok; }

    template <class T>
    void Text(std::string_view name, T* target) {
        if (m_key && target) Take(m_key->GetText(name), *target);
    }
    template <class T>
    void Number(std::string_view name, T* target, bool isNeeded = true) {
        if (m_key && target) Take(m_key->GetNumber(name), *target, isNeeded);
    }
    template <class T>
    void NumberOr(std::string_view name, T* target, T preset) {
        if (m_key && target) *target = preset;
        Number(name, target, false);
    }
    // `valid` gives the value that stands for a stored number.
    template <class T, std::invocable<uint32_t> Valid>
    void Number(std::string_view name, T* target, Valid valid) {
        if (!m_key || !target) return;
        auto stored = m_key->GetNumber(name);
        Take(stored ? std::optional<T>(valid(*stored)) : std::nullopt, *target);
    }

private:
    template <class Stored, class T>
    void Take(std::optional<Stored> stored, T& target, bool isNeeded = true) {
        if (stored) {
            target = static_cast<T>(std::move(*stored));
        } else if (isNeeded) {
            m_ok = false;
        }
    }

    std::optional<platform::SettingsKey> m_key;
    bool m_ok;
};

class ValueWriter {
public:
    ValueWriter(platform::Hive hive, std::string_view path)
        : m_key(platform::SettingsKey::Create(hive, path)), m_ok(m_key.has_value()) {}

    bool Ok() const { return m_ok; }  // everything is written

    void Text(std::string_view name, const std::string* source) {
        if (m_key && source && m_key->SetText(name, *source)) m_ok = false;
    }
    template <class T>
    void Number(std::string_view name, const T* source, bool = true) {
        if (m_key && source && m_key->SetNumber(name, static_cast<uint32_t>(*source))) m_ok = false;
    }
    template <class T>
    void NumberOr(std::string_view name, const T* source, T) {
        Number(name, source);
    }
    // Brings the source itself to a valid value.
    template <class T, std::invocable<uint32_t> Valid>
    void Number(std::string_view name, T* source, Valid valid) {
        if (source) *source = valid(static_cast<uint32_t>(*source));
        Number(name, source);
    }

private:
    std::optional<platform::SettingsKey> m_key;
    bool m_ok;
};
