// Pages that follow each other. Next and Finish save the page's data first, Back doesn't ask.
#pragma once

#include "platform/window/property_sheet.h"

namespace platform {

inline constexpr DialogButton kBack{0x3023, "< &Back"};
inline constexpr DialogButton kNext{0x3024, "&Next >"};
inline constexpr DialogButton kFinish{0x3025, "Finish"};

class WizardSheet : public PropertySheet {
public:
    WizardSheet(int number, std::string_view title, QWidget* parent = nullptr);

    void accept() override;  // Next, or Finish on the last page

protected:
    // After the page was saved and before the next one shows: the time to replace the pages that follow.
    virtual void Advance(int /*from*/) {}

    void TabChosen(int /*index*/) override {}  // Ctrl+Tab would pass over what Next sees to
    void PageShown() override;                 // brings the buttons up to date

private:
    // The first page never is: what follows it may depend on it.
    bool IsLast() const { return ActiveIndex() > 0 && ActiveIndex() == PageCount() - 1; }
};

}  // namespace platform
