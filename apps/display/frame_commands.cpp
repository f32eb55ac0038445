// What the console can be told to do. Scripts and cells carry out their commands themselves: see script_desk.h and
// page_view.h.
#include "apps/display/main_frame.h"
#include "apps/display/window_dialog.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/groups/group_download_dialog.h"
#include "libs/commondlg/groups/group_service_dialog.h"
#include "libs/commondlg/icons.h"
#include "libs/commondlg/program_icons.h"
#include "libs/commondlg/signs/dimming_dialog.h"
#include "libs/commondlg/sites/connect_dialog.h"
#include "libs/commondlg/suite_programs.h"
#include "platform/base/prompt.h"
#include "platform/window/icons.h"
#include "platform/window/standard_commands.h"

namespace display {

using namespace platform;

namespace {

// The same name is looked for in AddCommandsOfView and started by kRavex. Where the program is
// absent, the console has neither the command nor its menu entry.
constexpr char kRavexProgram[] = "LxRxr.exe";

}  // namespace

// --- The table

void CMainFrame::AddCommands() {
    // The tables come before keys and menus, since both refer to commands by number. AddMenus also
    // asks whether kRavex exists, which is settled in AddCommandsOfView, so AddMenus has to stay
    // last.
    AddCommandsOfSigns();
    AddCommandsOfPages();
    AddCommandsOfFiles();
    AddCommandsOfGroups();
    AddCommandsOfView();
    // Keys are given by number from a list of their own, which is why the rows of the tables leave
    // their key text empty, apart from F5 for kRefresh.
    for (const auto& [command, keys] : KeysOfCommands()) GetCommands().NameKeys(command, keys);
    AddMenus();
}

// The conditions are functions that look at m_sign.State() when they are asked, not when the table
// is built. A change of the play mode therefore needs no change of the commands, just another look
// at their state.
void CMainFrame::AddCommandsOfSigns() {
    const auto selects = EnabledIf([this] { return m_sign.State().play.mode == LX_PLAY_SEL_FRAME; });
    const auto steps = EnabledIf([this] { return m_sign.State().CanStep(); });
    // kStep and kNextFrame both run StepFrame(1) but differ in when they can be given: kNextFrame
    // follows CanStep(), while kStep needs the mode to be exactly LX_PLAY_SINGLE_STEP.
    const auto stepsOnly = EnabledIf([this] { return m_sign.State().play.mode == LX_PLAY_SINGLE_STEP; });
    // An order is a plain function pointer, so the lambdas passed here cannot capture anything;
    // the service and the sign reach them as arguments. TellSign takes one order for a single
    // sign, unlike TellSigns below, which also takes one for a group.
    const auto tell = [this](int command, bool (*order)(CLxCmnSS & signs, const std::string& sign)) {
        return [this, command, order] { TellSign(command, order); };
    };
    // A row holds number, text, key, hint, what to run and when it is possible. Rows without the
    // last part are not tied to a condition here, so their handlers have to cope with a missing
    // sign themselves, as ControlWindows and ControlDimming do.
    GetCommands().Add({
        {kPlay, "&Play", "", "Play the selected file", [this] { SendSequence(SendKind::Play); }},
        {kStop, "&Stop", "", "Stop the sign and play its default sequence", [this] { Stop(); }},
        {kBlank, "&Blank", "", "Blank the sign", [this] { Blank(); }},
        {kEndSchedule, "&End", "", "End the schedule", [this] { EndSchedule(); }},
        {kSetDefault, "&Set Default", "", "Play the selected sequence when there is nothing else",
         [this] { SendSequence(SendKind::SetDefault); }},
        {kShowFrame, "Show &Frame", "", "Show the frame of that number", [this] { ShowTypedFrame(); }, selects},
        {kPreviousFrame, "P&revious Frame", "", "Show the frame before this one", [this] { StepFrame(-1); }, steps},
        {kNextFrame, "Ne&xt Frame", "", "Show the next frame", [this] { StepFrame(1); }, steps},
        {kStep, "Step", "", "Show the next frame", [this] { StepFrame(1); }, stepsOnly},
        {kNext, "&Next", "", "Play the next item in the display queue",
         tell(kNext, [](CLxCmnSS& signs, const std::string& sign) { return signs.NextItem(sign); })},
        {kClearQueue, "&ClearQue", "", "Clear the queue but leave the current sequence running",
         tell(kClearQueue, [](CLxCmnSS& signs, const std::string& sign) { return signs.ClearQueue(sign); })},
        {kWindowControl, "&Window...", "", "Open, close and move the windows of the sign",
         [this] { ControlWindows(); }},
        {kDimming, "&Dimming...", "", "Choose how bright the sign is", [this] { ControlDimming(); }},
    });
}

void CMainFrame::AddCommandsOfPages() {
    // A row without a function still gives number, text and hint, so menus and buttons can refer
    // to the command before a script or page takes it over. In this table the frame itself runs
    // just the two that configure pages and categories.
    GetCommands().Add({
        {kPlayScript, "P&lay Script", "", "Select script and play it"},
        {kEndScript, "&End Script", "", "End script"},
        {kEditScript, "E&dit Script", "", "Edit script"},
        {kAcceptFields, "&Accept", "", "Give the values to the script"},
        {kEnablePreview, "&Enable Preview", "", "Enable/Disable preview script option"},
        {kDisplayStatic, "Display &Static", "", "Signs show the previewed data, and keep it"},
        {kDisplayLive, "Display &Live", "", "Signs show the previewed data, and what follows it"},
        {kActivateCell},
        {kImmediate, "&Immediate", "", "Play the cell now, whatever waits in the queue"},
        {kEditCell, "&Edit Cell", "", "Choose what the cell does"},
        {kCategory, "C&ategory", "", "Choose the colors of the cell"},
        {kCutCell, "Cu&t Cell", "", "Take the cell away, to paste it elsewhere"},
        {kCopyCell, "&Copy Cell", "", "Copy the cell, to paste it elsewhere"},
        {kPasteCell, "&Paste Cell", "", "Put what was cut or copied here"},
        {kClearCell, "C&lear Cell", "", "Empty the cell"},
        {kEditScriptFile, "Edit &Script File", "", "Edit the script of the cell"},
        {kVerifyPage, "&Verify Page", "", "Hatch the cells that the sign cannot do"},
        {kConfigurePages, "Configure &Pages...", "", "Put pages of cells together", [this] { ConfigurePages(); }},
        {kConfigureCategories, "Configure &Categories...", "", "Choose the colors of cells",
         [this] { ConfigureCategories(); }},
    });
}

void CMainFrame::AddCommandsOfFiles() {
    // None of these has a condition, so they can be given with no file selected.
    // ShowPropertiesOfFile, for one, then asks for a file instead of opening anything.
    GetCommands().Add({
        {kPreview, "&Preview", "", "See the selected sequence on this screen", [this] { PreviewFile(); }},
        {kEdit, "&Edit", "", "Open the selected file with its editor", [this] { EditFile(); }},
        {kProperties, "P&roperties", "", "Facts and texts of the sequence", [this] { ShowPropertiesOfFile(); }},
    });
}

void CMainFrame::AddCommandsOfGroups() {
    // Being busy rules out connecting but not disconnecting, which asks for IsConnected() alone.
    // The two can never be possible at the same time, because they need opposite answers from
    // IsConnected().
    const auto canConnect =
        EnabledIf([this] { return IsGroupSelected() && !m_group.IsConnected() && !m_group.IsBusy(); });
    const auto isConnected = EnabledIf([this] { return IsGroupSelected() && m_group.IsConnected(); });
    const auto isSelected = EnabledIf([this] { return IsGroupSelected(); });
    // Two commands share this function: kGroupService is the entry of the Group menu, and
    // kServiceOfGroups carries a longer text that also makes sense outside that menu.
    const auto controlService = [this] { ControlGroupService(); };
    // kEditGroup opens the editor at the group that m_group holds and so needs a selected one.
    // kEditGroups passes kNoGroup and is possible without a selection.
    GetCommands().Add({
        {kConnectGroup, "&Connect Group", "", "Have the signs of the group act as one", [this] { m_group.Connect(); },
         canConnect},
        {kDisconnectGroup, "&Disconnect Group", "", "Have each sign of the group on its own again",
         [this] { m_group.Disconnect(); }, isConnected},
        {kEditGroup, "Edit Group...", "", "Change the members of the group", [this] { EditGroups(m_group.Group()); },
         isSelected},
        {kEditGroups, "&Edit Groups...", "", "Put signs together into groups", [this] { EditGroups(kNoGroup); }},
        {kGroupDownload, "&File Download...", "", "Send files to all signs of a group", [this] { DownloadToGroup(); }},
        {kGroupService, "&Service...", "", "Start and stop the group service", controlService},
        {kServiceOfGroups, "&Group Service...", "", "Start and stop the group service", controlService},
    });
}

void CMainFrame::AddCommandsOfView() {
    // Icon and details view read the same flag in opposite senses, so exactly one of them is
    // checked. The row of kStatusBar names its parts because it has no text or hint; its function
    // flips the flag first, so that ShowBottomBar finds the new value.
    GetCommands().Add({
        {kRemoteConnections, "&Remote Connections", "", "Reach the services of other sites by dialling",
         [this] { CLxCmnDlgConnect(this).exec(); }},
        {kMonitor, "&Monitor", "", "Start monitor program", [this] { StartSuiteProgram(m_monitor, kMonitorProgram); }},
        {kAlwaysOnTop, "&Always On Top", "", "Keep the window in front of others", [this] { ToggleOnTop(); },
         CheckedIf([this] { return m_selection.isOnTop; })},
        {kIconView, "&Icon View", "", "Lists files in icon view mode", [this] { ShowDetails(false); },
         CheckedIf([this] { return !m_selection.showsDetails; })},
        {kDetailsView, "&Details View", "", "Lists files in details view mode", [this] { ShowDetails(true); },
         CheckedIf([this] { return m_selection.showsDetails; })},
        {kRefresh, "&Refresh", "F5", "Look for everything anew", [this] { Refresh(); }},
        {.number = kStatusBar,
         .run = [this] { m_selection.hasStatusBar = !m_selection.hasStatusBar, ShowBottomBar(); },
         .update = CheckedIf([this] { return m_selection.hasStatusBar; })},
        {kAbout, "&About Display Control...", "", "", [this] { ShowAbout(kTitle, this); }},
    });
    // These are the same two pictures that the look buttons of the interface bar use.
    GetCommands().SetIcon(kIconView, IconOf(FileIcon::List));
    GetCommands().SetIcon(kDetailsView, IconOf(FileIcon::Details));
    GetCommands().SetIcon(kMonitor, LineIcon(kMonitorIcon));
    // What follows this return is for kRavex alone. A command added below it would be missing
    // wherever the program is not installed.
    if (!HasSuiteProgram(kRavexProgram)) return;
    GetCommands().Add(
        {{kRavex, "&Ravex", "", "Start Ravex control program", [this] { StartSuiteProgram(m_ravex, kRavexProgram); }}});
    GetCommands().SetIcon(kRavex, LineIcon(kVideoLinkIcon));
}

// Their letters are no hot keys.
void CMainFrame::AddMenus() {
    // The menus hold numbers only; texts, hints and conditions come from the tables. A 0 parts two
    // blocks of entries.
    AddMenu("&File", {kPreview, kEdit, kProperties});
    // kStep is left out, since kNextFrame does the same and is there already.
    AddMenu("S&ign", {kPlay, kStop, kBlank, kEndSchedule, kNext, kClearQueue, 0, kShowFrame, kPreviousFrame, kNextFrame,
                      0, kSetDefault, kWindowControl, kDimming});
    AddMenu("&Group", {kConnectGroup, kDisconnectGroup, 0, kEditGroups, kGroupDownload, kGroupService});
    AddMenu("Ce&ll", {kImmediate, 0, kEditCell, kCategory, kEditScriptFile, 0, kCutCell, kCopyCell, kPasteCell,
                      kClearCell, 0, kVerifyPage});
    AddMenu("Sc&ript",
            {kPlayScript, kEndScript, kEditScript, 0, kAcceptFields, kEnablePreview, kDisplayStatic, kDisplayLive});
    QMenu* view =
        AddMenu("&View", {kAlwaysOnTop, 0, kIconView, kDetailsView, kRefresh, 0, kRemoteConnections, kMonitor});
    // Asks the commands rather than looking for the program once more, so the menu cannot name a
    // command that was not added.
    if (GetCommands().Has(kRavex)) GetCommands().AddTo(*view, {kRavex});
    AddMenu("&Tools", {kConfigurePages, kConfigureCategories});
    AddMenu("&Help");
}

// --- Signs

void CMainFrame::Stop() {
    // The order is given in two forms, by name for a sign and by number for a group, and TellSigns
    // uses the one that fits the selection. Both forms must mean the same to the operator.
    TellSigns(
        kStop, [](CLxCmnSS& signs, const std::string& sign) { return signs.StopSequence(sign); },
        [](CLxCmnGS& groups, int32_t group) { return groups.StopSequence(group); });
}

void CMainFrame::Blank() {
    // With a connected group selected, the group service gets one order with the number of the
    // group, which it passes on, instead of the console telling its signs one by one.
    TellSigns(
        kBlank, [](CLxCmnSS& signs, const std::string& sign) { return signs.BlankSign(sign); },
        [](CLxCmnGS& groups, int32_t group) { return groups.BlankSign(group); });
}

void CMainFrame::EndSchedule() {
    TellSigns(
        kEndSchedule, [](CLxCmnSS& signs, const std::string& sign) { return signs.EndSchedule(sign); },
        [](CLxCmnGS& groups, int32_t group) { return groups.EndSchedule(group); });
}

void CMainFrame::ShowTypedFrame() {
    // The typed number is taken from the panel only once a sign is known to be selected; otherwise
    // the panel is not touched.
    if (IsSignSelected()) m_sign.SelectFrame(NameOf(kShowFrame), m_panel->TakeFrame());
}

void CMainFrame::ControlWindows() {
    // The command has no condition in its table, so it can arrive without a sign and then does
    // nothing. The dialog is modal and lives until the end of this statement.
    if (IsSignSelected()) CLxDsplyDlgWindowControl(m_sign.Service(), m_sign.Sign(), this).exec();
}

void CMainFrame::ControlDimming() {
    if (IsSignSelected()) CLxCmnDlgDimmingCtrl(m_sign.Service(), m_sign.Sign(), this).exec();
}

// --- Groups

void CMainFrame::DownloadToGroup() {
    // The result of the dialog is not looked at: the tree reads the groups again however it ended.
    CLxCmnDlgGroupDownload(this).DoGroupDownload();
    m_files->ReadGroups();
}

void CMainFrame::ControlGroupService() {
    // Stopping the service also ends the connections of its groups, so the tree has to read them
    // again or it would go on showing them as connected.
    CLxCmnDlgGroupService(this).DoServiceControl();
    m_files->ReadGroups();
}

// --- Files

void CMainFrame::ShowPropertiesOfFile() {
    // An empty path stands for no selected file.
    const std::string path = m_files->FilePath();
    if (path.empty())
        platform::Ask({"Select file to show properties for"});
    else
        ShowProperties(path);
}

void CMainFrame::ShowDetails(bool showsDetails) {
    // The flag is set first because the files are shown according to it. The check marks of both
    // view commands read it as well.
    m_selection.showsDetails = showsDetails;
    ShowFiles();
}

void CMainFrame::Refresh() {
    // An interface page has its lists from the data source, so they are requested there; tabs,
    // tree and files are left as they are.
    if (Mode() == kInterface) return m_scripts->RequestLists();
    // The tabs are built before the question whether a page is selected, so that the answer fits
    // the pages that exist now.
    BuildPageTabs();
    if (IsPageSelected()) return ApplyPageMode();  // it was not to be had before
    // The tree comes before the files, as the files shown are those of the selected place. Passing
    // m_selection keeps that place selected while its service is looked for.
    m_files->ShowServices(m_selection);
    ShowFiles();
}

}  // namespace display
