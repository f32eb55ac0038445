// The values behind the controls of a dialog or a page. Each is bound to its control once; ShowData and SaveData then
// carry all of them over, in the order in which they were bound.
#pragma once

#include <QWidget>
#include <climits>
#include <concepts>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/window/controls.h"

namespace platform {

class DataExchange {
public:
    explicit DataExchange(QWidget& window) : m_window(window) {}
    virtual ~DataExchange() = default;

    template <class Type>
    Type* Control(int number) const {
        return platform::Control<Type>(m_window, number);
    }

    // Values to controls.
    virtual void ShowData();

    // Controls to values, all or none: at the first control whose contents don't do, a message says so, the control
    // gets the focus, and no value changes.
    virtual bool SaveData();

    // The message, and the focus to the control. False, so that a check can end with it.
    bool Refuse(int number, std::string_view message);

protected:
    // Whole numbers with spin boxes, edit lines, sliders and combo boxes (the index, -1 for none).
    template <class Value>
    requires((std::integral<Value> && !std::same_as<Value, bool>) ||
             std::is_enum_v<Value>) void Bind(int number, Value& value, int low = INT_MIN, int high = INT_MAX) {
        BindNumber(
            number, [&value] { return static_cast<int>(value); },
            [&value](int read) { value = static_cast<Value>(read); }, low, high);
    }

    void Bind(int number, bool& value);  // check boxes and buttons that stay down

    // Texts with edit lines, labels, combo boxes and plain text editors; at most `length` characters.
    void Bind(int number, std::string& value, size_t length = SIZE_MAX);

    // The place of the chosen button in the list, -1 for none.
    template <class Value>
    void BindChoice(std::initializer_list<int> buttons, Value& value) {
        BindButtons(
            buttons, [&value] { return static_cast<int>(value); },
            [&value](int read) { value = static_cast<Value>(read); });
    }

private:
    struct Binding {
        std::function<void()> show;
        std::function<bool()> check;  // false after a refusal
        std::function<void()> save;
    };
    using Get = std::function<int()>;
    using Set = std::function<void(int)>;
    void BindNumber(int number, Get get, Set set, int low, int high);
    void BindButtons(std::vector<int> buttons, Get get, Set set);

    QWidget& m_window;
    std::vector<Binding> m_bindings;
};

}  // namespace platform
