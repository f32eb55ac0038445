/*
 * Turns a source, read from a file or handed over as a scan, into frames in the caller's sequence.
 * Both Open methods lead to Take, which puts the first picture into m_choice; the source view, the
 * preview and the capture panel are all built on that one object. ShowNumber reads other pictures
 * later, so m_number, on show, can lag behind m_wanted, asked for. Capture adds one frame and
 * ConvertFilm a range; Accept picks between them. An Open has to succeed before DoModal, because
 * IsFilm and the handlers use m_source without asking whether it is there.
 */
#include "apps/designer/import/import_dialog.h"

#include <QLabel>
#include <QPushButton>
#include <QShortcut>
#include <QShowEvent>
#include <QSplitter>
#include <atomic>
#include <utility>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/document/frame_text.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/pictures/picture_kinds.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "libs/import/import.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/command_button.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

namespace {

constexpr char kSection[] = "Dialogs\\Import Control";
constexpr int kSourceName = 1026, kFrameName = 1025;

// Handed from the reading job to the window. When `source` is null, `problem` is what the person
// gets to see.
struct Opened {
    std::shared_ptr<ImportSource> source;
    std::shared_ptr<const Bitmap> picture;
    std::string problem;
};

// Decodes the first picture as well, so that this too happens under the progress window and Take
// gets it ready-made.
Opened OpenFile(const std::string& path) {
    Opened opened;
    opened.source = ImportSource::Open(path, opened.problem);
    if (opened.source) opened.picture = opened.source->Picture(opened.source->First());
    return opened;
}

std::string CannotRead(const std::string& path) {
    return path + "\ncan no longer be read.";
}

}  // namespace

std::string AskForPicture(QWidget* parent) {
    const FileQuestion question{
        .title = "Open",
        .path = Profile().GetText(kSection, "Last Path"),
        .extension = "bmp",
        .filters = PictureFilters(),
    };
    const std::string path = AskForFile(question, parent).value_or("");
    // Cancel gives an empty path and leaves the remembered folder as it was.
    if (!path.empty()) Profile().SetText(kSection, "Last Path", FolderOf(path));
    return path;
}

// The size and colour of the sign come from `made`. m_choice is declared ahead of the panes in the
// class, so it exists by the time they are built from it; keep that order.
CDlgImportControl::CDlgImportControl(QWidget* parent, CLxTempSequence& made, int most, const EditorSettings& settings)
    : CLxCmnDialog(1213, "Import Control", parent),
      m_settings(settings),
      m_choice({made.SosData()->rows, made.SosData()->columns, static_cast<tag_LX_SIGN_COLOR>(made.SosData()->color)}),
      m_made(made, most),
      m_savesSettings(Profile().GetNumber(kSection, "AutoSave", 0) != 0),
      m_view(new SourceView(m_choice)),
      m_preview(new FramePreview(m_choice)),
      m_panel(new CapturePanel(m_choice)),
      m_film(new FilmPanel([this](uint32_t number) { ShowNumber(number); })) {
    m_preview->SetMonoColor(settings.monoColor);
    AddCaptureCommands(m_commands, m_choice, *this);
    // The toggle flips the member alone. Accept writes it to the profile, so leaving through
    // reject keeps the stored value.
    m_commands.Handle(
        kAutoSaveImageSettings, [this] { m_savesSettings = !m_savesSettings; },
        CheckedIf([this] { return m_savesSettings; }));
    m_view->AddZoom(m_commands);
    SetContents(MakeContents(), {{kAccept, "OK"}, kClose, kHelp});
    LeaveEnterToPanes(*this);
    layout()->setMenuBar(MakeCaptureMenus(m_commands));
    // Handlers and the count look up their controls by number, so MakeContents must have run
    // before.
    AddHandlers();
    ShowCount();
    resize(1080, 720);
    RememberPlace(Restore::PlaceAndSize);
}

QLayout* CDlgImportControl::MakeContents() {
    // The qualifier matters: platform::kZoomOut is the command behind the button, while a bare
    // kZoomOut in this class is the control number 1059, which SetNumber gives it below.
    auto* zoomOut = MakeToolButton(m_commands, platform::kZoomOut);
    auto* zoomIn = MakeToolButton(m_commands, platform::kZoomIn);
    SetNumber(*zoomOut, kZoomOut);
    SetNumber(*zoomIn, kZoomIn);
    auto* panes = new QSplitter(Qt::Vertical);
    panes->setChildrenCollapsible(false);
    panes->addWidget(
        Pane(Column({Row({{Make<QLabel>(kSourceName), 1}, zoomOut, zoomIn, Make<QPushButton>(kBrowse, "B&rowse...")}),
                     {m_view, 1},
                     m_film})));
    panes->addWidget(Pane(Column({Row({{Make<QLabel>(kFrameName, SignText(m_choice.Sign())), 1},
                                       new QLabel(ToQt("Frames Captured:")),
                                       Make<QLabel>(kCount),
                                       Make<QPushButton>(kCapture, "Ca&pture")}),
                                  {m_preview, 1}})));
    // Spare height is shared 3 to 2: of 100 more pixels the source gets about 60 and the frame 40.
    panes->setStretchFactor(0, 3);
    panes->setStretchFactor(1, 2);
    return Row({{panes, 1}, m_panel});
}

void CDlgImportControl::AddHandlers() {
    OnClick(kBrowse, [this] {
        if (const std::string path = AskForPicture(this); !path.empty()) Open(path);
    });
    OnClick(kCapture, [this] { Capture(); });
    OnClick(kAccept, [this] { Accept(); });
    connect(new QShortcut(Qt::Key_F3, this), &QShortcut::activated, this, [this] { TakeNextPane(); });
}

// The picture, the frame, the fields.
void CDlgImportControl::TakeNextPane() {
    if (m_view->hasFocus()) return m_preview->setFocus();
    // From the fields, or from anywhere else, the focus goes back to the source, which closes the
    // circle.
    m_preview->hasFocus() ? FocusFirstControl(*m_panel) : m_view->setFocus();
}

void CDlgImportControl::showEvent(QShowEvent* event) {
    CLxCmnDialog::showEvent(event);
    // Spontaneous show events come from the window system, as when a minimized window returns.
    // Loading the settings then would overwrite what the person has chosen since.
    if (!event->spontaneous() && m_savesSettings) Post{this}([this] { m_commands.Run(kLoadImageSettings); });
}

// --- The source

bool CDlgImportControl::Open(std::string path) {
    // ImportPart opens the file before the dialog is on screen; until then progress and questions
    // belong to the parent.
    QWidget* window = isVisible() ? this : parentWidget();
    // Each round tries one file. A failure is told and leads to another choice, and an empty path,
    // from Cancel, ends the loop.
    while (!path.empty()) {
        const auto opened = RunWithProgress(window, "Import", [path](Progress& progress) {
            progress.Report(0, 0, path);
            return OpenFile(path);
        });
        // No value means that the person left the progress window, which is not an error: nothing
        // is told and no other file is asked for.
        if (!opened) break;
        if (opened->source) {
            m_path = path;
            Take(opened->source, opened->picture, FileName(path));
            if (const std::string warning = opened->source->Warning(); !warning.empty()) Warn(path + "\n" + warning);
            return true;
        }
        Warn(opened->problem);
        path = AskForPicture(window);
    }
    // Giving up on another file keeps the source that was there before, so the answer is still
    // true in that case.
    return m_source != nullptr;
}

// The scan is in memory already, so it needs neither the progress window nor the second chances of
// the other Open.
void CDlgImportControl::Open(Bitmap scan) {
    m_path.clear();
    const auto source = std::make_shared<ImportSource>(std::move(scan));
    Take(source, source->Picture(1), "TWAIN Source");
}

void CDlgImportControl::Take(std::shared_ptr<ImportSource> source, const std::shared_ptr<const Bitmap>& picture,
                             std::string_view name) {
    m_source = std::move(source);
    // Both numbers start equal, which tells Capture that nothing is outstanding.
    m_number = m_wanted = m_source->First();
    // Area::Stays is absent here, unlike in ShowNumber and Capture: those move within one source,
    // this begins another.
    m_choice.SetPicture(picture);
    const PictureSize size = m_source->Size();
    // Height comes first: a picture 32 wide and 16 high reads "16 X 32" behind its name.
    Control<QLabel>(kSourceName)->setText(ToQt(std::string(name) + Format(" - %d X %d", size.height, size.width)));
    m_film->setVisible(IsFilm());
    if (IsFilm()) m_film->SetFilm(*m_source);
}

// Notes the wish at once, but moves m_number when the picture arrives. In between the two differ,
// and Capture relies on that.
void CDlgImportControl::ShowNumber(uint32_t number) {
    m_wanted = number;
    m_decoding.Ask([source = m_source, number] { return source->Picture(number); },
                   [this, source = m_source, number](const std::shared_ptr<const Bitmap>& picture) {
                       // Another file may have been opened meanwhile; its numbers must not be
                       // mixed with an answer from the former source.
                       if (source != m_source) return;
                       // After this warning m_number stays behind m_wanted, so a later Capture
                       // tries to read the picture again.
                       if (source->HasVanished()) return Warn(CannotRead(m_path));
                       m_number = number;
                       // A null picture leaves the former one on show, though its number counts as
                       // reached.
                       if (picture) m_choice.SetPicture(picture, CaptureChoice::Area::Stays);
                   });
}

// --- Frames

void CDlgImportControl::ShowCount() {
    Control<QLabel>(kCount)->setText(QString::number(m_made.Count()));
}

bool CDlgImportControl::Capture() {
    if (m_number != m_wanted) {  // it is still being read
        const auto read = [source = m_source, number = m_wanted](Progress&) { return source->Picture(number); };
        const auto picture = RunWithProgress(this, "Capture", read);
        // Cancel captures nothing and leaves the numbers apart, so the next click reads again.
        if (!picture) return false;
        m_number = m_wanted;
        if (*picture) m_choice.SetPicture(*picture, CaptureChoice::Area::Stays);
    }
    // Taken after the wanted picture has gone into m_choice; any earlier, the bulbs would be those
    // of the former picture.
    const std::vector<std::byte> bulbs = m_preview->Bulbs();
    // Single pictures may go together with a film, whose frames keep their times.
    const uint32_t holdTime =
        IsFilm() ? m_source->Frames(1, MaxFrameRateOf(m_choice.Sign())).HoldTime(0) : m_settings.defaultHeader.holdTime;
    // With no bulbs Add is not called and nothing is told. When Add itself fails, it has told the
    // person why.
    const bool isCaptured = !bulbs.empty() && m_made.Add(bulbs, holdTime);
    ShowCount();
    return isCaptured;
}

// Makes the frames of the chosen range through MadeFrames::AddMany. One frame is enough for
// success: if the file breaks off after 2 of 60, those 2 are kept and Accept goes on. Cancel gives
// 0, and the dialog stays open.
bool CDlgImportControl::ConvertFilm() {
    // Atomic, because the stop function clears it while frames are being made side by side.
    std::atomic<bool> isWanted = true;
    ImportRun run(m_source, m_film->First(), m_film->Last(), m_choice.Sign(), m_choice.Settings(),
                  [&] { return isWanted.load(); });
    const auto make = [&](uint32_t index, LooseFrame& frame) {
        const ImportRun::Frame made = run.Make(index);
        // Failing the frame hands the reason on to AddMany, which tells it together with the
        // number of frames that came.
        if (made.isLost) return frame.Fail(CannotRead(m_path));
        MadeFrames::Fill(frame, made.bulbs, made.holdTime);
    };
    return m_made.AddMany(static_cast<int>(run.Count()), make, this, [&] { isWanted = false; }) > 0;
}

void CDlgImportControl::SaveSound() {
    // Accept can run again after a conversion that gave nothing, so a name from the earlier try
    // must not survive.
    m_savedSound.clear();
    const bool wantsFrame = m_film->AddsTransmitFrame();
    if (wantsFrame) {
        Ask(
            {"Since you have chosen to add a TXD frame to use with Chimewave,\nyou must save this WAV file in a "
             "\\Chimewave\\Sounds directory.",
             "Reminder", PromptIcon::Information});
    }
    // The film's own path with another ending is suggested: C:\Film.avi gives C:\Film.wav.
    const auto wave = AskForFile({.kind = FileQuestion::Save,
                                  .title = "Save AVI Audio As",
                                  .path = m_path.substr(0, m_path.size() - ExtensionOf(m_path).size()) + ".wav",
                                  .extension = "wav",
                                  .filters = {{"Wave Files", "*.wav"}}},
                                 this);
    // Without a saved file a transmit frame would have no sound to name, so that choice is
    // withdrawn here and after a failure below.
    if (!wave) return m_film->LeaveOutTransmitFrame();
    const auto save = [film = m_path, wave = *wave](Progress& progress) {
        return SaveFilmSound(film, wave, [&](int percent) {
            return progress.Report(percent, 100, Format("Saving audio: %02d%% complete.", percent));
        });
    };
    const SoundResult result = RunWithProgress(this, "Save AVI Audio As", save).value_or(SoundResult::Cancelled);
    if (result != SoundResult::Saved) {
        Ask({SoundProblem(result, wantsFrame), "Error Saving Audio", PromptIcon::Error});
        return m_film->LeaveOutTransmitFrame();
    }
    const std::string_view name = FileName(*wave);
    // C:\Sounds\Anthem.wav becomes "Anthem"; a name without a dot is kept whole. Without a
    // transmit frame the member stays empty, and ImportPart then adds none.
    if (wantsFrame) m_savedSound = name.substr(0, name.find_last_of('.'));
}

// --- The end

void CDlgImportControl::Accept() {
    // Sound goes first, while the dialog is still open for its questions. If no frame comes
    // afterwards the dialog stays, and a second OK goes through the sound again.
    if (IsFilm() && m_film->SavesSound()) SaveSound();
    if (IsFilm() ? !ConvertFilm() : !Capture()) return;
    Profile().SetNumber(kSection, "AutoSave", m_savesSettings);
    if (m_savesSettings) m_commands.Run(kSaveImageSettings);
    done(Accepted);
}

// Close and Cancel end here. With nothing captured there is no question. Yes leaves as Accepted
// with just the captured frames, without converting the film's range; No rejects them, and Cancel
// returns to the dialog.
void CDlgImportControl::reject() {
    if (m_made.Count() == 0) return done(Rejected);
    const PromptAnswer answer = AskWhetherToKeep("Import");
    if (answer == PromptAnswer::Cancel) return;
    if (answer == PromptAnswer::Yes && IsFilm() && m_film->SavesSound()) SaveSound();
    done(answer == PromptAnswer::Yes ? Accepted : Rejected);
}

}  // namespace designer
