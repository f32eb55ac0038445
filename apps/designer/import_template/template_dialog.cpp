/*
 * Edits the entries of a template, keeps them as a TIX file in the data folder and makes frames
 * from them for the sequence that was passed in. m_grid holds the entries, m_name the current
 * file, and m_stored the bytes last read from it or written to it. SaveTemplate compares m_stored
 * with the disk to notice changes made elsewhere. New, Open, the list of names and closing ask
 * MayDropEntries before entries are lost. Work behind a progress window gives no result after
 * Cancel, and the methods then return without taking anything over.
 */
#include "apps/designer/import_template/template_dialog.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QMenuBar>
#include <QPushButton>
#include <QRadioButton>
#include <algorithm>

#include "apps/designer/import_template/template_frame.h"
#include "libs/commondlg/enter_text_dialog.h"
#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/command_button.h"
#include "platform/window/posted_calls.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"

namespace designer {

using namespace platform;

namespace {

constexpr char kTitle[] = "Import Template";

constexpr int kNames = 2972, kGrid = 2971, kCount = 2973, kImportButton = 2976;
constexpr int kPositions[] = {2977, 2978, 2979};  // by AutoPosition

constexpr int kNew = 33102, kOpen = 33103, kSave = 33104, kSaveAs = 33105, kCloseItem = 33106;
constexpr int kImportItem = 33110, kColumnItem = 33111, kRowItem = 33112, kDelete = 33108;

// The file of a template, empty where there is none. Nothing after Cancel.
std::optional<std::string> StoredTemplate(QWidget* parent, const std::string& name) {
    return RunWithProgress(parent, kTitle, [path = TemplatePath(name)](Progress& progress) {
        progress.Report(0, 0, path);
        std::string bytes;
        // A file that cannot be read looks like one that is missing. Where the difference matters,
        // callers also ask MayExist.
        return ReadWhole(path, bytes) ? std::string() : bytes;
    });
}

class NameDialog : public CLxCmnDlgGetString {
public:
    using CLxCmnDlgGetString::CLxCmnDlgGetString;

    void accept() override {
        // SaveData has to come first, as it brings the typed text into m_strText. If either step
        // fails, the dialog stays open.
        if (SaveData() && CheckFileName(m_strText, kNotInFileNames)) CLxCmnDlgGetString::accept();
    }
};

}  // namespace

CDlgImportTemplate::CDlgImportTemplate(CLxTempSequence& made, int most, QWidget* parent)
    : CLxCmnDialog(5293, kTitle, parent),
      m_sign{made.SosData()->rows, made.SosData()->columns, static_cast<tag_LX_SIGN_COLOR>(made.SosData()->color)},
      m_made(made, most),
      m_names(Make<QComboBox>(kNames)),
      m_grid(new CTemplateGridCtrl(kGrid)),
      m_commands(*this) {
    m_names->setMinimumContentsLength(24);
    auto* import = Make<QPushButton>(kImportButton, "&Import");
    SetContents(Column({Row({Make<QLabel>(0, "Template:"), m_names, Stretch(),
                             Group("Auto Position", Row({Make<QRadioButton>(kPositions[0], "&None"),
                                                         Make<QRadioButton>(kPositions[1], "&Column"),
                                                         Make<QRadioButton>(kPositions[2], "&Row")})),
                             Stretch(), Make<QLabel>(kCount), import}),
                        {m_grid, 1}}),
                {{1, "Close"}, {2, "Cancel"}});
    // The commands must exist before the Import button is tied to one of them; the button then
    // shares the action and the condition of the menu item.
    AddCommands();
    BindToCommand(*import, m_commands, kImportItem);
    // The value of AutoPosition is the index into kPositions, so the buttons must keep that order:
    // Right belongs to Column and Below to Row, as in the menu.
    BindChoice({std::begin(kPositions), std::end(kPositions)}, m_grid->autoPosition);
    for (const AutoPosition position : {AutoPosition::None, AutoPosition::Right, AutoPosition::Below})
        OnClick(kPositions[static_cast<int>(position)], [=, this] { SetAutoPosition(position); });
    connect(m_names, &QComboBox::activated, this, [this] {
        // Read before the question, because saving under a new name runs ShowName and changes the
        // current text. ShowName at the end puts the old name back if the person refused or
        // loading failed. `activated` comes from the person alone, so that does not lead back
        // here.
        const std::string name = FromQt(m_names->currentText());
        if (MayDropEntries()) LoadTemplate(name);
        ShowName();
    });
    resize(1100, 560);
    RememberPlace(Restore::PlaceAndSize);
    ShowCount();
    // The names are read aside and may arrive after the dialog is shown; ShowName then sorts them
    // and selects the current one.
    InBackground(this, TemplateNames, [this](const std::vector<std::string>& names) {
        for (const std::string& name : names) m_names->addItem(ToQt(name));
        ShowName();
    });
}

void CDlgImportTemplate::AddCommands() {
    const auto toggle = [this](AutoPosition position) {
        // Choosing the position that is set already goes back to None.
        return [=, this] { SetAutoPosition(m_grid->autoPosition == position ? AutoPosition::None : position); };
    };
    const auto isSet = [this](AutoPosition position) {
        return CheckedIf([=, this] { return m_grid->autoPosition == position; });
    };
    m_commands.Add({
        {kNew, "&New", "", "", [this] { NewTemplate(); }},
        {kOpen, "&Open...", "", "", [this] { OpenTemplate(); }},
        {kSave, "&Save", "", "", [this] { SaveTemplate(); }},
        {kSaveAs, "Save &As...", "", "", [this] { SaveTemplateAs(); }},
        {kCloseItem, "&Close", "", "", [this] { accept(); }},
        {kImportItem, "&Import", "", "", [this] { ImportFrames(); },
         EnabledIf([this] { return !m_grid->Entries().empty(); })},
        {kColumnItem, "Auto &Column Position", "", "", toggle(AutoPosition::Right), isSet(AutoPosition::Right)},
        {kRowItem, "Auto &Row Position", "", "", toggle(AutoPosition::Below), isSet(AutoPosition::Below)},
        {kDelete, "&Delete", "", "", [this] { m_grid->DeleteSelected(); },
         EnabledIf([this] { return !m_grid->SelectedRows().empty(); })},
    });
    auto* bar = new QMenuBar;
    m_commands.AddTo(*bar->addMenu(ToQt("&File")), {kNew, kOpen, kSave, kSaveAs, 0, kCloseItem});
    m_commands.AddTo(*bar->addMenu(ToQt("&Options")), {kImportItem, 0, kColumnItem, kRowItem});
    m_commands.AddTo(*bar->addMenu(ToQt("I&tem")), {kDelete});
    layout()->setMenuBar(bar);
}

void CDlgImportTemplate::SetAutoPosition(AutoPosition position) {
    m_grid->autoPosition = position;
    // Brings the radio buttons in line when the change came from the menu.
    ShowData();
}

// --- Templates

bool CDlgImportTemplate::MayDropEntries() {
    // Text still being typed in a cell has to reach the grid first, or it would not count as a
    // change.
    FinishCell();
    if (!m_grid->IsModified()) return true;
    const PromptAnswer answer = Ask({"File has been modified.\nDo you wish to save?", "Save", PromptIcon::Question,
                                     PromptButtons::YesNoCancel, PromptAnswer::Yes});
    // Yes allows it only if the saving succeeded, No allows it at once, and Cancel does not.
    return answer == PromptAnswer::Yes ? SaveTemplate() : answer == PromptAnswer::No;
}

void CDlgImportTemplate::NewTemplate() {
    if (!MayDropEntries()) return;
    const auto names = RunWithProgress(this, kTitle, [](Progress&) { return TemplateNames(); });
    if (!names) return;
    const std::string name = NewTemplateName(*names);
    if (name.empty()) return Warn("There are too many templates. Save this one under a name of your own.");
    m_name = name;
    // The new name has no file yet. Should one appear before the first save, it differs from this
    // empty text and SaveTemplate asks.
    m_stored.clear();
    m_grid->SetEntries({});
    m_grid->SetModified(false);
    ShowName();
}

void CDlgImportTemplate::OpenTemplate() {
    const auto path = AskForFile(
        {.path = TemplatePath(""), .extension = "TIX", .filters = {{"Template Files (*.TIX)", "*.TIX"}}}, this);
    // The file is chosen before the question about changes, so leaving the file dialog asks
    // nothing more.
    if (!path || !MayDropEntries()) return;
    const std::string name(FileName(*path));
    // LoadTemplate takes a bare name and looks in the data folder. A file from another folder
    // would silently become its namesake there.
    if (!EqualNoCase(*path, TemplatePath(name)))
        return Warn("Templates are opened from the data folder only:\n" + TemplatePath(""));
    LoadTemplate(name);
}

void CDlgImportTemplate::LoadTemplate(const std::string& name) {
    const auto stored = StoredTemplate(this, name);
    if (!stored) return;
    // Nothing has been replaced up to here, so the former template stays as it was.
    if (stored->empty()) return Warn("Unable to open file", "Error");
    m_name = name;
    // The bytes as read, not the entries written anew: SaveTemplate compares them with the file,
    // and a damaged file would differ from its own entries.
    m_stored = *stored;
    bool isWhole = false;
    m_grid->SetEntries(ReadTemplate(m_stored, &isWhole));
    m_grid->SetModified(false);
    ShowName();
    if (!isWhole)
        Warn(name + " is damaged, or of a later version.\nNot all of it is here, and saving would lose the rest.");
}

bool CDlgImportTemplate::SaveTemplate() {
    FinishCell();
    // SaveTemplateAs calls back here, but with a name set, so this does not go round in circles.
    if (m_name.empty()) return SaveTemplateAs();
    const std::string path = TemplatePath(m_name), bytes = WriteTemplate(m_grid->Entries());
    const auto stored = StoredTemplate(this, m_name);
    if (!stored) return false;
    // A file that reads as empty counts as foreign if something may exist there. One that has been
    // deleted is simply written again, without a question.
    const bool isOther = stored->empty() ? MayExist(path) : *stored != m_stored;
    if (isOther && !MayReplaceChanges(path)) return false;
    const auto error = RunWithProgress(this, kTitle, [=](Progress&) { return WriteWhole(path, bytes); });
    // After Cancel it counts as not saved: m_stored and the mark for changes stay as they are.
    if (!error) return false;
    if (*error) return TellFailure(path, *error), false;
    // What was just written is what the next save expects to find.
    m_stored = bytes;
    m_grid->SetModified(false);
    return true;
}

bool CDlgImportTemplate::SaveTemplateAs() {
    NameDialog dialog(this);
    // Offers the name without its extension: "A.TIX" gives "A". Without a dot, rfind returns npos
    // and the whole name remains.
    dialog.m_strText = m_name.substr(0, m_name.rfind('.'));
    std::string name = WithoutEndBlanks(dialog.DoGetString("File Name"));
    if (name.empty()) return false;
    if (!EqualNoCase(ExtensionOf(name), ".TIX")) name += ".TIX";
    // SaveTemplate works on m_name and m_stored, so both are changed before it runs and have to be
    // put back if it fails. Otherwise the next Save would go to the new name.
    const std::string formerName = m_name, formerStored = m_stored;
    // The same name, in upper or lower case, is an ordinary save and needs no question about
    // replacing.
    if (!EqualNoCase(name, m_name)) {
        const auto stored = StoredTemplate(this, name);
        if (!stored) return false;
        if ((!stored->empty() || MayExist(TemplatePath(name))) &&
            !SaysYes(name + " exists already.\nDo you want to replace it?", "", PromptIcon::Warning, PromptAnswer::No))
            return false;
        // The person has agreed to replace this content. With it as the expected state,
        // SaveTemplate does not ask again unless the file changes in between.
        m_stored = *stored;
    }
    m_name = name;
    const bool isSaved = SaveTemplate();
    if (!isSaved) {
        m_name = formerName;
        m_stored = formerStored;
    }
    ShowName();
    return isSaved;
}

void CDlgImportTemplate::ShowName() {
    const QString name = ToQt(m_name);
    // Adds a name that the list lacks, such as that of a new template without a file. Upper and
    // lower case do not count.
    if (!m_name.empty() && m_names->findText(name, Qt::MatchFixedString) < 0) m_names->addItem(name);
    m_names->model()->sort(0);
    // Searched only after sorting, which moves the rows. Without a name, -1 selects nothing.
    m_names->setCurrentIndex(m_name.empty() ? -1 : m_names->findText(name, Qt::MatchFixedString));
}

// --- Frames

void CDlgImportTemplate::ImportFrames() {
    struct Result {
        std::vector<CLxTemplateEntry> entries;
        std::vector<std::byte> bulbs;
        std::string problem;
    };
    FinishCell();
    const auto result =
        RunWithProgress(this, "Template Import", [sign = m_sign, entries = m_grid->Entries()](Progress& progress) {
            // MakeTemplateFrame is given the copy in `made` and may change it; that is how changed
            // entries come back.
            Result made{entries, {}, {}};
            const auto goesOn = [&](int done) { return progress.Report(done, std::ssize(entries)); };
            made.bulbs = MakeTemplateFrame(made.entries, sign, goesOn, made.problem);
            return made;
        });
    if (!result) return;
    // A problem does not rule out a frame: after the warning, the bulbs are still added if there
    // are some.
    if (!result->problem.empty()) Warn(result->problem);
    // If there is no frame, or the sequence does not take it, the grid and the count stay
    // unchanged.
    if (result->bulbs.empty() || !m_made.Add(result->bulbs, 0, 1)) return;
    m_grid->SetEntries(result->entries);
    ShowCount();
}

void CDlgImportTemplate::ShowCount() {
    Control<QLabel>(kCount)->setText(ToQt(Format("Imported: %d", m_made.Count())));
}

void CDlgImportTemplate::accept() {
    // Close and Cancel both ask about changes; if the answer is Cancel, or saving fails, the
    // dialog stays open.
    if (MayDropEntries()) CLxCmnDialog::accept();
}

void CDlgImportTemplate::reject() {
    if (MayDropEntries()) CLxCmnDialog::reject();
}

// Neither Enter nor Escape ends it: both are for its cells.
void CDlgImportTemplate::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    if (key != Qt::Key_Return && key != Qt::Key_Enter && key != Qt::Key_Escape) CLxCmnDialog::keyPressEvent(event);
}

}  // namespace designer
