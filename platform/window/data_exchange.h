// The controls of a dialog or a page and the values behind them. Each value is bound to its control once, after the
// controls were laid out; ShowData and SaveData then carry all of them over, in the order in which they were bound.
#pragma once

#include <QWidget>
#include <algorithm>
#include <cfloat>
#include <climits>
#include <concepts>
#include <ctime>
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

// A value that is bound to a control which cannot hold it ends the program with a message, in its first test.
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
    bool Refuse(int number, std::string_view message, std::string_view caption = {});

    // Whole numbers with spin boxes, edit lines, sliders and labels; with combo boxes and lists the index of the chosen
    // row, -1 for none; with key boxes the key.
    template <WholeNumber Value>
    void Bind(int number, Value& value, int low = INT_MIN, int high = INT_MAX) {
        auto get = [&value] { return static_cast<int>(value); };
        auto set = [&value](int read) { value = static_cast<Value>(read); };
        BindNumber(number, get, set, low, high);
        Keep(value);
    }
    // Combo boxes whose rows stand for these values. One that is none of them shows no row, and stays as it is until
    // the person chooses a row.
    template <class Value>
    void BindRows(int number, Value& value, std::vector<Value> values) {
        auto get = [&value, values] {
            const auto found = std::find(values.begin(), values.end(), value);
            return found == values.end() ? -1 : static_cast<int>(found - values.begin());
        };
        auto set = [&value, values](int row) {
            if (row >= 0) value = values[static_cast<size_t>(row)];
        };
        BindNumber(number, get, set, INT_MIN, INT_MAX);
        Keep(value);
    }
    // Other numbers with spin boxes for them, edit lines and labels.
    void Bind(int number, double& value, double low = -DBL_MAX, double high = DBL_MAX);

    void Bind(int number, bool& value);  // check boxes and buttons that stay down

    // Texts with edit lines, labels, combo boxes and plain text editors; at most `length` characters.
    void Bind(int number, std::string& value, size_t length = SIZE_MAX);
    // A local date, a time of day or both, as the control shows them; the rest of the value stays.
    void Bind(int number, std::tm& value);
    // The chosen rows of a list, from 0 on.
    void Bind(int number, std::vector<int>& value);

    // Buttons that exclude each other: the place of the chosen one in the list, -1 for none.
    template <WholeNumber Value>
    void BindChoice(const std::vector<int>& buttons, Value& value) {
        auto get = [&value] { return static_cast<int>(value); };
        auto set = [&value](int read) { value = static_cast<Value>(read); };
        BindButtons(buttons, get, set);
        Keep(value);
    }

    // A rule of the dialog's own, in its place among the bound values: Refuse says what is wrong.
    void Check(std::function<bool()> isRight) { m_bindings.push_back({{}, std::move(isRight), {}}); }

    // For those who save more than once before the person may still cancel: remembers the values, and gives them back.
    void KeepValues();
    void RestoreValues();
    bool HasSaved() const { return m_hasSaved; }  // since KeepValues

    // These controls can be used while the box is ticked, or the choice made, and can be used itself; with "Without",
    // while it is not ticked.
    void EnableWith(int button, std::vector<int> controls) { EnableBy(button, true, controls); }
    void EnableWithout(int button, std::vector<int> controls) { EnableBy(button, false, controls); }

    void OnClick(int number, std::function<void()> run);

    // After the focus went from the control to another one of the window, Cancel excepted. May show messages and take
    // the focus back.
    void OnLeft(int number, std::function<void()> run);

protected:
    virtual void DataChanged() {}  // in a control with a value behind it, but not by ShowData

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
    void EnableBy(int button, bool isChecked, const std::vector<int>& controls);
    void Add(QWidget* control, Binding binding);
    void Watch(QWidget* control);

    template <class Value>
    void Keep(Value& value) {
        m_keepers.push_back([&value] { return [&value, kept = value] { value = kept; }; });
    }

    QWidget& m_window;
    std::vector<Binding> m_bindings;
    std::vector<std::function<std::function<void()>()>> m_keepers;  // each gives what restores its value
    std::vector<std::function<void()>> m_kept;
    bool m_hasSaved = false;
    bool m_isShowing = false;
};

}  // namespace platform
