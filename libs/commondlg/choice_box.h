// Combo boxes of fixed texts, such as the name tables of common/sign_types.h.
#pragma once

#include <QComboBox>
#include <initializer_list>
#include <iterator>
#include <string>
#include <vector>

#include "platform/window/controls.h"

// An empty text ends them, as it does in name tables.
template <class Texts = std::initializer_list<const char*>>
QComboBox* MakeChoice(int number, const Texts& texts, size_t first = 0) {
    auto* choice = platform::Make<QComboBox>(number);
    for (auto text = std::begin(texts) + first; text != std::end(texts) && **text; ++text)
        choice->addItem(platform::ToQt(*text));
    return choice;
}

inline QComboBox* MakeChoice(int number, const std::vector<std::string>& texts) {
    auto* choice = platform::Make<QComboBox>(number);
    for (const std::string& text : texts) choice->addItem(platform::ToQt(text));
    return choice;
}
