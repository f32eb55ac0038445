/*
 * Lists the local signs and adds, edits or deletes them. The registry holds the signs; the list is
 * a copy that ShowSigns reads anew after adding and deleting. A changed sign is followed by
 * OutdateSignService, while a sheet that is not accepted changes nothing here.
 */
#include "apps/shell/config/signs_page.h"

#include <algorithm>

#include "apps/shell/config/name_dialog.h"
#include "apps/shell/config/sign_sheet.h"
#include "common/sign_types.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kMostSigns = 24;

// Empty for a name that settings and commands can have.
std::string NameFault(const std::string& name) {
    // The name becomes a registry key, where a backslash would part it into two levels.
    if (name.find_first_of("\\\"") != name.npos) return "A sign's name cannot contain a \\ or a \".";
    if (EqualNoCase(name, "THIS")) return "In scripts \"THIS\" is the sign that runs them.\nChoose another name.";
    if (name.starts_with(kPreviewPrefix)) return "Names that begin so are those of previews.\nChoose another name.";
    return {};
}

}  // namespace

SignsPage::SignsPage()
    : ConfigListPage(116),
      m_list(new List<std::string>(kSigns,
                                   {{"Sign", [](const std::string& sign) -> const std::string& { return sign; }}})) {
    // Counts the rows on show: with 23 there is room for one more, with 24 there is none.
    const auto hasRoom = [this] { return m_list->RowCount() < kMostSigns; };
    SetList(*m_list,
            {{kAdd, "&Add Sign", [this] { AddSign(); }, Qt::Key_Insert, hasRoom},
             {kEdit, "&Edit Sign", [this] { EditSign(); }, Qt::Key_Return, HasRow()},
             {kDelete, "&Delete Sign", [this] { DeleteSign(); }, Qt::Key_Delete, HasRow()}},
            [this] { ShowSigns({}); });
}

void SignsPage::ShowSigns(std::string_view selected) {
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    ShowRows(*m_list, std::move(signs));
    // Case is ignored, since the name may have been typed otherwise than it is stored.
    for (int row = 0; row < m_list->RowCount(); ++row)
        if (EqualNoCase(m_list->Rows()[row], selected)) m_list->SelectRow(row);
}

void SignsPage::AddSign() {
    const auto name = AskForName({"Add Sign", "Enter new sign's name:"}, this);
    if (!name) return;
    if (const std::string fault = NameFault(*name); !fault.empty()) {
        Warn(fault, "Add Sign");
        return;
    }
    const auto isIt = [&](const std::string& sign) { return EqualNoCase(sign, *name); };
    // A name that is taken is no error: the sheet is skipped and the sign that has it is selected.
    if (std::ranges::none_of(m_list->Rows(), isIt)) {
        if (SignSheet(*name, this).exec() != QDialog::Accepted) return;
        OutdateSignService();
    }
    ShowSigns(*name);
}

void SignsPage::EditSign() {
    // Needs a selected row; the HasRow() condition of the action stands for that.
    if (SignSheet(*m_list->Selected(), this).exec() == QDialog::Accepted) OutdateSignService();
}

void SignsPage::DeleteSign() {
    if (!SaysYes("Are you sure you want to delete this sign?", "Delete Sign")) return;
    const std::string key = CLxRegistry::BuildRegistryKey("Signs");
    // The name must be taken before ShowSigns replaces the rows. The list is read again even if
    // deleting failed, so a sign that is still there stays visible.
    ReportWriting(CLxRegistry::DeleteRegistryKey(Hive::Machine, key, *m_list->Selected()), "Signs");
    ShowSigns({});
    OutdateSignService();
}

}  // namespace shell
