/*
 * Runs the find and replace window over the event list of a view. The chosen column decides which
 * text history is offered, which menu the arrows open and how a text is compared. Each search step
 * passes through Begin, which gives m_search the present list, column and text, and then asks Next
 * for a row; Forget makes the following Begin start from the top. Replacements go cell by cell
 * through ReplaceCell, after which the view is told which rows have changed.
 */
#include "apps/schedule/find_dialog.h"

#include <QKeyEvent>
#include <QLineEdit>

#include "apps/schedule/entry_fields.h"
#include "apps/schedule/event_dialogs.h"
#include "apps/schedule/schedule_view.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/icons.h"
#include "platform/window/wait_cursor.h"

namespace schedule {

using namespace platform;

// The columns that can be searched. The number goes into the box as item data, so the order here
// is free and need not match the list.
constexpr std::pair<int, const char*> kColumns[] = {{kScheduleEvent, "Event"},
                                                    {kScheduleStartTime, "Start Time"},
                                                    {kScheduleStopTime, "Stop Time"},
                                                    {kScheduleFirstDate, "First Date"},
                                                    {kScheduleLastDate, "Last Date"}};

static QComboBox* MakeTextBox(int number) {
    auto* box = Make<QComboBox>(number);
    TakeTyped(*box);
    box->setMinimumContentsLength(30);
    return box;
}

FindDialog::FindDialog(CLxSchedView& list)
    : CLxCmnDialog(153, "Find and Replace", &list),
      m_list(list),
      m_column(Make<QComboBox>(1083)),
      m_find{MakeTextBox(1084), Make<QPushButton>(1093), "Find"},
      m_replace{MakeTextBox(1085), Make<QPushButton>(1089), "Replace"} {
    // Closing deletes the dialog, so it has to be created with new; the destructor then stores
    // both texts.
    setAttribute(Qt::WA_DeleteOnClose);
    for (const auto& [column, name] : kColumns) m_column->addItem(ToQt(name), column);
    SetContents(Form({{"Find in:", m_column},
                      {"Find what:", Row({{m_find.text, 1}, m_find.arrow})},
                      {"Replace with:", Row({{m_replace.text, 1}, m_replace.arrow})}}),
                {{1078, "&Find Next"}, {1079, "&Replace"}, {1080, "Replace &All"}, {2, "&Close"}});
    OnClick(1078, [this] { FindNext(); });
    OnClick(1079, [this] { Replace(); });
    OnClick(1080, [this] { ReplaceAll(); });

    const int row = list.currentIndex().row(), column = list.SelectedColumn();
    // findData gives -1 for a column that is not offered, such as a weekday; the first entry,
    // Event, is taken instead.
    m_column->setCurrentIndex(std::max(m_column->findData(column), 0));
    // With no current row the index is -1, which Has turns down. The file is taken from the event
    // itself, as the shown text may lack folder and ending and would then not be found.
    if (const EventList& events = list.Schedule().Events(); events.Has(row))
        m_find.text->setEditText(
            ToQt(Column() == kScheduleEvent ? events[row][kScheduleEvent] : events.Text(row, Column())));
    ShowHistories();
    m_find.text->setFocus();
    // Connected after the column is set above, so that choice does not run it. A position reached
    // in one column means nothing in another, hence Forget.
    connect(m_column, &QComboBox::currentIndexChanged, this, [this] {
        ShowHistories();
        m_search.Forget();
    });
    for (const Side* side : {&m_find, &m_replace}) {
        side->arrow->setToolTip(ToQt("Choose"));
        // Otherwise Return in a text box could press the arrow and open its menu.
        side->arrow->setAutoDefault(false);
        side->arrow->setMaximumWidth(side->arrow->sizeHint().height());
        side->arrow->setIcon(LineIcon("<path d='M5.5 3l5 5-5 5'/>"));
        side->text->installEventFilter(this);
        // The captured pointer leads to a member, not to the loop, and stays good as long as the
        // dialog.
        connect(side->arrow, &QPushButton::clicked, this, [this, side] { OpenMenu(*side); });
    }
}

// The boxes are still alive here, since Qt deletes child widgets only in the base destructor. Both
// texts go to the history of the column chosen last.
FindDialog::~FindDialog() {
    Keep(m_find);
    Keep(m_replace);
}

int FindDialog::Column() const {
    return m_column->currentData().toInt();
}

std::string FindDialog::ColumnName() const {
    return FromQt(m_column->currentText());
}

std::string FindDialog::TextOf(const Side& side) {
    return std::string(Trim(FromQt(side.text->currentText())));
}

void FindDialog::ShowHistories() {
    for (const Side* side : {&m_find, &m_replace}) {
        // Clearing the box and adding items also changes the text being edited, so it is saved
        // first and put back at the end.
        const QString text = side->text->currentText();
        side->text->clear();
        for (const std::string& former : TextHistory(ColumnName(), side->history).Texts())
            side->text->addItem(ToQt(former));
        side->text->setEditText(text);
    }
}

void FindDialog::Keep(const Side& side) const {
    TextHistory(ColumnName(), side.history).Add(TextOf(side));
}

// --- Menus

void FindDialog::OpenMenu(const Side& side) {
    const int column = Column();
    const bool is24Hour = m_list.Schedule().Events().GetDisplay().is24Hour;
    const QPoint corner = side.arrow->mapToGlobal(side.arrow->rect().topRight());
    const QPoint place = side.arrow->mapToGlobal(side.arrow->rect().bottomLeft()) + QPoint(-5, 5);
    const std::string& schedule = m_list.Schedule().Path();
    const auto setText = [&](const std::string& text) { side.text->setEditText(ToQt(text)); };
    // In the place of an ending that the text has already.
    const auto setEnding = [&](std::string_view ending, std::initializer_list<std::string_view> others) {
        // An ending is cut only if the text has it, whatever its case: "9:05 am" with PM becomes
        // "9:05 PM", and "Intro.SQX" with .SDX becomes "Intro.SDX".
        std::string text = TextOf(side);
        for (std::string_view other : others)
            if (text.size() >= other.size() &&
                EqualNoCase(std::string_view(text).substr(text.size() - other.size()), other))
                text.resize(text.size() - other.size());
        setText(text.append(ending));
    };

    // The actions refer to locals of this method. That holds because exec does not return before
    // the menu is closed.
    QMenu menu;
    const auto add = [&](const char* text, auto run) {
        connect(menu.addAction(ToQt(text)), &QAction::triggered, this, run);
    };
    if (IsTime(column)) {
        add("&Set Time...", [&] {
            // Without a chosen time the text stays as it is; the date and file entries do the
            // same.
            if (const auto time = SelectTime(TextOf(side), is24Hour, place, this)) setText(*time);
        });
        add("&AM", [&] { setEnding(" AM", {" AM", " PM"}); });
        add("&PM", [&] { setEnding(" PM", {" AM", " PM"}); });
    } else if (IsDate(column)) {
        add("&Select Date...", [&] {
            if (const auto date = PickDate(ReadDate(TextOf(side)), place, this)) setText(DateText(*date));
        });
    } else {
        add("&Browse...", [&] {
            // The typed file is looked up from the folder of the schedule, and the chosen one is
            // written back relative to it. A start ending in .SDX asks for schedules, any other
            // for sequences.
            const std::string start = CLxFiles::GetFullPath(TextOf(side), schedule);
            const std::string path = ChooseFile(EqualNoCase(ExtensionOf(start), ".SDX") ? "SDX" : "SQX", start, this);
            if (!path.empty()) setText(CLxFiles::GetRelPath(path, schedule));
        });
        add("&Sequence", [&] { setEnding(".SQX", {".SQX", ".SDX"}); });
        add("S&chedule", [&] { setEnding(".SDX", {".SQX", ".SDX"}); });
    }
    menu.exec(corner);
}

bool FindDialog::eventFilter(QObject* object, QEvent* event) {
    const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
    // Takes Ctrl+Right alone; with a further modifier the key goes on to the base class.
    if (!key || key->key() != Qt::Key_Right || key->modifiers() != Qt::ControlModifier)
        return CLxCmnDialog::eventFilter(object, event);
    OpenMenu(object == m_find.text ? m_find : m_replace);
    // Withholds the key from the box, where it would also move the cursor by a word.
    return true;
}

// --- Search

void FindDialog::Select(int row) {
    m_list.SelectCell(row, Column());
}

// False after a message when nothing is found.
bool FindDialog::Begin() {
    const std::string text = TextOf(m_find);
    // Stored before the search, so that a text which is not found can be picked again as well.
    Keep(m_find);
    ShowHistories();
    if (m_search.Begin(m_list.Schedule().Events(), m_list.Schedule().Path(), Column(), text)) return true;
    Warn(Format("Could not find \"%s\" \nin column [%s]!", text.c_str(), ColumnName().c_str()), kFindCaption);
    return false;
}

void FindDialog::FindNext() {
    if (!Begin()) return;
    auto row = m_search.Next();
    if (!row) {
        if (!SaysYes(Format("Finished searching for \"%s\"\nContinue from the beginning?", TextOf(m_find).c_str()),
                     kFindCaption))
            return;
        // Without Forget, Begin would go on from the end that was just reached. Begin fails when
        // nothing matches, so after it there is a first row to select.
        m_search.Forget();
        if (!Begin()) return;
        row = m_search.Next();
    }
    Select(*row);
}

// False after a message.
bool FindDialog::ReplaceFound(int row) {
    CLxSchedDoc& schedule = m_list.Schedule();
    return !Refused(ReplaceCell(schedule.Events(), schedule.Path(), row, Column(), TextOf(m_replace)));
}

void FindDialog::Replace() {
    // Works on the first selected row, usually the one that FindNext has just selected, and then
    // moves on, so repeated clicks go from match to match. A refusal stops before the list is told
    // of a change.
    const std::vector<int> rows = m_list.SelectedRows();
    if (TextOf(m_replace).empty() || rows.empty() || !ReplaceFound(rows.front())) return;
    m_list.Changed({rows.front()});
    FindNext();
}

void FindDialog::ReplaceAll() {
    const std::string text = TextOf(m_find), replacement = TextOf(m_replace);
    if (text.empty() || replacement.empty()) return;
    const std::string question =
        Format("Are you sure you want to replace all occurences\nof  \"%s\"\nwith  \"%s\"\n in column [%s] ?",
               text.c_str(), replacement.c_str(), ColumnName().c_str());
    if (!SaysYes(question, kFindCaption)) return;
    // Starts from the top, so matches before the last found row are replaced too.
    m_search.Forget();
    if (!Begin()) return;
    // Set only after the question and the message of Begin, which would otherwise appear under the
    // wait cursor.
    const WaitCursor wait;
    std::vector<int> changed;
    // The first refusal ends the loop but takes nothing back: with matches in rows 0, 2 and 5 and
    // a refusal at 5, rows 0 and 2 stay changed, are reported, and row 2 is selected.
    for (auto row = m_search.Next(); row && ReplaceFound(*row); row = m_search.Next()) changed.push_back(*row);
    m_search.Forget();
    if (changed.empty()) return;
    m_list.Changed(changed);
    Select(changed.back());
    Keep(m_replace);
    ShowHistories();
}

}  // namespace schedule
