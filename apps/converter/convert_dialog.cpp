#include "apps/converter/convert_dialog.h"

#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QPushButton>
#include <algorithm>

#include "apps/converter/question_dialogs.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/files/create_folders_dialog.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/pictures/picture_kinds.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry_key.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/time/date_text.h"
#include "platform/window/path_edit.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"
#include "platform/window/short_label.h"

namespace converter {

using namespace platform;

namespace {

constexpr char kTitle[] = "Orvid Converter";
constexpr char kProgram[] = "LxConvrt", kSettings[] = "Settings";  // where the folders are kept
constexpr char kOlderFolder[] = "Orvan";  // of a drive: where programs of the older generation keep their files

constexpr int kTyping = 300;  // milliseconds from a key until a folder is listed
constexpr int kPeriod = 100;  // at which the progress is looked at, in milliseconds
constexpr int kSteps = 1000;  // of a progress bar

std::string SizeText(const SourceFile& file) {
    return std::to_string(file.size / 1024) + " KB";
}
std::string TimeText(const SourceFile& file) {
    return DateText("MM/dd/yy hh:mm tt", LocalTimeOf(file.writeTime));
}

// As many of them as there is room for.
std::string Listed(const std::vector<std::string>& names, size_t most) {
    std::string listed;
    for (size_t i = 0; i < std::min(names.size(), most); ++i) listed += (i ? ", " : "") + names[i];
    return listed + (names.size() > most ? ", ..." : "");
}

void ShowShare(QProgressBar& bar, int64_t done, int64_t total) {
    bar.setRange(0, total > 0 ? kSteps : 0);
    if (total > 0) bar.setValue(static_cast<int>(done * kSteps / total));
}

}  // namespace

CConvertDialog::CConvertDialog() : CLxCmnDialog(102, kTitle) {
    setWindowFlags(Qt::Window);
    m_preview = new SourcePreview(m_choice, [this] {
        PlaceArea();
        BeginAdjusting();
    });
    m_preview->hide();
    auto* files = MakeFiles();
    auto* column = Column({{files, 3}, MakeDestination(), {m_preview, 2}, MakeCommands(), m_progress = MakeProgress()});
    m_progress->hide();
    column->setContentsMargins(12, 12, 12, 12);
    column->setSpacing(10);
    setLayout(column);
    LeaveEnterToPanes(*this);
    AddHandlers();
    resize(680, 480);
    RememberPlace(Restore::PlaceAndSize);

    CLxRegistryKey key;
    std::string source, destination;
    if (key.OpenUserRegistryKey(kProgram, kSettings)) {
        key.GetRegistryString("Source_Dir", source);
        key.GetRegistryString("Dest_Server", destination);
    }
    SetFolder(kSource, source);
    SetFolder(kDestination, destination);
    FillFileList();
    UpdateButtons();
}

CConvertDialog::~CConvertDialog() {
    if (isVisible()) done(Rejected);
}

void CConvertDialog::reject() {
    constexpr char kQuestion[] = "Files are being converted.\nDo you want to stop that?";
    if (!m_engine || Program::IsSessionOver() || SaysYes(kQuestion, "", PromptIcon::Warning, PromptAnswer::No))
        CLxCmnDialog::reject();
}

// Whoever closes the window while files are converted has cancelled that.
void CConvertDialog::done(int result) {
    if (m_engine) m_engine->Cancel();
    if (m_adjust) m_adjust->reject();
    SetShown(*m_progress, false);
    HidePreview();
    KeepFolders();
    CLxCmnDialog::done(result);
}

void CConvertDialog::KeepFolders() const {
    CLxRegistryKey key;
    if (!key.CreateUserRegistryKey(kProgram, kSettings)) return;
    key.SetRegistryString("Source_Dir", Folder(kSource));
    key.SetRegistryString("Dest_Server", Folder(kDestination));
}

// --- What it looks like

QLayout* CConvertDialog::MakeFiles() {
    m_files = new List<SourceFile>(kFiles, {{"Name", &SourceFile::name},
                                            {"Size", &SourceFile::size, SizeText},
                                            {"Modified", &SourceFile::writeTime, TimeText, Qt::AlignLeft}});
    m_files->sortByColumn(0, Qt::AscendingOrder);
    m_files->TurnOrderWithEachClick();
    auto* foreign = Make<QLabel>(kForeign);
    foreign->setWordWrap(true);
    foreign->hide();
    return Column({Form({{"&Source Directory:",
                          Row({{Make<PathEdit>(kSource), 1}, Make<QPushButton>(kBrowseSource, "&Browse")})}}),
                   Row({{new QLabel(ToQt("Mark Files to Convert")), 1},
                        Make<QPushButton>(kSelectAll, "Select &All"),
                        Make<QPushButton>(kSelectNone, "Select &None"),
                        Make<QPushButton>(kSelectInvert, "Select &Invert")}),
                   {m_files, 1},
                   foreign});
}

QLayout* CConvertDialog::MakeDestination() {
    return Form({{"L&x Destination Directory:", Row({{Make<PathEdit>(kDestination), 1},
                                                     Make<QPushButton>(kBrowseDestination, "B&rowse"),
                                                     Make<QPushButton>(kCreateFolder, "Create Sign &Folder")})}});
}

QLayout* CConvertDialog::MakeCommands() {
    auto* preview = Make<QPushButton>(kPreview, "&Preview");
    preview->setCheckable(true);
    return Row({platform::MakeQuestionMark(), Make<QPushButton>(kAdjust, "A&djust"), preview,
                Make<QPushButton>(kConvert, "&Convert"), Stretch(), Make<QPushButton>(kAbout, "About..."),
                Make<QPushButton>(kOk.number, "C&lose")});
}

QWidget* CConvertDialog::MakeProgress() {
    return Pane(Column({Row({new QLabel(ToQt("Converting:")), {Make<ShortLabel>(kFileName), 1}, Make<QLabel>(kStatus)}),
                        Make<QProgressBar>(kFileProgress),
                        Row({new QLabel(ToQt("Overall:")),
                             {Make<QProgressBar>(kAllProgress), 1},
                             Make<QPushButton>(kCancelConvert, "Cancel")})}));
}

void CConvertDialog::AddHandlers() {
    // What is marked always lies in the folder that the field shows.
    connect(Control<QLineEdit>(kSource), &QLineEdit::textChanged, this, [this] {
        m_listing.Change();
        m_files->SetRows({});
        UpdateButtons();
        m_typing.StartOnce(kTyping);
    });
    connect(Control<QLineEdit>(kSource), &QLineEdit::editingFinished, this, [this] {
        if (m_typing.Runs()) FillFileList();
    });
    connect(Control<QLineEdit>(kDestination), &QLineEdit::editingFinished, this, [this] { UpdateButtons(); });
    connect(m_files->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { UpdateButtons(); });
    connect(&m_choice, &CaptureChoice::Changed, this, [this] { KeepChoice(); });
    OnClick(kBrowseSource, [this] { OnBrowseSource(); });
    OnClick(kBrowseDestination, [this] { OnBrowseDest(); });
    OnClick(kCreateFolder, [this] { CLxCmnDlgCreateSignFolders(this).exec(); });
    OnClick(kSelectAll, [this] { m_files->selectAll(); });
    OnClick(kSelectNone, [this] { m_files->clearSelection(); });
    OnClick(kSelectInvert, [this] { SelectInvert(); });
    OnClick(kAdjust, [this] { OnAdjust(); });
    OnClick(kPreview, [this] {
        SetShown(*m_preview, Control<QPushButton>(kPreview)->isChecked());
        ShowSource();
    });
    OnClick(kConvert, [this] { OnConvert(); });
    OnClick(kCancelConvert, [this] {
        m_engine->Cancel();
        Control<QWidget>(kCancelConvert)->setEnabled(false);
    });
    OnClick(kAbout, [this] { ShowAbout(kTitle, this); });
    OnClick(kOk.number, [this] { reject(); });
}

// A pane comes below what is there, and the window has as much more room as it takes.
void CConvertDialog::SetShown(QWidget& pane, bool isShown) {
    if (pane.isHidden() != isShown) return;
    const int height = (isShown ? pane.sizeHint().height() : pane.height()) + layout()->spacing();
    pane.setVisible(isShown);
    if (isMaximized()) return;
    resize(width(), this->height() + (isShown ? height : -height));
    if (isVisible()) BringOnScreen(*this);
}

// --- Folders and files

std::string CConvertDialog::Folder(int number) const {
    std::string folder(Trim(FromQt(Control<QLineEdit>(number)->text())));
    while (folder.size() > 3 && folder.back() == '\\') folder.pop_back();
    return folder;
}

void CConvertDialog::SetFolder(int number, const std::string& folder) {
    Control<QLineEdit>(number)->setText(ToQt(folder));
}

void CConvertDialog::OnBrowseSource() {
    std::string start = Folder(kSource);
    if (start.size() == 3 && Exists(start + kOlderFolder)) start += kOlderFolder;
    const FileQuestion question{
        .title = "Open",
        .path = start,
        .extension = "seq",
        .filters = PictureFilters({{"Orvan Sequence (*.seq)", "*.seq"}, {"Orvan Message (*.msg)", "*.msg"}})};
    const auto file = AskForFile(question, this);
    if (!file) return;
    SetFolder(kSource, std::string(FolderOf(*file)));
    FillFileList();
    m_files->setFocus();
}

// Whoever goes to another library begins anew there.
void CConvertDialog::OnBrowseDest() {
    CLxCmnDlgFileSel dialog(this);
    dialog.setWindowTitle(ToQt("Select Orvid Library"));
    dialog.SetMode(LX_FILE_FOLDER);
    dialog.SetPath(Folder(kDestination));
    const std::string folder = dialog.DoFileSelection();
    if (folder.empty()) return;
    SetFolder(kDestination, FilePlace::Parse(folder).Folder());  // a file in it may have been chosen
    m_choice.Set({});
    m_settings = {};
    m_preview->Forget();
    UpdateButtons();
}

void CConvertDialog::FillFileList() {
    m_typing.Stop();
    m_listed = Folder(kSource);
    m_listing.Change();
    InBackground(
        m_listing, [folder = m_listed] { return FindSourceFiles(folder); },
        [this](SourceFolder folder) {
            m_files->SetRows(std::move(folder.files));
            ShowForeign(folder.foreign);
            UpdateButtons();
        });
}

void CConvertDialog::ShowForeign(const std::vector<std::string>& names) {
    auto* label = Control<QLabel>(kForeign);
    label->setVisible(!names.empty());
    label->setText(ToQt(kForeignNames) + QChar(u' ') + QString::fromStdString(Listed(names, 3)));
}

std::string CConvertDialog::FirstMarked() const {
    const std::vector<int> rows = m_files->SelectedRows();
    return rows.empty() ? "" : Join(m_listed, m_files->Rows()[static_cast<size_t>(rows.front())].name);
}

void CConvertDialog::SelectInvert() {
    const std::vector<int> marked = m_files->SelectedRows();
    m_files->SelectRows([&](int row) { return !std::ranges::binary_search(marked, row); });
}

void CConvertDialog::UpdateButtons() {
    if (m_engine) return;
    const std::string first = FirstMarked();
    const bool isOlder = GetFileKind(first) == FileKind::OlderSequence;
    for (const int number : {kPreview, kConvert}) Control<QWidget>(number)->setEnabled(!first.empty());
    Control<QWidget>(kAdjust)->setEnabled(!first.empty() && !isOlder);
    if (m_adjust && isOlder) m_adjust->accept();
    ShowSource();
}

// --- The preview

void CConvertDialog::HidePreview() {
    if (m_adjust) m_adjust->accept();
    SetShown(*m_preview, false);
    Control<QPushButton>(kPreview)->setChecked(false);
}

std::optional<SignSize> CConvertDialog::FindSign() {
    const auto sign = GetSignFromFolder(Folder(kDestination));
    if (sign) return sign;
    HidePreview();
    Warn(kNoSignFolder, "Error");
    return {};
}

void CConvertDialog::ShowSource() {
    const std::string path = FirstMarked();
    if (!IsSeen() || path.empty()) return;
    const auto sign = FindSign();
    if (!sign || !m_preview->Show(path, *sign)) return;
    if (m_adjust) m_adjust->ShowName(FileName(path));
}

// On a smaller picture the area may lie elsewhere. That is no choice of the person's.
void CConvertDialog::PlaceArea() {
    m_placed = AreaFor(m_settings, m_choice.Bounds());
    m_choice.SetArea(m_placed);
}

void CConvertDialog::KeepChoice() {
    const CaptureArea chosen = m_settings.capture.area;
    m_settings.capture = m_choice.Settings();
    if (m_settings.capture.area == m_placed)
        m_settings.capture.area = chosen;
    else
        m_placed = m_settings.capture.area;
}

void CConvertDialog::OnAdjust() {
    if (m_adjust) {
        m_adjust->raise();
        return m_adjust->activateWindow();
    }
    if (!FindSign()) return;
    m_adjust = new CAdjustDialog(this, m_choice, m_settings);
    connect(m_adjust, &QDialog::finished, this, [this] {
        std::exchange(m_adjust, nullptr)->deleteLater();
        PlaceArea();
    });
    m_adjust->ShowName(FileName(FirstMarked()));
    m_adjust->show();
    ShowSource();
    if (m_preview->HasSource()) BeginAdjusting();  // otherwise it is being read
}

// From now on the area is the person's choice, and holds for other pictures, too.
void CConvertDialog::BeginAdjusting() {
    if (!m_adjust) return;
    if (!std::exchange(m_settings.keepsArea, true)) m_settings.capture.area = m_placed;
    m_adjust->Begin();
}

// --- Converting

void CConvertDialog::OnConvert() {
    if (Folder(kDestination).empty() &&
        SaysYes("Must have a valid sign folder.  Would you like to select one now?", "", PromptIcon::Warning))
        OnBrowseDest();
    const auto sign = FindSign();
    if (!sign || !HasDestination()) return;

    ConvertOrder order{m_listed, {}, Folder(kDestination), *sign, {}};
    for (const int row : m_files->SelectedRows()) order.files.push_back(m_files->Rows()[static_cast<size_t>(row)].name);
    const std::string question = Format("Convert %d files?", static_cast<int>(order.files.size()));
    if (Ask({question, "", PromptIcon::Question, PromptButtons::OkCancel}) != PromptAnswer::Ok) return;
    if (m_adjust) m_adjust->accept();
    order.settings = m_settings;
    Begin(order);
}

bool CConvertDialog::HasDestination() {
    const std::string folder = Folder(kDestination);
    const auto isThere = RunWithProgress(this, kTitle, [folder](Progress& progress) {
        progress.Report(0, 0, folder);
        return Exists(folder);
    });
    if (!isThere || *isThere) return isThere.has_value();
    const std::string question = "Destination directory\n" + folder + "\ndoes not exist. Create?";
    if (Ask({question, "", PromptIcon::Question, PromptButtons::OkCancel}) != PromptAnswer::Ok) return false;
    const Error error = MakeFolder(folder);
    if (error) TellFailure(folder, error);
    return !error;
}

void CConvertDialog::Begin(const ConvertOrder& order) {
    KeepFolders();
    const auto askOverwrite = [this, post = Post(this)](const std::string& question) {
        CConvertEngine::OverwriteAnswer answer{.isYes = false, .forAll = true};  // the window is gone
        post.AndWait([&] {
            COverwriteDialog dialog(this, question);
            answer.isYes = dialog.exec() == Accepted;
            answer.forAll = dialog.IsForAll();
        });
        return answer;
    };
    m_engine = std::make_shared<CConvertEngine>(order, askOverwrite);
    SetConverting(true);
    InBackground(
        this,
        [engine = m_engine] {
            engine->Convert();
            return engine->IsComplete();
        },
        [this](bool isComplete) {
            ShowProgress();
            m_watch.Stop();
            const std::vector<std::string> passedOver = std::exchange(m_engine, nullptr)->PassedOver();
            std::string result = isComplete ? "Conversion Complete!" : "";
            if (!passedOver.empty())
                result += (isComplete ? "\n\n" : "") + ("These files cannot be converted: " + Listed(passedOver, 20));
            if (!result.empty()) Ask({result, "Convert", PromptIcon::Information});
            SetConverting(false);
        });
}

void CConvertDialog::SetConverting(bool isConverting) {
    for (const int number : {kSource, kBrowseSource, kDestination, kBrowseDestination, kCreateFolder, kSelectAll,
                             kSelectNone, kSelectInvert, kFiles, kPreview, kAdjust, kConvert})
        Control<QWidget>(number)->setEnabled(!isConverting);
    Control<QWidget>(kCancelConvert)->setEnabled(true);
    SetShown(*m_progress, isConverting);
    if (isConverting) {
        if (m_preview->isVisible()) m_preview->BeginFrames(m_engine->Sign());
        ShowProgress();
        return m_watch.Start(kPeriod);
    }
    m_files->setFocus();
    UpdateButtons();
}

void CConvertDialog::ShowProgress() {
    const CConvertEngine::Progress progress = m_engine->GetProgress();
    Control<ShortLabel>(kFileName)->Show(ToQt(progress.file));
    Control<QLabel>(kStatus)->setText(ToQt(progress.status));
    ShowShare(*Control<QProgressBar>(kFileProgress), progress.done, progress.total);
    ShowShare(*Control<QProgressBar>(kAllProgress), progress.allDone, progress.allTotal);
    if (progress.bulbs && m_preview->isVisible()) m_preview->ShowFrame(*progress.bulbs);
}

}  // namespace converter
