/*
 * Runs the dialog in which a person picks a data file or a folder, from a tree of servers beside a
 * list of files. The setters fix the types and the starting place; DoFileSelection then fills the
 * controls, runs the dialog and returns the path. A new type goes through ShowTree and a new
 * folder through ShowFolder, and both end in ShowFilesList, which reads in the background. OK goes
 * through accept, CheckPath for typed paths, and Choose, where the mode decides whether the result
 * is taken, questioned, refused or opened.
 */
#include "libs/commondlg/files/file_selection_dialog.h"

#include <QApplication>
#include <QButtonGroup>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QSplitter>
#include <QToolButton>
#include <algorithm>
#include <utility>

#include "libs/commondlg/files/file_answer.h"
#include "libs/commondlg/files/file_programs.h"
#include "libs/commondlg/files/find_dialog.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/path_edit.h"
#include "platform/window/posted_calls.h"
#include "platform/window/progress.h"

using platform::Ask;
using platform::FromQt;
using platform::ListLook;
using platform::Make;
using platform::PromptAnswer;
using platform::PromptButtons;
using platform::ToQt;

namespace {

// Controls are made with these numbers and looked up by them later, so each number may stand for
// one control only.
enum Control {
    kOk = 1,
    kCancel = 2,
    kSearch = 3,
    kTree = 1001,
    kNamesOnly = 1002,
    kDetails = 1003,
    kName = 1008,
    kMenu = 1009,
    kPath = 1011,
    kAge = 1030,
    kFiles = 1062,
    kTypes = 1063,
    kUp = 1070,
    kOneSign = 1080,
};

// The first limits a bare name that is typed, the second the whole field, as a path may be typed
// there, too.
constexpr int kLongestName = 32, kLongestPath = 259;

QToolButton* MakeButton(int number, FileIcon icon, std::string_view tip, std::string_view text = {}) {
    auto* button = Make<QToolButton>(number, text);
    button->setIcon(IconOf(icon));
    button->setToolTip(ToQt(tip));
    button->setAccessibleName(ToQt(tip));
    button->setAutoRaise(true);
    // Reached with the Tab key but not by a click, so a click leaves the focus in the tree or the
    // list.
    button->setFocusPolicy(Qt::TabFocus);
    return button;
}

// Says why not.
bool CheckHasLetterOrDigit(std::string_view name) {
    // An empty name passes without a word. Choose relies on this when it refuses one: it only
    // moves the focus.
    if (name.empty() || HasLetterOrDigit(name)) return true;
    Ask({"A filename must have a letter or a digit.", "Invalid Filename", platform::PromptIcon::Error});
    return false;
}

}  // namespace

CLxCmnDlgFileSel::CLxCmnDlgFileSel(QWidget* parent)
    : CLxCmnDlgDllBase(132, "Select File", parent),
      m_commands(*this),
      m_menu(new QMenu(this)),
      m_tree(new ServerTree(kTree)) {
    m_fileCommands.AddTo(*m_menu);
    m_panes = new QSplitter;
    m_panes->setChildrenCollapsible(false);
    m_panes->addWidget(m_tree);
    m_panes->addWidget(MakeFileList());
    m_panes->setStretchFactor(1, 1);
    // 0 means that no width was kept yet; the splitter then divides the room by itself.
    if (const int width = LastTreeWidth()) m_panes->setSizes({width, width});

    auto* name = Make<platform::PathEdit>(kName);
    name->setMaxLength(kLongestPath);
    // This signal comes from typing and not from setText, so ShowName may put in longer names, and
    // the correction below does not call itself.
    connect(name, &QLineEdit::textEdited, this, [this, name](QString text) {
        // Cuts what was just put in, not the end of the text. With a limit of 32 and 5 characters
        // pasted before 30 others, the surplus is 3 and the cursor at 5: characters 2 to 4 go, and
        // the cursor stands at 2. A text with a backslash is a path and is left alone.
        const int surplus = static_cast<int>(text.size()) - m_longestName;
        if (surplus <= 0 || text.contains(u'\\')) return;
        const int start = std::max(name->cursorPosition() - surplus, 0);  // of what has just been typed
        name->setText(text.remove(start, surplus));
        name->setCursorPosition(start);
    });
    auto* ages = Make<QComboBox>(kAge);
    // The order is that of FileAge, because ShowFilesList casts the index to it.
    for (const char* age : {"today", "last 7 days", "last month", "this month", "any time"}) ages->addItem(ToQt(age));
    ages->setCurrentIndex(static_cast<int>(FileAge::Any));
    QLayout* names = platform::Form({{"File &Name:", name}, {"File &Types:", Make<QComboBox>(kTypes)}});
    QLayout* filters = platform::Form({{"Last &Modified:", ages}});
    SetContents(platform::Column({MakeBar(), {m_panes, 1}, platform::Row({{names, 3}, {filters, 2}})}),
                {{kOk, "O&K"}, {kCancel, "&Cancel"}, {kSearch, "Advanced File &Search ..."}});
    OnClick(kSearch, [this] { Find(); });

    // The handlers reach into the tree, the list and the fields, so they are connected once all of
    // these exist.
    connect(m_tree, &QTreeWidget::itemSelectionChanged, this, [this] { ShowFolder(); });
    // Sent only when the person chooses, so the calls of setCurrentIndex elsewhere do not show the
    // tree a second time.
    connect(Control<QComboBox>(kTypes), &QComboBox::activated, this, [this] { ShowTree(m_tree->Selected()); });
    connect(ages, &QComboBox::activated, this, [this] { ShowFilesList(); });
    resize(840, 520);
    RememberPlace(platform::Restore::PlaceAndSize);
}

QLayout* CLxCmnDlgFileSel::MakeBar() {
    auto* path = Make<QLineEdit>(kPath);
    path->setReadOnly(true);
    path->setFocusPolicy(Qt::ClickFocus);
    auto* up = MakeButton(kUp, FileIcon::Up, "Up One Level", "&Up");
    connect(up, &QToolButton::clicked, this, [this] { m_tree->SelectParent(); });

    auto* names = MakeButton(kNamesOnly, FileIcon::List, "List");
    auto* details = MakeButton(kDetails, FileIcon::Details, "Details");
    for (QToolButton* view : {names, details}) {
        view->setCheckable(true);
        // Pressing one of the two releases the other.
        view->setAutoExclusive(true);
    }
    details->setChecked(true);
    connect(names, &QToolButton::clicked, this, [this] { m_views->Show(ListLook::Names); });
    connect(details, &QToolButton::clicked, this, [this] { m_views->Show(ListLook::Details); });

    auto* oneSign = MakeButton(kOneSign, FileIcon::OneSign, "Show Only Current Sign Type");
    oneSign->setCheckable(true);
    connect(oneSign, &QToolButton::clicked, this, [this](bool isOn) {
        const FilePlace place = m_tree->Selected();
        // Without a sign type in the tree this stays empty, and ShowTree turns the button off
        // again.
        m_signType.reset();
        if (isOn && !place.signType.empty()) m_signType = place.signType;
        ShowTree(place);
    });

    auto* properties = MakeButton(kFileProperties, FileIcon::Properties, "Properties");
    // The default action brings its own icon and replaces that of the button, so the action needs
    // it, too.
    m_commands.SetIcon(kFileProperties, IconOf(FileIcon::Properties));
    properties->setDefaultAction(m_commands.Action(kFileProperties));

    auto* menu = MakeButton(kMenu, FileIcon::Menu, "Files and Folders");
    menu->setMenu(m_menu);
    menu->setPopupMode(QToolButton::InstantPopup);
    menu->setStyleSheet(QStringLiteral("QToolButton::menu-indicator { image: none; }"));
    return platform::Row({new QLabel(ToQt("Path:")), path, up, names, details, properties, oneSign, menu});
}

QWidget* CLxCmnDlgFileSel::MakeFileList() {
    // The type and the icon dereference Kind() whenever they are asked for. Rows are read only for
    // a place with a known extension, which comes from Kind(), so there is one then.
    m_list = new FileList(kFiles, {{"Name", &FileRow::name},
                                   {"Size", &FileRow::Kilobytes, &FileRow::SizeText},
                                   {"Type", [this](const FileRow&) { return Kind()->type; }},
                                   {"Modified", &FileRow::Minute, &FileRow::ModifiedText, Qt::AlignLeft}});
    m_list->SetLook([this](const FileRow&, int column) {
        return column ? platform::CellLook() : platform::CellLook{.icon = IconOfKind(Kind()->extension)};
    });
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    m_list->EditInPlace(0, [this](FileRow& file, const std::string& typed) {
        const std::string name = WithoutEndBlanks(typed);
        // The file itself is renamed first; the row and the name field follow only if that worked.
        if (!CheckHasLetterOrDigit(name) || !m_fileCommands.Rename(file.name, name)) return false;
        file.name = name;
        ShowName(name);
        return true;
    });
    m_list->TurnOrderWithEachClick();
    m_list->header()->setStretchLastSection(false);
    m_list->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    connect(m_list, &QAbstractItemView::doubleClicked, this, [this] {
        // When saving, a double click only selects. The name that it puts into the field still has
        // to be confirmed.
        if (m_mode != LX_FILE_SAVE && m_mode != LX_FILE_SAVE_AS) accept();
    });
    connect(m_list->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] {
        GetListFile();
        m_fileCommands.SelectionChanged();
    });
    return m_views = new platform::ListPages(m_list);
}

// In the tree the menu is about the folder, and no file in it.
void CLxCmnDlgFileSel::contextMenuEvent(QContextMenuEvent* event) {
    if (m_tree->hasFocus()) m_list->clearSelection();
    m_menu->exec(event->globalPos());
}

void CLxCmnDlgFileSel::SetType(tag_LX_FILE_TYPE type) {
    m_kinds = KindsOf(type);
    // SetPath may come before or after this call, as a given path wins either way. SetSignParams
    // has to come after it, since its change to m_start would be lost here.
    if (type == LX_FILE_PALETTE && !m_isStartGiven) m_start = LastPlace(true);
}

void CLxCmnDlgFileSel::SetPath(std::string_view path) {
    // Leaves the start as it was, and it still counts as not given.
    if (path.empty()) return;
    m_start = FilePlace::Parse(path);
    m_isStartGiven = true;
}

bool CLxCmnDlgFileSel::SetSignParams(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color,
                                     tag_LX_PIXEL_TECH pixelTech, bool isPalette) {
    // The two checks of range insert at the front, columns first, so the messages come in the
    // order rows, columns, then these.
    std::vector<std::string> faults = SizeFaults(rows, columns, 8);
    if (columns < kLeastColumns || columns > kMostColumns)
        faults.insert(faults.begin(), "Invalid number of columns.\n");
    if (rows < kLeastRows || rows > kMostRows) faults.insert(faults.begin(), "Invalid number of rows.\n");
    // Each fault has a prompt of its own. A single one leaves both the sign and the start
    // unchanged.
    for (const std::string& fault : faults) Ask({fault});
    if (!faults.empty()) return false;
    m_sign = {static_cast<int>(rows), static_cast<int>(columns), color, pixelTech, isPalette};
    // The library and the file of another sign type are of no use here, so only the server is
    // kept.
    if (m_start.signType != m_sign->Type()) m_start = {.server = m_start.server};
    return true;
}

void CLxCmnDlgFileSel::DeletePreviewMenuItem() {
    m_menu->removeAction(m_commands.Action(kFilePreview));
}

std::string CLxCmnDlgFileSel::DoFileSelection() {
    auto* types = Control<QComboBox>(kTypes);
    types->clear();
    for (const FileKind& kind : m_kinds) types->addItem(IconOfKind(kind.extension), ToQt(kind.title));
    types->setEnabled(types->count() > 1);
    // The remembered extension may be none of the types on offer. The box then stays at its first
    // entry, and the name is dropped below, as it belongs to a file of another type.
    auto started = std::ranges::find(m_kinds, m_start.extension, &FileKind::extension);
    if (started != m_kinds.end()) types->setCurrentIndex(static_cast<int>(started - m_kinds.begin()));
    // Whoever looks for a folder gets a file only when he chooses one.
    if (m_mode == LX_FILE_FOLDER && !m_isStartGiven) m_start.name.clear();
    const bool keepsName = m_mode != LX_FILE_SAVE_AS && started != m_kinds.end();
    ShowName(keepsName ? m_start.name : "");

    // Needs the filled type box, since it asks Kind(), and completes m_start before the tree shows
    // it.
    StartAtSign();
    ShowTree(m_start);
    if (m_mode == LX_FILE_MANAGER) setWindowTitle(ToQt("LxFile"));
    const bool saves = m_mode == LX_FILE_SAVE || m_mode == LX_FILE_SAVE_AS;
    // Whoever opens starts in the list if the place already leads to files, and otherwise in the
    // tree. The cast gives both branches one type.
    QWidget* firstChoice = m_start.LeadsToFiles() ? m_list : static_cast<QWidget*>(m_tree);
    (saves ? Control<QWidget>(kName) : firstChoice)->setFocus();
    // After a question answered with Cancel m_result still holds a path, so the outcome of exec()
    // decides.
    return exec() == Accepted ? m_result : std::string();
}

std::vector<std::string> CLxCmnDlgFileSel::ChosenFiles() const {
    std::vector<std::string> files = {m_result};
    FilePlace place = Chosen();
    std::vector<std::string> names = SelectedFiles();
    // A name was typed, or the files have gone since they were listed and the person wants this one anew.
    if (!std::erase(names, place.name) || !platform::Exists(m_result)) return files;
    for (const std::string& name : names) {
        place.name = name;
        files.push_back(place.Path());
    }
    return files;
}

void CLxCmnDlgFileSel::StartAtSign() {
    const bool needsNoLibrary = Kind() && Kind()->isInServer;
    // The server is filled in only if it is of use: for the folder of a sign or for a kind that
    // lies in the server itself.
    if (m_start.server.empty() && (m_sign || needsNoLibrary))  // nothing was ever chosen
        CLxRegistry::GetDataPath(m_start.server);
    if (m_start.signType.empty() && m_sign) {
        // The type shown decides this anew, whatever SetSignParams was told. It has to be set
        // before Type() is asked for the folder's name.
        m_sign->isPalette = ShowsPalettes();
        if (CLxFiles::IsColorAndPixelTechValid(m_sign->color, m_sign->pixelTech)) {
            m_start.signType = m_sign->Type();
        } else if (m_onlyOneSign) {
            Ask({"Color and pixel technology are invalid."});
        }
    }
    // From here on the tree is filtered by this type, until the button or a change between signs
    // and palettes lifts it.
    if (m_onlyOneSign && !m_start.signType.empty()) m_signType = m_start.signType;
}

const FileKind* CLxCmnDlgFileSel::Kind() const {
    const int index = Control<QComboBox>(kTypes)->currentIndex();
    // The entries of the box follow the order of m_kinds, so one index serves both. The result is
    // null while the box is empty, and callers have to expect that.
    return index < 0 ? nullptr : &m_kinds[index];
}

bool CLxCmnDlgFileSel::ShowsPalettes() const {
    return Kind() && Kind()->extension == "SPX";
}

FilePlace CLxCmnDlgFileSel::Chosen() const {
    FilePlace place = m_tree->Selected();
    place.name = FromQt(Control<QLineEdit>(kName)->text());
    // Blanks at the end go unless a listed file has exactly this name; such a file could not be
    // chosen otherwise.
    if (std::ranges::count(m_list->Rows(), place.name, &FileRow::name) == 0) place.name = WithoutEndBlanks(place.name);
    if (Kind()) place.extension = Kind()->extension;
    return place;
}

void CLxCmnDlgFileSel::ShowTree(const FilePlace& place) {
    // A sign's type among palettes, or the reverse, would leave the tree empty, so the filter is
    // dropped.
    if (m_signType && IsPaletteType(*m_signType) != ShowsPalettes()) m_signType.reset();
    Control<QToolButton>(kOneSign)->setChecked(m_signType.has_value());
    m_tree->Show({.onlyServers = Kind() && Kind()->isInServer, .filter = {ShowsPalettes(), m_signType}}, place);
    // Needed even if the same folder stays selected, since another type means other files.
    ShowFolder();
}

void CLxCmnDlgFileSel::ShowFolder() {
    const std::string folder = m_tree->Selected().Folder();
    Control<QLineEdit>(kPath)->setText(ToQt(folder.empty() ? folder : folder + "\\"));
    ShowFilesList();
}

// What is there already stays until the files have been read, so that the person may go on meanwhile.
void CLxCmnDlgFileSel::ShowFilesList() {
    const FilePlace place = Place();
    // Place() has no name, so typing one does not count as another place. Another age does not
    // either: the old rows stay until the new ones arrive.
    const bool isOther = std::exchange(m_listed, place) != place;
    if (isOther) {
        m_list->SetRows({});
        m_list->sortByColumn(0, Qt::AscendingOrder);
    }
    // Comes before the return, so that m_reading also learns of a change to a place that leads to
    // no files.
    m_reading.Change();
    if (!place.LeadsToFiles()) return;
    const auto age = static_cast<FileAge>(Control<QComboBox>(kAge)->currentIndex());
    // Works on copies of the place and the age, because the person may change the controls while
    // it runs.
    auto read = [=] { return ReadFiles(place.Folder(), place.extension, age); };
    platform::InBackground(m_reading, read, [this](std::vector<FileRow> files) {
        // Asked before the rows are replaced: Chosen() looks at the rows, and a changed selection
        // may write into the name field.
        const std::string name = Chosen().name;
        m_list->SetRows(std::move(files));
        const auto chosen = std::ranges::find(m_list->Rows(), name, &FileRow::name);
        // Selects the file named in the field, unless it is selected already, which spares a
        // selection of several, or the menu is open and about to act on the present one.
        if (chosen != m_list->Rows().end() && std::ranges::count(SelectedFiles(), name) == 0 && !m_menu->isVisible())
            m_list->SelectRow(static_cast<int>(chosen - m_list->Rows().begin()));
    });
}

bool CLxCmnDlgFileSel::GetListFile() {
    const FileRow* file = m_list->Selected();
    // With nothing selected the field keeps what was typed.
    if (file) ShowName(file->name);
    return file;
}

// A file that exists may have a longer name than a person may type.
void CLxCmnDlgFileSel::ShowName(std::string_view name) {
    // A name of 40 characters raises the limit to 40, and the next short one brings it back to 32.
    m_longestName = std::max(kLongestName, static_cast<int>(name.size()));
    Control<QLineEdit>(kName)->setText(ToQt(name));
}

void CLxCmnDlgFileSel::accept() {
    // Cleared first, so that a refusal further on leaves no earlier path behind.
    m_result.clear();
    const FilePlace typed = Chosen();
    const bool isPath = IsPath(typed.name);
    // A path must contain characters that are refused here, so its name is checked in CheckPath,
    // once the folders are split off.
    if (!isPath && !CheckFileName(typed.name)) return;
    const auto found = platform::RunWithProgress(this, "Select File", [typed](platform::Progress& progress) {
        progress.Report(0, 0, typed.Folder());
        return LookFor(typed);
    });
    // Without a result nothing is chosen, and the dialog stays open.
    if (found && (!isPath || CheckPath(*found))) Choose(*found);
}

// Whether the path that was typed leads to a file that can be chosen. Says why not, or goes to the folder.
bool CLxCmnDlgFileSel::CheckPath(const TypedFile& found) {
    const FilePlace& place = found.place;
    // A folder is shown rather than chosen. The search covers the top level of the tree, where the
    // servers stand, and ignores case.
    if (found.isFolder && !m_tree->findItems(ToQt(place.server), Qt::MatchFixedString).empty()) {
        ShowName("");
        ShowTree(place);
        return false;
    }
    // A folder that gets this far lies on no server of the tree.
    if (found.isFolder || !found.hasFolder) {
        const char* const reason = found.isFolder ? "This is none of the file servers." : "The folder was not found.";
        Warn(place.Folder() + "\n" + reason);
        return false;
    }
    // It is not enough that the extension is known; this dialog must offer it.
    if (std::ranges::find(m_kinds, place.extension, &FileKind::extension) == m_kinds.end()) {
        Ask({"Invalid file type.\n"});
        return false;
    }
    return CheckFileName(place.name);
}

void CLxCmnDlgFileSel::Choose(const TypedFile& found) {
    const FilePlace& place = found.place;
    const bool hasName = HasLetterOrDigit(place.name);
    auto chosen = FileChosen::Nothing;
    // A file that exists counts wherever it lies, while a new one needs a place that leads to
    // files.
    if ((found.exists || place.LeadsToFiles()) && hasName) {
        // Kept before any question is asked, so the place is remembered even if the person then
        // cancels.
        if (place.LeadsToFiles()) KeepLastPlace(place);
        m_result = place.Path();
        chosen = found.exists ? FileChosen::ExistingFile : FileChosen::NewFile;
    } else if (m_mode == LX_FILE_FOLDER && !place.server.empty()) {
        // In this mode whatever gives no file but has a server means the folder.
        m_result = place.Folder();
        chosen = FileChosen::Folder;
    }

    auto ask = [this](const char* question) {
        const PromptAnswer answer = Ask(
            {m_result + question, "", platform::PromptIcon::Question, PromptButtons::YesNoCancel, PromptAnswer::Yes});
        // Goes to the base class, as the dialog's own accept would start the search again. After
        // No neither line applies, and the dialog stays open.
        if (answer == PromptAnswer::Yes) QDialog::accept();
        if (answer == PromptAnswer::Cancel) reject();
    };
    switch (AnswerTo(m_mode, chosen)) {
        case FileAnswer::Choose:
            return QDialog::accept();
        case FileAnswer::Refuse:  // leads to what is missing
            if (hasName)
                Ask({std::string("Select the ") + (Kind() && Kind()->isInServer ? "folder" : "library") + " for \"" +
                     place.name + "\" first."});
            else
                CheckHasLetterOrDigit(place.name);
            // The focus goes to what is missing: the name if the place is complete, otherwise the
            // tree.
            return (place.LeadsToFiles() ? Control<QWidget>(kName) : m_tree)->setFocus();
        case FileAnswer::Edit:
            // The dialog stays open. The timer runs as long as a double click may take, so a
            // second accept within that time does not open the file again.
            if (!m_opening.Runs()) OpenFile(this, m_result);
            return m_opening.StartOnce(QApplication::doubleClickInterval());
        case FileAnswer::AskToReplace:
            return ask(
                "\nFile already exists.\nPlease verify that the path and file name are correct.\nYes, File is valid "
                "\nNo, File is not valid \nCancel, Cancel this operation");
        case FileAnswer::AskToCreate:
            // Where only existing files will do, a warning takes the place of the question.
            if (m_mustExist) {
                Warn(m_result + "\nFile not found.");
                return Control<QWidget>(kName)->setFocus();
            }
            return ask("\nFile not found.\nDo you want to create a new file?");
    }
}

// In Qt both accept and reject end here, so the closing work is done whichever way the dialog is
// left.
void CLxCmnDlgFileSel::done(int result) {
    m_fileCommands.Close();
    if (const int width = m_panes->sizes().constFirst(); width != LastTreeWidth()) KeepTreeWidth(width);
    CLxCmnDlgDllBase::done(result);
}

// --- For the commands

FilePlace CLxCmnDlgFileSel::Place() const {
    FilePlace place = Chosen();
    // The folder and the type alone, so that the value is the same for all files in one list.
    place.name.clear();
    return place;
}

std::vector<std::string> CLxCmnDlgFileSel::SelectedFiles() const {
    std::vector<std::string> names;
    for (int row : m_list->SelectedRows()) names.push_back(m_list->Rows()[row].name);
    return names;
}

std::vector<std::string> CLxCmnDlgFileSel::AllFiles() const {
    std::vector<std::string> names;
    for (const FileRow& file : m_list->Rows()) names.push_back(file.name);
    return names;
}

void CLxCmnDlgFileSel::EditName() {
    // Edits in the page that is on view. The pages share the model of the list, so its index
    // serves for either.
    static_cast<QAbstractItemView*>(m_views->currentWidget())->edit(m_list->Model().index(m_list->SelectedRow(), 0));
}

// The file that was found is chosen at once.
void CLxCmnDlgFileSel::Find() {
    CLxCmnDlgFind dialog(this);
    if (Kind()) dialog.SetFileType(Kind()->extension);
    dialog.SetSearchPath(Place().Folder());
    // The files may have changed while the search was open, so they are read again.
    if (dialog.exec() != Accepted) return ShowFilesList();
    const FilePlace found = FilePlace::Parse(dialog.FoundPath());
    const auto kind = std::ranges::find(m_kinds, found.extension, &FileKind::extension);
    if (kind == m_kinds.end()) {
        Ask({"Invalid file type.\n"});
        return;
    }
    // The type comes first, because ShowTree asks for it; the name comes before the tree, because
    // the finished reading selects the file of that name. Then accept finds all three in place.
    Control<QComboBox>(kTypes)->setCurrentIndex(static_cast<int>(kind - m_kinds.begin()));
    ShowName(found.name);
    ShowTree(found);
    accept();
}
