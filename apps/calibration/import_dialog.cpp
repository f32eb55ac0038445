/*
 * Turns a file of measured values into corrections for one face of a sign and stores them as a
 * calibration file. The dialog gathers the choices, asks for confirmation and copies everything
 * into a Work, which then runs aside and touches no control. Run builds the complete new file
 * before it gives up an older one. The path it returns is remembered, so a further import in the
 * same dialog can replace that file and add another color to it. A change of face forgets the path
 * again.
 */
#include "apps/calibration/import_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>

#include "apps/calibration/folder_files.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/posted_calls.h"
#include "platform/window/progress.h"

namespace calibration {

using platform::Format;
using platform::Make;
using platform::PromptAnswer;
using platform::PromptButtons;

namespace {

// kFiles comes to 1005 and kColor to 1010; the tests use these numbers.
enum Control {
    kImport = 3,
    kSign = 1001,
    kFace,
    kFolder,
    kBrowse,
    kFiles,
    kFileType,
    kOutput,
    kCurrent,
    kMerge,
    kColor,
    kExplanation,
    kPercent
};

// The color of the import is the index into both arrays, so their order has to follow kImportRed
// to kImportWhite.
constexpr const char* kColors[] = {"Red", "Green", "Blue", "White"};
constexpr const char* kExplanations[] = {
    "Only the red values will be adjusted with the import data",
    "Only the green values will be adjusted with the import data",
    "Only the blue values will be adjusted with the import data",
    "The red, green, and blue values will all be adjusted by the import data",
};

// Everything that goes on aside.
struct Work {
    // Holds copies and no references, because the work runs apart from the dialog and its
    // controls.
    std::string source;
    FaceOfSign face;
    uint32_t rows, columns;
    std::vector<std::byte> merged;  // empty to begin without corrections
    uint32_t color;
    double percent;
    std::string replaced;  // that the new file takes the place of

    std::string Run(const Log& log, platform::Progress& progress) const;
    bool KeepOtherColors(std::span<PixelCorrection> corrections) const;
};

// Those that were imported into the replaced file before. The color that is imported now begins anew.
bool Work::KeepOtherColors(std::span<PixelCorrection> corrections) const {
    // White adjusts all three colors, so nothing of the replaced file would be kept.
    if (replaced.empty() || color == kImportWhite) return true;
    // A pointer to the member of the imported color, so that one loop serves all three.
    const auto part = color == kImportRed     ? &PixelCorrection::red
                      : color == kImportGreen ? &PixelCorrection::green
                                              : &PixelCorrection::blue;
    CLxCalDocument former;
    if (!former.Open(replaced, rows, columns)) return false;
    // Takes each lamp from the former file, then puts back the starting value of the imported
    // color. With a start of {0, 0, 7} and a former {0, 5, 7}, importing blue begins at {0, 5, 7}.
    // Importing green again begins at green 0, so its 5 isn't added twice.
    for (size_t i = 0; i < corrections.size(); ++i) {
        const int8_t begun = corrections[i].*part;
        corrections[i] = former.GetData()[i];
        corrections[i].*part = begun;
    }
    return true;
}

// The path of the new file; empty when there is none.
std::string Work::Run(const Log& log, platform::Progress& progress) const {
    CLxCalDataImport import(log);
    CLxCalDocument document;
    const auto refuse = [](const std::string& why) {
        platform::Ask({why, "", platform::PromptIcon::Warning});
        return std::string();
    };
    progress.Report(0, 0, "Loading calibration data from source file...");
    // Returns without a prompt; the import was given the log to report through.
    if (!import.Load(source, rows, columns)) return {};
    // Report gives false when the work is to stop. No new file exists yet at this point, so there
    // is nothing to remove.
    if (!progress.Report(0, 0, "Adjusting calibration data...")) return {};
    if (!document.New(face, rows, columns))
        return refuse("There can be no new calibration file in\n" + face.folder + ".");
    // A view into the document: what is written through it is what Save stores.
    const auto data = document.GetData();
    // Copies only when the sizes agree exactly, so the empty `merged` leaves the new document as
    // New made it.
    if (merged.size() == data.size_bytes()) std::ranges::copy(merged, std::as_writable_bytes(data).begin());
    const bool keepsOthers = KeepOtherColors(data);
    // The order matters: KeepOtherColors overwrites the corrections, so Adjust has to follow it,
    // and Save comes last. Its result is kept apart because it decides which message is shown.
    if (!keepsOthers || !import.Adjust(data, color, percent) || !document.Save(face, true)) {
        std::ignore = platform::Delete(document.GetPath());
        return refuse(keepsOthers ? "The corrections cannot be saved in\n" + face.folder + "."
                                  : replaced + std::string(CLxCalDocument::kUnreadable));
    }
    if (replaced.empty()) return document.GetPath();
    // A read-only file can't be deleted on Windows, so the mark goes first. The old file is
    // removed only now that the new one is saved. If the move fails, the result stays under its
    // new name and that path is returned.
    std::ignore = platform::SetReadOnly(replaced, false);
    std::ignore = platform::Delete(replaced);
    return platform::Move(document.GetPath(), replaced) ? document.GetPath() : replaced;
}

}  // namespace

CDlgImportData::CDlgImportData(QWidget* parent, const CLxCalDocument& current, const FaceOfSign& face, uint32_t rows,
                               uint32_t columns, Log log)
    : CLxCmnDialog(138, "Import Calibration Data", parent),
      m_current(current),
      m_face(face),
      m_rows(rows),
      m_columns(columns),
      m_log(std::move(log)),
      m_faceRow(face.face - 1) {
    // A stored number may lie outside the range, and it is used as an index into kColors and
    // kExplanations.
    if (m_settings.color > kImportWhite) m_settings.color = kImportRed;
    auto* faces = Make<QComboBox>(kFace);
    // Row 0 is face 1, hence the 1 taken off in m_faceRow and added again in ShowOutput.
    for (char letter = 'A'; letter <= 'H'; ++letter) faces->addItem(platform::ToQt(Format("Face %c", letter)));
    auto* types = Make<QComboBox>(kFileType);
    for (const char* type : {"Text Files (*.txt)", "All Files (*.*)"}) types->addItem(platform::ToQt(type));
    auto* colors = Make<QComboBox>(kColor);
    for (const char* color : kColors) colors->addItem(platform::ToQt(color));
    auto* percent = Make<QDoubleSpinBox>(kPercent);
    percent->setRange(0.01, 100);
    percent->setSingleStep(0.1);
    auto* files = Make<QListWidget>(kFiles);
    files->setMinimumSize(320, 130);
    files->setSortingEnabled(true);
    SetContents(platform::Column({
                    platform::Form({{"Sign Name:", Make<QLabel>(kSign, face.sign)},
                                    {"Sign Face:", faces},
                                    {"&Source File Path:", MakeFolderRow(kFolder, kBrowse)}}),
                    {files, 1},
                    platform::Form(
                        {{"&File Types:", types},
                         {"Output Calibration File:", Make<QLabel>(kOutput)},
                         {"Current Calibration File:", Make<QLabel>(kCurrent, platform::FileName(current.GetPath()))}}),
                    Make<QCheckBox>(kMerge, "&Merge with current calibration file data"),
                    platform::Form({{"&Color data to import:", colors},
                                    {"", Make<QLabel>(kExplanation)},
                                    {"% Change Per Calibration Value:", percent}}),
                }),
                {{kImport, "&Import"}, platform::kClose});
    Bind(kFace, m_faceRow);
    Bind(kFolder, m_settings.path, 259);
    Bind(kFiles, m_source);
    Bind(kFileType, m_settings.fileType);
    Bind(kMerge, m_settings.merges);
    Bind(kColor, m_settings.color);
    Bind(kPercent, m_settings.percentChange, 0.01, 100);
    // With no current file there is nothing to merge. The stored setting may still say yes, so
    // Import asks IsLoaded as well.
    Control<QWidget>(kMerge)->setEnabled(current.IsLoaded());
    connect(Control<QLineEdit>(kFolder), &QLineEdit::textChanged, this, [this] { FillFileList(); });
    connect(types, &QComboBox::currentIndexChanged, this, [this] { FillFileList(); });
    connect(faces, &QComboBox::currentIndexChanged, this, [this] { ShowOutput(); });
    // Qt gives -1 when no row is chosen, which is taken as the first explanation.
    connect(colors, &QComboBox::currentIndexChanged, this, [this](int color) {
        Control<QLabel>(kExplanation)->setText(platform::ToQt(kExplanations[std::max(color, 0)]));
    });
    OnClick(kImport, [this] { Import(); });
    Control<QLabel>(kExplanation)->setText(platform::ToQt(kExplanations[0]));
    ShowOutput();
}

CDlgImportData::~CDlgImportData() {
    // Runs however the dialog is closed, so the choices are kept even when nothing was imported.
    Save(m_settings);
}

void CDlgImportData::FillFileList() {
    const bool isText = Control<QComboBox>(kFileType)->currentIndex() == 0;
    // Built here from the controls and captured by value, because the search itself runs aside and
    // must not touch them.
    const std::string pattern =
        platform::Join(platform::FromQt(Control<QLineEdit>(kFolder)->text()), isText ? "*.txt" : "*.*");
    ShowFiles(Control<QListWidget>(kFiles), m_listed,
              [pattern] { return platform::Find(pattern, platform::FindWhat::Files); });
}

// What the next file will be called.
void CDlgImportData::ShowOutput() {
    m_face.face = Control<QComboBox>(kFace)->currentIndex() + 1;
    // Forgetting the last result makes the next import start a new file without asking about
    // overwriting.
    m_output.clear();
    Control<QLabel>(kOutput)->setText(platform::ToQt(
        CLxFileCalibration::CreateNewFileNameEx(m_face.sign, m_face.face, m_face.folder, m_face.language)));
}

void CDlgImportData::Import() {
    // SaveData brings the controls into the bound members, so it has to come before any of them is
    // read.
    if (!SaveData() || m_source.empty()) return;
    Work work{.source = platform::Join(m_settings.path, m_source),
              .face = m_face,
              .rows = m_rows,
              .columns = m_columns,
              .merged = {},
              .color = m_settings.color,
              .percent = m_settings.percentChange,
              .replaced = {}};
    // Set only after an import in this dialog has succeeded, so the first one never asks. No goes
    // through ShowOutput, which forgets the old file and shows a new name; Yes leaves the shown
    // name as it is.
    if (!m_output.empty()) {
        const PromptAnswer answer = platform::Ask(
            {"The file " + std::string(platform::FileName(m_output)) +
                 " already exists.  Do you wish to overwrite this file?  Press Yes to overwrite, press No to create a "
                 "new file.",
             "", platform::PromptIcon::Question, PromptButtons::YesNoCancel, PromptAnswer::Yes});
        if (answer == PromptAnswer::Cancel) return;
        if (answer == PromptAnswer::Yes)
            work.replaced = m_output;
        else
            ShowOutput();
    }
    const std::string name = platform::FromQt(Control<QLabel>(kOutput)->text());
    if (name.empty()) {
        platform::Ask({"Must have a output calibration file!"});
        return;
    }
    // Serves the question and the report. The file itself gets its path from the document in Run.
    const std::string output = platform::Join(m_face.folder, name);
    const std::string question = "IMPORT VERIFY:\n\nImport digital data from  " + work.source + "\nAdjust " +
                                 kColors[work.color] + " calibration values\nSave result to  " + output +
                                 "\n\nContinue with import?";
    if (!platform::SaysYes(question)) return;
    if (m_settings.merges && m_current.IsLoaded()) {
        // A copy, so the work doesn't depend on the current document while it runs.
        const auto data = m_current.GetBytes();
        work.merged.assign(data.begin(), data.end());
    }
    // The work logs from aside, so each message is posted to the dialog's side. The inner lambda
    // copies the text, as the reference would be gone by the time it runs.
    const auto log = [post = platform::Post(this), log = m_log](LogType type, bool isWell, const std::string& text) {
        post([=] { log(type, isWell, text); });
    };
    const auto made =
        platform::RunWithProgress(this, "Importing to calibration data...",
                                  [work, log](platform::Progress& progress) { return work.Run(log, progress); });
    // There may be no result at all, or an empty path when Run gave up; neither counts as done.
    const bool isWell = made && !made->empty();
    const std::string report = "Import complete on source  " + work.source + " -- output  " + output;
    // Logged in both cases, with isWell telling them apart; only a success goes on to the prompt.
    m_log(LogType::Import, isWell, report);
    if (!isWell) return;
    // From now on a further import can replace this file and keep the colors already in it.
    m_output = *made;
    platform::Ask({report, "", platform::PromptIcon::Information});
}

}  // namespace calibration
