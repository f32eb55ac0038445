/*
 * Builds two dialogs, one for a new group and one for a new member of a group. Bind ties controls
 * to the public members that callers read afterwards, and the functions given to Check decide
 * whether the input is accepted. The member dialog switches between a page for signs and one for
 * groups, and CheckMember tests just the page that is in use. It also stores the address, which is
 * not bound like the other fields.
 */
#include "libs/commondlg/groups/add_dialogs.h"

#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QStackedWidget>
#include <algorithm>

#include "common/sign_types.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/signs/sign_controls.h"
#include "platform/base/text.h"
#include "platform/window/address_box.h"

using platform::Column;
using platform::Form;
using platform::Make;

namespace {

constexpr int kGroupName = 1042, kColumns = 1016, kRows = 1281, kColor = 1020;
constexpr int kSign = 1306, kGroup = 1305, kSignName = 1308, kMachine = 1043, kAddress = 1307, kGroups = 1019;

constexpr size_t kLongestName = 260;

}  // namespace

CLxCmnDlgGroupAdd::CLxCmnDlgGroupAdd(QWidget* parent) : CLxCmnDlgDllBase(5194, "Add Group", parent) {
    SetContents(Column({
        Form({{"&Group Name:", Make<QLineEdit>(kGroupName)},
              {"&Rows:", MakeRowsBox(kRows)},
              {"&Cols:", MakeColumnsBox(kColumns)},
              {"Color &Tech:", MakeColorBox(kColor)}}),
        platform::Stretch(),
    }));
    Bind(kGroupName, m_group.name, kLongestName);
    Bind(kRows, m_group.rows, 0);
    Bind(kColumns, m_group.columns, 0);
    Bind(kColor, m_group.color);
    Check([this] {
        // Refuse runs only when the name is empty, and its result then becomes the answer of the
        // check.
        return !platform::FromQt(Control<QLineEdit>(kGroupName)->text()).empty() ||
               Refuse(kGroupName, "A group name must be entered!");
    });
}

CLxCmnDlgGroupAddMember::CLxCmnDlgGroupAddMember(QWidget* parent, const std::vector<std::string>& groups)
    : CLxCmnDlgDllBase(206, "Add Member", parent) {
    auto* names = Make<QComboBox>(kGroups);
    // The caller's list is const, so a copy is sorted, without regard to case.
    std::vector<std::string> sorted = groups;
    std::ranges::sort(sorted, platform::LessNoCase());
    for (const std::string& name : sorted) names->addItem(platform::ToQt(name));
    // A combo box selects the first item it is given. Clearing that makes the person choose, and
    // lets CheckMember recognize a missing choice by an index below 0.
    names->setCurrentIndex(-1);
    names->setSizeAdjustPolicy(QComboBox::AdjustToContents);

    auto* kinds = new QStackedWidget;
    // The page for signs has to be added first, because the page is picked by a bool: false is
    // index 0, the sign, and true is index 1, the group.
    kinds->addWidget(Pane(Form({{"&Sign Name:", Make<QLineEdit>(kSignName)},
                                {"&Machine Name:", Make<QLineEdit>(kMachine)},
                                {"&IP Address:", Make<platform::AddressBox>(kAddress)}})));
    kinds->addWidget(Pane(Form({{"&Group Name:", names}})));
    auto* sign = Make<QRadioButton>(kSign, "&Sign");
    auto* group = Make<QRadioButton>(kGroup, "&Group");
    sign->setChecked(true);
    connect(group, &QRadioButton::toggled, kinds, [kinds](bool isGroup) { kinds->setCurrentIndex(isGroup); });
    SetContents(Column({platform::Row({sign, group, platform::Stretch()}), kinds, platform::Stretch()}));
    Bind(kSign, m_isSign);
    Bind(kSignName, m_signName, kLongestName);
    Bind(kMachine, m_machine, kLongestName);
    Bind(kGroups, m_groupName);
    Check([this] { return CheckMember(); });
}

bool CLxCmnDlgGroupAddMember::CheckMember() {
    const auto isEmpty = [this](int number) { return Control<QLineEdit>(number)->text().isEmpty(); };
    // For a group the answer is given here, so m_address and the fields of the sign page are left
    // out of it.
    if (!Control<QRadioButton>(kSign)->isChecked())
        return Control<QComboBox>(kGroups)->currentIndex() >= 0 || Refuse(kGroups, "A valid group must be selected!");
    // One message at a time: with both names empty the person hears of the machine first.
    if (isEmpty(kMachine)) return Refuse(kMachine, "A machine name must be entered!");
    if (isEmpty(kSignName)) return Refuse(kSignName, "A sign name must be entered!");
    const std::string address = Control<platform::AddressBox>(kAddress)->Address();
    // The address may be left empty, unlike the two names, and is then stored as 0.0.0.0.
    m_address = address.empty() ? "0.0.0.0" : address;
    return true;
}
