// Asks whether a file that exists is to be replaced. Where many are written the answer may count for all of them.
#pragma once

#include <string_view>

#include "platform/window/dialog.h"

class OverwriteQuestion : public platform::Dialog {
public:
    // `forAll` is the number of its check box.
    OverwriteQuestion(int number, std::string_view title, int forAll, std::string_view question, QWidget* parent);

    bool IsForAll() const;  // counts for either answer

private:
    const int m_forAll;
};
