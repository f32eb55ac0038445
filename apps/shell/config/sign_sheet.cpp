#include "apps/shell/config/sign_sheet.h"

#include "apps/shell/config/advanced_page.h"
#include "apps/shell/config/output_page.h"
#include "apps/shell/config/sign_check.h"
#include "apps/shell/config/sign_page.h"
#include "apps/shell/config/video_link_page.h"
#include "apps/shell/config/windows_page.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

SignSheet::SignSheet(std::string_view sign, QWidget* parent)
    : PropertySheet(105, "Sign Configuration", parent), m_sign(ReadSign(sign)) {
    AddPage("Sign", [this] { return new SignPage(m_sign, [this] { UpdateOutputTabs(); }); });
    for (int output = 0; output < kMostOutputs; ++output)
        AddPage(Format("Output%d", output + 1), [=, this] { return new OutputPage(m_sign, output); });
    AddPage("Ravex", [this] { return new VideoLinkPage(m_sign.name); });
    AddPage("Advanced", [this] { return new AdvancedPage(m_sign); });
    AddPage("Windows", [this] { return new WindowsPage(m_sign); });
    Check([this] { return MayBeStored(); });
    UpdateOutputTabs();
    Tabs()->setUsesScrollButtons(false);  // there is room for all
    RememberPlace(Restore::PlaceAndSize);
}

void SignSheet::UpdateOutputTabs() {
    for (int output = 0; output < kMostOutputs; ++output)
        EnablePage(kFirstOutputPage + output, output < static_cast<int>(m_sign.settings.outputCount));
}

bool SignSheet::MayBeStored() const {
    std::string programs;
    CLxRegistry::GetExePath(programs);
    const std::string fault = LightFault(m_sign, programs);
    return fault.empty() || SaysYes(fault + "\nDo you wish to store the sign all the same?", "Sign Configuration",
                                    PromptIcon::Warning, PromptAnswer::No);
}

}  // namespace shell
