// Dialogs of several pages.
#pragma once

#include <initializer_list>
#include <string_view>

#include "platform/window/dialog.h"
#include "platform/window/pages.h"

class QListWidget;

namespace platform {

inline constexpr DialogButton kApply{0x3021, "&Apply"};

class PropertySheet : public Dialog, public Pages {
public:
    PropertySheet(int number, std::string_view title, QWidget* parent = nullptr,
                  std::initializer_list<DialogButton> buttons = {kOk, kCancel});

    void SetModified(bool modified);

    // For many pages: the titles of those added so far stand in a list beside them, and no tabs above.
    void ListTitles();

    void setVisible(bool visible) override;
    void accept() override;
    void reject() override;

protected:
    int HelpNumber() const override;  // the active page's
    void DataChanged() override { SetModified(true); }
    void PageShown() override;

    bool ApplyPages();  // false when the page in front refuses

private:
    void Turn(int step);  // to the next page that can be shown

    QHBoxLayout* m_row = nullptr;  // of the list of titles and the pages
    QListWidget* m_titles = nullptr;
};

}  // namespace platform
