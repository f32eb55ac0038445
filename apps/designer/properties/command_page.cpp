/*
 * Lists the commands of a command frame and changes them, with a wizard to write each line. The
 * frame holds the commands; the list is filled from it again after each change, so a line's place
 * in the list is also the command's index in the frame. The buttons are enabled to suit the
 * selection and the room left, and Insert and Delete rely on that when they take the first
 * selected line without a check.
 */
#include "apps/designer/properties/command_page.h"

#include <QPushButton>

#include "libs/cmdpages/command_wizard.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kCommands = 2833, kEdit = 2829, kAdd = 2830, kInsert = 2832, kDelete = 2831, kDeleteAll = 2834;

// The line that a person makes with the wizard, from an empty one or from one that is edited. Nothing after Cancel.
std::optional<std::string> WriteCommand(std::string_view title, std::string_view edited, QWidget* parent) {
    using commands::Dialect;
    CLxCmnPSCmdWizard wizard(5196, title, {Dialect::Frame, "Select Command", "Must select a command!"}, parent);
    if (!edited.empty()) wizard.Edit(commands::Parse(Dialect::Frame, edited));
    // A line that is too long brings a warning and then the same wizard again, until the line fits
    // or the person cancels. Exactly kMaxLength characters still fit.
    while (wizard.exec() == QDialog::Accepted) {
        const std::string line = wizard.GetCommand();
        if (line.size() <= CLxCmdFrame::kMaxLength) return line;
        Warn(Format("A command frame holds commands of at most %d characters. This one has %zu.",
                    CLxCmdFrame::kMaxLength, line.size()));
    }
    return {};
}

bool Confirm(const char* question) {
    return SaysYes(question, "", PromptIcon::Warning);
}

}  // namespace

CLxPPCommandFields::CLxPPCommandFields(CLxeditView& view, CLxCmdFrame& frame)
    : FramePage(5195, view, frame), m_frame(frame), m_commands(new LineList(kCommands)) {
    const auto button = [](int number, std::string_view text) { return Make<QPushButton>(number, text); };
    SetContents(Row({{m_commands, 1},
                     Column({button(kAdd, "&Add"), button(kInsert, "&Insert"), button(kEdit, "&Edit"),
                             button(kDelete, "&Delete"), button(kDeleteAll, "Dele&te All"), Stretch()})}));
    OnClick(kAdd, [this] { Add(); });
    OnClick(kInsert, [this] { Insert(); });
    OnClick(kEdit, [this] { Edit(); });
    OnClick(kDelete, [this] { Delete(); });
    OnClick(kDeleteAll, [this] { DeleteAll(); });
    connect(m_commands, &QTreeWidget::itemDoubleClicked, this, [this] { Edit(); });
    connect(m_commands, &QTreeWidget::itemSelectionChanged, this, [this] { EnableButtons(); });
    // The list must be filled before its first line can be selected.
    ShowCommands();
    m_commands->SelectLine(0);
}

void CLxPPCommandFields::ShowCommands() {
    std::vector<std::pair<std::string, std::string>> lines;
    for (int i = 0; i < m_frame.GetCommandCount(); ++i)
        lines.emplace_back(Format("%3d.", i + 1), m_frame.GetPtrToCommandString(i));
    m_commands->SetLines(lines);
    EnableButtons();
}

// Adding needs room, inserting needs room and one selected line as its place. In a full frame one
// can still edit and delete. "Delete All" stays enabled and looks for itself whether there is
// anything to delete.
void CLxPPCommandFields::EnableButtons() {
    const bool hasOne = m_commands->SelectedLines().size() == 1;
    const bool hasRoom = m_frame.GetCommandCount() < CLxCmdFrame::kMaxCommands;
    for (const int number : {kEdit, kDelete}) Control<QWidget>(number)->setEnabled(hasOne);
    Control<QWidget>(kAdd)->setEnabled(hasRoom);
    Control<QWidget>(kInsert)->setEnabled(hasOne && hasRoom);
}

// Filling the list comes first, because current is an index into the new lines.
void CLxPPCommandFields::CommandsChanged(int current) {
    ShowCommands();
    m_commands->SelectLine(current);
    Changed();
}

void CLxPPCommandFields::Add() {
    const auto line = WriteCommand("Add Command", {}, this);
    // A negative result means that the frame did not take the command, and then nothing is
    // reported as changed. A new command is the last one, hence count minus one.
    if (line && m_frame.AddCommand(*line) >= 0) CommandsChanged(m_frame.GetCommandCount() - 1);
}

void CLxPPCommandFields::Insert() {
    const int place = m_commands->SelectedLines()[0];
    const auto line = WriteCommand("Insert Command", {}, this);
    if (line && m_frame.InsertCommand(place, *line)) CommandsChanged(place);
}

void CLxPPCommandFields::Edit() {
    // A double click gets here without the button, so its being disabled is no protection and the
    // selection is checked again.
    if (m_commands->SelectedLines().size() != 1) return;
    const int place = m_commands->SelectedLines()[0];
    const auto line = WriteCommand("Edit Command", m_frame.GetPtrToCommandString(place), this);
    if (!line) return;
    // Deleting first makes room: in a frame that already has kMaxCommands, inserting the new line
    // before the old one is gone would exceed the limit.
    m_frame.DeleteCommand(place);
    m_frame.InsertCommand(place, *line);
    CommandsChanged(place);
}

void CLxPPCommandFields::Delete() {
    const int place = m_commands->SelectedLines()[0];
    if (!Confirm("Are you sure you want to delete the command(s)?")) return;
    m_frame.DeleteCommand(place);
    CommandsChanged(place);
}

void CLxPPCommandFields::DeleteAll() {
    // An empty frame returns before the question is asked. The commands are then taken from the
    // end, so none has to move up.
    if (!m_frame.GetCommandCount() || !Confirm("Are you sure you want to delete all of the commands?")) return;
    while (m_frame.GetCommandCount()) m_frame.DeleteCommand(m_frame.GetCommandCount() - 1);
    CommandsChanged(0);
}

}  // namespace designer
