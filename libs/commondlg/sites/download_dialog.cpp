/*
 * Lets a person edit a download list, save and load it as a file, and have the remote service
 * carry it out at a chosen time. The list lives in m_list; Add, Edit, Delete and Load change it
 * and then call ShowList, which builds the table anew, so that cells are never read back. m_saved
 * holds the list as the file at m_path had it when last written or loaded. MayLeave compares the
 * two and stands before closing, loading and scheduling.
 */
#include "libs/commondlg/sites/download_dialog.h"

#include <QPushButton>
#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/sites/download_command_dialog.h"
#include "libs/commondlg/sites/schedule_download_dialog.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"
#include "platform/window/prompts.h"

using platform::Ask;
using platform::PromptAnswer;

namespace {

enum Control { kList = 1005, kAdd = 1006, kEdit = 1008, kSave = 1009, kSchedule = 1020, kLoad = 1021, kDelete = 1029 };

// The callers take an empty path as a cancelled choice and do nothing more. They start from
// m_path, which is empty until a list was saved or loaded.
std::string AskForPath(QWidget* parent, tag_LX_FILE_MODE mode, const std::string& start) {
    CLxCmnDlgFileSel dialog(parent);
    dialog.SetType(LX_FILE_DOWNLOAD);
    dialog.SetMode(mode);
    dialog.SetPath(start);
    return dialog.DoFileSelection();
}

}  // namespace

CLxCmnDlgDownLoad::CLxCmnDlgDownLoad(QWidget* parent)
    : CLxCmnDlgDllBase(112, "Orvid Download", parent),
      m_rows(new platform::List<Row>(
          kList, platform::TextColumns<Row>(std::array{"Command", "Param 1", "Param 2", "Param3", "Param4"}))) {
    m_rows->setSortingEnabled(false);  // their order is that in which they are carried out
    m_rows->setSelectionMode(QAbstractItemView::SingleSelection);
    SetContents(
        platform::Column({
            m_rows,
            platform::Row({platform::Make<QPushButton>(kAdd, "&Add"), platform::Make<QPushButton>(kEdit, "&Edit"),
                           platform::Make<QPushButton>(kDelete, "&Delete"), platform::Stretch(),
                           platform::Make<QPushButton>(kLoad, "&Load"), platform::Make<QPushButton>(kSave, "&Save"),
                           platform::Make<QPushButton>(kSchedule, "S&chedule")}),
        }),
        {platform::kOk, platform::kCancel});
    OnClick(kAdd, [this] { Add(); });
    OnClick(kEdit, [this] { Edit(); });
    OnClick(kDelete, [this] { Delete(); });
    OnClick(kSave, [this] { Save(); });
    OnClick(kLoad, [this] { Load(); });
    OnClick(kSchedule, [this] { Schedule(); });
    connect(m_rows, &QAbstractItemView::doubleClicked, this, [this] { Edit(); });
    connect(m_rows->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { EnableButtons(); });
    // No row is selected and there is no list yet, so this leaves Edit, Delete, Save and Schedule
    // disabled.
    EnableButtons();
    resize(840, 360);
    RememberPlace(platform::Restore::PlaceAndSize);
}

// Row 0 is the service and row n is commands[n - 1]; Edit and Delete count on this. Without a list
// the table is empty.
void CLxCmnDlgDownLoad::ShowList() {
    const int selected = m_rows->SelectedRow();
    std::vector<Row> rows;
    if (m_list) rows.push_back({"SERVICE", m_list->service, m_list->phoneEntry});
    for (const DownloadCommand& command : m_list ? m_list->commands : std::vector<DownloadCommand>()) {
        rows.push_back(command.startsSchedule
                           ? Row{"START SCHEDULE", command.sign, command.path, command.server, command.option}
                           : Row{"SEND", command.path, command.server, command.option});
    }
    m_rows->SetRows(std::move(rows));
    // The rows were replaced, so the selection is set again by number. When row 3 of 0 to 3 was
    // deleted, 3 becomes 2 and the new last row is selected.
    if (selected >= 0) m_rows->SelectRow(std::min(selected, m_rows->RowCount() - 1));
    EnableButtons();
}

void CLxCmnDlgDownLoad::EnableButtons() {
    const bool hasRow = m_rows->SelectedRow() >= 0;
    for (int number : {kEdit, kDelete}) Control<QWidget>(number)->setEnabled(hasRow);
    for (int number : {kSave, kSchedule}) Control<QWidget>(number)->setEnabled(m_list.has_value());
}

// The first row is the service, commands follow.
void CLxCmnDlgDownLoad::Add() {
    // The service has to come first, so Add asks for it as long as there is no list, and for a
    // command after that. The list is built aside and moved in only on success; a cancelled choice
    // thus leaves m_list without a value.
    if (!m_list) {
        DownloadList list;
        if (ChooseService(this, list)) m_list = std::move(list);
    } else if (DownloadCommand command{.server = m_last.server, .option = m_last.option};
               EditDownloadCommand(this, *m_list, command)) {
        m_list->commands.push_back(command);
        m_last = std::move(command);
    }
    ShowList();
}

// Also runs on a double click, where no button state guards it, hence the check for a row. Row 0
// exists only with a list, so m_list has a value from there on. The command is edited in place,
// and a cancelled dialog leaves it as it was.
void CLxCmnDlgDownLoad::Edit() {
    const int row = m_rows->SelectedRow();
    if (row < 0) return;
    if (row == 0) {
        ChooseService(this, *m_list);
    } else if (DownloadCommand& command = m_list->commands[static_cast<size_t>(row) - 1];
               EditDownloadCommand(this, *m_list, command)) {
        m_last = command;
    }
    ShowList();
}

void CLxCmnDlgDownLoad::Delete() {
    const int row = m_rows->SelectedRow();
    if (row == 0) {
        Ask({"Error, Can not delete the SERVICE item"});
        return;
    }
    // Row 1 is command 0, hence the - 1. The button is disabled without a selected row, so the row
    // is at least 1 here.
    m_list->commands.erase(m_list->commands.begin() + row - 1);
    ShowList();
}

// Only the path this dialog last saved or loaded can have changes by others in this sense; for
// another path the answer is false.
bool CLxCmnDlgDownLoad::HasOtherChanges(const std::string& path) const {
    std::string text;
    if (!platform::EqualNoCase(path, m_path)) return false;
    // Lists are compared, not bytes. A file that can't be read counts as changed if it may exist,
    // and one that is no download list gives no value, which differs from m_saved.
    return platform::ReadWhole(path, text) ? platform::MayExist(path) : ReadDownloadList(text) != m_saved;
}

// Needs a list: the button is disabled without one, and MayLeave calls this only when m_list
// differs from m_saved, which can't be before a list exists. False means that nothing was saved,
// and m_path and m_saved then stay as they were.
bool CLxCmnDlgDownLoad::Save() {
    const std::string path = AskForPath(this, LX_FILE_SAVE, m_path);
    if (path.empty() || (HasOtherChanges(path) && !platform::MayReplaceChanges(path))) return false;
    if (const platform::Error error = platform::WriteWhole(path, WriteDownloadList(*m_list))) {
        Warn("Error creating file\n" + path + "\n" + platform::ErrorText(error));
        return false;
    }
    m_path = path;
    m_saved = m_list;
    return true;
}

// True when the caller may go on: nothing has changed, the person gives the changes up, or they
// were saved. Yes followed by a cancelled or failed Save gives false, so the changes stay in the
// dialog.
bool CLxCmnDlgDownLoad::MayLeave() {
    if (m_list == m_saved) return true;
    const PromptAnswer answer = Ask({"Save current DownLoad file?", "", platform::PromptIcon::Question,
                                     platform::PromptButtons::YesNoCancel, PromptAnswer::Yes});
    return answer == PromptAnswer::No || (answer == PromptAnswer::Yes && Save());
}

void CLxCmnDlgDownLoad::Load() {
    if (!MayLeave()) return;
    const std::string path = AskForPath(this, LX_FILE_OPEN, m_path);
    if (path.empty()) return;
    std::string text;
    const platform::Error error = platform::ReadWhole(path, text);
    auto list = ReadDownloadList(text);
    // Nothing has been assigned up to here, so a failure keeps the old list, its path and its
    // saved state together.
    if (error || !list) return Warn("Error reading file\n" + path + (error ? "\n" + platform::ErrorText(error) : ""));
    m_path = path;
    m_list = m_saved = std::move(list);
    // The last command that sends something becomes the pattern for the next one, as if it had
    // just been added.
    for (const DownloadCommand& command : m_list->commands)
        if (!command.startsSchedule) m_last = command;
    ShowList();
}

// The remote service reads the file when it is time.
void CLxCmnDlgDownLoad::Schedule() {
    // The service gets a path and not the list, so changes have to reach the file first. If the
    // person answers No, the file is scheduled as it was last saved.
    if (!MayLeave()) return;
    if (m_path.empty()) {
        Ask({"Error, No Path name specified.  Must save file before scheduleing"});
        return;
    }
    CLxCmnDlgScheduleDl dialog(this);
    if (dialog.exec() != Accepted) return;
    const std::tm& when = dialog.m_time;
    // Hour and minute share a number, the minute in the lower 6 bits: 14:05 gives 14 * 64 + 5 =
    // 901. The date below has 5 bits for the day and 4 for the month: 15 March 2024 gives (2024 *
    // 16 + 3) * 32 + 15 = 1036399.
    const int32_t time = when.tm_hour * 64 + when.tm_min;
    const int32_t date = ((when.tm_year + 1900) * 16 + when.tm_mon + 1) * 32 + when.tm_mday;
    // The call holds copies of path, time and date and needs nothing from this dialog.
    TellService(
        this, [=, path = m_path](CLxCmnRS& remote) { return remote.AddDownLoadEvent(path, time, date); },
        [](const std::string& failure) { Warn("Error connecting to Orvid Remote Service\n" + failure); });
}

void CLxCmnDlgDownLoad::accept() {
    if (MayLeave()) QDialog::accept();
}

// Escape and the window's close button end here too, so they can't get past the question.
void CLxCmnDlgDownLoad::reject() {
    if (MayLeave()) QDialog::reject();
}
