/*
 * Runs the window that turns live camera pictures into frames. A timer calls Tick, which hands one
 * look at the camera to m_work with copies of all it needs; the result comes back to Show, which
 * keeps the bulbs in m_bulbs and puts them or the camera's picture on show. Capture adds those
 * bulbs as they are, while a recording gathers plain pictures that Stop later makes into frames
 * with the effects. Finished frames collect in m_made. Whether the timer runs also tells Show and
 * Stop if the camera is still in use.
 */
#include "apps/designer/import/acquire_dialog.h"

#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <algorithm>
#include <utility>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/document/frame_text.h"
#include "common/film_frames.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/commondlg/settings_dialogs.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/picture/raster.h"
#include "platform/window/command_button.h"
#include "platform/window/pictures.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

// A picture as it comes, in the middle, with pixels as large as the bulbs in the other view.
class VideoView : public QWidget {
public:
    // The bulb view is kept by reference and must live as long as this one. Its bulb size is read
    // at each paint, so there is no second zoom to keep in step.
    explicit VideoView(const BulbView& bulbs) : m_bulbs(bulbs) {}

    void Show(const Bitmap& picture) {
        m_picture = ToQt(picture);
        update();
    }

protected:
    void paintEvent(QPaintEvent*) override {
        // At four pixels a bulb, a picture of 80 by 60 takes 320 by 240. One that is larger than
        // the widget loses as much on the left as on the right.
        QRect place({}, m_picture.size() * m_bulbs.SideOfBulb());
        place.moveCenter(rect().center());
        QPainter(this).drawImage(place, m_picture);
    }

private:
    const BulbView& m_bulbs;
    QImage m_picture;
};

namespace {

void TellError(const std::string& text) {
    Ask({text, "", PromptIcon::Error});
}

// True for any effect that is on, and also for a colour depth other than 24 bits or for dithering.
// Tick asks this to learn whether the camera's own bulb data will do.
bool HasEffects(const PictureEffects& effects) {
    return std::ranges::any_of(effects.settings, &EffectSetting::isOn) || effects.colors.bits != 24 ||
           effects.colors.isDithered;
}

// The camera has done the rest already.
CaptureSettings SettingsFor(const SignSize& sign, const VideoChoice& choice, const PictureEffects& effects) {
    // A video step counts double here: three above neutral gives kNeutralLevel + 6, three below
    // gives kNeutralLevel - 6. The cast keeps the subtraction signed for levels below neutral.
    const auto level = [](int value) { return kNeutralLevel + 2 * (value - static_cast<int>(kNeutralVideoLevel)); };
    CaptureSettings settings;
    settings.area.width = static_cast<int>(sign.columns);
    settings.area.height = static_cast<int>(sign.rows);
    settings.drop = true;
    settings.effects = effects;
    settings.levels.red = level(choice.levels.red);
    settings.levels.green = level(choice.levels.green);
    settings.levels.blue = level(choice.levels.blue);
    settings.levels.white = level(choice.levels.white);
    return settings;
}

// The picture comes by value because the maker shares ownership of it. Tick passes a copy, as Show
// still needs the original; Stop moves its picture in.
std::vector<std::byte> FrameOf(Bitmap picture, const SignSize& sign, const CaptureSettings& settings) {
    FrameMaker maker(sign);
    maker.SetPicture(std::make_shared<const Bitmap>(std::move(picture)));
    return maker.Make(settings);
}

// Cuts without scaling, and the result has the sign's size whatever came in, which is the size
// that Record gives the recording. A picture of 160 by 120 for a sign of 80 by 16 gives 80 by 16;
// of a smaller one only what exists is copied.
Bitmap PartForSign(const Bitmap& picture, const SignSize& sign) {
    Bitmap part(static_cast<int>(sign.columns), static_cast<int>(sign.rows), 24);
    Blit(part, {0, 0, std::min(part.Width(), picture.Width()), std::min(part.Height(), picture.Height())}, picture, {},
         rop::S);
    return part;
}

}  // namespace

// --- The window

CDlgAcquireVideo::CDlgAcquireVideo(QWidget* parent, CLxTempSequence& made, int most, const OpenedVideo& video,
                                   int32_t monoColor)
    : CLxCmnDialog(1213, "Acquire Video", parent),
      m_effects(video.bounds.sign),
      m_made(made, most),
      m_video(video),
      m_choice(video.choice),
      m_device(std::make_shared<VideoDevice>()),
      m_frame(new BulbView),
      m_picture(new VideoView(*m_frame)),
      m_views(new QStackedWidget),
      m_panel(new VideoPanel(video.bounds, [this](const VideoChoice& choice) { Take(choice); })) {
    const SignSize& sign = video.bounds.sign;
    m_frame->SetSign(sign.rows, sign.columns, sign.color);
    m_frame->SetMonoColor(monoColor);
    // A full frame of zero bytes, so that Capture and End have something of the right size even
    // before the first look has come back.
    m_bulbs.resize(sign.FrameBytes());
    AddCommands();
    SetContents(MakeContents(), {{kAccept, "OK"}, kClose, kHelp});
    LeaveEnterToPanes(*this);
    layout()->setMenuBar(MakeCaptureMenus(m_commands));
    OnClick(kCapture, [this] { Capture(); });
    OnClick(kRecord, [this] { Record(); });
    OnClick(kStop, [this] { Stop(); });
    // The OK button works through its own number, because accept() is empty and Enter must not
    // close the window.
    OnClick(kAccept, [this] { Accept(); });
    Control<QPushButton>(kStop)->setEnabled(false);
    m_frame->ShowWhole();
    ShowCount();
    m_panel->Set(m_choice);
    resize(960, 600);
    RememberPlace(Restore::PlaceAndSize);
    // Comes last, since Tick and Show use the views, the panel and the labels that are set up
    // above.
    m_timer.Start(IntervalOf(m_choice));
}

QLayout* CDlgAcquireVideo::MakeContents() {
    auto* zoomOut = MakeToolButton(m_commands, platform::kZoomOut);
    auto* zoomIn = MakeToolButton(m_commands, platform::kZoomIn);
    // Within the class, kZoomOut is the dialog's control number 1059 and hides the platform's
    // command of that name, which is why the command is written with its namespace above.
    SetNumber(*zoomOut, kZoomOut);
    SetNumber(*zoomIn, kZoomIn);
    auto* record = Make<QPushButton>(kRecord, "&Record");
    record->setToolTip(ToQt("Record Video"));
    auto* stop = Make<QPushButton>(kStop, "St&op");
    stop->setToolTip(ToQt("Stop Recording"));
    // The order matters: Take uses showsVideo as the index, so the bulbs must be page 0 and the
    // camera's picture page 1.
    m_views->addWidget(m_frame);
    m_views->addWidget(m_picture);
    auto* left = Column({Row({{Make<QLabel>(0, SignText(m_video.bounds.sign)), 1}, zoomOut, zoomIn}),
                         {m_views, 1},
                         Row({Make<QLabel>(kCountLabel), Make<QLabel>(kCount), Stretch(), record, stop,
                              Make<QPushButton>(kCapture, "Ca&pture")})});
    return Row({{left, 1}, Group("Video Settings", Column({m_panel}))});
}

void CDlgAcquireVideo::AddCommands() {
    AddCaptureCommands(m_commands, m_effects, *this);
    // A stored set need not suit this sign and camera, so it is fitted to their bounds before Take
    // gets it. The name is kept and offered at the next save.
    const auto load = [this] {
        CLxCmnDlgLoadSettings dialog(this, VideoSetsKey());
        if (!dialog.DoLoadSettings()) return;
        m_effects.setName = dialog.m_strName;
        Take(Fitted(LoadVideoSet(dialog.m_strName, m_video.bounds.sign), m_video.bounds));
    };
    const auto save = [this] {
        CLxCmnDlgSaveSettings dialog(this);
        dialog.m_strName = m_effects.setName;
        if (!dialog.DoSaveSettings()) return;
        m_effects.setName = dialog.m_strName;
        if (!SaveVideoSet(dialog.m_strName, m_choice)) Warn("The settings could not be saved.", "Unable to Save");
    };
    // Goes back to the choice that the window was opened with; the effects stay as they are.
    const auto reset = [this] {
        m_device->ResetNext();
        Take(m_video.choice);
    };
    // Stop applies one choice, with its levels and rate, to the whole recording, so a set may not
    // be loaded or reset in the middle of one. Saving leaves the choice alone and stays enabled.
    const auto mayChange = EnabledIf([this] { return !m_recording; });
    m_commands.Handle(kLoadImageSettings, load, mayChange);
    m_commands.Handle(kSaveImageSettings, save);
    m_commands.Handle(kResetImageSettings, reset, mayChange);
    m_commands.Handle(
        kAutoSaveImageSettings, [this] { m_savesSettings = !m_savesSettings; },
        CheckedIf([this] { return m_savesSettings; }));
    m_commands.Add({
        {platform::kZoomIn, "", "", "Zoom In", [this] { m_frame->SetZoom(m_frame->Zoom() + 1); },
         EnabledIf([this] { return m_frame->Zoom() < BulbView::kMostZoom; })},
        {platform::kZoomOut, "", "", "Zoom Out", [this] { m_frame->SetZoom(m_frame->Zoom() - 1); },
         EnabledIf([this] { return m_frame->Zoom() > 0; })},
    });
}

void CDlgAcquireVideo::ShowCount() {
    auto* label = Control<QLabel>(kCountLabel);
    // A palette with nothing set gives the label its inherited colours back once the recording is
    // over.
    QPalette colors;
    if (m_recording) {
        colors.setColor(QPalette::Window, Qt::white);
        colors.setColor(QPalette::WindowText, QColor(200, 0, 0));
    }
    label->setPalette(colors);
    // Without this the label would not paint its background, and the white would not show.
    label->setAutoFillBackground(m_recording != nullptr);
    label->setText(ToQt(m_recording ? "Recorded:" : "Frames Captured:"));
    Control<QLabel>(kCount)->setText(QString::number(m_recording ? m_recording->Count() : m_made.Count()));
}

// Every change of the choice, from the panel, a loaded set or a reset, comes through here, so that
// the panel, the visible page and the timer agree with m_choice.
void CDlgAcquireVideo::Take(const VideoChoice& choice) {
    // True for any other interval, a slower one too. It has to be worked out before m_choice is
    // overwritten.
    const bool isFaster = IntervalOf(choice) != IntervalOf(m_choice);
    m_choice = choice;
    m_panel->Set(m_choice);
    m_views->setCurrentIndex(m_choice.showsVideo);
    // The timer is left alone when the interval is the same, and when it is stopped, as after a
    // camera error, where a start would bring the message again.
    if (isFaster && m_timer.Runs()) m_timer.Start(IntervalOf(m_choice));
}

// --- Live pictures

void CDlgAcquireVideo::Tick() {
    // When a look takes longer than the interval, ticks are dropped instead of piling up behind
    // it.
    if (m_work.IsBusy()) return;
    // Everything is captured by value, so the look does not depend on members that may change
    // meanwhile. The shared pointers keep the device and the recording alive until it is done,
    // even if Stop has let go of the recording.
    const auto look = [device = m_device, recording = m_recording, sign = m_video.bounds.sign, choice = m_choice,
                       effects = m_effects.Settings().effects] {
        device->Tell(choice);
        Live live;
        // The short way: the camera delivers the bulbs itself. It only serves when nobody needs
        // the picture, be it to show, to record or to put effects on.
        if (!choice.showsVideo && !recording && !HasEffects(effects)) {
            live.bulbs.resize(sign.FrameBytes());
            live.result = LxvidGetBulbData(live.bulbs);
            return live;
        }
        live.result = LxvidGetDIB(live.picture);
        if (live.result) return live;
        // Recorded before any effects or levels, since Stop puts them on afterwards and they must
        // not count twice.
        if (recording) recording->Add(PartForSign(live.picture, sign));
        // Effects on what is recorded have time until it ends.
        live.bulbs = FrameOf(live.picture, sign, SettingsFor(sign, choice, recording ? PictureEffects() : effects));
        return live;
    };
    m_work.Ask(look, [this](const Live& live) { Show(live); });
}

void CDlgAcquireVideo::Show(const Live& live) {
    // A look that was under way when the timer stopped is dropped here, so a broken camera is
    // reported once.
    if (!m_timer.Runs()) return;
    if (live.result) {
        // The timer stops first, so that Stop finds it idle and does not start it again. What was
        // recorded until then still becomes frames before the error is told.
        m_timer.Stop();
        if (m_recording) Stop();
        return TellError(TextOf(kVideoBroken));
    }
    // Kept even while the camera's picture is on show, because Capture takes its frame from here.
    m_bulbs = live.bulbs;
    m_choice.showsVideo ? m_picture->Show(live.picture) : void(m_frame->Show(m_bulbs));
    if (!m_recording) return;
    ShowCount();
    if (m_recording->IsFull()) Stop();
}

// --- Frames

// What is seen, or would be on the sign.
void CDlgAcquireVideo::Capture() {
    if (m_made.Room() < 1) return void(Ask({"Maximum frames has been reached"}));
    m_made.Add(m_bulbs, HoldTimeOf(m_choice));
    ShowCount();
}

void CDlgAcquireVideo::Record() {
    const SignSize& sign = m_video.bounds.sign;
    // The recording is limited to the room left for frames, but to no less than one picture.
    auto recording = std::make_shared<VideoRecording>(static_cast<int>(sign.columns), static_cast<int>(sign.rows),
                                                      std::max(m_made.Room(), 1));
    // Checked before anything else changes, so a recording that cannot start leaves the window as
    // it was.
    if (const Error error = recording->Problem())
        return TellError("The video cannot be recorded.\n" + ErrorText(error));
    m_recording = std::move(recording);
    m_panel->SetRecording(true);
    for (const int number : {kRecord, kCapture, kAccept}) Control<QPushButton>(number)->setEnabled(false);
    Control<QPushButton>(kStop)->setEnabled(true);
    ShowCount();
}

// Now there is time to work on the pictures.
void CDlgAcquireVideo::Stop() {
    // Taking the pointer out first ends the recording for later looks and makes a second call
    // return at once.
    const std::shared_ptr<VideoRecording> recording = std::exchange(m_recording, nullptr);
    if (!recording) return;
    // Remembered because the timer rests while the frames are made. After a camera error it was
    // not running, and then it stays off.
    const bool isLive = m_timer.Runs();
    m_timer.Stop();
    const SignSize& sign = m_video.bounds.sign;
    const CaptureSettings settings = SettingsFor(sign, m_choice, m_effects.Settings().effects);
    const FilmFrames frames(static_cast<uint32_t>(recording->Count()), RateOf(m_choice), 1, MaxFrameRateOf(sign));
    // The index counts frames to make, not recorded pictures; PictureOf tells which picture a
    // frame is made from, as the sign's highest rate also has a say in the frames.
    const auto make = [&](uint32_t index, LooseFrame& frame) {
        Bitmap picture = recording->Picture(static_cast<int>(frames.PictureOf(index)));
        if (picture.IsEmpty()) return frame.Fail("The recorded video can no longer be read.");
        MadeFrames::Fill(frame, FrameOf(std::move(picture), sign, settings), frames.HoldTime(index));
    };
    const int count = static_cast<int>(frames.Count()), made = count ? m_made.AddMany(count, make, this) : 0;
    // An error of the recording is told only if all frames were made. With no pictures at all both
    // counts are 0, so it is told then too.
    if (const Error error = recording->Problem(); error && made == count)
        TellError("The recording has ended early.\n" + ErrorText(error));
    m_panel->SetRecording(false);
    for (const int number : {kRecord, kCapture, kAccept}) Control<QPushButton>(number)->setEnabled(true);
    Control<QPushButton>(kStop)->setEnabled(false);
    ShowCount();
    if (isLive) m_timer.Start(IntervalOf(m_choice));
}

void CDlgAcquireVideo::Accept() {
    // Only OK saves the settings on the way out; the Yes in reject goes straight to End.
    if (m_savesSettings) m_commands.Run(kSaveImageSettings);
    End();
}

// The frame on show comes along, unless the camera's own picture is there in its place.
void CDlgAcquireVideo::End() {
    // When there is no more room, the frame is left out without the message that Capture would
    // give.
    if (!m_choice.showsVideo && m_made.Room() > 0) m_made.Add(m_bulbs, HoldTimeOf(m_choice));
    done(Accepted);
}

// A running recording is stopped first, so that its frames count in the question. With no frames
// the window closes unasked, and any answer but Yes or No leaves it open.
void CDlgAcquireVideo::reject() {
    if (m_recording) Stop();
    if (m_made.Count() == 0) return done(Rejected);
    const PromptAnswer answer = AskWhetherToKeep("Acquire VIR");
    if (answer == PromptAnswer::Yes) End();
    if (answer == PromptAnswer::No) done(Rejected);
}

}  // namespace designer
