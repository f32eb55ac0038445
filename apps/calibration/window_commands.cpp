// What the calibration program can be told to do, and the windows that it opens for that.
#include <algorithm>

#include "apps/calibration/data_dialog.h"
#include "apps/calibration/main_window.h"
#include "apps/calibration/named_settings.h"
#include "apps/calibration/settings_sheets.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/calibration/active_files_dialog.h"
#include "libs/commondlg/calibration/delete_calibration_dialog.h"
#include "libs/commondlg/program_icons.h"
#include "libs/commondlg/suite_programs.h"
#include "libs/datafile/registry.h"
#include "libs/facades/sign_service.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/icons.h"
#include "platform/window/standard_commands.h"

namespace calibration {

using namespace platform;

namespace {

// Of those that also stand in the menus, where they have a letter.
constexpr std::pair<Command, const char*> kMenuTexts[] = {{kMark, "&Mark Area"},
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

// Gives the menu text with its letter if there is one, else the plain name. The command is used as
// an index into kCommands, so it must be one of that table.
const char* TextOf(int command) {
    const auto inMenu = std::ranges::find(kMenuTexts, command, &std::pair<Command, const char*>::first);
    return inMenu == std::end(kMenuTexts) ? kCommands[command].name : inMenu->second;
}

}  // namespace

// --- The table

void CLxCalExDlg::AddCommands() {
    // A function rather than a value, because files are opened and closed long after the table is
    // built.
    const auto hasFile = EnabledIf([this] { return m_document.IsLoaded(); });
    // Some conditions guard more than the look of a menu: Blank Sign dereferences m_held, which
    // may be empty, so it must be enabled only while a sign is held. Send Data is off during a
    // running transfer and in edit mode.
    GetCommands().Add({
        {kFileNew, "", "", "Begin without corrections", [this] { WithSign([this] { NewFile(); }); }},
        {kFileOpen, "", "", "Go on with the corrections of a file", [this] { WithSign([this] { OpenFile(); }); }},
        {kFileClose, "", "", "Give up the file", [this] { CloseFile(); }, hasFile},
        {kFileSave, "", "", "Keep the corrections", [this] { SaveFile(); }, hasFile},
        {kSetActive, "Set As &Active File", "", "Have the sign use the file from now on",
         [this] { WithSign([this] { SetActiveFile(); }); }},
        {kSelectSign, "&Select Sign...", "", "Select a Orvid sign", [this] { SelectSign(); }},
        {kBlankSign, "&Blank Sign", "", "Darken the sign", [this] { m_held->Blank(); },
         EnabledIf([this] { return m_held.has_value(); })},
        {kSendData, "Send &Data", "", "Send calibration data to the sign", [this] { SendData(); },
         EnabledIf([this] { return !m_isSending && !m_isEditMode; })},
        {kOutput, "&Output", "", "Show/hide The Output Window"},
        {kClearOutput, "Cl&ear Output", "", "Empty the list of what was done", [this] { m_output->ClearOutput(); }},
        {kEditMode, "&Edit Mode", "", "Leave the faces and corrections of the sign alone", [this] { ToggleEditMode(); },
         CheckedIf([this] { return m_isEditMode; })},
        {kAlwaysOnTop, "Always On &Top", "", "Keep the window in front of others", [this] { ToggleOnTop(); },
         CheckedIf([this] { return windowFlags().testFlag(Qt::WindowStaysOnTopHint); })},
    });
    // Faces count from 1 but letters and command numbers from 0: i = 0 is Face A and selects face
    // 1, i = 7 is Face H and selects face 8. The eight numbers from kFaceA on must stay free for
    // this.
    for (int i = 0; i < 8; ++i)
        GetCommands().Add(
            {{kFaceA + i, Format("Face &%c", 'A' + i), "", "Calibrate this face", [this, i] { SelectFace(i + 1); },
              CheckedIf([this, i] { return m_general.face == i + 1; })}});
    AddCommandsOfTools();
    AddCommandsWithKeys();
    // The menus refer to commands by number, so they are built after all commands have been added.
    AddMenus();
}

void CLxCalExDlg::AddCommandsOfTools() {
    // View Data and View As Bitmap have no condition here; they stay enabled and their methods use
    // HasFile, which says what is missing.
    GetCommands().Add({
        {kConfigure, "Config&ure...", "", "Choose what is moved, adjusted and logged", [this] { ChooseSettings(); }},
        {kCustomize, "C&ustomize...", "", "Choose how the area is marked, and keys", [this] { CustomizeWindow(); }},
        {kSaveSettings, "&Save Settings...", "", "Keep all settings under a name", [this] { KeepSettings(); }},
        {kLoadSettings, "&Load Settings...", "", "Take settings that were kept", [this] { TakeSettings(); }},
        {kImportData, "&Import Data...", "", "Make corrections out of what was measured",
         [this] { WithSign([this] { ImportData(); }); }},
        {kViewData, "&View Data...", "", "List the corrections of every lamp", [this] { ListCorrections(); }},
        {kViewPicture, "&View As Bitmap", "", "Show the corrections as a picture",
         [this] { WithSign([this] { ShowPicture(); }); }},
        {kActiveFiles, "&Active Files...", "", "Choose which file each face of the sign uses",
         [this] { ChooseActiveFiles(); }},
        {kDeleteFiles, "&Delete Files...", "", "Delete calibration files", [this] { DeleteFiles(); }},
        {kMonitor, "&Monitor", "", "Start monitor program", [this] { StartMonitor(); }},
        {kCommandWindow, "&Commands...", "", "All commands with their keys", [this] { ShowCommandWindow(); }},
        {kAbout, "&About...", "", "", [this] { ShowAbout(kTitle, this); }},
    });
    GetCommands().SetIcon(kMonitor, LineIcon(kMonitorIcon));
}

void CLxCalExDlg::AddCommandsWithKeys() {
    const auto hasSign = EnabledIf([this] { return HasSign(); });
    const auto hasFile = EnabledIf([this] { return m_document.IsLoaded(); });
    for (int command = 0; command < kCommandCount; ++command) {
        const bool isOfFile = command == kSwap || command == kCopy || command == kReload;
        // Copying, swapping and reloading need a file. Of the others, those up to kBlueDown need a
        // sign, and those behind it show a check mark by IsOn. The choice rests on the order of
        // the Command values, so a new command must be put on the right side of kBlueDown.
        const auto update = isOfFile               ? hasFile
                            : command <= kBlueDown ? hasSign
                                                   : CheckedIf([this, command] { return IsOn(command); });
        // These commands are entered under Keyed(command), not under their plain number. Menus and
        // the command window have to use the same form to reach them.
        GetCommands().Add({{Keyed(command), TextOf(command), "", kCommands[command].description,
                            [this, command] { Execute(command); }, update}});
    }
}

void CLxCalExDlg::AddMenus() {
    AddMenu("&File", {kSetActive, 0, kConfigure});
    QMenu* sign = AddMenu("&Sign", {kSelectSign});
    // A menu fills in the order of the calls, so the submenu lands between Select Sign and Blank
    // Sign.
    QMenu* faces = sign->addMenu(ToQt("Sign &Face"));
    for (int i = 0; i < 8; ++i) GetCommands().AddTo(*faces, {kFaceA + i});
    GetCommands().AddTo(*sign, {kBlankSign, kSendData});
    AddMenu("&View", {kOutput, kClearOutput, 0, kCommandWindow, 0, kEditMode, kAlwaysOnTop});
    AddMenu("&Area", {Keyed(kMark), Keyed(kRemoveMark), Keyed(kRemoveAllMarks), 0, Keyed(kCopy), Keyed(kSwap),
                      Keyed(kClear), Keyed(kReload)});
    QMenu* tools = AddMenu("&Tools");
    GetCommands().AddTo(*tools->addMenu(ToQt("&File Utilities")),
                        {kImportData, kViewData, kViewPicture, kActiveFiles, kDeleteFiles});
    GetCommands().AddTo(*tools, {kMonitor, 0, kCustomize, kSaveSettings, kLoadSettings});
    AddMenu("&Help");
}

// --- The sign

void CLxCalExDlg::SendData() {
    // Without a sign, WithSign gets an empty function, so no sending is handed over to follow the
    // choice of a sign. The person gives the command again.
    if (!HasSign()) return WithSign({});
    if (HasFile()) SendNow();
}

// Corrections are for the selected face alone.
void CLxCalExDlg::ToggleEditMode() {
    m_isEditMode = !m_isEditMode;
    // In edit mode the sign's faces are left alone, so the face chosen meanwhile is selected on
    // the sign when the mode ends. This needs the new value of m_isEditMode, hence the switch
    // comes first.
    if (m_held && !m_isEditMode) m_held->SelectFace(m_general.face);
    SendSoon();
    ShowFrame();
}

void CLxCalExDlg::StartMonitor() {
    // The current sign is recorded before the monitor is brought up, not after.
    if (HasSign()) CLxRegistry::SetSignControlCurrent(m_service, m_sign);
    ShowMonitor(m_monitor);
}

// --- Settings

void CLxCalExDlg::ToggleOnTop() {
    // The window flag is itself the state, and the check mark in the menu reads it too. Qt hides
    // the window when the flag changes, which is why show follows.
    setWindowFlag(Qt::WindowStaysOnTopHint, !windowFlags().testFlag(Qt::WindowStaysOnTopHint));
    show();
}

void CLxCalExDlg::ChooseSettings() {
    // Starts from the values in use rather than the stored ones that Configuration would load by
    // itself; only the output settings are loaded. The dialog works on this copy, so cancelling
    // leaves the frame and m_adjust as they were.
    Configuration settings{m_frame.GetAreaSettings(), m_adjust, Loaded<CLxCalOutputSettings>()};
    if (!Configure(settings, this)) return;
    // Puts the area back to the top left, even if its settings were confirmed unchanged.
    m_frame.SetAreaSettings(settings.area);
    m_adjust = settings.adjust;
    m_output->SetOutputSettings(settings.output);
    AreaChanged();
}

void CLxCalExDlg::CustomizeWindow() {
    // Here the display settings and keys are handed over themselves, not as a copy, so there is
    // nothing to take back afterwards but the view to refresh.
    if (!Customize(m_frame.Display(), m_hotKeys, this)) return;
    ShowKeys();
    ShowFrame();
}

void CLxCalExDlg::KeepSettings() {
    // Also those that were never changed, so that the file has them all.
    if (!Save(m_general) || !Save(m_frame.GetAreaSettings()) || !Save(m_frame.Display()) || !Save(m_adjust) ||
        !Save(Loaded<CLxCalOutputSettings>()) || !Save(Loaded<CLxCalImportSettings>())) {
        // The chain above stops at the first group that fails, and no name is asked for then.
        Ask({"The settings cannot be stored.", "", PromptIcon::Warning});
        return;
    }
    // SaveNamedSettings is given no settings, only the window, so everything has to be stored
    // before this call. An empty name means that none was chosen, and the former one stays.
    if (const std::string name = SaveNamedSettings(this); !name.empty()) m_general.namedSettings = name;
}

void CLxCalExDlg::TakeSettings() {
    const std::string name = LoadNamedSettings(this, m_general.namedSettings);
    if (name.empty()) return;
    ReloadSettings();
    // Set after ReloadSettings, so that reloading cannot overwrite the name.
    m_general.namedSettings = name;
}

// --- Files

bool CLxCalExDlg::HasFile() const {
    // Unlike the condition in the command table, this also tells the person, so callers can simply
    // return on false.
    if (!m_document.IsLoaded()) Ask({"Must have a valid calibration file!"});
    return m_document.IsLoaded();
}

void CLxCalExDlg::ListCorrections() {
    // The dialog is a temporary that lives until exec returns, that is, until it is closed.
    if (HasFile()) CDlgCalData(this, m_document, m_frame.GetAreaSettings()).exec();
}

void CLxCalExDlg::ShowPicture() {
    if (!HasFile()) return;
    // At most one picture window exists; an old one is replaced. Closing destroys the window as
    // well, so m_picture must be a pointer that becomes null by itself, as QPointer does. The same
    // holds for m_commandWindow.
    delete m_picture;
    m_picture = new CDlgBitmapView(this);
    m_picture->setAttribute(Qt::WA_DeleteOnClose);
    m_picture->SetBits(m_document);
    m_picture->show();
}

// What is edited goes back to the lamps of the selected face afterwards.
void CLxCalExDlg::ChooseActiveFiles() {
    CDlgActiveFiles files(this, IsSignOfThisComputer() ? m_sign : "");
    files.exec();
    // The changes are taken however the dialog was closed. Each face concerned is corrected by its
    // file first, and a single SendSoon follows for all of them, or none if nothing changed.
    for (const auto& [sign, face] : files.Changes().Faces()) CorrectByFile(sign, face);
    if (!files.Changes().Faces().empty()) SendSoon();
    ShowTexts();
}

void CLxCalExDlg::DeleteFiles() {
    CDlgDeleteFiles(this, m_general.language, m_service, m_sign).exec();
}

// --- Commands

void CLxCalExDlg::ShowCommandWindow() {
    delete m_commandWindow;
    // The window gets the keyboard switch by reference, so its check box changes m_general
    // directly. Its commands run through the table, under the same numbers as in the menus.
    m_commandWindow = new CDlgCommands(this, m_hotKeys, m_general.isKeyboardEnabled,
                                       [this](int command) { GetCommands().Run(Keyed(command)); });
    m_commandWindow->setAttribute(Qt::WA_DeleteOnClose);
    m_commandWindow->show();
}

}  // namespace calibration
