/*
 * Builds the program's window: how documents and their views are made, which commands there are,
 * and which menus and bars show them. The commands on fields have no action here, as each view
 * supplies it in its HandleCommands. Names chosen for New and Open go through Choose and then
 * TemplatePath, so they end in .itf, and a cancelled question arrives as an empty path that opens
 * nothing.
 */
#include "apps/templates/main_frame.h"

#include "apps/templates/command_numbers.h"
#include "apps/templates/field_texts.h"
#include "apps/templates/field_view.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/row_icons.h"
#include "platform/window/standard_commands.h"
#include "platform/window/status_bar.h"

namespace templates {

using namespace platform;

CMainFrame::CMainFrame()
    : MultiDocumentWindow("LxTplEdt", {[] { return std::make_unique<CLxTplEdtDoc>(); },
                                       [this](Document& document) {
                                           // The cast holds because the function above makes only
                                           // CLxTplEdtDoc.
                                           return new CLxTplEdtView(static_cast<CLxTplEdtDoc&>(document),
                                                                    GetCommands());
                                       },
                                       {"ITF Files", "*.itf"},
                                       8}) {
    auto* status = new StatusBar;
    status->AddLockKeys();
    // Must come before AddMenus, which asks for statusBar(): Qt makes a plain one when none is
    // set.
    setStatusBar(status);
    // Commands come first, as the menus and the toolbar refer to them by number.
    AddCommands();
    AddMenus();
}

void CMainFrame::AddCommands() {
    GetCommands().Add({
        {kFileNew, "", "", "Begin a new template",
         [this] {
             // Empty after cancelling, and also for a name that is nothing but an extension.
             const std::string path = TemplatePath(
                 Choose({.kind = FileQuestion::OpenOrNew, .title = "Select path and enter new filename."}));
             if (!path.empty()) OpenOrCreate(path);
         }},
        {kFileOpen, "", "", "Open a template"},
        {kFileSaveAll, "Save All", "", "Save all open documents"},
        {kCopyTable, "Copy to Clipboar&d", "", "Put the selected fields on the clipboard as a table to read"},
        {kPrint},
        {kPrintPreview},
        {kPrintSetup},
        {kEditUndo},
        {kEditCut},
        {kEditCopy},
        {kEditPaste},
        {kEditField, "&Edit Field...", "Ctrl+E", "Change the selected field"},
        {kAddField, "&Add Field...", "Ctrl+A", "Add a field below all others"},
        {kInsertField, "&Insert Field...", "Ctrl+I", "Insert a field above the selected one"},
        {kDelete, "&Delete", "Ctrl+D", "Delete the selected fields"},
        {kSelectAll, "&Select All", "", "Select all fields"},
        {kFileDescription, "&File Description...", "", "Say what the template is for"},
        {.number = kInsertFile, .text = "Insert File", .run = [] {}},
        {kInsertTemplate, ".&ITF File...", "", "Insert the fields of another template"},
        {kInsertFieldFile, ".&RTD File...", "", "Insert the fields of a field file"},
        {kToolbar},
        {kStatusBar},
        {kNewWindow},
        {kTileHorizontally, "", "", "Arrange windows horizontally as non-overlapping tiles"},
        {kTileVertically, "", "", "Arrange windows vertically as non-overlapping tiles"},
        {kAbout, "&About LxTplEdt...", "", "", [this] { ShowAbout("LxTplEdt", this); }},
    });
    // kInsertFile does nothing when run; it is there to carry this menu with its two entries.
    GetCommands().AddTo(*GetCommands().MakeMenu(kInsertFile), {kInsertTemplate, kInsertFieldFile});
    SetRowIcons(GetCommands(), kEditField, kAddField, kInsertField, kDelete);
}

void CMainFrame::AddMenus() {
    AddMenu("&File", {kCopyTable});
    AddMenu("&Edit", {kEditUndo, 0, kEditField, kAddField, kInsertField, 0, kEditCut, kEditCopy, kEditPaste, kDelete, 0,
                      kSelectAll, 0, kFileDescription, kInsertFile});
    AddMenu("&View");
    AddMenu("&Window");
    AddMenu("&Help");
    HandleBar(kToolbar, AddBar(128, "Toolbar",
                               {kFileNew, kFileOpen, kFileSave, kFileSaveAll, 0, kEditCut, kEditCopy, kEditPaste, 0,
                                kEditUndo, 0, kEditField, kAddField, kInsertField, kDelete, 0, kPrint}));
    HandleBar(kStatusBar, statusBar());
}

std::string CMainFrame::Choose(FileQuestion question) {
    // Set here for each question, so that callers give only a title and, for a new file, the kind.
    question.extension = ".itf";
    question.filters = {Type().files};
    return AskForFile(question, this).value_or("");
}

std::vector<std::string> CMainFrame::AskFilesToOpen() {
    // Another extension is replaced, not refused: choosing team.txt opens team.itf.
    const std::string path = TemplatePath(Choose({.title = "Open"}));
    // One file at most, although the result could hold several.
    return path.empty() ? std::vector<std::string>() : std::vector{path};
}

}  // namespace templates
