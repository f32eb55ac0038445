// The controls of a dialog or a page and the values behind them. Each value is bound to its control once, after the
// controls were laid out; ShowData and SaveData then carry all of them over, in the order in which they were bound.
#pragma once

#include <QWidget>
#include <climits>
#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/window/controls.h"

namespace platform {

template <class Type>
concept WholeNumber = (std::integral<Type> && !std::same_as<Type, bool>) || std::is_enum_v<Type>;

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

    // Whole numbers with spin boxes, edit lines, sliders and combo boxes (the index, -1 for none).
    template <WholeNumber Value>
    void Bind(int number, Value& value, int low = INT_MIN, int high = INT_MAX) {
        auto get = [&value] { return static_cast<int>(value); };
        auto set = [&value](int read) { value = static_cast<Value>(read); };
        BindNumber(number, get, set, low, high);
    }

    void Bind(int number, bool& value);  // check boxes and buttons that stay down

    // Texts with edit lines, labels, combo boxes and plain text editors; at most `length` characters.
    void Bind(int number, std::string& value, size_t length = SIZE_MAX);

    // Buttons that exclude each other: the place of the chosen one in the list, -1 for none.
    template <WholeNumber Value>
    void BindChoice(const std::vector<int>& buttons, Value& value) {
        auto get = [&value] { return static_cast<int>(value); };
        auto set = [&value](int read) { value = static_cast<Value>(read); };
        BindButtons(buttons, get, set);
    }

    // A rule of the dialog's own, in its place among the bound values: Refuse says what is wrong.
    void Check(std::function<bool()> isRight) { m_bindings.push_back({{}, std::move(isRight), {}}); }

    void OnClick(int number, std::function<void()> run);

    // After the focus went from the control to another one of the window, Cancel excepted. May show messages and take
    // the focus back.
    void OnLeft(int number, std::function<void()> run);

private:
    struct Binding {
        std::function<void()> show;
        std::function<bool()> check;  // false after a refusal
        std::function<void()> save;
    };
    using Get = std::function<int()>;
    using Set = std::function<void(int)>;
    void BindNumber(int number, Get get, Set set, int low, int high);
    void BindButtons(const std::vector<int>& buttons, Get get, Set set);

    QWidget& m_window;
    std::vector<Binding> m_bindings;
};

}  // namespace platform
