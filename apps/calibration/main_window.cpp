#include "apps/calibration/main_window.h"

#include <QDockWidget>
#include <QMenuBar>
#include <QPushButton>
#include <QToolButton>
#include <algorithm>

#include "apps/calibration/data_dialog.h"
#include "apps/calibration/import_dialog.h"
#include "apps/calibration/load_dialog.h"
#include "apps/calibration/named_settings.h"
#include "apps/calibration/settings_sheets.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/calibration/active_files_dialog.h"
#include "libs/commondlg/calibration/delete_calibration_dialog.h"
#include "libs/commondlg/program_icons.h"
#include "libs/commondlg/signs/select_sign_dialog.h"
#include "libs/commondlg/suite_programs.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/command_button.h"
#include "platform/window/icons.h"
#include "platform/window/layout.h"
#include "platform/window/posted_calls.h"
#include "platform/window/standard_commands.h"

namespace calibration {

using platform::CheckedIf;
using platform::Column;
using platform::EnabledIf;
using platform::Format;
using platform::Make;
using platform::PromptAnswer;
using platform::Row;
using platform::ToQt;

namespace {

constexpr char kTitle[] = "Orvid Calibration";
constexpr int kOutputBar = 59420;

constexpr struct {
    Command command;
    uint32_t color;
} kColors[] = {{kShowRed, kRed},     {kShowGreen, kGreen}, {kShowBlue, kBlue},
               {kShowWhite, kWhite}, {kShowAmber, kAmber}, {kShowCustom, 0}};  // the last is the person's own

PromptAnswer AskOf(const std::string& text, platform::PromptButtons buttons = platform::PromptButtons::YesNo) {
    return platform::Ask({text, "", platform::PromptIcon::Question, buttons, PromptAnswer::Yes});
}
bool IsYes(const std::string& text) {
    return AskOf(text) == PromptAnswer::Yes;
}

// As questions have it: width first.
std::string Place(const BulbRect& area) {
    return Format("row=%d, col=%d, (%d x %d)", area.top + 1, area.left + 1, area.Width(), area.Height());
}

std::string Signed(int value) {
    return Format(value < 0 ? "%d" : "+%d", value);
}

}  // namespace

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
    ShowTexts();
}

CLxCalExDlg::~CLxCalExDlg() {
    Save(m_general);
}

void CLxCalExDlg::AddCommands() {
    using namespace platform;
    const auto hasSign = EnabledIf([this] { return HasSign(); });
    const auto hasFile = EnabledIf([this] { return m_document.IsLoaded(); });
    GetCommands().Add({
        {kFileNew, "", "", "Begin without corrections", [this] { NewFile(); }},
        {kFileOpen, "", "", "Go on with the corrections of a file", [this] { OpenFile(); }},
        {kFileClose, "", "", "Give up the file", [this] { CloseFile(); }, hasFile},
        {kFileSave, "", "", "Keep the corrections", [this] { SaveFile(); }, hasFile},
        {kSetActive, "Set As &Active File", "", "Have the sign use the file from its next start on",
         [this] { SetActiveFile(); }, hasFile},
        {kConfigure, "Config&ure...", "", "Choose what is moved, adjusted and logged",
         [this] {
             Configuration settings{m_frame.GetAreaSettings(), m_adjust, Loaded<CLxCalOutputSettings>()};
             if (!Configure(settings, this)) return;
             m_frame.SetAreaSettings(settings.area);
             m_adjust = settings.adjust;
             m_output->SetOutputSettings(settings.output);
             AreaChanged();
         }},
        {kSelectSign, "&Select Sign...", "", "Select a Orvid sign", [this] { SelectSign(); }},
        {kBlankSign, "&Blank Sign", "", "Darken the sign", [this] { m_held->Blank(); }, hasSign},
        {kSendData, "Send &Data", "", "Send calibration data to the sign", [this] { SendNow(); },
         EnabledIf([this] { return m_held && m_document.IsLoaded() && !m_isSending && !m_isEditMode; })},
        {kOutput, "&Output", "", "Show/hide The Output Window"},
        {kClearOutput, "Cl&ear Output", "", "Empty the list of what was done", [this] { m_output->ClearOutput(); }},
        {kEditMode, "&Edit Mode", "", "Leave the faces and corrections of the sign alone",
         [this] { m_isEditMode = !m_isEditMode; }, CheckedIf([this] { return m_isEditMode; })},
        {kAlwaysOnTop, "Always On &Top", "", "Keep the window in front of others",
         [this] {
             setWindowFlag(Qt::WindowStaysOnTopHint, !windowFlags().testFlag(Qt::WindowStaysOnTopHint));
             show();
         },
         CheckedIf([this] { return windowFlags().testFlag(Qt::WindowStaysOnTopHint); })},
        {kImportData, "&Import Data...", "", "Make corrections out of what was measured",
         [this] {
             if (!NeedsSign()) return;
             CDlgImportData(this, m_document, Face(), static_cast<uint32_t>(m_setup.rows),
                            static_cast<uint32_t>(m_setup.columns),
                            [this](LogType type, bool isWell, const std::string& text) { LogText(type, isWell, text); })
                 .exec();
         }},
        {kViewData, "&View Data...", "", "List the corrections of every lamp",
         [this] { CDlgCalData(this, m_document, m_frame.GetAreaSettings()).exec(); }, hasFile},
        {kViewPicture, "View As &Bitmap", "", "Show the corrections as a picture",
         [this] {
             delete m_picture;
             m_picture = new CDlgBitmapView(this);
             m_picture->setAttribute(Qt::WA_DeleteOnClose);
             m_picture->SetBits(m_document);
             m_picture->show();
         },
         hasFile},
        {kActiveFiles, "&Active Files...", "", "Choose which file each face of the sign uses",
         [this] {
             const bool isHere = CLxCmnSS::MachineOf(m_service) == ".";
             CDlgActiveFiles(this, isHere ? m_sign : "").exec();
         }},
        {kDeleteFiles, "&Delete Files...", "", "Delete calibration files",
         [this] { CDlgDeleteFiles(this, m_general.language, m_service, m_sign).exec(); }},
        {kMonitor, "&Monitor", "", "Start monitor program",
         [this] {
             if (HasSign()) CLxRegistry::SetSignControlCurrent(m_service, m_sign);
             ShowMonitor(m_monitor);
         }},
        {kCustomize, "C&ustomize...", "", "Choose how the area is marked, and keys",
         [this] {
             if (!Customize(m_frame.Display(), m_hotKeys, this)) return;
             if (m_commandWindow) m_commandWindow->FillCommandList();
             ShowFrame();
         }},
        {kSaveSettings, "&Save Settings...", "", "Keep all settings under a name",
         [this] {
             Save(m_general);
             Save(m_frame.GetAreaSettings());
             Save(m_frame.Display());
             if (const std::string name = SaveNamedSettings(this); !name.empty()) m_general.namedSettings = name;
         }},
        {kLoadSettings, "&Load Settings...", "", "Take settings that were kept",
         [this] {
             const std::string name = LoadNamedSettings(this, m_general.namedSettings);
             if (name.empty()) return;
             ReloadSettings();
             m_general.namedSettings = name;
         }},
        {kCommandWindow, "&Commands...", "", "All commands with their keys",
         [this] {
             delete m_commandWindow;
             m_commandWindow = new CDlgCommands(this, m_hotKeys, m_general.isKeyboardEnabled,
                                                [this](int command) { GetCommands().Run(Keyed(command)); });
             m_commandWindow->setAttribute(Qt::WA_DeleteOnClose);
             m_commandWindow->show();
         }},
        {kAbout, "&About...", "", "", [this] { ShowAbout("LxCalEx - Orvid Calibration Ex", this); }},
    });
    for (int i = 0; i < 8; ++i)
        GetCommands().Add(
            {{kFaceA + i, Format("Face &%c", 'A' + i), "", "Calibrate this face", [this, i] { SelectFace(i + 1); },
              CheckedIf([this, i] { return m_general.face == i + 1; })}});
    for (int command = 0; command < kCommandCount; ++command) {
        const bool isOfFile = command == kSwap || command == kCopy || command == kReload;
        const bool isOfSign = command <= kBlueDown;
        GetCommands().Add({{Keyed(command), kCommands[command].name, "", kCommands[command].description,
                            [this, command] { Execute(command); },
                            isOfFile   ? hasFile
                            : isOfSign ? hasSign
                                       : CommandUpdate()}});
    }
    const std::pair<Command, const char*> titles[] = {{kMark, "&Mark Area"},
                                                      {kRemoveMark, "&Remove Mark"},
                                                      {kRemoveAllMarks, "Remove &All Marks"},
                                                      {kCopy, "&Copy Area"},
                                                      {kSwap, "&Swap Area"},
                                                      {kClear, "Cl&ear Area"},
                                                      {kReload, "Reloa&d Area"},
                                                      {kShowRed, "&Red"},
                                                      {kShowGreen, "&Green"},
                                                      {kShowBlue, "&Blue"},
                                                      {kShowWhite, "&White"},
                                                      {kShowAmber, "&Amber"},
                                                      {kShowCustom, "&Custom"},
                                                      {kToggleFullSign, "&Full Sign"}};
    for (const auto& [command, title] : titles) GetCommands().Add({{.number = Keyed(command), .text = title}});
    GetCommands().SetIcon(kMonitor, LineIcon(kMonitorIcon));

    AddMenu("&File", {kSetActive, 0, kConfigure});
    QMenu* sign = AddMenu("&Sign", {kSelectSign});
    QMenu* faces = sign->addMenu(ToQt("Sign &Face"));
    for (int i = 0; i < 8; ++i) GetCommands().AddTo(*faces, {kFaceA + i});
    GetCommands().AddTo(*sign, {kBlankSign, kSendData});
    AddMenu("&View", {kOutput, kClearOutput, 0, kCommandWindow, 0, kEditMode, kAlwaysOnTop});
    AddMenu("&Area", {Keyed(kMark), Keyed(kRemoveMark), Keyed(kRemoveAllMarks), 0, Keyed(kCopy), Keyed(kSwap),
                      Keyed(kClear), Keyed(kReload)});
    AddMenu("&Tools", {kImportData, kViewData, kViewPicture, kActiveFiles, kDeleteFiles, 0, kMonitor, 0, kCustomize,
                       kSaveSettings, kLoadSettings});
    AddMenu("&Help");
}

QWidget* CLxCalExDlg::MakeContents() {
    auto* colors = new QMenu(this);
    for (const auto& [command, color] : kColors) GetCommands().AddTo(*colors, {Keyed(command)});
    auto* color = new QToolButton;
    color->setText(ToQt("Color"));
    color->setMenu(colors);
    color->setPopupMode(QToolButton::InstantPopup);
    auto* fullSign = new QToolButton;
    fullSign->setText(ToQt("Full Sign"));  // the letters with Alt are the menus'
    platform::BindToCommand(*fullSign, GetCommands(), Keyed(kToggleFullSign));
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
    auto* contents = new QWidget;
    contents->setLayout(Column({
        platform::Form({{"Sign:", Row({{Make<QLabel>(kSignText), 1}, select})},
                        {"", Make<QLabel>(kSignInfo)},
                        {"Calibration File:", Make<QLabel>(kFile)}}),
        platform::Group("Area", Column({Row({{Make<QLabel>(kArea), 1}, fullSign, color}), Make<QLabel>(kAreaMode)})),
        platform::Group("Color Adjustments", Column({MakeSlider(kRedPart, "Red"), MakeSlider(kGreenPart, "Green"),
                                                     MakeSlider(kBluePart, "Blue"), Make<QLabel>(kAdjusting)})),
        Row({{notice, 1}, send}),
        platform::Stretch(),
    }));
    return contents;
}

QLayout* CLxCalExDlg::MakeSlider(Color color, std::string_view title) {
    auto* slider = m_sliders[color] = Make<QSlider>(kRedSlider + int{color});
    slider->setOrientation(Qt::Horizontal);
    slider->setRange(-128, 127);
    slider->setPageStep(25);
    slider->setMinimumWidth(260);
    auto* value = Make<QLabel>(kRedValue + int{color}, "+0");
    value->setMinimumWidth(value->fontMetrics().horizontalAdvance(ToQt("+999")));
    value->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    auto* name = new QLabel(ToQt(title));
    name->setMinimumWidth(name->fontMetrics().horizontalAdvance(ToQt("Green ")));
    connect(slider, &QSlider::valueChanged, this,
            [this, color](int position) { Adjust(color, position - m_values[color]); });
    return Row({name, {slider, 1}, value});
}

void CLxCalExDlg::ShowTexts() {
    const auto show = [this](int label, const std::string& text) {
        platform::Control<QLabel>(*this, label)->setText(ToQt(text));
    };
    const std::string file(platform::FileName(m_document.GetPath()));
    const std::string service = m_service == "." || m_service.empty() ? "Local" : m_service;
    show(kSignText, HasSign() ? service + "\\" + m_sign + Format(",  Face %c", 'A' + m_general.face - 1) : "");
    show(kSignInfo, HasSign() ? SizeAndKind(m_setup) : "");
    show(kFile, file);
    const BulbRect& area = m_frame.GetArea();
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
    show(kNotice, m_trouble);
    for (const Color color : {kRedPart, kGreenPart, kBluePart}) {
        const QSignalBlocker quiet(m_sliders[color]);
        m_sliders[color]->setValue(m_values[color]);
        show(kRedValue + int{color}, Signed(m_values[color]));
    }
    setWindowTitle(ToQt(std::string(kTitle) + (m_isEditMode ? "  [Edit]" : "") + (file.empty() ? "" : "    " + file) +
                        (m_document.IsModified() ? "*" : "")));
}

void CLxCalExDlg::ReloadSettings() {
    const int face = m_general.face;
    m_general = Loaded<CLxCalGeneralSettings>();
    m_general.face = face;
    m_adjust = Loaded<CLxCalColorAdjSettings>();
    m_hotKeys.Load();
    m_frame.ReloadSettings();
    m_frame.SetOnColor(m_general.onColor);
    m_output->SetOutputSettings(Loaded<CLxCalOutputSettings>());
    if (m_commandWindow) m_commandWindow->FillCommandList();
    AreaChanged();
}

// --- The sign

bool CLxCalExDlg::NeedsSign() {
    if (!HasSign() && IsYes("Must have a valid Orvid sign for this operation!  Do you wish to select on now?"))
        SelectSign();
    return HasSign();
}

void CLxCalExDlg::SelectSign() {
    CLxCmnDlgSelectSign dialog(this);
    dialog.m_strService = m_service;
    dialog.m_strSign = m_sign;
    if (dialog.exec() != QDialog::Accepted) return;
    if (dialog.m_strSign.empty()) {
        platform::Ask({"Must select a sign!"});
        return;
    }
    if (!MayLeaveFile()) return;
    m_document.Close();
    m_held.reset();
    m_sign.clear();
    ShowTexts();
    const std::string service = dialog.m_strService, sign = dialog.m_strSign;
    AskService(
        this, service, [sign](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); },
        [this, service, sign](const SignSetup& setup) { TakeSign(service, sign, setup); },
        [service](const std::string& failure) {
            platform::Ask({"Error connecting to service  " + service + "!\n" + failure});
        });
}

void CLxCalExDlg::TakeSign(const std::string& service, const std::string& sign, const SignSetup& setup) {
    m_service = service;
    m_sign = sign;
    m_setup = setup;
    m_trouble.clear();
    m_isSending = false;
    const std::string name = (service.empty() ? "Local" : service) + "\\" + sign;
    m_held.emplace(service, sign, [this, name, post = platform::Post(this)](const HeldSign::News& news) {
        post([this, name, news] { Hear(name, news); });
    });
    if (!m_isEditMode) m_held->SelectFace(m_general.face);
    m_frame.SetSignConfig(static_cast<uint32_t>(setup.rows), static_cast<uint32_t>(setup.columns), setup.color);
    AreaChanged();
}

void CLxCalExDlg::SelectFace(int face) {
    m_general.face = face;
    if (m_held && !m_isEditMode) m_held->SelectFace(face);
    ShowFrame();
}

void CLxCalExDlg::Hear(const std::string& sign, const HeldSign::News& news) {
    const auto log = [&](const std::string& text) {
        const bool isWell = news.failure.empty();
        LogText(LogType::Sign, isWell, text + sign);
        m_trouble = isWell ? "" : news.failure;
    };
    switch (news.what) {
        case HeldSign::News::Blanked:
            log("Blank sign   ");
            break;
        case HeldSign::News::FacesSwitched:
            log(news.face ? Format("Set Face Enable for  face %c  on  ", 'A' + news.face - 1)
                          : "Set Face Enable for all faces on  ");
            break;
        case HeldSign::News::Corrected:
            log("Send calibration data to sign   ");
            m_isSending = false;
            break;
        case HeldSign::News::NotShown:
        case HeldSign::News::NotDimmed:
            log("Show Frame on  ");
            break;
        case HeldSign::News::Silent:
            m_trouble = "The sign does not answer.";
            break;
        case HeldSign::News::Lost:
            m_trouble = "Lost connection to LXSS.exe!";
            break;
        case HeldSign::News::Back:
            m_trouble.clear();
            break;
    }
    ShowTexts();
}

void CLxCalExDlg::ShowFrame() {
    m_frame.Render();
    if (m_held) m_held->Show(m_frame.GetBulbData());
    ShowTexts();
}

void CLxCalExDlg::SendNow() {
    m_applyTimer.Stop();
    if (!m_held || !m_document.IsLoaded() || m_isEditMode) return;
    m_isSending = true;
    m_held->Correct(m_document.GetBytes());
}

// --- The file

bool CLxCalExDlg::MayClose() {
    if (!MayLeaveFile()) return false;
    m_general.showsOutput = !m_output->parentWidget()->isHidden();
    return true;
}

bool CLxCalExDlg::MayLeaveFile() {
    if (!m_document.IsModified()) return true;
    const std::string file(platform::FileName(m_document.GetPath()));
    const PromptAnswer answer =
        AskOf("Changes were made to the calibration data in " + file + ".  Do you wish to save the changes?",
              platform::PromptButtons::YesNoCancel);
    return answer == PromptAnswer::No || (answer == PromptAnswer::Yes && SaveFile(true));
}

void CLxCalExDlg::NewFile() {
    if (!NeedsSign() || !MayLeaveFile()) return;
    const bool isMade =
        m_document.New(Face(), static_cast<uint32_t>(m_setup.rows), static_cast<uint32_t>(m_setup.columns));
    LogText(LogType::File, isMade, "Loaded calibration file  " + m_document.GetPath());
    if (!isMade) platform::Ask({"There can be no new calibration file in\n" + m_general.basePath + "."});
    LoadValues();
}

void CLxCalExDlg::OpenFile() {
    if (!NeedsSign()) return;
    CDlgLoadCalFile dialog(this, Face(), std::string(platform::FileName(m_document.GetPath())));
    if (dialog.exec() != QDialog::Accepted || !MayLeaveFile()) return;
    m_general.basePath = dialog.GetFolder();
    const std::string path = platform::Join(dialog.GetFolder(), dialog.GetFile());
    const bool isOpen =
        m_document.Open(path, static_cast<uint32_t>(m_setup.rows), static_cast<uint32_t>(m_setup.columns));
    LogText(LogType::File, isOpen, "Loaded calibration file  " + path);
    if (!isOpen) platform::Ask({path + "\ncannot be read, or is another sign's."});
    LoadValues();
}

void CLxCalExDlg::CloseFile() {
    if (!MayLeaveFile()) return;
    m_document.Close();
    LoadValues();
}

bool CLxCalExDlg::SaveFile(bool isLastTime) {
    const bool isSaved = m_document.Save(Face(), isLastTime);
    LogText(LogType::File, isSaved, "Saved calibration file  " + m_document.GetPath());
    if (!isSaved) platform::Ask({"The corrections cannot be saved in\n" + m_general.basePath + "."});
    ShowTexts();
    return isSaved;
}

void CLxCalExDlg::SetActiveFile() {
    const std::string file(platform::FileName(m_document.GetPath()));
    if (!IsYes(Format("Set %s as the active file for %s on Face %c?", file.c_str(), m_sign.c_str(),
                      'A' + m_general.face - 1)))
        return;
    SignCalibrationFiles files;
    if (CLxCmnSS::MachineOf(m_service) != ".") {
        platform::Ask({"Service must be local to complete this operation!"});
        return;
    }
    if (m_document.IsModified() && !SaveFile()) return;
    CLxRegistry::GetSignCalibration(m_sign, files);
    files.paths.at(static_cast<size_t>(m_general.face - 1)) = m_document.GetPath();
    if (!CLxRegistry::SetSignCalibration(m_sign, files))
        platform::Ask({"The settings of the sign " + m_sign + " cannot be written."});
}

// --- The area and its corrections

void CLxCalExDlg::Execute(int command) {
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
            LogText(LogType::Area, !m_frame.GetMarks().empty(),
                    Format("Remove %zu marked areas", m_frame.GetMarks().size()));
            m_frame.RemoveAllMarks();
            return ShowFrame();
        case kSwap:
            return SwapArea();
        case kCopy:
            return CopyArea();
        case kClear:
            if (!IsYes("Clear data at " + Place(area) + " ?")) return;
            m_values = {};
            return Apply(false, {});
        case kReload:
            if (IsYes("Reload data at " + Place(area) + " ?") && m_document.ReloadArea(area)) LoadValues();
            return;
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
    m_values = {value.red, value.green, value.blue};
    if (m_document.IsLoaded()) LogText(LogType::Area, isThere, DescribeChange("Loaded", area, value));
    ValuesChanged();
}

void CLxCalExDlg::ValuesChanged() {
    if (m_picture) m_picture->SetBits(m_document);
    ShowTexts();
}

void CLxCalExDlg::Adjust(Color color, int change) {
    const int former = m_values[color];
    m_values[color] = std::clamp(former + change, -128, 127);
    CLxCalDocument::Offset offset;
    (color == kRedPart ? offset.red : color == kGreenPart ? offset.green : offset.blue) = change;
    Apply(m_adjust.isOffset, offset);
}

// The sign follows when nothing has changed for a while.
void CLxCalExDlg::Apply(bool isOffset, const CLxCalDocument::Offset& change) {
    m_applyTimer.Stop();
    if (HasSign() && !m_document.IsLoaded()) {
        if (IsYes("No calibration file is currently loaded.  Do you wish to create a new file?")) NewFile();
        return LoadValues();
    }
    const BulbRect& area = m_frame.GetArea();
    const auto part = [](int value) { return static_cast<int8_t>(std::clamp(value, -128, 127)); };
    const PixelCorrection set{part(m_values[kBluePart]), part(m_values[kGreenPart]), part(m_values[kRedPart])};
    const PixelCorrection step{part(change.blue), part(change.green), part(change.red)};
    bool isClipped = false;
    const bool isDone = isOffset ? m_document.OffsetArea(area, change, isClipped) : m_document.SetAreaValue(area, set);
    if (!HasSign()) return LoadValues();
    LogText(LogType::Area, isDone, isOffset ? DescribeChange("Offset", area, step) : DescribeChange("Set", area, set));
    isClipped ? LoadValues() : ValuesChanged();
    if (m_general.applyTimeOut) m_applyTimer.StartOnce(static_cast<int>(m_general.applyTimeOut));
}

void CLxCalExDlg::SwapArea() {
    const std::vector<BulbRect>& marks = m_frame.GetMarks();
    if (marks.empty()) return;
    const BulbRect area = m_frame.GetArea(), other = marks.back();
    if (marks.size() > 1 &&
        !IsYes("There is more than one area marked to swap with.  Do you wish to swap with the last "
               "marked area?  Press No to cancel."))
        return;
    if (!IsYes("Swap calibration data at  " + Place(area) + "  with data at  " + Place(other) + " ?")) return;
    const bool isDone = m_document.SwapAreas(area, other);
    if (!isDone && m_document.IsLoaded()) platform::Ask({"Swap areas must be the same size!"});
    LogText(LogType::Area, isDone, "Swap area at  " + DescribeArea(area) + "  with data at  " + DescribeArea(other));
    LoadValues();
}

void CLxCalExDlg::CopyArea() {
    const std::vector<BulbRect>& marks = m_frame.GetMarks();
    const BulbRect& area = m_frame.GetArea();
    if (marks.empty() ||
        !IsYes("Copy calibration data from  " + Place(area) + Format("  to the %zu marked areas?", marks.size())))
        return;
    const bool isDone = m_document.CopyArea(area, marks);
    LogText(LogType::Area, isDone,
            "Copy calibration data from  " + DescribeArea(area) + Format("  to %zu marked areas", marks.size()));
    LoadValues();
}

}  // namespace calibration
