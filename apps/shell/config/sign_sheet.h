// Edits one sign.
#pragma once

#include "apps/shell/config/sign_draft.h"
#include "platform/window/property_sheet.h"

namespace shell {

class SignSheet : public platform::PropertySheet {
public:
    // The pages, in their order.
    enum { kSignPage, kFirstOutputPage, kVideoLinkPage = kFirstOutputPage + kMostOutputs, kAdvancedPage, kWindowsPage };

    // A sign that is new is there as soon as the person agrees.
    SignSheet(std::string_view sign, QWidget* parent);

private:
    void UpdateOutputTabs();
    bool MayReplaceOthers();
    bool MayBeStored() const;  // asks the person about a sign that would not light

    SignDraft m_sign;
};

}  // namespace shell
