/*
 * Lets the operator fill the places of a page group, and choose or begin groups. The configuration
 * holds the name of the current group; the list shows what that group's file says about its
 * places, and is read anew after each change. FillGroups leads to GroupChosen and that to
 * FillPages, so a refill of the groups brings the pages up to date as well. Commands work on the
 * selected row, whose first two texts give the place and the page. A page gets into a place either
 * directly through Put or through the properties dialog.
 */
#include "apps/display/page_config_dialog.h"

#include <QComboBox>
#include <QPushButton>
#include <algorithm>

#include "apps/display/display_pages.h"
#include "apps/display/edit_page_dialog.h"
#include "libs/commondlg/enter_text_dialog.h"
#include "libs/commondlg/files/file_place.h"
#include "libs/datafile/display_group.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/command_button.h"

namespace display {

using platform::Ask;
using platform::EqualNoCase;
using platform::Format;
using platform::FromQt;
using platform::Make;
using platform::ToQt;

namespace {

// Controls are found again by these numbers, as in Control<QComboBox>(kGroup), so each must be
// unique within its dialog.
enum Number { kName = 1001, kGroup, kPages };
enum Command { kNewGroup = 1010, kNewPage, kLoadPage, kProperties, kClearPage, kRemoveFiles, kSendFiles, kGetFiles };

// The titles stand in the order in which Describe fills a PagePlace. SelectedPlace and
// SelectedPage rely on the first two columns.
constexpr std::array kTitles = {"Page",    "Page Filename", "Page Type",      "Rows",          "Cols",
                                "Service", "Sign",          "Interface Name", "Interface Port"};

// Places count from 0 here and from 1 on the screen. A free place has only its number, and its
// other texts stay empty. Ports are shown one higher, too: 0 becomes "RTD 1", and a negative one
// is left blank.
PagePlace Describe(int place, const std::string& name) {
    PagePlace texts = {std::to_string(place + 1), name};
    if (name.empty()) return texts;
    const CLxFileDCPage page = DisplayPage(name).file;
    const int port = page.GetRequestPort();
    return {texts[0],
            name,
            page.GetPageType(),
            std::to_string(page.GetGridRows()),
            std::to_string(page.GetGridCols()),
            page.GetServiceName(),
            page.GetSignName(),
            page.GetInterfaceName(),
            port < 0 ? "" : Format("RTD %d", port + 1)};
}

}  // namespace

// --- The name of a page

CLxDsplyDlgPageName::CLxDsplyDlgPageName(std::string name, QWidget* parent)
    : CLxCmnDialog(161, "Select Page Name", parent), m_strName(std::move(name)) {
    auto* names = Make<QComboBox>(kName);
    platform::TakeTyped(*names);
    names->setMinimumContentsLength(28);
    for (const std::string& page : NamesInDataFolder("dcp")) names->addItem(ToQt(page));
    names->setCurrentText(ToQt(m_strName));
    SetContents(platform::Form({{"&Page Name:", names}}));
}

bool CLxDsplyDlgPageName::SaveData() {
    auto* names = Control<QComboBox>(kName);
    m_strName = FromQt(names->currentText().trimmed());
    if (m_strName.empty()) return Refuse(kName, "Must select or enter a valid page name!");
    if (!CheckFileName(m_strName, kNotInFileNames)) return false;
    // MatchFixedString ignores case, so "intro" typed where "Intro" is listed means the existing
    // page and not a new one.
    m_bNew = names->findText(names->currentText().trimmed(), Qt::MatchFixedString) < 0;
    return true;
}

// --- The places of a group

CLxDsplyDlgPageConfig::CLxDsplyDlgPageConfig(QWidget* parent)
    : CLxCmnDialog(106, "Display Page Configuration", parent),
      m_pages(new platform::List<PagePlace>(kPages, platform::TextColumns<PagePlace>(kTitles))),
      m_commands(*this) {
    // The conditions are looked at again through m_commands.Update(), which runs when the
    // selection changes and after each refill. hasPlace also keeps the commands that need a place
    // from running without a selected row, which SelectedPlace could not bear.
    const auto hasPage = platform::EnabledIf([this] { return !SelectedPage().empty(); });
    const auto hasPlace = platform::EnabledIf([this] { return m_pages->Selected() != nullptr; });
    m_commands.Add({
        {kNewPage, "&Add New Page...", "", "Put a page into a free place", [this] { AddNewPage(); }, hasPlace},
        {kLoadPage, "Loa&d Page...", "", "Put a page into the selected place and edit it", [this] { LoadPage(); },
         hasPlace},
        {kProperties, "&Properties...", "", "Change the settings of the page",
         [this] { EditPageProperties(SelectedPage(), false); }, hasPage},
        {kClearPage, "C&lear Page", "", "Empty the place; the page can be loaded again", [this] { ClearPage(); },
         hasPage},
        {kRemoveFiles, "&Remove Files", "", "", [this] { ManageFiles(LX_DSPLYFM_REMOVE); }},
        {kSendFiles, "&Send to Floppy", "", "", [this] { ManageFiles(LX_DSPLYFM_SEND); }},
        {kGetFiles, "Get from &Floppy", "", "", [this] { ManageFiles(LX_DSPLYFM_GET); }},
        {kNewGroup, "Add &New Group...", "", "Begin a group of pages", [this] { AddNewGroup(); }},
    });
    const auto button = [this](int command) {
        auto* made = Make<QPushButton>(command);
        platform::BindToCommand(*made, m_commands, command);
        return made;
    };
    // The context menu policy below builds the list's menu from the actions added to it here.
    for (int command : {kNewPage, kLoadPage, kProperties, kClearPage}) m_pages->addAction(m_commands.Action(command));
    auto* files = platform::Group("Display File Management",
                                  platform::Column({button(kRemoveFiles), button(kSendFiles), button(kGetFiles)}));
    auto* buttons = platform::Column(
        {button(kNewPage), button(kLoadPage), button(kProperties), button(kClearPage), platform::Stretch(), files});
    m_pages->setContextMenuPolicy(Qt::ActionsContextMenu);
    m_pages->setSelectionMode(QAbstractItemView::SingleSelection);
    connect(m_pages->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { m_commands.Update(); });
    // A double click on a free place starts a new page, and on a taken one opens its properties.
    connect(m_pages, &QAbstractItemView::doubleClicked, this,
            [this] { m_commands.Run(SelectedPage().empty() ? kNewPage : kProperties); });

    auto* groups = Make<QComboBox>(kGroup);
    groups->setMinimumContentsLength(24);
    // The signal activated comes only when the user chooses, not when code sets the index. That is
    // why FillGroups calls GroupChosen itself.
    connect(groups, &QComboBox::activated, this, [this] { GroupChosen(); });
    SetContents(platform::Column(
                    {platform::Row({platform::Form({{"&Group:", groups}}), button(kNewGroup), platform::Stretch()}),
                     {platform::Row({{m_pages, 1}, buttons}), 1}}),
                {platform::kClose, platform::kHelp});
    RememberPlace(platform::Restore::PlaceAndSize);
    resize(1140, 420);
    FillGroups();
}

void CLxDsplyDlgPageConfig::FillGroups() {
    auto* groups = Control<QComboBox>(kGroup);
    groups->clear();
    for (const std::string& name : NamesInDataFolder("dcg")) groups->addItem(ToQt(name));
    // A group that is not in the list gives -1, which is raised to 0: the first group is shown,
    // and GroupChosen then saves it as the current one. With no groups at all the text stays empty
    // and nothing is saved.
    groups->setCurrentIndex(std::max(0, groups->findText(ToQt(m_config.GetGroupName()), Qt::MatchFixedString)));
    GroupChosen();
}

void CLxDsplyDlgPageConfig::GroupChosen() {
    const std::string group = FromQt(Control<QComboBox>(kGroup)->currentText());
    // The configuration is written only when the group really differs, so a plain refill leaves
    // the file alone.
    if (!group.empty() && group != m_config.GetGroupName()) SetGroup(group);
    FillPages();
}

void CLxDsplyDlgPageConfig::SetGroup(const std::string& name) {
    m_config.ReadConfigData();  // another one may have been chosen meanwhile
    m_config.SetGroupName(name);
    if (!m_config.WriteConfigData()) Ask({"The group could not be saved."});
}

void CLxDsplyDlgPageConfig::FillPages() {
    std::vector<PagePlace> places;
    for (int i = 0; const std::string& name : CLxFileDCGroup(m_config.GetGroupName()).ReadPageNames())
        places.push_back(Describe(i++, name));
    m_pages->SetRows(std::move(places));
    // With no row selected after the refill, the first one is taken, so that the commands have a
    // place to work on.
    if (!m_pages->Selected()) m_pages->SelectRow(0);
    m_commands.Update();
}

void CLxDsplyDlgPageConfig::AddNewGroup() {
    const std::string name = WithoutEndBlanks(CLxCmnDlgGetString(this).DoGetString("New Group Name:"));
    if (name.empty() || !CheckFileName(name, kNotInFileNames)) return;
    const auto groups = NamesInDataFolder("dcg");
    // Names are compared without case: "main" does not begin a second group beside "Main", but
    // chooses the one that is there.
    const bool isNew = std::ranges::none_of(groups, [&](const std::string& group) { return EqualNoCase(group, name); });
    CLxFileDCGroup group(name);  // one that is there all the same keeps its pages
    // Reading place 0 and writing it back saves the new group before it becomes the current one.
    // If either step fails, the current group stays as it was.
    if (isNew && !(group.ReadPage(0) && group.WritePage(0))) {
        Ask({"The group could not be saved."});
        return;
    }
    // This has to come before FillGroups, which selects the group that the configuration names.
    SetGroup(name);
    FillGroups();
}

// Put and EditPageProperties take the name from here and not from the configuration, so a page
// always has a group to go to: without a current group it is "Default".
std::string CLxDsplyDlgPageConfig::Group() {
    if (m_config.GetGroupName().empty()) {
        m_config.SetGroupName("Default");
        std::ignore = m_config.WriteConfigData();  // it is the default, then, as often as somebody asks
    }
    return m_config.GetGroupName();
}

// Needs a selected row, as the pointer is not checked. The place is read back from the shown
// number, "3" giving 2, and does not depend on where the row stands.
int CLxDsplyDlgPageConfig::SelectedPlace() const {
    return platform::LeadingInt((*m_pages->Selected())[0]) - 1;
}

std::string CLxDsplyDlgPageConfig::SelectedPage() const {
    const PagePlace* place = m_pages->Selected();
    return place ? (*place)[1] : std::string();
}

// Writes a page name, or an empty one, into the selected place. The file is read first and
// compared with what the list shows; if somebody has changed the place since, or it can't be read,
// nothing is written. The list is then refilled before the message, so the operator sees the
// present state behind it.
void CLxDsplyDlgPageConfig::Put(const std::string& page) {
    CLxFileDCGroup group(Group());
    const int place = SelectedPlace();
    if (!group.ReadPage(place) || group.GetPageName() != SelectedPage()) {
        FillPages();
        Ask({kPageOfOthers});
        return;
    }
    group.SetPageName(page);
    if (!group.WritePage(place)) Ask({"The group could not be saved."});
    FillPages();
}

// No page loses its place to a new one, unless all are taken.
void CLxDsplyDlgPageConfig::AddNewPage() {
    // On a taken place the selection moves to the first free one. Only when there is none is the
    // operator asked, and the selection then stays on the page to be replaced. Nothing is written
    // before the dialogs that follow are accepted.
    if (!SelectedPage().empty()) {
        const auto& places = m_pages->Rows();
        const auto free = std::ranges::find_if(places, [](const PagePlace& place) { return place[1].empty(); });
        if (free != places.end())
            m_pages->SelectRow(static_cast<int>(free - places.begin()));
        else if (!platform::SaysYes("Clear page " + SelectedPage() + "?"))
            return;
    }
    // The selection may have moved by now: on a free place the name starts empty, otherwise with
    // the page to be replaced.
    CLxDsplyDlgPageName dialog(SelectedPage(), this);
    if (dialog.exec() != Accepted) return;
    // A new page first needs its settings, so it goes through the properties dialog; an existing
    // one is put in place as it is.
    dialog.m_bNew ? EditPageProperties(dialog.m_strName, true) : Put(dialog.m_strName);
}

// Unlike AddNewPage, this keeps to the selected place even if it is taken, and opens the
// properties for an existing page as well.
void CLxDsplyDlgPageConfig::LoadPage() {
    CLxDsplyDlgPageName dialog("", this);
    if (dialog.exec() == Accepted) EditPageProperties(dialog.m_strName, dialog.m_bNew);
}

void CLxDsplyDlgPageConfig::ClearPage() {
    // Only the name in the group is emptied; the page's own file is not touched.
    if (platform::SaysYes("Clear page " + SelectedPage() + "?")) Put("");
}

void CLxDsplyDlgPageConfig::ManageFiles(LX_DSPLYFM_MODE mode) {
    // Moving or removing files can change which groups there are, so the groups are read again and
    // not just the pages.
    if (CLxCmnDlgDsplyFileMgr(mode, this).exec() == Accepted) FillGroups();
}

void CLxDsplyDlgPageConfig::EditPageProperties(const std::string& page, bool isNew) {
    CLxDsplyDlgEditPage(Group(), SelectedPlace(), page, isNew, this).exec();
    // Refilled whatever the dialog returned, since Group() may have made "Default" the current
    // group even before it opened.
    FillGroups();
}

}  // namespace display
