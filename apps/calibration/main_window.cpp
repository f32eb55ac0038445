/*
 * Lets a person correct the colors of the lamps on one face of a sign while the sign shows the
 * result. Commands and sliders change the area in m_frame or the corrections in m_document, after
 * which ShowTexts renews the window from those members. The sign is reached through m_held:
 * pictures go out at once in ShowFrame, corrections after a pause by SendSoon and SendNow, and its
 * answers come back through Hear. MayLeaveFile has to agree before the sign, its face or the file
 * is exchanged.
 */
#include "apps/calibration/main_window.h"

#include <QApplication>
#include <QDockWidget>
#include <QMenuBar>
#include <QPainter>
#include <QPushButton>
#include <QToolButton>
#include <algorithm>
#include <tuple>

#include "apps/calibration/import_dialog.h"
#include "apps/calibration/load_dialog.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/calibration/calibration_files.h"
#include "libs/commondlg/signs/select_sign_dialog.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/command_button.h"
#include "platform/window/layout.h"
#include "platform/window/posted_calls.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"
#include "platform/window/stored_color.h"

namespace calibration {

using platform::Column;
using platform::Format;
using platform::Make;
using platform::PromptAnswer;
using platform::Row;
using platform::ToQt;

namespace {

constexpr int kOutputBar = 59420;

// Ties each color command to its color, for the menu, Execute and IsOn alike. The 0 stands for no
// fixed color: Execute then takes customColor from the display settings.
constexpr struct {
    Command command;
    uint32_t color;
} kColors[] = {{kShowRed, kRed},     {kShowGreen, kGreen}, {kShowBlue, kBlue},
               {kShowWhite, kWhite}, {kShowAmber, kAmber}, {kShowCustom, 0}};  // the last is the person's own

// As questions have it: width first.
std::string Place(const BulbRect& area) {
    // Areas count from 0, people from 1: an area with top 0 and left 16, 32 wide and 8 high, reads
    // "row=1, col=17, (32 x 8)".
    return Format("row=%d, col=%d, (%d x %d)", area.top + 1, area.left + 1, area.Width(), area.Height());
}

// Zero gets a plus too, which matches the "+0" that the labels begin with.
std::string Signed(int value) {
    return Format(value < 0 ? "%d" : "+%d", value);
}

QToolButton* MakeMenuButton(int number, std::string_view text, std::string_view tip, QMenu* menu) {
    auto* button = Make<QToolButton>(number, text);
    button->setToolTip(ToQt(tip));
    button->setMenu(menu);
    button->setPopupMode(QToolButton::InstantPopup);
    return button;
}

}  // namespace

// The order matters. The commands have to be there before MakeContents binds buttons to them, and
// ShowKeys and ShowTexts look up controls by number, so they come after the contents are made. The
// filter on the application sees the events of all its windows, which is why eventFilter checks
// the window itself.
CLxCalExDlg::CLxCalExDlg(bool isEditMode)
    : MainWindow(kTitle),
      m_isEditMode(isEditMode),
      m_output(new CLxOutputList(kOutputList)),
      m_keys(*this, TakeHotKeys(m_hotKeys, [this](int command) { GetCommands().Run(Keyed(command)); })) {
    SupplyKeys(m_hotKeys);
    m_frame.SetOnColor(m_general.onColor);
    AddCommands();
    setCentralWidget(MakeContents());
    QDockWidget* output = AddDialogBar(kOutputBar, "Output", m_output);
    HandleBar(kOutput, output);
    output->setVisible(m_general.showsOutput);
    ShowKeys();
    ShowTexts();
    qApp->installEventFilter(this);
}

// What was changed in m_general while the window was open, such as the face, the color and the
// base path, is stored here in one go. MayClose has put the state of the output bar into it
// before.
CLxCalExDlg::~CLxCalExDlg() {
    Save(m_general);
}

QWidget* CLxCalExDlg::MakeContents() {
    auto* colors = new QMenu(this);
    for (const auto& [command, color] : kColors) GetCommands().AddTo(*colors, {Keyed(command)});
    auto* files = new QMenu(this);
    GetCommands().AddTo(
        *files, {platform::kFileNew, platform::kFileOpen, platform::kFileClose, platform::kFileSave, kSetActive});
    auto* faces = new QMenu(this);
    // Relies on the commands of the eight faces having consecutive numbers from kFaceA on.
    for (int i = 0; i < 8; ++i) GetCommands().AddTo(*faces, {kFaceA + i});
    auto* file = MakeMenuButton(kFileButton, "File", "Press to show calibration file operations", files);
    auto* face = MakeMenuButton(kFaceButton, "Face A", "Press to select current sign face", faces);
    auto* color = MakeMenuButton(kColorButton, "Color", "", colors);
    color->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    auto* fullSign = Make<QToolButton>(kFullSign, "Full Sign");  // the letters with Alt are the menus'
    fullSign->setCheckable(true);
    platform::BindToCommand(*fullSign, GetCommands(), Keyed(kToggleFullSign));
    auto* output = new QPushButton(ToQt("Output"));
    platform::BindToCommand(*output, GetCommands(), kOutput);
    auto* send = new QPushButton(ToQt("Send"));
    platform::BindToCommand(*send, GetCommands(), kSendData);
    auto* select = new QToolButton;
    select->setText(ToQt("..."));
    platform::BindToCommand(*select, GetCommands(), kSelectSign);

    auto* notice = Make<QLabel>(kNotice);
    notice->setWordWrap(true);
    QFont bold = notice->font();
    bold.setBold(true);
    notice->setFont(bold);
    // Keeps room for two lines even while there is nothing to tell, so that the controls don't
    // jump when a notice comes or goes.
    notice->setMinimumHeight(2 * notice->fontMetrics().lineSpacing());
    auto* contents = new QWidget;
    contents->setLayout(Column({
        platform::Form({{"Sign:", Row({{Make<QLabel>(kSignText), 1}, face, select})},
                        {"", Make<QLabel>(kSignInfo)},
                        {"Calibration File:", Row({{Make<QLabel>(kFile), 1}, file})}}),
        platform::Group("Area", Column({Row({{Make<QLabel>(kArea), 1}, fullSign, color}), Make<QLabel>(kAreaMode)})),
        platform::Group("Color Adjustments", Column({MakeSlider(kRedPart, "Red"), MakeSlider(kGreenPart, "Green"),
                                                     MakeSlider(kBluePart, "Blue"), Make<QLabel>(kAdjusting)})),
        Row({{notice, 1}, output, send}),
        platform::Stretch(),
    }));
    return contents;
}

// The numbers of the sliders and of the value labels have to follow the order of Color, since both
// are found by adding the color to the number for red. ShowTexts relies on the same.
QLayout* CLxCalExDlg::MakeSlider(Color color, std::string_view title) {
    auto* slider = m_sliders[color] = Make<QSlider>(kRedSlider + int{color});
    slider->setOrientation(Qt::Horizontal);
    slider->setRange(-128, 127);
    slider->setPageStep(25);
    slider->setMinimumWidth(260);
    auto* value = Make<QLabel>(kRedValue + int{color}, "+0");
    // As wide as the longest text that can be expected, so that the slider keeps its length while
    // the digits change.
    value->setMinimumWidth(value->fontMetrics().horizontalAdvance(ToQt("+999")));
    value->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    auto* name = new QLabel(ToQt(title));
    name->setMinimumWidth(name->fontMetrics().horizontalAdvance(ToQt("Green ")));
    // Adjust wants a step, not a position. With 10 in m_values, a slider pulled to 35 asks for a
    // change of 25.
    connect(slider, &QSlider::valueChanged, this,
            [this, color](int position) { Adjust(color, position - m_values[color]); });
    return Row({name, {slider, 1}, value});
}

// Builds every text anew from the members, so whoever changes one of them just calls this at the
// end and needn't know which labels depend on it.
void CLxCalExDlg::ShowTexts() {
    const auto show = [this](int label, const std::string& text) {
        platform::Control<QLabel>(*this, label)->setText(ToQt(text));
    };
    const std::string file(platform::FileName(m_document.GetPath()));
    const std::string service = ServiceName();
    show(kSignText, HasSign() ? service + "\\" + m_sign : "");
    show(kSignInfo, HasSign() ? SizeAndKind(m_setup) : "");
    show(kFile, file);
    const BulbRect& area = m_frame.GetArea();
    // Here the height comes first, unlike in Place: the area with top 0 and left 16, 32 wide and 8
    // high, reads "1, 17    8 x 32".
    show(kArea, Format("%d, %d    %d x %d", area.top + 1, area.left + 1, area.Height(), area.Width()));
    const CLxCalAreaSettings& settings = m_frame.GetAreaSettings();
    std::string mode = "Area Mode : Free  (unbound by module)\n";
    if (settings.mode != kFree)
        mode = Format("Area Mode : Module Based (size : %u x %u)\n", settings.moduleHeight, settings.moduleWidth) +
               (settings.mode == kModuleGroup
                    ? Format("Pattern : Group (%u x %u modules)", settings.groupRows, settings.groupColumns)
                    : "Pattern : Single Module");
    show(kAreaMode, mode);
    show(kAdjusting, std::string("Representation : ") + (m_adjust.isAverage ? "Area Average" : "Top-Left Pixel") +
                         "\nAdjust : " + (m_adjust.isOffset ? "Offset Value" : "Set Value"));
    // The first limit that applies is the one shown, from the most basic to the one that depends
    // on the file. Trouble with the sign goes before all of them.
    const char* limit = !HasSign()                               ? ""
                        : !HasCalibration(m_setup.color)         ? HeldSign::kNoCorrections
                        : !IsSignOfThisComputer()                ? HeldSign::kNotKeptHere
                        : m_document.IsLoaded() && !WillBeKept() ? "The lamps keep only what the active file has."
                                                                 : "";
    show(kNotice, m_trouble.empty() ? limit : m_trouble);
    platform::Control<QToolButton>(*this, kFaceButton)->setText(ToQt(Format("Face %c", 'A' + m_general.face - 1)));
    QPixmap sample(16, 16);
    sample.fill(Qt::black);
    QPainter(&sample).fillRect(1, 1, 14, 14, platform::FromStoredColor(m_general.onColor));
    platform::Control<QToolButton>(*this, kColorButton)->setIcon(sample);
    for (const Color color : {kRedPart, kGreenPart, kBluePart}) {
        // Without the blocker, setting a slider from here would count as a move by the person and
        // run through Adjust and Apply, which writes to the document.
        const QSignalBlocker quiet(m_sliders[color]);
        m_sliders[color]->setValue(m_values[color]);
        show(kRedValue + int{color}, Signed(m_values[color]));
    }
    setWindowTitle(ToQt(std::string(kTitle) + (m_isEditMode ? "  [Edit]" : "") + (file.empty() ? "" : "    " + file) +
                        (m_document.IsModified() ? "*" : "")));
}

// The keys stand in the tips of what they are the keys of.
void CLxCalExDlg::ShowKeys() {
    // Each command gives one line with its name and its key. This has to run again whenever the
    // keys change, and it takes the list in the command window along.
    const auto show = [this](int control, std::initializer_list<Command> commands) {
        std::string tip;
        for (const Command command : commands)
            tip +=
                (tip.empty() ? "" : "\n") + std::string(kCommands[command].name) + "\t" + m_hotKeys.GetKeyText(command);
        platform::Control<QWidget>(*this, control)->setToolTip(ToQt(tip));
    };
    show(kRedSlider, {kRedDown, kRedUp});
    show(kGreenSlider, {kGreenDown, kGreenUp});
    show(kBlueSlider, {kBlueDown, kBlueUp});
    show(kFullSign, {kToggleFullSign});
    show(kColorButton, {kShowRed, kShowGreen, kShowBlue, kShowWhite, kShowAmber, kShowCustom});
    if (m_commandWindow) m_commandWindow->FillCommandList();
}

// Whether what the command chooses or switches on is so at the moment.
bool CLxCalExDlg::IsOn(int command) {
    const CLxCalDisplaySettings& display = m_frame.Display();
    if (command == kToggleOutline) return display.showsOutline;
    if (command == kToggleCross) return display.showsCross;
    if (command == kToggleFullSign) return display.isFullSign;
    // A color that isn't in the table counts as the person's own. If that one happens to equal a
    // listed color, say red, the command for red is on and not kShowCustom.
    const auto shown = std::ranges::find(kColors, m_general.onColor, [](const auto& entry) { return entry.color; });
    return command == (shown == std::end(kColors) ? kShowCustom : shown->command);
}

// Windows beside this one go when somebody clicks in here, unless they are to stay on top.
bool CLxCalExDlg::eventFilter(QObject* object, QEvent* event) {
    // The cast gives null for objects that aren't widgets. Presses on the menu bar itself are left
    // out, so the windows beside stay open for them. The event goes on to the base class in any
    // case, so the click still does what it was meant for.
    const auto* clicked = event->type() == QEvent::MouseButtonPress ? qobject_cast<QWidget*>(object) : nullptr;
    if (clicked && clicked->window() == this && clicked != menuBar())
        for (QWidget* beside : {static_cast<QWidget*>(m_picture), static_cast<QWidget*>(m_commandWindow)})
            if (beside && !beside->windowFlags().testFlag(Qt::WindowStaysOnTopHint)) beside->close();
    return MainWindow::eventFilter(object, event);
}

void CLxCalExDlg::ReloadSettings() {
    // The face in use outlives the reload. Another one may only come in through SelectFace, which
    // asks about unsaved changes and opens the file of that face; taken from the settings, it
    // would stand beside the document of the former face.
    const int face = m_general.face;
    m_general = Loaded<CLxCalGeneralSettings>();
    m_general.face = face;
    m_adjust = Loaded<CLxCalColorAdjSettings>();
    m_hotKeys.Load();
    m_frame.ReloadSettings();
    m_frame.SetOnColor(m_general.onColor);
    m_output->SetOutputSettings(Loaded<CLxCalOutputSettings>());
    ShowKeys();
    AreaChanged();
}

// --- The sign

void CLxCalExDlg::WithSign(std::function<void()> run) {
    // With a sign at hand the work runs at once. Otherwise it goes along to SelectSign, which runs
    // it only after the service has answered and the sign is taken; if the person cancels or the
    // service fails, it is dropped.
    if (HasSign()) return run();
    if (platform::SaysYes("Must have a valid Orvid sign for this operation!  Do you wish to select on now?"))
        SelectSign(std::move(run));
}

std::string CLxCalExDlg::ServiceName() const {
    // A dot and an empty name both mean the service of this computer.
    return m_service == "." || m_service.empty() ? "Local" : m_service;
}

void CLxCalExDlg::SelectSign(std::function<void()> then) {
    CLxCmnDlgSelectSign dialog(this);
    dialog.m_strService = m_service;
    dialog.m_strSign = m_sign;
    if (dialog.exec() != QDialog::Accepted) return;
    if (dialog.m_strSign.empty()) {
        platform::Ask({"Must select a sign!"});
        return;
    }
    // This has to come before anything is let go, because saving and sending the last changes
    // still need the former sign, its face and m_held.
    if (!MayLeaveFile()) return;
    m_document.Close();
    m_held.reset();
    m_isSending = false;
    m_trouble.clear();
    m_sign.clear();
    // The question below and the news of the held sign are both tied to this topic, so it changes
    // together with the sign. If the service then fails to answer, the former sign isn't taken up
    // again and the window stays without one.
    m_chosenSign.Change();
    LoadValues();
    const std::string service = dialog.m_strService, sign = dialog.m_strSign;
    AskService(
        m_chosenSign, service, [sign](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); },
        [this, service, sign, then = std::move(then)](const SignSetup& setup) {
            TakeSign(service, sign, setup);
            if (then) then();
        },
        [service](const std::string& failure) {
            platform::Ask({"Error connecting to service  " + service + "!\n" + failure});
        });
}

// The members are set first because everything after them reads them: the frame needs the size
// before it is rendered, and OpenFileInUse opens the file for the size in m_setup. News from the
// held sign is posted rather than handled within its callback. In edit mode the faces of the sign
// are left alone.
void CLxCalExDlg::TakeSign(const std::string& service, const std::string& sign, const SignSetup& setup) {
    m_service = service;
    m_sign = sign;
    m_setup = setup;
    m_held.emplace(
        service, sign,
        [this, post = platform::Post(m_chosenSign)](const HeldSign::News& news) { post([this, news] { Hear(news); }); },
        m_isEditMode ? HeldSign::Faces::LeftAlone : HeldSign::Faces::Switched);
    DarkenForFace();
    m_frame.SetSignConfig(static_cast<uint32_t>(setup.rows), static_cast<uint32_t>(setup.columns), setup.color);
    ShowFrame();
    OpenFileInUse();
}

void CLxCalExDlg::DarkenForFace() {
    // m_held must be there. TakeSign has just made it, and SelectFace looks before it calls.
    m_isEditMode ? m_held->Blank() : m_held->SelectFace(m_general.face);
}

void CLxCalExDlg::SelectFace(int face) {
    if (face != m_general.face) {
        // Asked while m_general.face is still the former one, so that changes are saved and sent
        // for the face they were made for. Choosing the same face again skips this, but still
        // darkens the sign and shows the frame anew.
        if (!MayLeaveFile()) return;
        m_general.face = face;
        OpenFileInUse();
    }
    if (m_held) DarkenForFace();
    ShowFrame();
}

void CLxCalExDlg::Hear(const HeldSign::News& news) {
    const bool isWell = news.failure.empty();
    const std::string sign = ServiceName() + "\\" + m_sign;
    const auto log = [&](const std::string& text) { LogText(LogType::Sign, isWell, text); };
    // Each piece of news replaces the trouble of the one before, so the notice tells how things
    // stand after the latest.
    m_trouble = news.Trouble();
    switch (news.what) {
        case HeldSign::News::Blanked:
            log("Blank sign   " + sign);
            break;
        case HeldSign::News::FacesSwitched:
            // Face 0 means all faces; 1 becomes "face A".
            log((news.face ? Format("Set Face Enable for  face %c  on  ", 'A' + news.face - 1)
                           : "Set Face Enable for all faces on  ") +
                m_sign);
            break;
        case HeldSign::News::Corrected:
            // Three bytes for each lamp position: 16 rows of 64 columns make 3072. A failed
            // sending is logged with 0.
            log("Send calibration data to sign   " + sign +
                Format("  bytes=%d", isWell ? m_setup.rows * m_setup.columns * 3 : 0));
            m_isSending = false;
            break;
        case HeldSign::News::NotShown:
        case HeldSign::News::NotDimmed:
            log("Show Frame on  " + sign);
            FollowSize();
            break;
        case HeldSign::News::Back:
            FollowSize();
            break;
        case HeldSign::News::Silent:
        case HeldSign::News::Lost:
            break;
    }
    ShowTexts();
}

// Its service was restarted, maybe because somebody has changed the sign. Corrections for another size don't fit.
void CLxCalExDlg::FollowSize() {
    AskService(
        m_chosenSign, m_service,
        [sign = m_sign](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); },
        [this](const SignSetup& setup) {
            // Only rows, columns and color decide whether the corrections still fit. If they are
            // the same, or the sign was let go while the question was under way, everything stays
            // as it is.
            const auto size = [](const SignSetup& of) { return std::tuple(of.rows, of.columns, of.color); };
            if (!m_held || size(setup) == size(m_setup)) return;
            // Let go before MayLeaveFile, since that sends what is waiting, and SendNow does
            // nothing without a held sign. So corrections for the former size never reach the new
            // one. The notice is set first too: if the person cancels there, it stays and tells
            // why no sign is held.
            m_held.reset();
            m_isSending = false;
            m_trouble = "The sign has another size now. Select it again.";
            ShowTexts();
            if (!MayLeaveFile()) return;
            m_trouble.clear();
            m_document.Close();
            TakeSign(m_service, m_sign, setup);
        },
        [](const std::string&) {});
}

void CLxCalExDlg::ShowFrame() {
    m_frame.Render();
    if (m_held) m_held->Show(m_frame.GetBulbData());
    ShowTexts();
}

void CLxCalExDlg::SendNow() {
    // The timer stops even when nothing can be sent, so that SendChanges doesn't find it running.
    // In edit mode the lamps aren't corrected from memory; there they follow the saved file,
    // through KeepOnLamps.
    m_applyTimer.Stop();
    if (!m_held || !m_document.IsLoaded() || m_isEditMode) return;
    m_isSending = true;
    m_held->Correct(m_document.GetBytes());
}

// The sign follows when what is on show has not changed for a while.
void CLxCalExDlg::SendSoon() {
    // Each further change puts the sending off, so a row of quick steps goes out as one. With a
    // time of 0 no timer starts, and SendChanges then finds nothing waiting either.
    if (m_general.applyTimeOut) m_applyTimer.StartOnce(static_cast<int>(m_general.applyTimeOut));
}

// What waits for further changes goes before the sign, its face or the file is left.
void CLxCalExDlg::SendChanges() {
    if (m_applyTimer.Runs()) SendNow();
}

// Other than SendNow, which lets the sign try the corrections, this is for those that are to stay.
// What was still waiting is covered by it, hence the stopped timer. In edit mode the sign is told
// to go by its file instead of getting the bytes.
void CLxCalExDlg::KeepOnLamps() {
    m_applyTimer.Stop();
    if (m_held && !m_isEditMode) m_held->KeepCorrections(m_document.GetBytes());
    if (m_isEditMode && IsSignOfThisComputer()) CorrectByFile(m_sign, m_general.face);
}

// For signs of this computer.
void CLxCalExDlg::CorrectByFile(const std::string& sign, int face) {
    // The held sign is used if it is the one meant, whatever the case of its name. For another one
    // a HeldSign without a listener is made that lasts just for this call, so its news isn't heard
    // here.
    if (m_held && IsSignOfThisComputer() && platform::EqualNoCase(sign, m_sign))
        m_held->CorrectByFile(face);
    else
        HeldSign(".", sign, {}).CorrectByFile(face);
}

// --- The file

bool CLxCalExDlg::MayClose() {
    if (!MayLeaveFile()) return false;
    // The destructor saves m_general, but asks nothing of the bar, so its state is taken here. In
    // Qt, isHidden tells whether the bar itself was put away; isVisible would also be false while
    // the whole window is not on screen.
    m_general.showsOutput = !m_output->parentWidget()->isHidden();
    return true;
}

std::string CLxCalExDlg::FileInUse(int face) const {
    SignCalibrationFiles used;
    if (IsSignOfThisComputer()) CLxRegistry::GetSignCalibration(m_sign, used);
    // Faces count from 1, the paths from 0: face A is 1 and has the first path. An empty path
    // means that the face has no file of its own.
    return used.paths.at(static_cast<size_t>(face - 1));
}

bool CLxCalExDlg::IsInUse(int face) const {
    // Two empty paths are equal as well, so this says something only once a file is loaded or
    // made. NewFile, SaveFile and ShowTexts make sure of that first.
    return platform::EqualNoCase(FileInUse(face), m_document.GetPath());
}

// Changes of a file that was opened are saved in another one, which the sign doesn't use yet.
bool CLxCalExDlg::WillBeKept() const {
    return IsInUse(m_general.face) && (m_document.IsOwn(Face()) || !m_document.IsModified());
}

bool CLxCalExDlg::MayLeaveFile() {
    // False means stay where you are: the person cancelled, or the wanted saving failed. At the
    // end of the session nobody is asked. After a No the timer is stopped, so that SendChanges
    // below doesn't send the changes that were just given up.
    if (m_document.IsModified() && !platform::Program::IsSessionOver()) {
        const std::string file(platform::FileName(m_document.GetPath()));
        const PromptAnswer answer = platform::Ask(
            {"Changes were made to the calibration data in " + file + ".  Do you wish to save the changes?", "",
             platform::PromptIcon::Question, platform::PromptButtons::YesNoCancel, PromptAnswer::Yes});
        if (answer == PromptAnswer::No)
            m_applyTimer.Stop();
        else if (answer != PromptAnswer::Yes || !SaveFile(true))
            return false;
    }
    SendChanges();
    return true;
}

// New files lie beside the one that was opened last. It may have come from a stick that is gone, or is protected.
bool CLxCalExDlg::MakesFile(const std::function<bool()>& make) {
    // The function may run twice, so it has to work out its target anew each time; both callers
    // call Face() inside of it. After a failure the base path stays at the data folder, and the
    // messages that follow name that one.
    if (make()) return true;
    m_general.basePath = DataFolder();
    return make();
}

void CLxCalExDlg::NewFile() {
    if (!MayLeaveFile()) return;
    const bool isMade = MakesFile([this] {
        return m_document.New(Face(), static_cast<uint32_t>(m_setup.rows), static_cast<uint32_t>(m_setup.columns));
    });
    LogText(LogType::File, isMade, "Loaded calibration file  " + m_document.GetPath());
    if (!isMade) platform::Ask({"There can be no new calibration file in\n" + m_general.basePath + "."});
    // The face uses it at once where it has the name of a deleted one.
    if (isMade && IsInUse(m_general.face))
        KeepOnLamps();
    else
        SendSoon();
    LoadValues();
}

void CLxCalExDlg::OpenFile() {
    CDlgLoadCalFile dialog(this, Face(), std::string(platform::FileName(m_document.GetPath())));
    // The question about unsaved changes comes after the dialog, so somebody who only looks at the
    // list and cancels isn't bothered with it.
    if (dialog.exec() != QDialog::Accepted || !MayLeaveFile()) return;
    m_general.basePath = dialog.GetFolder();
    Open(platform::Join(dialog.GetFolder(), dialog.GetFile()));
    SendSoon();
}

void CLxCalExDlg::Open(const std::string& path) {
    const bool isOpen =
        m_document.Open(path, static_cast<uint32_t>(m_setup.rows), static_cast<uint32_t>(m_setup.columns));
    LogText(LogType::File, isOpen, "Loaded calibration file  " + path);
    // Trouble is asked for whether or not the file opened. The values are loaded in either case,
    // so the sliders never keep those of the former file.
    if (const std::string_view trouble = m_document.Trouble(); !trouble.empty())
        platform::Ask({path + std::string(trouble)});
    LoadValues();
}

// Each face goes on from the file that it uses, as its lamps do. One without begins with what is open.
void CLxCalExDlg::OpenFileInUse() {
    const std::string used = FileInUse(m_general.face), next = used.empty() ? m_document.GetPath() : used;
    next.empty() ? LoadValues() : Open(next);
    // A file that the face uses already and that opened without changes needs no sending, as the
    // lamps go by it.
    if (used.empty() || m_document.IsModified()) SendSoon();
}

void CLxCalExDlg::CloseFile() {
    if (!MayLeaveFile()) return;
    m_document.Close();
    LoadValues();
}

bool CLxCalExDlg::SaveFile(bool isLastTime) {
    // Both are read before saving, which may give the document another path and ends its being
    // modified. A file of the face's own should keep its path; anything else should land in the
    // base path. The comparison below works for both, as a path also starts with itself.
    const std::string expected = m_document.IsOwn(Face()) ? m_document.GetPath() : m_general.basePath;
    const bool isNews = !IsSignOfThisComputer() && m_document.IsModified();
    const bool isSaved = MakesFile([&] { return m_document.Save(Face(), isLastTime); });
    LogText(LogType::File, isSaved, "Saved calibration file  " + m_document.GetPath());
    if (!isSaved)
        platform::Ask({"The corrections cannot be saved in\n" + m_general.basePath + "."});
    else if (!platform::StartsWithNoCase(m_document.GetPath(), expected))
        platform::Ask({expected +
                       "\nis gone, or was changed or protected by somebody else.  Your corrections are in\n" +
                       m_document.GetPath() + "."});
    if (!isSaved) return ShowTexts(), false;
    // No file can be set from here for faces of other computers. Here several faces may use one.
    if (isNews || IsInUse(m_general.face)) KeepOnLamps();
    // The current face was dealt with above. The others that use this file have to be told to read
    // it again, or they would go on with its former content.
    for (int face = 1; face <= 8; ++face)
        if (face != m_general.face && IsInUse(face)) CorrectByFile(m_sign, face);
    ShowTexts();
    return true;
}

void CLxCalExDlg::ImportData() {
    // The dialog sees the open document as const, so an import leaves it as it is, together with
    // its unsaved changes.
    CDlgImportData(this, m_document, Face(), static_cast<uint32_t>(m_setup.rows),
                   static_cast<uint32_t>(m_setup.columns),
                   [this](LogType type, bool isWell, const std::string& text) { LogText(type, isWell, text); })
        .exec();
}

void CLxCalExDlg::SetActiveFile() {
    if (!m_document.IsLoaded() &&
        platform::SaysYes("Must have a valid calibration file for this operation!  Do you wish to load one now?"))
        OpenFile();
    // Looked at again, because the person may have said no or cancelled the dialog.
    if (!m_document.IsLoaded()) return;
    const std::string file(platform::FileName(m_document.GetPath()));
    if (!platform::SaysYes(Format("Set %s as the active file for %s on Face %c?", file.c_str(), m_sign.c_str(),
                                  'A' + m_general.face - 1)))
        return;
    if (!IsSignOfThisComputer()) {
        platform::Ask({"Service must be local to complete this operation!"});
        return;
    }
    // The sign reads its file at each start, when the stick that it came from may be gone.
    const auto isElsewhere = [](const std::string& path) {
        return !platform::StartsWithNoCase(path, platform::Join(DataFolder(), ""));
    };
    // Changed before SaveFile, since that saves into the base path whatever isn't the face's own
    // file. The path given to Set is read after the saving, so the sign gets the file that was
    // really written. If the saving fails, the setting of the sign isn't touched.
    if (isElsewhere(platform::Join(m_general.basePath, ""))) m_general.basePath = DataFolder();
    if ((isElsewhere(m_document.GetPath()) || m_document.IsModified()) && !SaveFile()) return;
    if (FaceFileChanges().Set(m_sign, m_general.face, m_document.GetPath())) KeepOnLamps();
    ShowTexts();
}

// --- The area and its corrections

void CLxCalExDlg::Execute(int command) {
    // A copy, because the commands below may change the area in the frame while questions and log
    // still have to name the one they began with.
    const BulbRect area = m_frame.GetArea();
    const auto logMark = [&](bool isWell) { LogText(LogType::Area, isWell, "Mark area at  " + DescribeArea(area)); };
    if (ChangeArea(m_frame, command)) return AreaChanged();
    for (const auto& [number, color] : kColors)
        if (number == command) return SetOnColor(color ? color : m_frame.Display().customColor);
    CLxCalDisplaySettings& display = m_frame.Display();
    switch (command) {
        case kMark:
            return logMark(m_frame.MarkArea());
        case kRemoveMark:
            return logMark(m_frame.RemoveMark(area));
        case kRemoveAllMarks:
            // Logged first, as the number of marks is gone once they are removed.
            LogText(LogType::Area, !m_frame.GetMarks().empty(),
                    Format("Remove %zu marked areas", m_frame.GetMarks().size()));
            m_frame.RemoveAllMarks();
            return ShowFrame();
        case kSwap:
            return SwapArea();
        case kCopy:
            return CopyArea();
        case kClear:
            if (!platform::SaysYes("Clear data at " + Place(area) + " ?")) return;
            // Clearing is setting to zero, whatever the adjusting mode: Apply(false) takes the
            // values from m_values, and the empty offset plays no part.
            m_values = {};
            return Apply(false, {});
        case kReload:
            if (!platform::SaysYes("Reload data at " + Place(area) + " ?") || !m_document.ReloadArea(area)) return;
            SendSoon();
            return LoadValues();
        case kToggleOutline:
            display.showsOutline = !display.showsOutline;
            return ShowFrame();
        case kToggleCross:
            display.showsCross = !display.showsCross;
            return ShowFrame();
        case kToggleFullSign:
            display.isFullSign = !display.isFullSign;
            return ShowFrame();
        default:  // the rest comes in pairs, up and down
            // The commands have to stand as up and down for each color, in the order of Color. The
            // third after kRedUp gives 3 / 2 = 1 and an odd rest, so it lowers the second color by
            // 1. A new command needs its own case, or it ends up here.
            return Adjust(static_cast<Color>((command - kRedUp) / 2), (command - kRedUp) % 2 ? -1 : 1);
    }
}

void CLxCalExDlg::AreaChanged() {
    ShowFrame();
    LoadValues();
}

void CLxCalExDlg::SetOnColor(uint32_t color) {
    m_general.onColor = color;
    m_frame.SetOnColor(color);
    ShowFrame();
}

void CLxCalExDlg::LoadValues() {
    const BulbRect& area = m_frame.GetArea();
    PixelCorrection value;
    const bool isThere =
        m_adjust.isAverage ? m_document.GetAreaAverage(area, value) : m_document.GetAreaTopLeft(area, value);
    // In the order of Color, by which m_values is indexed. PixelCorrection has blue first, as
    // Apply shows, so the parts are best named one by one.
    m_values = {value.red, value.green, value.blue};
    if (m_document.IsLoaded())
        LogText(LogType::Area, isThere, DescribeChange("Loaded", area, value.red, value.green, value.blue));
    ValuesChanged();
}

void CLxCalExDlg::ValuesChanged() {
    if (m_picture) m_picture->SetBits(m_document);
    ShowTexts();
}

void CLxCalExDlg::Adjust(Color color, int change) {
    const int former = m_values[color];
    // The shown value stops at the limit, but the offset keeps the whole step. From 120 a change
    // of 25 shows 127, while the offset is still 25, since single lamps of the area may have room
    // left.
    m_values[color] = std::clamp(former + change, -128, 127);
    CLxCalDocument::Offset offset;
    (color == kRedPart ? offset.red : color == kGreenPart ? offset.green : offset.blue) = change;
    Apply(m_adjust.isOffset, offset);
}

void CLxCalExDlg::Apply(bool isOffset, const CLxCalDocument::Offset& change) {
    m_applyTimer.Stop();
    // Without a file the step itself is lost, even if a new file is made now. LoadValues puts the
    // sliders back to what the document has.
    if (HasSign() && !m_document.IsLoaded()) {
        if (platform::SaysYes("No calibration file is currently loaded.  Do you wish to create a new file?")) NewFile();
        return LoadValues();
    }
    const BulbRect& area = m_frame.GetArea();
    // Clamped before the cast, because 128 in an int8_t would turn into -128.
    const auto part = [](int value) { return static_cast<int8_t>(std::clamp(value, -128, 127)); };
    const PixelCorrection set{part(m_values[kBluePart]), part(m_values[kGreenPart]), part(m_values[kRedPart])};
    bool isClipped = false;
    const bool isDone = isOffset ? m_document.OffsetArea(area, change, isClipped) : m_document.SetAreaValue(area, set);
    if (!HasSign()) return LoadValues();
    LogText(LogType::Area, isDone,
            isOffset ? DescribeChange("Offset", area, change.red, change.green, change.blue)
                     : DescribeChange("Set", area, set.red, set.green, set.blue));
    // If some lamps reached the limit, the area no longer has what the sliders were moved to, so
    // the values are read back from the document.
    isClipped ? LoadValues() : ValuesChanged();
    SendSoon();
}

void CLxCalExDlg::SwapArea() {
    const std::vector<BulbRect>& marks = m_frame.GetMarks();
    if (marks.empty()) return;
    // The partner is the area that was marked last. Areas that share lamps are refused, since such
    // a lamp would have to take two values at once.
    const BulbRect area = m_frame.GetArea(), other = marks.back();
    if (!Common(area, other).IsEmpty()) {
        platform::Ask({"The marked area overlaps this one, so they cannot be swapped."});
        return;
    }
    if (marks.size() > 1 &&
        !platform::SaysYes("There is more than one area marked to swap with.  Do you wish to swap with the last "
                           "marked area?  Press No to cancel."))
        return;
    if (!platform::SaysYes("Swap calibration data at  " + Place(area) + "  with data at  " + Place(other) + " ?"))
        return;
    const bool isDone = m_document.SwapAreas(area, other);
    if (isDone)
        SendSoon();
    else if (m_document.IsLoaded())
        platform::Ask({"Swap areas must be the same size!"});
    LogText(LogType::Area, isDone, "Swap area at  " + DescribeArea(area) + "  with data at  " + DescribeArea(other));
    LoadValues();
}

void CLxCalExDlg::CopyArea() {
    // The current area is the source and every marked area a target. Without marks nothing happens
    // and nothing is asked.
    const std::vector<BulbRect>& marks = m_frame.GetMarks();
    const BulbRect& area = m_frame.GetArea();
    if (marks.empty() || !platform::SaysYes("Copy calibration data from  " + Place(area) +
                                            Format("  to the %zu marked areas?", marks.size())))
        return;
    const bool isDone = m_document.CopyArea(area, marks);
    SendSoon();
    LogText(LogType::Area, isDone,
            "Copy calibration data from  " + DescribeArea(area) + Format("  to %zu marked areas", marks.size()));
    LoadValues();
}

}  // namespace calibration
