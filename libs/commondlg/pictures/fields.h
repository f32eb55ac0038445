// What the panels beside a picture are made of.
#pragma once

#include <QLabel>
#include <string_view>

#include "platform/window/controls.h"
#include "platform/window/spin_box.h"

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
