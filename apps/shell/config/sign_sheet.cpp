#include "apps/shell/config/sign_sheet.h"

#include "apps/shell/config/advanced_page.h"
#include "apps/shell/config/output_page.h"
#include "apps/shell/config/sign_page.h"
#include "apps/shell/config/video_link_page.h"
#include "apps/shell/config/windows_page.h"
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
    UpdateOutputTabs();
    Tabs()->setUsesScrollButtons(false);  // there is room for all
    RememberPlace(Restore::PlaceAndSize);
}

void SignSheet::UpdateOutputTabs() {
    for (int output = 0; output < kMostOutputs; ++output)
        EnablePage(kFirstOutputPage + output, output < static_cast<int>(m_sign.settings.outputCount));
}

}  // namespace shell
