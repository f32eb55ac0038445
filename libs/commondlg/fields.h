// What dialogs and panels are made of, and how a program shows values in them.
#pragma once

#include <QAbstractButton>
#include <QComboBox>
#include <QLabel>
#include <QLayout>
#include <QSignalBlocker>
#include <string_view>

#include "platform/window/controls.h"
#include "platform/window/spin_box.h"

// Neither keys nor arrows lead beyond these. Nobody hears of a value that changes because of them.
inline void SetLimits(platform::SpinBox& field, int least, int most) {
    const QSignalBlocker quiet(&field);
    field.setRange(least, most);
    field.SetStepRange(least, most);
}

inline platform::SpinBox* CountBox(int number, int least, int most) {
    auto* box = platform::Make<platform::SpinBox>(number);
    SetLimits(*box, least, most);
    return box;
}

inline platform::SpinBox* NumberField(int number) {
    auto* field = platform::Make<platform::SpinBox>(number);
    field->setKeyboardTracking(false);  // what is half typed is no number yet
    return field;
}

// Its mnemonic leads to the field.
inline QLabel* LabelOf(std::string_view text, QWidget* field = nullptr) {
    auto* label = new QLabel(platform::ToQt(text));
    label->setBuddy(field);
    return label;
}

// A part of a window for its splitters and stacks, as large as what it holds.
inline QWidget* Pane(QLayout* contents) {
    auto* pane = new QWidget;
    contents->setContentsMargins(0, 0, 0, 0);
    pane->setLayout(contents);
    return pane;
}

// Nobody hears of these values as if a person had chosen them.
inline void ShowValue(QSpinBox& field, int value) {
    const QSignalBlocker quiet(&field);
    field.setValue(value);
}
inline void ShowValue(QAbstractButton& button, bool isOn) {
    const QSignalBlocker quiet(&button);
    button.setChecked(isOn);
}
inline void ShowValue(QComboBox& list, int row) {
    const QSignalBlocker quiet(&list);
    list.setCurrentIndex(row);
}
