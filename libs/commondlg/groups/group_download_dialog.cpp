/*
 * Lets a person choose a group, a library of one of its signs and files there, then sends them to
 * the group or asks its members how those files stand. The row selected in the tree drives the
 * rest: ShowFolder turns it into a folder for the file list, and Send and GetStatus take their
 * group and paths from both panes through WithFiles, which offers to connect the group first.
 * Services answer later through callbacks, and a busy text keeps both buttons disabled meanwhile.
 * Progress windows can outlive the dialog.
 */
#include "libs/commondlg/groups/group_download_dialog.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <algorithm>
#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/groups/group_service_dialog.h"
#include "libs/commondlg/groups/group_settings.h"
#include "libs/commondlg/groups/kept_splitter.h"
#include "libs/commondlg/groups/send_progress_dialog.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/group_database.h"
#include "platform/base/prompt.h"
#include "platform/files/path.h"

using platform::Column;
using platform::Make;
using platform::PromptIcon;
using platform::Row;
using platform::ToQt;

namespace {

// Entries without a number count on from the one before: kFiles is 1286, kSend 1287, kGetStatus
// 1300. The tests find controls by these numbers, so an entry put in between shifts those after
// it.
enum Number {
    kConnect = 1085,
    kDisconnect,
    kRefresh,

    kGroups = 1285,
    kFiles,
    kSend,
    kFileType = 1292,
    kAlways,
    kFolder,
    kStatusPane = 1298,
    kStatus,
    kGetStatus,
    kBusy,
};

constexpr size_t kLibraryDepth = 4;  // below group, kind of sign, sign and server

constexpr char kShowsStatus[] = "ShowFileStatus";

constexpr struct {
    const char* title;
    const char* extension;
} kFileTypes[] = {
    {"Sequences", "SQX"},      {"Schedules", "SDX"},     {"Scripts", "SCX"},      {"Orvan Seq's", "SEQ"},
    {"DownLoad files", "DLX"}, {"Palette files", "SPX"}, {"All File Types", "*"},
};

// A row below a group: its kind of signs.
ReadBranches KindOfGroup() {
    return Aside([](const TreeWay& above) -> std::vector<Branch> {
        CLxFileGroup::GroupInfo info;
        if (!CLxFileGroup().GetGroupInfo(GetGroup(above[0]), info)) return {};
        const std::string kind = SignTypeText(info.rows, info.columns, info.color);
        return {{kind, "Sign Type : " + kind}};
    });
}

// Depth 0 is the group and depth 1 its kind; signs, servers and libraries follow from depth 2.
// ShowFolder picks names out of a way by these depths, so a new level here moves kLibraryDepth
// too. Groups have no reader of their own, as FindGroups sets the roots.
std::vector<TreeLevel> Levels() {
    std::vector<TreeLevel> levels = {
        {"No Groups Available", [](const Branch& group) { return GroupIcon(group.isConnected); }},
        {"", Always(FileIcon::SignFolder), KindOfGroup()}};
    std::ranges::move(LevelsOfGroupSigns(0), std::back_inserter(levels));
    return levels;
}

}  // namespace

CLxCmnDlgGroupDownload::CLxCmnDlgGroupDownload(QWidget* parent)
    : CLxCmnDlgDllBase(195, "Group File Download", parent),
      m_groups(new BranchTree(kGroups)),
      m_files(new CLxCmnDlgFileListCtrl(kFiles)),
      m_status(new CLxCmnDlgGroupFileStatusListCtrl(kStatus)),
      m_commands(*m_groups) {
    std::vector<const char*> titles;
    for (const auto& type : kFileTypes) titles.push_back(type.title);
    auto* type = MakeChoice(kFileType, titles);
    auto* columns = new KeptSplitter(Qt::Horizontal, "TreeRightEdge", 290);
    columns->addWidget(m_groups);
    columns->addWidget(m_files);
    auto* folder = Make<QLabel>(kFolder);
    // Without this a long path would widen the whole window, since a label asks for the width of
    // its text.
    folder->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    SetContents(Column({
                    {columns, 2},
                    folder,
                    Row({type, Make<QCheckBox>(kAlways, "&Unconditional Copy"), platform::Stretch(),
                         Make<QPushButton>(kSend, "&Send Files"), Make<QPushButton>(kStatusPane)}),
                    {m_status, 1},
                    Row({new GroupServiceButton, Make<QLabel>(kBusy), platform::Stretch(),
                         Make<QPushButton>(kGetStatus, "&Get File Status")}),
                }),
                {platform::kClose});
    LeaveEnterToPanes(*this);
    OnClick(kSend, [this] { Send(); });
    OnClick(kStatusPane, [this] { ShowStatusPane(m_status->isHidden()); });
    OnClick(kGetStatus, [this] { GetStatus(); });
    connect(type, &QComboBox::activated, this, [this] { ShowFolder(); });
    connect(m_groups, &QTreeWidget::itemSelectionChanged, this, [this] { ShowFolder(); });
    resize(860, 520);
    RememberPlace(platform::Restore::PlaceAndSize);

    ShowStatusPane(GetGroupSetting(kShowsStatus, false));
    AddCommands();
    m_groups->Show(Levels(), {}, false, {});
    FindGroups();
}

CLxCmnDlgGroupDownload::~CLxCmnDlgGroupDownload() {
    // isHidden tells the pane's own state. isVisible would be false here whenever the dialog
    // itself is closed, and an open pane would be forgotten.
    SetGroupSetting(kShowsStatus, !m_status->isHidden());
}

// What is on its way goes on, and tells its end. What was cancelled before it began is hidden, and has yet to end it.
void CLxCmnDlgGroupDownload::done(int result) {
    for (const QPointer<QWidget>& sending : std::exchange(m_sendings, {})) {
        if (!sending) continue;
        // setParent hides a window, so its state is noted first and restored after. The new parent
        // keeps it from being deleted along with this dialog, and passing the flags on keeps it a
        // window instead of a pane inside the parent.
        const bool isVisible = sending->isVisible();
        sending->setParent(parentWidget(), sending->windowFlags());
        sending->setVisible(isVisible);
    }
    CLxCmnDlgDllBase::done(result);
}

// ---- Groups

void CLxCmnDlgGroupDownload::AddCommands() {
    const auto isConnected = [this](bool wanted) {
        return platform::EnabledIf(
            [=, this] { return SelectedGroup() != kNoGroup && IsConnected(SelectedGroup()) == wanted; });
    };
    m_commands.Add({
        {kConnect, "&Connect Group", "", "", [this] { Connect(SelectedGroup(), [] {}); }, isConnected(false)},
        {kDisconnect, "&Disconnect Group", "", "",
         [this] {
             SetBusy("Disconnecting...");
             DisconnectGroup(this, SelectedGroup(), [this] { SetBusy(""), FindGroups(); });
         },
         isConnected(true)},
        {kRefresh, "&Refresh", "F5", "", [this] { FindGroups(); }},
    });
    SetPaneMenu(*m_groups, m_commands, {kConnect, kDisconnect, 0, kRefresh});
}

void CLxCmnDlgGroupDownload::FindGroups() {
    KnownGroups()(this, {}, [this](const std::optional<std::vector<Branch>>& groups) {
        m_known = groups.value_or(std::vector<Branch>());
        m_groups->SetRoots(m_known);
        // A selection that outlived SetRoots stays, so refreshing doesn't move the person.
        // Otherwise the first group is chosen, which brings ShowFolder by the signal.
        if (!m_groups->selectedItems().empty() || m_known.empty()) return;
        m_groups->setCurrentItem(m_groups->topLevelItem(0));
        if (m_known.size() == 1) m_groups->topLevelItem(0)->setExpanded(true);
    });
}

int32_t CLxCmnDlgGroupDownload::SelectedGroup() const {
    const TreeWay way = m_groups->Selected();
    // The first name of a way is the group's key, however deep the row lies: with "Lobby\n7" a
    // library four levels down still gives 7.
    return way.empty() ? kNoGroup : GetGroup(way[0]);
}

// Goes by what FindGroups last read and asks nobody, so a menu needn't wait. WithFiles asks the
// service itself, as this may be out of date.
bool CLxCmnDlgGroupDownload::IsConnected(int32_t group) const {
    return std::ranges::any_of(
        m_known, [group](const Branch& known) { return GetGroup(known.name) == group && known.isConnected; });
}

void CLxCmnDlgGroupDownload::Connect(int32_t group, std::function<void()> connected) {
    SetBusy("Connecting...");
    ConnectGroup(this, group, [=, this](bool isConnected) {
        // Comes before connected(), which may set a busy text of its own: GetStatus does, and
        // clearing afterwards would wipe it and enable the buttons too early.
        SetBusy("");
        FindGroups();
        if (isConnected) connected();
    });
}

// ---- Files

// Its service knows the sign's folder.
void CLxCmnDlgGroupDownload::ShowFolder() {
    const TreeWay way = m_groups->Selected();
    m_asking.Change();
    const auto show = [this](const std::string& folder) {
        m_folder = folder;
        Control<QLabel>(kFolder)->setText(ToQt(folder));
        const int type = Control<QComboBox>(kFileType)->currentIndex();
        m_files->Refresh(folder, folder.empty() ? "" : kFileTypes[type].extension);
    };
    // A way down to a library has five names, from [0] the group to [4] the library; shorter ones
    // have no folder.
    if (way.size() <= kLibraryDepth) return show("");
    AskService(
        m_asking, "Local",
        [sign = way[kLibraryDepth - 2]](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); },
        [=](const SignSetup& setup) {
            // For a Mono1 sign of 16 rows and 80 columns, server C:\Orvid and library Default, the
            // folder is C:\Orvid\16x80.Mono1.I.Sign\Default.Lib in the tests.
            const std::string sign = CLxFiles().BuildSign(
                static_cast<uint32_t>(setup.rows), static_cast<uint32_t>(setup.columns), setup.color, setup.pixelTech);
            show(platform::Join(platform::Join(way[kLibraryDepth - 1], sign + ".Sign"), way[kLibraryDepth] + ".Lib"));
        },
        [=](const std::string&) { show(""); });
}

// Group and paths are copied before anything is asked, so what is used is what was selected at the
// click, whatever the person selects while an answer is awaited. A group that is connected goes
// straight to use; another one needs a Yes and a connection that succeeds.
void CLxCmnDlgGroupDownload::WithFiles(const char* noGroup, const char* noFiles, UseFiles use) {
    const std::vector<std::string> paths = m_files->SelectedPaths();
    const int32_t group = SelectedGroup();
    const char* missing = group == kNoGroup ? noGroup : paths.empty() ? noFiles : nullptr;
    if (missing) return Warn(missing);
    const auto ask = [=, this, name = GetGroupName(m_groups->Selected()[0])](bool isConnected) {
        if (isConnected) return use(group, paths);
        const std::string question = name + " is not currently connected!  Do you wish to connect this group?";
        if (SaysYes(question, "", PromptIcon::Warning)) Connect(group, [=] { use(group, paths); });
    };
    AskService(
        this,
        [group](CLxCmnGS& groups, bool& isConnected) {
            isConnected = groups.IsGroupConnected(group);
            return true;
        },
        ask);
}

void CLxCmnDlgGroupDownload::Send() {
    WithFiles("Must select a valid group!", "Must select file(s) to download!",
              [this](int32_t group, const std::vector<std::string>& paths) {
                  auto* sending =
                      new CLxCmnDlgGroupDwnldProg(this, group, paths, Control<QCheckBox>(kAlways)->isChecked());
                  m_sendings.push_back(sending);
                  sending->show();
              });
}

void CLxCmnDlgGroupDownload::GetStatus() {
    // Without a group this is passed over, so that WithFiles can say that the group is missing.
    if (SelectedGroup() != kNoGroup && m_folder.empty()) return Warn("Must select a valid server, sign, and library!");
    WithFiles("Must select a group!", "Must select file(s) to receive status!",
              [this](int32_t group, const std::vector<std::string>& paths) {
                  SetBusy("Asking the members...");
                  m_status->Refresh(group, paths, [this] { SetBusy(""); });
              });
}

void CLxCmnDlgGroupDownload::ShowStatusPane(bool isShown) {
    m_status->setVisible(isShown);
    Control<QWidget>(kGetStatus)->setVisible(isShown);
    Control<QPushButton>(kStatusPane)->setText(ToQt(isShown ? "<< File Status" : "&File Status >>"));
}

// An empty text is also what enables the buttons, so a path that sets a text has to end with
// SetBusy("").
void CLxCmnDlgGroupDownload::SetBusy(std::string_view what) {
    Control<QLabel>(kBusy)->setText(ToQt(what));
    for (int button : {kSend, kGetStatus}) Control<QWidget>(button)->setEnabled(what.empty());
}
