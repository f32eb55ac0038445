/*
 * Holds one draft of a sign, which the pages edit together, and decides at OK whether it may be
 * stored. The page for the sign calls back when the number of outputs may have changed, so that
 * the tabs follow it.
 */
#include "apps/shell/config/sign_sheet.h"

#include <algorithm>
#include <utility>

#include "apps/shell/config/advanced_page.h"
#include "apps/shell/config/config_page.h"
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
    // Pages are added in the order of the enum in the header, since EnablePage and SetActive go by
    // those numbers.
    AddPage("Sign", [this] { return new SignPage(m_sign, [this] { UpdateOutputTabs(); }); });
    for (int output = 0; output < kMostOutputs; ++output)
        AddPage(Format("Output%d", output + 1), [=, this] { return new OutputPage(m_sign, output); });
    AddPage("Ravex", [this] { return new VideoLinkPage(m_sign.name); });
    AddPage("Advanced", [this] { return new AdvancedPage(m_sign); });
    AddPage("Windows", [this] { return new WindowsPage(m_sign); });
    // The order matters: MayReplaceOthers can exchange m_sign for a newer one, and MayBeStored
    // must judge that one.
    Check([this] { return MayReplaceOthers() && MayBeStored(); });
    UpdateOutputTabs();
    Tabs()->setUsesScrollButtons(false);  // there is room for all
    RememberPlace(Restore::PlaceAndSize);
}

void SignSheet::UpdateOutputTabs() {
    // With an outputCount of 2, Output1 and Output2 are enabled and the rest are disabled. They
    // keep their places, so the page numbers hold.
    for (int output = 0; output < kMostOutputs; ++output)
        EnablePage(kFirstOutputPage + output, output < static_cast<int>(m_sign.settings.outputCount));
}

// A sign that the person has left alone is as somebody else has stored it meanwhile.
bool SignSheet::MayReplaceOthers() {
    SignDraft now = ReadSign(m_sign.name);
    const auto pieces = &OutputDraft::pieces, stored = &OutputDraft::stored;
    // What was read at the start is still what is stored, so nobody else's work is at stake.
    if (now.stored == m_sign.stored && std::ranges::equal(now.outputs, m_sign.outputs, {}, stored, stored)) return true;
    const bool isAlone =
        m_sign.settings == m_sign.stored && std::ranges::equal(m_sign.outputs, m_sign.outputs, {}, pieces, stored);
    if (!isAlone || now.isNew) return ReplacesOthers();
    // Without this, OK would write the outdated values back over the newer ones.
    m_sign = std::move(now);
    return true;
}

bool SignSheet::MayBeStored() const {
    std::string programs;
    CLxRegistry::GetExePath(programs);
    const std::string fault = LightFault(m_sign, programs);
    return fault.empty() || SaysYes(fault + "\nDo you wish to store the sign all the same?", "Sign Configuration",
                                    PromptIcon::Warning, PromptAnswer::No);
}

}  // namespace shell
