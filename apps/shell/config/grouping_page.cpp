#include "apps/shell/config/grouping_page.h"

#include <QLabel>
#include <QPushButton>

#include "libs/commondlg/groups/group_download_dialog.h"
#include "libs/commondlg/groups/group_edit_dialog.h"
#include "libs/commondlg/groups/group_service_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/address_box.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

// The last number of a short address stands for those that are missing, too.
std::string WholeAddress(std::string_view address) {
    auto numbers = Split(address, ".");
    if (numbers.empty()) return std::string(address);
    numbers.resize(4, numbers.back());
    std::string whole;
    for (std::string_view number : numbers) whole += (whole.empty() ? "" : ".") + std::to_string(LeadingInt(number));
    return whole;
}

}  // namespace

GroupingPage::GroupingPage() : ConfigPage(128) {
    SetContents(Column(
        {Form({{"&Control Port:", Make<SpinBox>(kControlPort)},
               {"&Multicast Address:", Row({Make<AddressBox>(kMulticastAddress),
                                            new QLabel(ToQt("( 224.0.0.0  -  239.255.255.255 )")), Stretch()})}}),
         Row({Make<QPushButton>(kEditGroups, "&Edit Groups"), Make<QPushButton>(kService, "&Service"),
              Make<QPushButton>(kFileDownload, "&File Download"), Stretch()}),
         Stretch()}));
    OnClick(kEditGroups, [this] { OpenGroupEditor(this); });
    OnClick(kService, [this] { CLxCmnDlgGroupService(this).DoServiceControl(); });
    OnClick(kFileDownload, [this] { CLxCmnDlgGroupDownload(this).DoGroupDownload(); });
    Bind(kControlPort, m_settings.controlPort, 0, 65535);
    // The group service passes over others.
    Check([this] {
        const std::string address = Control<AddressBox>(kMulticastAddress)->Address();
        const int first = LeadingInt(address);
        return (first >= 224 && first <= 239) || address == m_settings.multicastAddress ||
               Refuse(kMulticastAddress, "Enter an address from 224.0.0.0 to 239.255.255.255.");
    });
    Bind(kMulticastAddress, m_settings.multicastAddress);
    AddAdminControls({kControlPort, kMulticastAddress});
}

void GroupingPage::Enter() {
    CLxRegistry::GetGrouping(m_settings);
    m_stored = m_settings;
    m_settings.multicastAddress = WholeAddress(m_settings.multicastAddress);
    ConfigPage::Enter();
}

bool GroupingPage::Leave() {
    if (!ConfigPage::Leave()) return false;
    const bool hasChanged =
        m_settings.controlPort != m_stored.controlPort || m_settings.multicastAddress != m_stored.multicastAddress;
    if (!hasChanged) return true;
    GroupingSettings now;
    CLxRegistry::GetGrouping(now);
    KeepOthersOrAsk(m_settings, m_stored, now, &GroupingSettings::controlPort);
    KeepOthersOrAsk(m_settings, m_stored, now, &GroupingSettings::multicastAddress);
    ReportWriting(CLxRegistry::SetGrouping(m_settings), "Grouping");
    m_stored = m_settings;
    return true;
}

}  // namespace shell
