/*
 * Shows the events of a schedule as a grid and lets a person edit, copy, paste, step, search and
 * print them. Commands, keys and the mouse all end in changes to the document's event list, which
 * the grid's model reads too. An editor works on a copy of an event and puts it back with Change,
 * so cancelling costs nothing. Afterwards Changed is called when cells have new contents, or
 * EventsMoved when rows came, went or moved; both mark the document as modified and tell its other
 * views. Many commands need the list in number order, because there an event's place is its
 * number.
 */
#include "apps/schedule/schedule_view.h"

#include <QClipboard>
#include <QContextMenuEvent>
#include <QGuiApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMenu>
#include <algorithm>
#include <numeric>

#include "apps/schedule/clipboard_text.h"
#include "apps/schedule/entry_fields.h"
#include "apps/schedule/event_dialogs.h"
#include "apps/schedule/find_dialog.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/window/formats.h"
#include "platform/window/standard_commands.h"
#include "platform/window/table_pages.h"

namespace schedule {

using namespace platform;

// On the clipboard beside the text of a cell or of events: the event's file, the schedule out of which they are.
constexpr char kEventFile[] = "LxSchedEvent", kSource[] = "LxSchedSource";

CLxSchedView::CLxSchedView(CLxSchedDoc& document, Surroundings& surroundings)
    : OutsideGrid(kNumber, *new EventModel(document.Events())),
      View(document),
      m_document(document),
      m_surroundings(surroundings) {
    RememberColumns("Preferences");
    connect(header(), &QHeaderView::sectionClicked, this, &CLxSchedView::Sort);
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &CLxSchedView::ReadClipboard);
    // The signal tells only of later changes, so what is on the clipboard already is read here.
    ReadClipboard();
    HandleCommands();
    Show({0});
}

CLxSchedView::~CLxSchedView() {
    // The dialog refers to this view and must not outlive it. The pointer is a QPointer, so it is
    // null if the dialog has gone before.
    delete m_find;
    m_surroundings.Describe("");
}

void CLxSchedView::HandleCommands() {
    const auto inOrder = [this] { return Events().IsInNumberOrder(); };
    const auto isOneSelected = [this] { return SelectedRow() >= 0; };
    const auto hasSelection = [this] { return HasSelection(); };
    const auto mayFill = [this] { return HasSelection() && Column() > 0; };
    // A new event gets its number from its place, which makes sense only while the list is in
    // number order.
    Handle(
        kAddItem, [this] { AddOrInsert(Events().Count()); }, EnabledIf(inOrder));
    Handle(
        kInsertItem, [this] { AddOrInsert(SelectedRow()); },
        EnabledIf([=, this] { return inOrder() && Column() == 0 && isOneSelected(); }));
    Handle(
        kEditItem, [this] { EditEvent(SelectedRow()); }, EnabledIf(isOneSelected));
    Handle(
        kDelete, [this] { Delete(); }, EnabledIf(hasSelection));
    // Down takes the first selected row to fill from, up the last one. Both need a selection,
    // which mayFill sees to.
    const auto fill = [this](bool isDown) {
        const std::vector<int> rows = SelectedRows();
        Events().Fill(isDown ? rows.front() : rows.back(), rows, Column());
        Changed(rows);
    };
    Handle(
        kFillDown, [=] { fill(true); }, EnabledIf(mayFill));
    Handle(
        kFillUp, [=] { fill(false); }, EnabledIf(mayFill));
    Handle(kSelectAll, [this] {
        // Goes to column 0 first, the column in which a selection stands for whole events. An
        // empty list has no cell to go to.
        if (RowCount() > 0) SelectCell(RowCount() - 1, 0);
        SelectRows([](int) { return true; });
    });
    Handle(kFindReplace, [this] { Find(); });
    m_surroundings.HandleProperties(*this, [this] { return SelectedSequence(); });

    Handle(
        kEditCopy, [this] { Copy(Column()); },
        [this](CommandState& state) {
            // Indexed by column, and only where the column has a letter, so the table must reach
            // as far as the last of those.
            constexpr const char* kWhat[] = {"", "", "Event", "Time", "Time", "Date", "Date"};
            const int column = Column();
            state.isEnabled = MayCopy();
            state.text = state.isEnabled && LetterOf(column) ? std::string("&Copy ") + kWhat[column] : "&Copy";
        });
    Handle(
        kEditCut, [this] { Remove(EventList::Removal::Cut); }, EnabledIf(hasSelection));
    Handle(
        kEditPaste, [this] { Paste(); },
        [this](CommandState& state) {
            const char kind = PasteKind();
            // Whole events have the kind ' ', which isn't zero and so enables the command, under
            // its plain name.
            state.isEnabled = kind;
            state.text = kind == 'E'   ? "&Paste Event"
                         : kind == 'T' ? "&Paste Time"
                         : kind == 'D' ? "&Paste Date"
                                       : "&Paste";
        });
    Handle(
        kEditUndo, [this] { Undo(); },
        [this](CommandState& state) {
            const EventList::Removal last = Events().LastRemoval();
            state.isEnabled = last != EventList::Removal::None;
            state.text = std::string("&Undo ") + (last == EventList::Removal::Delete ? "Delete"
                                                  : last == EventList::Removal::Cut  ? "Cut"
                                                                                     : "");
        });
    Handle(kPrint, [this] { Print(this, Pages()); });
    Handle(kPrintPreview, [this] { ShowPrintPreview(this, Pages()); });
}

// --- What changes

void CLxSchedView::Changed(const std::vector<int>& rows) {
    // For rows that stay where they are: only these are drawn anew, and the selection is left
    // alone. This view is up to date by then and goes along as the sender.
    Rows().Changed(rows);
    m_document.SetModified();
    m_document.UpdateAllViews(this);
    ShowEvent();
}

void CLxSchedView::EventsMoved(const std::vector<int>& selected) {
    Show(selected);
    m_document.SetModified();
    m_document.UpdateAllViews(this);
}

void CLxSchedView::Show(const std::vector<int>& selected) {
    // The model has to learn of the new rows first, since RowCount is used to keep the selection
    // inside the list. With 5 events left, a wish for row 7 selects row 4; with none left, -1
    // selects nothing.
    Rows().Refilled();
    const int row = selected.empty() ? -1 : std::min(selected.front(), RowCount() - 1);
    if (row >= 0) SelectCell(row, Column());
    // The binary search needs the rows in ascending order.
    if (selected.size() > 1) SelectRows([&](int each) { return std::ranges::binary_search(selected, each); });
    ShowEvent();
}

void CLxSchedView::Update(const View*, intptr_t) {
    // The selection is read before Show refills the rows, so it outlasts a change made by another
    // view.
    Show(SelectedRows());
}

void CLxSchedView::ShowEvent() {
    // Without a current cell the row is -1; the description is then emptied.
    const int row = currentIndex().row();
    m_surroundings.Describe(Events().Has(row) ? Describe(Events()[row], Events().GetDisplay()) : "");
    if (m_surroundings.ShowsProperties()) m_surroundings.ShowProperties(SelectedSequence());
}

std::string CLxSchedView::SelectedSequence() const {
    return m_document.SequenceOf(currentIndex().row());
}

void CLxSchedView::Sort(int column) {
    // Each click sorts ascending, also a second one on the same column. The document isn't marked
    // as modified, for saving puts the events back in number order.
    sortByColumn(column, Qt::AscendingOrder);
    m_document.UpdateAllViews(this);
}

// --- Events and their cells

// New events are made like the one above.
void CLxSchedView::AddOrInsert(int before) {
    // Asked before the dialog, so that nobody fills in an event for which there is no room.
    if (Refused(Events().CheckRoom(1))) return;
    // At the top there is none above to copy, so a fresh event with today's date is used.
    // Inserting before index 4 copies index 3 and shows the dialog for number 5.
    Event event = before > 0 ? Events()[before - 1] : NewEvent(Today());
    if (!schedule::EditEvent(event, before + 1, m_document.Path(), Events().GetDisplay().is24Hour, this)) return;
    Events().Insert(before, {event});
    EventsMoved({before});
}

void CLxSchedView::EditEvent(int row) {
    Event event = Events()[row];
    // The namespace is needed: the member of the same name would hide the free function.
    if (!schedule::EditEvent(event, row + 1, m_document.Path(), Events().GetDisplay().is24Hour, this)) return;
    Events().Change(row, event);
    Changed({row});
}

void CLxSchedView::EditCurrentCells() {
    // Several selected rows are asked for one after another. Cancelling ends the round but keeps
    // the rows already done.
    for (int row : SelectedRows())
        if (!EditCurrentCell(row)) return;
}

// False when the person cancelled.
bool CLxSchedView::EditCurrentCell(int row) {
    const int column = Column();
    const bool is24Hour = Events().GetDisplay().is24Hour;
    Event event = Events()[row];
    // Refers into the event, so it is good only until an editor below changes the kind.
    const std::string& kind = event[kScheduleEventType];
    const QPoint place = PlaceBelow(row, column);
    if (column == kScheduleIndex) {
        if (!schedule::EditEvent(event, row + 1, m_document.Path(), is24Hour, this)) return false;
    } else if (column == kScheduleEventType || column == kScheduleRot) {
        if (!EditKind(event, place, this)) return false;
    } else if (!HasCell(kind, column)) {
        // Events of this kind don't use the cell. That isn't a cancel, so EditCurrentCells goes on
        // to the next row.
        return true;
    } else if (column == kScheduleEvent) {
        if (!EditFile(event)) return false;
    } else if (IsTime(column)) {
        if (!EditTimes(event, is24Hour, place, this)) return false;
    } else if (IsDate(column)) {
        if (!EditDate(event, column, place)) return false;
    } else {
        // A day needs no dialog: an empty cell is set, a filled one cleared.
        SetDay(event, column, event[column].empty());
    }
    Events().Change(row, event);
    Changed({row});
    return true;
}

bool CLxSchedView::EditFile(Event& event) {
    const std::string& schedule = m_document.Path();
    // Events keep their file relative to the schedule, while choosing needs a full path; the
    // choice is made relative again below. An event without a file starts from the schedule's own
    // path.
    const std::string start =
        event[kScheduleEvent].empty() ? schedule : CLxFiles::GetFullPath(event[kScheduleEvent], schedule);
    const std::string path = ChooseFile(event[kScheduleEventType], start, this);
    if (path.empty()) return false;
    event[kScheduleEvent] = CLxFiles::GetRelPath(path, schedule);
    return true;
}

bool CLxSchedView::EditDate(Event& event, int column, QPoint place) {
    for (;;) {
        const auto picked = PickDate(ReadDate(event[column]), place, this);
        if (!picked) return false;
        // The check needs both dates with the new one in place, so it is made on a copy. After a
        // warning the picker opens again with the old date.
        Event changed = event;
        changed[column] = DateText(*picked);
        const auto first = ReadDate(changed[kScheduleFirstDate]), last = ReadDate(changed[kScheduleLastDate]);
        // The same day for both is allowed, and a date that is empty or can't be read sets no
        // limit.
        if (!first || !last || *first <= *last) {
            event = changed;
            return true;
        }
        Warn("First Date must be equal to or earlier than the Last Date.", "Date Error");
    }
}

QPoint CLxSchedView::PlaceBelow(int row, int column) const {
    const int left = column == kScheduleStopTime ? kScheduleStartTime : column;  // the dialog has both times
    return viewport()->mapToGlobal(visualRect(Model().index(row, left)).bottomLeft());
}

// --- Clipboard and Undo

int CLxSchedView::FirstSelected() const {
    const std::vector<int> rows = SelectedRows();
    return rows.empty() ? -1 : rows.front();
}

bool CLxSchedView::MayCopy() const {
    // The first selected row decides. HasSelection comes first, since without a selection that row
    // would be -1.
    return HasSelection() && !Events().Text(FirstSelected(), Column()).empty();
}

void CLxSchedView::Copy(int column) const {
    auto* data = new QMimeData;
    std::string text;
    for (int row : SelectedRows()) {
        const char letter = LetterOf(column);
        // Column 0 has no letter and stands for whole events, whose texts are strung together.
        // Other cells go as letter, space and text, such as "T 9:05 PM"; PasteKind looks for this
        // form and Paste cuts off its first two characters.
        if (!letter) {
            text += EventText(Events()[row], Events().GetDisplay());
            continue;
        }
        text = std::string(1, letter) + " " + Events().Text(row, column);
        // The full path goes along, because a relative one would mean another file in a schedule
        // that lies elsewhere. An empty cell leaves just the two characters "E " and adds no file.
        if (letter == 'E' && text.size() > 2) AddFormat(*data, kEventFile, m_document.FileOf(row));
    }
    data->setText(ToQt(text));
    AddFormat(*data, kSource, m_document.Path());
    // The clipboard owns the data from here on. Its change signal brings it back into m_clip
    // through ReadClipboard.
    QGuiApplication::clipboard()->setMimeData(data);
}

void CLxSchedView::Remove(EventList::Removal how) {
    // Needs a selection, as front() is taken below. The events must be copied before they go.
    // Removing rows 3 and 4 then selects row 2; removing from row 0 stays at 0.
    const std::vector<int> rows = SelectedRows();
    Copy(0);  // whole events go, also where only a cell is selected
    Events().Remove(rows, how);
    EventsMoved({std::max(rows.front() - 1, 0)});
}

void CLxSchedView::Delete() {
    if (SaysYes("Do you wish to Delete?", "Verify Delete")) Remove(EventList::Removal::Delete);
}

void CLxSchedView::ReadClipboard() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    m_clip = {};
    if (!data) return;
    // Text from another program lacks the two formats of our own, which leaves file and source
    // empty. Whole events can still be pasted then, but not a file cell.
    m_clip = {FromQt(data->text()), ReadFormat(data, kEventFile).value_or(""), ReadFormat(data, kSource).value_or("")};
}

char CLxSchedView::PasteKind() const {
    const int row = FirstSelected();
    // An empty list has no cell to paste into, so it takes whole events only.
    if (Events().Count() == 0) return AreEvents(m_clip.text) ? ' ' : 0;
    if (row < 0 || !Events().IsInNumberOrder() || Events().Text(row, Column()).empty()) return 0;
    if (AreEvents(m_clip.text)) return ' ';
    const char letter = LetterOf(Column());
    // The letter must be that of the current column: "D 7/4/1998" is offered in a date column and
    // not in one for times.
    const bool isCell = letter && m_clip.text.starts_with(std::string(1, letter) + " ");
    return isCell && (letter != 'E' || !m_clip.file.empty()) ? letter : 0;
}

void CLxSchedView::Paste() {
    // In an empty list nothing is selected, and the events go in at 0. Otherwise they go in before
    // the first selected row.
    const int row = std::max(FirstSelected(), 0);
    const char kind = PasteKind();
    if (kind == ' ') {
        std::vector<Event> events = ReadEvents(m_clip.text, m_document.Path(), m_clip.source);
        if (events.empty() || Refused(Events().CheckRoom(events.size()))) return;
        // Three events pasted at row 2 are selected as 2, 3, 4. The places are made before the
        // events are moved into the list, while their number is still known.
        std::vector<int> places(events.size());
        std::iota(places.begin(), places.end(), row);
        Events().Insert(row, std::move(events));
        return EventsMoved(places);
    }
    Event event = Events()[row];
    if (kind == 'E') {
        SetFile(event, CLxFiles::GetRelPath(m_clip.file, m_document.Path()));
    } else if (Refused(PasteMoment(event, Column(), std::string_view(m_clip.text).substr(2)))) {
        return;
    }
    Events().Change(row, event);
    Changed({row});
}

void CLxSchedView::Undo() {
    EventsMoved(Events().Undo());
}

void CLxSchedView::Find() {
    // Made at the first use and then shown again; a new one is made if it has been deleted
    // meanwhile.
    if (!m_find) m_find = new FindDialog(*this);
    m_find->show();
    m_find->activateWindow();
}

// --- Keys and mouse

// Times go on by quarters and hours, dates by days and weeks.
bool CLxSchedView::Step(int key, bool isKeypad) {
    const int column = Column();
    if (!IsTime(column) && !IsDate(column)) return false;
    const int small = IsTime(column) ? 15 : 1, large = IsTime(column) ? 60 : 7;
    // The equals sign and the 8 count as plus and asterisk without Shift, as they share keys on US
    // keyboards. The 8 of the keypad is a digit of its own and doesn't step. On a time, plus adds
    // 15 minutes and slash takes off 60.
    const int by = key == Qt::Key_Plus || key == Qt::Key_Equal                  ? small
                   : key == Qt::Key_Minus                                       ? -small
                   : key == Qt::Key_Asterisk || (key == Qt::Key_8 && !isKeypad) ? large
                   : key == Qt::Key_Slash                                       ? -large
                                                                                : 0;
    // Any other key is left to the caller, which passes it on to the grid.
    if (!by) return false;
    const std::vector<int> rows = SelectedRows();
    Events().Step(rows, column, by);
    Changed(rows);
    return true;
}

void CLxSchedView::keyPressEvent(QKeyEvent* event) {
    if (GoByKey(*event)) return;
    const bool isKeypad = event->modifiers() & Qt::KeypadModifier;
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return EditCurrentCells();
        case Qt::Key_Delete:
            // The key removes events only from column 0 and in number order. Elsewhere it does
            // nothing, and the grid doesn't get it either.
            if (Column() == 0 && Events().IsInNumberOrder()) m_surroundings.GetCommands().Run(kDelete);
            return;
        case Qt::Key_Insert:
            m_surroundings.GetCommands().Run(kInsertItem);
            return;
        default:
            // A typing key that is held down counts once, but the keypad may repeat, so its plus
            // goes on stepping.
            if (event->isAutoRepeat() && !isKeypad && !event->text().isEmpty()) return;
            if (!Step(event->key(), isKeypad)) OutsideGrid::keyPressEvent(event);
    }
}

void CLxSchedView::mouseDoubleClickEvent(QMouseEvent* event) {
    const QModelIndex cell = indexAt(event->pos());
    // Edits just the cell under the mouse, where Enter goes through all selected rows.
    if (cell.isValid() && event->button() == Qt::LeftButton) EditCurrentCell(cell.row());
}

void CLxSchedView::contextMenuEvent(QContextMenuEvent* event) {
    QMenu menu;
    m_surroundings.GetCommands().AddTo(menu, {kEditUndo, 0, kEditItem, kAddItem, kInsertItem, 0, kEditCut, kEditCopy,
                                              kEditPaste, kDelete, 0, kFindReplace, kVerifyTree, kProperties});
    menu.exec(event->globalPos());
}

void CLxSchedView::currentChanged(const QModelIndex& current, const QModelIndex& previous) {
    OutsideGrid::currentChanged(current, previous);
    // Moving along a row stays with the same event, so its description needn't be made again.
    if (current.row() != previous.row()) ShowEvent();
}

void CLxSchedView::focusInEvent(QFocusEvent* event) {
    OutsideGrid::focusInEvent(event);
    // The surroundings show one description, so the view that gets the focus puts its own event
    // there.
    ShowEvent();
}

// --- Paper

Printout CLxSchedView::Pages() const {
    PrintedTable table{
        .title = m_document.Title(), .rows = Events().Count(), .titleOnEveryPage = false, .letters = 10, .left = 1};
    for (int column = 0; const std::string& title : ColumnTitles()) {
        // The widths depend on the letters set above, and the titles must come in the order of the
        // columns.
        table.columns.push_back({title, PrintedWidth(column, table.letters), Model().Alignment(column)});
        ++column;
    }
    // The table reads its cells through this view, which must live as long as the text is asked
    // for.
    table.text = [this](int row, int column) { return Events().Text(row, column); };
    return TablePages(std::move(table));
}

}  // namespace schedule
