// Controls have numbers, by which handlers, bound values, help and tests find them. A control's number is its object
// name.
#pragma once

#include <QComboBox>
#include <QWidget>
#include <string_view>

#include "platform/window/qt_text.h"

namespace platform {

void SetNumber(QWidget& control, int number);
int NumberOf(const QWidget& control);  // 0 for a control without one

// The window that a control is part of. Panels and bars that were taken out of a main window are still parts of it.
QWidget* WindowOf(const QWidget& control);

// Null when the window has no such control. Windows of its own that it has opened are not searched.
QWidget* FindControl(const QWidget& window, int number);

[[noreturn]] void MissingControl(const QWidget& window, int number, const char* type);

// The program ends with a message when the window has no such control of that type.
template <class Type>
Type* Control(const QWidget& window, int number) {
    if (auto* control = dynamic_cast<Type*>(FindControl(window, number))) return control;
    MissingControl(window, number, Type::staticMetaObject.className());
}

// The focus, with all that the control holds selected: what is typed next takes its place.
void FocusAndSelect(QWidget& control);
// The same for the first field in the window, or in a part of it; tabs are none.
void FocusFirstControl(QWidget& part);

// The Tab key comes to a part that is made late when it leaves the control before it, not after all others.
void LeadTabKeyThrough(QWidget& part, QWidget& before);

// What is still being typed into a cell of a list counts, as if the person had gone on. To call before that is saved or
// lost by a menu, a key or the window's end, which leave the focus where it is.
void FinishCell();

// Selects the first letters that the suite's texts can't hold. False when the control has none, or takes no text.
bool SelectUnknownLetters(QWidget& control);

// Makes a list of choices take what is typed, too, and just that: nothing is completed or joins the list.
void TakeTyped(QComboBox& choices);

// A new control, which the layout that it is put into will own: Make<QCheckBox>(1085, "&Blinking")
template <class Type>
Type* Make(int number, std::string_view text = {}) {
    auto* control = new Type;
    SetNumber(*control, number);
    if constexpr (requires { control->setText(QString()); }) {
        if (!text.empty()) control->setText(ToQt(text));
    } else if constexpr (requires { control->setTitle(QString()); }) {
        control->setTitle(ToQt(text));
    }
    return control;
}

}  // namespace platform
