/*
 * Shows the records of one table in a form, one at a time, and carries out the commands that walk
 * through, add, delete and save them. The record set holds the current position, and Refresh
 * carries it over to the form, the label and the buttons of the bar. Moving and adding go through
 * SaveRecord first and stop when it says no, while deleting drops what was typed. The same
 * handlers serve the commands and the bar, so they have to be registered before the first Refresh
 * looks them up.
 */
#include "apps/runlog/record_view.h"

#include <QApplication>
#include <QEvent>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScrollArea>
#include <QToolButton>

#include "apps/runlog/command_numbers.h"
#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"
#include "platform/window/standard_commands.h"

namespace runlog {

using namespace platform;

CLxRTLRecordView::CLxRTLRecordView(CLxRTLDoc& document, Database& database, Commands& commands)
    : View(document),
      m_editor(GetEditor(document.kind)),
      m_database(database),
      m_records(database, document.kind),
      m_form(new RecordForm(document.kind)),
      m_position(Make<QLabel>(1030)) {
    auto* room = new QScrollArea;  // tiled windows may be smaller than the form
    room->setFrameShape(QFrame::NoFrame);
    room->setWidgetResizable(true);
    room->setWidget(m_form);
    setLayout(Column({room, MakeNavBar(commands)}));
    HandleRecordCommands();
    HandleEditCommands();
    // The keys are taken once, here; eventFilter compares each key press in a field with this
    // list.
    for (const int command : {kAddRecord, kDeleteRecord}) m_recordKeys += commands.Action(command)->shortcuts();
    // The fields must have the filter themselves, as Qt offers a shortcut first to the widget with
    // the focus.
    for (auto* field : m_form->findChildren<QWidget*>()) field->installEventFilter(this);
    // Comes last: Open ends in Refresh, which needs the handlers from above and the buttons that
    // setLayout has made children of this view.
    Open(false);
}

CLxRTLRecordView::~CLxRTLRecordView() {
    // A record that was begun but never completed doesn't outlive the window. The result is
    // dropped, as a destructor can't hand it on.
    std::ignore = m_records.DeleteIncomplete();
}

// Its buttons go by this window, also while another one is active.
QLayout* CLxRTLRecordView::MakeNavBar(Commands& commands) {
    auto* bar = Row({});
    for (const int command : {kFirstRecord, kPreviousRecord, kNextRecord, kLastRecord}) {
        auto* button = Make<QToolButton>(command);
        button->setIcon(commands.Action(command)->icon());
        button->setToolTip(commands.Action(command)->toolTip());
        button->setAutoRaise(true);
        // The handler is looked up at the click and not here, since the constructor makes the bar
        // before HandleRecordCommands has registered anything.
        connect(button, &QToolButton::clicked, this, [this, command] { FindHandler(command)->run(); });
        bar->addWidget(button);
        if (command == kPreviousRecord) bar->addWidget(m_position);
    }
    bar->addStretch();
    return bar;
}

void CLxRTLRecordView::HandleRecordCommands() {
    // Positions count from 1, and 0 means that there is no current record, so an empty set
    // disables all that depends on either test.
    const auto isBehindFirst = EnabledIf([this] { return m_records.Position() > 1; });
    const auto hasRecord = EnabledIf([this] { return m_records.Position() > 0; });
    Handle(
        kFirstRecord, [this] { GoTo(1); }, isBehindFirst);
    Handle(
        kPreviousRecord, [this] { GoTo(m_records.Position() - 1); }, isBehindFirst);
    // Behind the last record comes a new one: at 4 of 5 this goes to 5, at 5 of 5 it adds a
    // record. That is why the command stays enabled on the last record, unlike the one for the
    // last record itself.
    const auto next = [this] {
        m_records.Position() < m_records.Count() ? GoTo(m_records.Position() + 1) : OnRecordAdd();
    };
    Handle(kNextRecord, next, hasRecord);
    Handle(
        kLastRecord, [this] { GoTo(m_records.Count()); },
        EnabledIf([this] { return m_records.Position() < m_records.Count(); }));
    Handle(kAddRecord, [this] { OnRecordAdd(); });
    Handle(
        kDeleteRecord, [this] { DeleteRecord(); }, hasRecord);
    Handle(
        kDeleteAll, [this] { DeleteAll(); }, hasRecord);
    Handle(kFileSave, [this] { SaveRecord(); });
}

// They act on the field with the focus.
void CLxRTLRecordView::HandleEditCommands() {
    // Asks for the focus anew at each call, and gives null when it lies outside this view or on
    // something other than a line edit. The actions below use the result unchecked, so they must
    // run only while their enabling test holds.
    const auto field = [this] {
        auto* focused = qobject_cast<QLineEdit*>(QApplication::focusWidget());
        return focused && isAncestorOf(focused) ? focused : nullptr;
    };
    const auto isSelected = EnabledIf([field] { return field() && field()->hasSelectedText(); });
    const auto hasField = EnabledIf([field] { return field(); });
    Handle(
        kEditCut, [field] { field()->cut(); }, isSelected);
    Handle(
        kEditCopy, [field] { field()->copy(); }, isSelected);
    Handle(
        kEditPaste, [field] { field()->paste(); }, hasField);
    Handle(
        kEditUndo, [field] { field()->undo(); }, EnabledIf([field] { return field() && field()->isUndoAvailable(); }));
}

// An empty answer means that there is nothing to ask. Both reasons can apply at once: with a
// change by others and 12 billed plays the text names each on its own line, and the closing
// question is then the one about replacing, as that is the graver loss.
std::string CLxRTLRecordView::QuestionBefore(const CLxRTLSet::Changes& changes) {
    const bool haveOthers = m_records.HaveOthersChanged(changes);
    const int64_t plays = m_records.BilledOtherwise(changes);
    std::string reason;
    if (haveOthers) reason = "Somebody else has changed this record, too.\n";
    if (plays)
        reason += Format("Bills for plays of the past will change, too: %lld plays.\n", static_cast<long long>(plays));
    if (reason.empty()) return {};
    return reason + (haveOthers ? "Do you want to replace that by yours?" : "Do you want to save the record?");
}

// Compares the form with the record, asks where others or past bills are concerned, and then
// writes. Quiet gives up with false wherever a question or a message would be due, so nothing pops
// up. For the others, false means that the caller must stay where it is.
bool CLxRTLRecordView::SaveRecord(Saving how) {
    const auto changes = m_form->Read(how == Saving::Quiet);
    // No result means that the fields can't be taken as they are; an empty set of changes means
    // that there is nothing to write, which counts as success.
    if (!changes) return false;
    if (changes->empty()) return true;
    if (const std::string question = QuestionBefore(*changes); !question.empty()) {
        if (how == Saving::Quiet) return false;
        // After a No the typed text is replaced by what the table holds now. A window may then
        // close, but a move to another record stops, so that the person sees what the record has
        // become.
        if (!SaysYes(question, "", PromptIcon::Warning, PromptAnswer::No)) {
            std::ignore = m_records.ReadAgain();
            Refresh();
            return how == Saving::Closing;
        }
    }
    const bool isIdle = m_records.IsIdle(*changes);
    // Tested before the write, so Quiet leaves such a record unwritten; the other ways write it
    // and warn afterwards.
    if (isIdle && how == Saving::Quiet) return false;
    const Error error = m_records.SaveRecord(*changes);
    if (!error) {
        m_form->Show(m_records);
        if (isIdle)
            Warn(
                "No play will fall into this time slot.\nIt has no day or no time, or an older one is active then, "
                "too.");
        return !isIdle;  // the person may want to put it right at once
    }
    if (how == Saving::Quiet) return false;
    const bool isGone = error == kErrorNoMoreItems;
    const std::string failure =
        "The record could not be saved.\n" + (isGone                         ? "Somebody else has deleted it."
                                              : error == kErrorAlreadyExists ? m_editor.twice
                                                                             : m_database.Message());
    // Yes gives true here, and the window closes without the change; otherwise a full disk would
    // keep it open for good. If the record has been deleted, the window stays open and shows what
    // is there instead.
    if (how == Saving::Closing && !isGone)
        return SaysYes(failure + "\n\nClose without saving it?", "", PromptIcon::Warning, PromptAnswer::No);
    Warn(failure);
    if (isGone) std::ignore = m_records.ReadAgain(), Refresh();
    return false;
}

// False while the table can't be read, which a message says unless `quiet`: others may have the file to themselves.
bool CLxRTLRecordView::Open(bool quiet) {
    if (m_isOpen) return true;
    // Open gives an error code, so zero means success. Lists that can't be filled bring the
    // message, but the view still counts as open.
    m_isOpen = !m_records.Open();
    const bool hasLists = m_isOpen && m_form->FillLists(m_database);
    if (!hasLists && !quiet) Warn("Could not open record set\n" + m_database.Message());
    // OnRecordAdd calls Open again, which returns at once because m_isOpen is already set; set
    // later, the two would call each other without end.
    if (m_isOpen && !m_records.Count()) OnRecordAdd();
    Refresh();
    return m_isOpen;
}

void CLxRTLRecordView::GoTo(size_t position) {
    if (!SaveRecord()) return;
    const auto tryAgain = [this] {
        return SaysYes("The record could not be read.\n" + m_database.Message() + "\n\nTry again?", "",
                       PromptIcon::Warning);
    };
    while (m_records.MoveTo(position) && tryAgain()) continue;
    Refresh();
}

void CLxRTLRecordView::OnRecordAdd() {
    if (!Open(false) || !SaveRecord()) return;
    // An incomplete record that is already there is shown and explained, and no second one is
    // added beside it. Either way the focus goes to a field at the end.
    if (m_records.FindIncomplete() > 0) {
        Refresh();
        TellIncomplete(m_editor);
    } else if (m_records.Add()) {
        Warn("Cannot add new records to this table or record set!");
    } else {
        Refresh();
    }
    m_form->FocusField(m_records);
}

bool CLxRTLRecordView::MayDelete(std::string question, CLxRTLSet::Which records) {
    const int64_t plays = m_records.BilledPlays(records);
    if (plays)
        question +=
            Format("\n\nPlays that will have no %s on the bills: %lld", m_editor.lost, static_cast<long long>(plays));
    return SaysYes(question, "", plays ? PromptIcon::Warning : PromptIcon::Question, PromptAnswer::No);
}

void CLxRTLRecordView::DeleteRecord() {
    if (!MayDelete("Are you sure you want to delete the current record?", CLxRTLSet::Which::Current)) return;
    if (m_records.Delete()) Warn("Could not delete current record!");
    // Runs after a failed deletion too, so the view ends up on the first record in both cases.
    std::ignore = m_records.MoveTo(1);
    // Has to come before OnRecordAdd, which saves first: it would take the text typed for the
    // deleted record for changes. With no record left a new one is begun, so the form isn't left
    // without any.
    m_form->Show(m_records);  // what was typed has gone, too
    m_records.Count() ? Refresh() : OnRecordAdd();
}

void CLxRTLRecordView::DeleteAll() {
    if (!MayDelete("Are you sure you want to delete all of the records?", CLxRTLSet::Which::All)) return;
    if (m_records.DeleteAll()) {
        Warn("Could not delete current record!");
        return;
    }
    m_form->Show(m_records);
    OnRecordAdd();
}

void CLxRTLRecordView::Refresh() {
    m_form->Show(m_records);
    m_position->setText(ToQt(Format("%zu of %zu", m_records.Position(), m_records.Count())));
    for (const int command : {kFirstRecord, kPreviousRecord, kNextRecord, kLastRecord}) {
        CommandState state;
        // Asks the handler's own test, so a button of the bar is grey exactly when the command's
        // test says no.
        FindHandler(command)->update(state);
        Control<QToolButton>(*this, command)->setEnabled(state.isEnabled);
    }
}

void CLxRTLRecordView::Activated() {
    if (!Open(true)) return;
    // Read before the lists are filled anew, so that the filling can't pass for something the
    // person typed. With unsaved or unreadable input the record isn't read again, as that would
    // overwrite it.
    const auto changes = m_form->Read(true);
    m_form->FillLists(m_database);
    if (!changes || !changes->empty()) return;
    std::ignore = m_records.ReadAgain();
    // The window's focus widget is known even while the window isn't active yet. Setting the texts
    // in Refresh would lose cursor and selection, so both are noted before; selectionStart is -1
    // when nothing is selected.
    auto* field = qobject_cast<QLineEdit*>(window()->focusWidget());
    const int cursor = field ? field->cursorPosition() : 0, selected = field ? field->selectionStart() : -1;
    const int length = field ? field->selectionLength() : 0;
    Refresh();
    if (selected >= 0)
        field->setSelection(selected, length);
    else if (field)
        field->setCursorPosition(cursor);
}

void CLxRTLRecordView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Only the first showing gets past this line. The window around the view isn't known in the
    // constructor, so its filter for closing is installed here.
    if (std::exchange(m_wasShown, true)) return;
    parentWidget()->installEventFilter(this);
    m_form->FocusField(m_records);
}

// The window around it closes only once the record is saved, and no field takes a key that the menu shows.
bool CLxRTLRecordView::eventFilter(QObject* object, QEvent* event) {
    const bool isRecordKey = event->type() == QEvent::ShortcutOverride &&
                             m_recordKeys.contains(QKeySequence(static_cast<QKeyEvent*>(event)->keyCombination()));
    // The order of the tests matters: SaveRecord may ask and write, so it must run only for the
    // closing of the window around this view.
    const bool staysOpen = event->type() == QEvent::Close && object == parentWidget() && !SaveRecord(Saving::Closing);
    if (!isRecordKey && !staysOpen) return QWidget::eventFilter(object, event);
    // An ignored close event leaves the window open. An ignored ShortcutOverride lets the key work
    // as a shortcut, and true keeps the field from claiming it for itself.
    event->ignore();
    return true;
}

}  // namespace runlog
