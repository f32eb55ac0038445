/*
 * Shows services and groups with their signs in a tree, and beside it the files of one folder.
 * Selections go out through m_hears, while the folder comes in through ShowFolder, which reads it
 * in the background: names first, then details if they are wanted. ShowFolder drops what is
 * pending for the former folder before it starts. LookForMissing reads open branches again that
 * are empty, and at longer intervals the roots and a folder that had no files.
 */
#include "apps/display/files_view.h"

#include <QApplication>
#include <QHeaderView>
#include <algorithm>
#include <iterator>
#include <utility>

#include "apps/display/large_text.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/groups/group_branches.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/signs/known_services.h"
#include "libs/commondlg/signs/sign_branches.h"
#include "platform/files/path.h"
#include "platform/window/controls.h"

namespace display {

namespace {

std::vector<platform::ListColumn<SignFile>> ColumnsOf(FileType type) {
    if (type == FileType::Schedule)
        return {{"Filename", &SignFile::name},
                {"Size", &SignFile::size, &SignFile::KilobytesText},
                {"Modified", &SignFile::writeTime, &SignFile::ModifiedText}};
    return {{"Filename", &SignFile::name},
            {"Frames", &SignFile::frames},
            {"Seconds", &SignFile::milliseconds, &SignFile::SecondsText},
            {"Modified", &SignFile::writeTime, &SignFile::ModifiedText}};
}

constexpr char kGroups[] = "Groups\n";  // no service has such a name
constexpr int kPauseForMissing = 1000;  // milliseconds between two looks for services and signs that were not there
constexpr int kLooksForAll = 5;         // then those that were there may have gone, or have a fault by now

std::vector<TreeLevel> GroupLevels() {
    std::vector<TreeLevel> levels = {
        {"", [](const Branch&) { return GroupIcon(); }},
        {"No Groups Available", [](const Branch& group) { return GroupIcon(group.isConnected); }, KnownGroups(),
         "No Groups Available", "\"Group\", \"Edit Groups\" makes one."},
    };
    std::ranges::move(LevelsOfGroupSigns(1), std::back_inserter(levels));
    return levels;
}

}  // namespace

FilesView::FilesView(Hears hears) : m_hears(std::move(hears)), m_tree(new BranchTree(kTree)) {
    setChildrenCollapsible(false);
    setFocusProxy(m_tree);
    Enlarge(*this, 1.25);
    m_tree->header()->setStretchLastSection(false);
    m_tree->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    addWidget(m_tree);
    MakeList(m_type);
    connect(m_tree, &QTreeWidget::itemSelectionChanged, this, [this] { m_hears.placeChanged(); });
    m_missing.Start(kPauseForMissing);
    m_dialled.Initialize([this, post = platform::Post(this)] { post([this] { FindServices(); }); });
}

// A list has its columns for good.
void FilesView::MakeList(FileType type) {
    m_type = type;
    // Deleting the old pages takes them out of the splitter, so the new ones are its second widget
    // again, which the stretch factor for index 1 counts on. The first time there is nothing to
    // delete.
    delete std::exchange(m_pages, nullptr);
    m_list = new platform::List<SignFile>(kFileList, ColumnsOf(type));
    m_list->SetLook([icon = IconOfKind(ExtensionOf(type))](const SignFile&, int column) {
        return column ? platform::CellLook() : platform::CellLook{.icon = icon};
    });
    m_list->setSelectionMode(QAbstractItemView::SingleSelection);
    m_list->RememberColumns(type == FileType::Schedule ? "Schedules" : "Sequences");
    m_pages = new platform::ListPages(m_list);
    m_pages->setMinimumWidth(fontMetrics().averageCharWidth() * 20);  // the tree gives way before names are cut off
    addWidget(m_pages);
    setStretchFactor(1, 1);
    platform::LeadTabKeyThrough(*m_pages, *m_tree);
    connect(m_list, &QAbstractItemView::doubleClicked, this, [this] { m_hears.fileOpened(); });
    connect(m_list->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { m_hears.fileChanged(); });
}

void FilesView::ShowServices(const Selection& place) {
    std::vector<TreeLevel> levels = SignLevels(SignSource::Services);
    levels[1].unknown = levels[3].unknown = "Not available";
    std::vector<TreeLevel> groupLevels = GroupLevels();
    // The same two levels as above, sign and library, but one step deeper: a way through the
    // groups starts with kGroups and the group, where the other has only the service.
    groupLevels[2].unknown = groupLevels[4].unknown = "Not available";
    m_tree->SetLevelsOf(kGroups, std::move(groupLevels));
    TreeWay way = {place.service, place.sign, place.server, place.library};
    if (const std::string group = GroupKey(place.group); !group.empty())
        way = {kGroups, group, place.sign, place.server, place.library};
    // The way ends at its first empty part, since nothing below can be found without it: a service
    // and a sign without a server leave two steps, even if a library is given. If the first part
    // is empty, so is the way, and the first root is opened instead.
    way.erase(std::ranges::find(way, ""), way.end());
    m_tree->Show(std::move(levels), WithGroups(SignServices(SignSource::Services)), false, way);
    if (way.empty() && m_tree->topLevelItemCount()) m_tree->topLevelItem(0)->setExpanded(true);
    FindServices();
}

void FilesView::FindServices() {
    m_services = ConfiguredServices();
    FindSignServices(this, SignSource::Services,
                     [this](const std::vector<Branch>& all) { m_tree->SetRoots(WithGroups(all)); });
}

// Somebody may be setting up a computer just now, or its first sign, disks may come late, and services may stop.
void FilesView::LookForMissing() {
    if (!isVisible()) return;
    if (ConfiguredServices() != m_services) FindServices();
    const bool isForAll = ++m_looks % kLooksForAll == 0;
    using Open = BranchTree::Open;
    for (const TreeWay& way : m_tree->OpenRows(isForAll ? Open::EmptyAndRoots : Open::Empty))
        if (way != TreeWay{kGroups} && !AwaitsService(m_tree, GetService(way[0]))) m_tree->ReadAgain(way);
    // Taken out of the member before it is called, because ShowFolder clears m_lookAgain and may
    // set it anew. The closure, whose folder and file are passed by reference, has to outlive that
    // call.
    if (isForAll && m_lookAgain) std::exchange(m_lookAgain, {})();
}

std::vector<Branch> FilesView::WithGroups(std::vector<Branch> services) {
    // Comes before the groups are added, as the list is never empty after that.
    if (services.empty()) services.push_back({"", "No Local Services"});
    services.push_back({kGroups, "Groups"});
    return services;
}

void FilesView::ReadGroups() {
    m_tree->ReadAgain({kGroups});
}

FilesView::Part FilesView::SelectedPart() const {
    const TreeWay way = m_tree->Selected();
    if (way.empty() || way[0] != kGroups) return Part::Services;
    return way.size() == 1 ? Part::AllGroups : Part::Group;
}

FilesView::Place FilesView::SelectedPlace() const {
    TreeWay way = m_tree->Selected();
    if (SelectedPart() == Part::AllGroups) return {};
    std::string group;
    if (SelectedPart() == Part::Group) {
        // Taken before the first step is erased. For kGroups, group G and sign S, the way becomes
        // G, S and then Local, S; resizing fills up the server and the library with empty text.
        group = way[1];
        way.erase(way.begin());
        way[0] = "Local";
    }
    way.resize(4);
    return {group, way[0], way[1], way[2], way[3]};
}

void FilesView::ShowFolder(const std::string& folder, FileType type, bool withDetails, const std::string& file) {
    if (type != m_type) MakeList(type);
    m_pages->Show(withDetails ? platform::ListLook::Details : platform::ListLook::Names);
    // For the same folder the old rows stay until the new ones are read, so the selection is still
    // there for ShowFiles to keep.
    if (folder != m_folder) m_list->SetRows({});
    m_folder = folder;
    m_lookAgain = {};
    m_reading.Change();
    m_late.Stop();
    if (folder.empty()) return;

    // Whoever comes back to the window with a double click finds the rows where they were until it is done.
    const auto show = [this, file](std::vector<SignFile> files) {
        // The same names in the same order move no row, so new frames or times go in at once. A
        // file that was added or has gone makes the change wait.
        const auto& rows = m_list->Rows();
        if (rows.empty() || std::ranges::equal(rows, files, {}, &SignFile::name, &SignFile::name))
            return ShowFiles(std::move(files), file);
        m_showLate = [=, this] { ShowFiles(files, file); };
        m_late.StartOnce(QApplication::doubleClickInterval());
    };
    // Names are there at once; frames and times take a look into each file.
    platform::InBackground(
        m_reading, [=] { return ReadSignFiles(folder, type, false); },
        [=, this](std::vector<SignFile> files) {
            if (files.empty()) m_lookAgain = [=, this] { ShowFolder(folder, type, withDetails, file); };
            // If rows are there and details are wanted, the bare names are left out; they would
            // blank the frames and times shown until the second reading is done.
            if (m_list->Rows().empty() || !withDetails) show(std::move(files));
            if (withDetails)
                platform::InBackground(
                    m_reading, [=, known = m_list->Rows()] { return ReadSignFiles(folder, type, true, known); }, show);
        });
}

void FilesView::ShowFiles(std::vector<SignFile> files, const std::string& file) {
    // What is selected now goes before the file asked for, because the operator may have chosen
    // another one while the folder was being read.
    const std::string selected = File().empty() ? file : File();
    m_list->SetRows(std::move(files));
    if (File() == selected) return;
    // Selecting a row tells m_hears by way of the selection model. If the file has gone there is
    // no row to select, and the change is told directly.
    const auto row = std::ranges::find(m_list->Rows(), selected, &SignFile::name);
    if (row != m_list->Rows().end())
        m_list->SelectRow(static_cast<int>(row - m_list->Rows().begin()));
    else
        m_hears.fileChanged();
}

std::string FilesView::File() const {
    const SignFile* file = m_list->Selected();
    return file ? file->name : std::string();
}

std::string FilesView::FilePath() const {
    const std::string file = File();
    return file.empty() ? file : platform::Join(m_folder, file + "." + std::string(ExtensionOf(m_type)));
}

}  // namespace display
