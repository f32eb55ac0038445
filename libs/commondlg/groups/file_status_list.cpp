/*
 * Shows one row per file and computer with its state, and prints the same rows as text. Refresh
 * empties the list, asks the group service and fills the list when the answer comes, so PrintAll
 * prints whatever rows are there at that moment.
 */
#include "libs/commondlg/groups/file_status_list.h"

#include "libs/asking/ask_service.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/pane_menu.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/printing.h"

namespace {

constexpr int kPrint = 1055;

}  // namespace

CLxCmnDlgGroupFileStatusListCtrl::CLxCmnDlgGroupFileStatusListCtrl(int number)
    : List(number, {{"File", &MemberFile::file},
                    {"Machine", &MemberFile::machine},
                    {"Address", &MemberFile::address},
                    {"Status", &MemberFile::StateText}}),
      m_commands(*this) {
    SetLook([](const MemberFile& file, int column) {
        const std::string_view extension = platform::ExtensionOf(file.file);
        // The icon is looked up without the leading dot, as "txt" for ".txt". An empty extension
        // starts at 0, since substr(1) on it would throw.
        return column ? platform::CellLook()
                      : platform::CellLook{.icon = IconOfKind(extension.substr(extension.empty() ? 0 : 1))};
    });
    m_commands.Add({{kPrint, "&Print", "Ctrl+P", "", [this] { PrintAll(); }}});
    SetPaneMenu(*this, m_commands, {kPrint});
}

void CLxCmnDlgGroupFileStatusListCtrl::Refresh(int32_t group, const std::vector<std::string>& paths,
                                               std::function<void()> done) {
    // Emptied at once, so that old states aren't taken for those of the new group while the answer
    // is awaited.
    SetRows({});
    // The question copies the group and paths, so the caller's vector needn't outlive this call.
    // After a failure the list stays empty, but done is called all the same, so the caller can
    // stop waiting.
    AskService(
        this,
        [=](CLxCmnGS& groups, std::vector<MemberFile>& files) { return GetMemberFiles(groups, group, paths, files); },
        [this, done](std::vector<MemberFile> files) {
            SetRows(std::move(files));
            done();
        },
        [done](const std::string&) { done(); });
}

void CLxCmnDlgGroupFileStatusListCtrl::PrintAll() {
    std::vector<std::string> lines = {"GROUP FILE STATUS", std::string(125, '-'), "", ""};
    // The widths pad but don't cut: status starts after 85 characters, and a file name longer than
    // 34 pushes the rest of its line to the right.
    for (const MemberFile& file : Rows())
        lines.push_back(platform::Format("%-34s %-24s %-24s %s", file.file.c_str(), file.machine.c_str(),
                                         file.address.c_str(), file.StateText().c_str()));
    platform::Print(this, platform::TextPages("Group File Status", std::move(lines)));
}
