/*
 * Builds the dialogs that edit an event, its kind, its times or a verification plan, and runs them
 * until they are closed. They share one path: the fields are filled from the caller's data, OK
 * hands what the fields hold to a check, RefusedIn reports a refusal and keeps the dialog open,
 * and the caller's data is written after the check has passed. SelectTime departs from it and
 * checks after the dialog has closed. EventDialog also reacts while the kind is being typed, since
 * the kind decides which other fields apply. Times go into an event as 24-hour text, whichever
 * clock the fields show.
 */
#include "apps/schedule/event_dialogs.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <map>

#include "apps/schedule/entry_checks.h"
#include "apps/schedule/entry_fields.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/controls.h"
#include "platform/window/path_edit.h"

namespace schedule {

using namespace platform;

namespace {

// Dialogs that use this button set its action with OnClick, so that the entries are checked before
// anything closes.
constexpr DialogButton kDone{1027, "OK"};

// A warning, not a refusal: it comes after the event has been changed, and the count 0 stays.
void TellOfRotation(const Event& event) {
    if (event[kScheduleEventType] == "ROT" && LeadingInt(event[kScheduleRot]) <= 0)
        Warn("A rotation with the count 0 never plays.", "Rotation");
}

// Tells what is wrong, and leads to the field.
bool RefusedIn(const std::map<Field, QWidget*>& fields, const std::optional<Refusal>& refusal) {
    if (!Refused(refusal)) return false;
    // A refusal may name a field that isn't in the map; the focus then stays where it is.
    if (const auto field = fields.find(refusal->field); field != fields.end()) FocusAndSelect(*field->second);
    return true;
}

QComboBox* MakeKindBox(int number) {
    auto* box = Make<QComboBox>(number);
    TakeTyped(*box);
    for (const std::string_view kind : kKinds) box->addItem(ToQt(kind));
    return box;
}

// Typed text counts in any case and with blanks around it, so " rot" is ROT. The result needn't be
// a known kind; that is for CheckKind or CheckEvent to find out.
std::string KindIn(const QComboBox& box) {
    return Upper(Trim(FromQt(box.currentText())));
}

// --- A whole event

class EventDialog : public CLxCmnDialog {
public:
    EventDialog(Event& event, int number, std::string_view schedule, bool is24Hour, QWidget* parent);

    void accept() override;

private:
    void ShowPeriod(const Event& event);  // what a hand-over doesn't have
    Event Entered() const;
    void KindChanged();
    void Browse();

    // The caller's event, which must outlive the dialog. Only accept() writes to it, after the
    // check, so Cancel leaves it untouched.
    Event& m_event;
    std::string m_schedule;
    bool m_is24Hour;
    Event m_period;  // to return to from a hand-over
    // The kind at the last call of KindChanged. Compared with the new one, it tells whether a
    // hand-over was just entered or left.
    std::string m_shownKind;

    QComboBox* m_kind;
    ChoiceBox* m_file;
    TimeFields *m_start, *m_stop;
    DateBox *m_first, *m_last;
    std::array<QCheckBox*, 7> m_days;
    NumberBox* m_rotation;
};

EventDialog::EventDialog(Event& event, int number, std::string_view schedule, bool is24Hour, QWidget* parent)
    : CLxCmnDialog(131, "Enter Information", parent),
      m_event(event),
      m_schedule(schedule),
      m_is24Hour(is24Hour),
      m_period(event),
      m_shownKind(event[kScheduleEventType]),
      m_kind(MakeKindBox(1109)),
      m_file(new ChoiceBox(1101)),
      m_start(new TimeFields({1050, 1044, 1037, 1038}, is24Hour)),
      m_stop(new TimeFields({1046, 1048, 1039, 1040}, is24Hour)),
      m_first(new DateBox(1054)),
      m_last(new DateBox(1099)),
      m_rotation(new NumberBox(0, 99, 1)) {
    SetNumber(*m_rotation, 1002);
    TakeTypedPath(*m_file);
    // The letters differ from one another and from those in the labels below (y, e, i, p, d, l,
    // o), hence r for Thursday and a for Saturday. A repeated letter would be ambiguous as a
    // shortcut.
    constexpr const char* kDays[] = {"&s", "&m", "&t", "&w", "&r", "&f", "&a"};
    constexpr const char* kNames[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
    auto* days = new QHBoxLayout;
    for (int day = 0; QCheckBox * &box : m_days) {
        // Sunday gets 1102 and Saturday 1108, just below the 1109 of the kind. The index moves on
        // in the next line, after its last use for this box.
        box = Make<QCheckBox>(1102 + day, kDays[day]);
        box->setToolTip(ToQt(kNames[day++]));
        days->addWidget(box);
    }
    days->addStretch();
    m_file->setMinimumContentsLength(36);
    SetContents(Form({{"#", Make<QLabel>(1003, std::to_string(number))},
                      {"T&ype:", m_kind},
                      {"&Event:", m_file},
                      {"Start T&ime:", m_start},
                      {"Sto&p Time:", m_stop},
                      {"First &Date:", m_first},
                      {"&Last Date:", m_last},
                      {"Days:", days},
                      {"R&ot:", m_rotation}}),
                {kDone, kCancel});
    OnClick(kDone.number, [this] { accept(); });

    // An event that opens as a hand-over has no period to return to. SetKind makes one up: until
    // the end of the day, for a year from the first date if that can be read.
    if (IsHandover(m_shownKind)) SetKind(m_period, "SQX");
    m_kind->setEditText(ToQt(m_shownKind));
    m_file->SetText(event[kScheduleEvent].empty() ? std::string(FileName(schedule)) : event[kScheduleEvent]);
    m_start->Show(TimeEntry::Of(ReadTime(event[kScheduleStartTime]), is24Hour));
    m_first->SetDate(ReadDate(event[kScheduleFirstDate]));
    m_rotation->SetNumber(LeadingInt(event[kScheduleRot]));
    ShowPeriod(event);
    // Called by hand, since the signal is connected only afterwards. The kind hasn't changed yet,
    // so this enables or disables fields and settles the file, but leaves the period alone.
    KindChanged();
    connect(m_kind, &QComboBox::currentTextChanged, this, [this] { KindChanged(); });
    m_file->OnChoose([this] { Browse(); });
}

void EventDialog::ShowPeriod(const Event& event) {
    m_stop->Show(TimeEntry::Of(ReadTime(event[kScheduleStopTime]), m_is24Hour));
    m_last->SetDate(ReadDate(event[kScheduleLastDate]));
    for (int day = 0; QCheckBox * box : m_days) box->setChecked(!event[kScheduleSunday + day++].empty());
}

// Runs at every change of the text, so also for kinds half typed. Going from "SDX" back to "SD"
// already leaves the hand-over and brings the period back; typing the X again puts it aside once
// more.
void EventDialog::KindChanged() {
    const std::string kind = KindIn(*m_kind);
    if (IsHandover(kind) && !IsHandover(m_shownKind)) {
        // Must be read before ShowPeriod overwrites the fields. Entered() leaves the kind empty,
        // which is why SetKind works on a copy to get the look of a hand-over.
        m_period = Entered();
        Event handover = m_period;
        SetKind(handover, kind);
        ShowPeriod(handover);
    } else if (!IsHandover(kind) && IsHandover(m_shownKind)) {
        // Only stop, last date and days come back. Start, first date, file and count keep what was
        // entered meanwhile.
        ShowPeriod(m_period);
    }
    m_shownKind = kind;

    for (QWidget* field : std::initializer_list<QWidget*>{m_stop, m_last}) field->setEnabled(!IsHandover(kind));
    for (QCheckBox* box : m_days) box->setEnabled(!IsHandover(kind));
    m_rotation->setEnabled(kind == "ROT");
    // A kind half typed isn't known to have no file, so the path survives while someone types.
    // Once the text reads DIM, BRIGHT or BLANK, the path is dropped; a later kind with a file
    // starts from the name of the schedule.
    const bool hasNoFile = IsKind(kind) && !HasFile(kind);
    m_file->setEnabled(!hasNoFile);
    if (hasNoFile) {
        m_file->SetText("");
    } else if (m_file->Text().empty()) {
        m_file->SetText(std::string(FileName(m_schedule)));
    }
}

// With what can be read; the rest stays empty.
Event EventDialog::Entered() const {
    // Kind and number stay empty here; accept() sets them. A time lacking its hour or minute, or a
    // date that can't be read, is dropped without a word, which suits a switch of kind in the
    // middle of typing.
    Event event;
    const auto setTime = [&](int column, const TimeEntry& entry) {
        if (entry.hour && entry.minute) event[column] = TimeText(entry.Minutes(m_is24Hour), true);
    };
    const auto setDate = [&](int column, const std::string& text) {
        if (const auto date = ReadDate(text)) event[column] = DateText(*date);
    };
    event[kScheduleEvent] = CLxFiles::GetRelPath(m_file->Text(), m_schedule);
    setTime(kScheduleStartTime, m_start->Read());
    setTime(kScheduleStopTime, m_stop->Read());
    setDate(kScheduleFirstDate, m_first->Text());
    setDate(kScheduleLastDate, m_last->Text());
    for (int day = kScheduleSunday; const QCheckBox* box : m_days) SetDay(event, day++, box->isChecked());
    event[kScheduleRot] = std::to_string(m_rotation->Number().value_or(0));
    return event;
}

void EventDialog::Browse() {
    // The field may hold a path relative to the schedule, so it is completed for the file dialog
    // and shortened again afterwards. An empty answer leaves the field as it was.
    const std::string path = ChooseFile(KindIn(*m_kind), CLxFiles::GetFullPath(m_file->Text(), m_schedule), this);
    if (!path.empty()) m_file->SetText(CLxFiles::GetRelPath(path, m_schedule));
}

void EventDialog::accept() {
    // The check gets the fields as typed, not Entered(), in which unreadable dates would look like
    // missing ones.
    const EventEntry entry{KindIn(*m_kind), m_file->Text(),  m_start->Read(),
                           m_stop->Read(),  m_first->Text(), m_last->Text()};
    if (RefusedIn({{Field::Kind, m_kind},
                   {Field::File, m_file},
                   {Field::Start, m_start},
                   {Field::Stop, m_stop},
                   {Field::First, m_first},
                   {Field::Last, m_last}},
                  CheckEvent(entry, m_is24Hour)))
        return;
    Event event = Entered();
    // The kind in the event is still empty, so SetKind doesn't take it for a former hand-over and
    // keeps the entered period. It does clear what the new kind lacks, such as the count of an
    // SQX.
    SetKind(event, entry.kind);
    // Taken over before the assignment below, which would otherwise wipe out the number of the
    // row.
    event[kScheduleIndex] = m_event[kScheduleIndex];
    m_event = event;
    CLxCmnDialog::accept();
    TellOfRotation(event);
}

// --- One or two cells, beside the place in the list

class PlacedDialog : public Dialog {
public:
    using Dialog::Dialog;

    // The size has to be settled before the move, since BringOnScreen can only fit in what has its
    // final size.
    bool RunAt(QPoint place) {
        adjustSize();
        move(place);
        BringOnScreen(*this);
        return exec() == Accepted;
    }
};

}  // namespace

bool EditEvent(Event& event, int number, std::string_view schedule, bool is24Hour, QWidget* parent) {
    return EventDialog(event, number, schedule, is24Hour, parent).exec() == QDialog::Accepted;
}

bool EditKind(Event& event, QPoint place, QWidget* parent) {
    PlacedDialog dialog(142, "Event Type", parent);
    QComboBox* kind = MakeKindBox(1009);
    auto* rotation = new NumberBox(0, 99, 1, false);
    SetNumber(*rotation, 1012);
    dialog.SetContents(Form({{"&Type:", kind}, {"&Rot:", rotation}}), {kDone, kCancel});
    kind->setEditText(ToQt(event[kScheduleEventType]));
    const auto showRotation = [&](int number) {
        const bool isRotation = KindIn(*kind) == "ROT";
        rotation->setEnabled(isRotation);
        rotation->SetNumber(isRotation ? std::optional(number) : std::nullopt);
    };
    showRotation(LeadingInt(event[kScheduleRot]));
    // Connected after the kind and the count were filled in, so the stored count shows at first.
    // Any later change of the text resets it: from ROT to "RO" and back gives 0.
    QObject::connect(kind, &QComboBox::currentTextChanged, &dialog, [&] { showRotation(0); });
    dialog.OnClick(kDone.number, [&] {
        if (!RefusedIn({{Field::Kind, kind}}, CheckKind(KindIn(*kind)))) dialog.accept();
    });
    if (!dialog.RunAt(place)) return false;
    // Has to come before the count is written, because it clears the count for other kinds and
    // puts 0 where a new rotation has none. If the field holds no number, that result stands.
    SetKind(event, KindIn(*kind));
    if (const auto number = rotation->Number()) event[kScheduleRot] = std::to_string(*number);
    TellOfRotation(event);
    return true;
}

bool EditTimes(Event& event, bool is24Hour, QPoint place, QWidget* parent) {
    const bool isHandover = IsHandover(event[kScheduleEventType]);
    PlacedDialog dialog(133, "Enter Start/Stop Times", parent);
    auto* start = new TimeFields({1113, 1114, 1069, 1070}, is24Hour);
    auto* stop = new TimeFields({1115, 1116, 1071, 1072}, is24Hour);
    dialog.SetContents(Form({{"&Start Time:", start}, {"S&top Time:", stop}}), {kDone, kCancel});
    start->Show(TimeEntry::Of(ReadTime(event[kScheduleStartTime]), is24Hour));
    stop->Show(TimeEntry::Of(ReadTime(event[kScheduleStopTime]), is24Hour));
    // A hand-over has no stop time: its field is disabled, left out of the check and not written
    // back.
    stop->setEnabled(!isHandover);
    dialog.OnClick(kDone.number, [&] {
        const auto refusal =
            isHandover ? CheckStart(start->Read(), is24Hour)
                       : CheckTimes(start->Read(), stop->Read(), is24Hour, {.noStopMinute = "Stop Minute Error"});
        if (!RefusedIn({{Field::Start, start}, {Field::Stop, stop}}, refusal)) dialog.accept();
    });
    if (!dialog.RunAt(place)) return false;
    event[kScheduleStartTime] = TimeText(start->Read().Minutes(is24Hour), true);
    if (!isHandover) event[kScheduleStopTime] = TimeText(stop->Read().Minutes(is24Hour), true);
    return true;
}

std::optional<std::string> SelectTime(std::string_view preset, bool is24Hour, QPoint place, QWidget* parent) {
    PlacedDialog dialog(158, "Select Time", parent);
    auto* time = new TimeFields({1091, 1092, 1095, 1096}, is24Hour);
    dialog.SetContents(Column({new QLabel(ToQt("Set Time")), time}));
    // Minutes since midnight: without a readable preset the fields start at 1:00.
    time->Show(TimeEntry::Of(ReadTime(preset).value_or(60), is24Hour));
    if (!dialog.RunAt(place)) return {};
    const TimeEntry entry = time->Read();
    // The check runs after closing and its message isn't shown, so the caller can't tell an
    // unusable entry from Cancel. A usable one comes back in the 12-hour form, even if the fields
    // show 24 hours.
    const bool isTime = !CheckStart(entry, is24Hour);
    return isTime ? std::optional(TimeText(entry.Minutes(is24Hour), false)) : std::nullopt;
}

bool EditPlan(VerificationPlan& plan, bool is24Hour, QWidget* parent) {
    CLxCmnDialog dialog(143, "Enter Start/Stop Times for Verification", parent);
    auto* start = new TimeFields({1015, 1016, 1073, 1074}, is24Hour);
    auto* stop = new TimeFields({1017, 1018, 1075, 1076}, is24Hour);
    auto* first = new DateBox(1019);
    auto* last = new DateBox(1020);
    dialog.SetContents(
        Column({Form({{"&Start Time:", start}, {"S&top Time:", stop}, {"&First Date:", first}, {"&Last Date:", last}}),
                Make<QCheckBox>(1031, "&Calculate Run Time")}),
        {kDone, kCancel});
    start->Show(TimeEntry::Of(plan.days.start, is24Hour));
    stop->Show(TimeEntry::Of(plan.days.stop, is24Hour));
    first->SetDate(plan.days.first);
    last->SetDate(plan.days.last);
    dialog.Bind(1031, plan.hasRunTimes);
    dialog.OnClick(kDone.number, [&] {
        const TimeCaptions captions{.startHour = is24Hour ? "Start HourError" : "Start Hour Error"};
        auto refusal = CheckTimes(start->Read(), stop->Read(), is24Hour, captions);
        // Dates are looked at only once the times have passed, so one press of OK reports one
        // refusal.
        if (!refusal) refusal = CheckDates(first->Text(), last->Text(), "Last Date Error");
        if (!RefusedIn({{Field::Start, start}, {Field::Stop, stop}, {Field::First, first}, {Field::Last, last}},
                       refusal))
            dialog.accept();
    });
    if (dialog.exec() != QDialog::Accepted) return false;
    // The dereferences rely on CheckDates having let both texts pass. Values go in by position,
    // the two dates before the two times.
    plan.days = {*ReadDate(first->Text()), *ReadDate(last->Text()), start->Read().Minutes(is24Hour),
                 stop->Read().Minutes(is24Hour)};
    return true;
}

std::string ChooseFile(std::string_view kind, std::string_view start, QWidget* parent) {
    CLxCmnDlgFileSel dialog(parent);
    // Whatever isn't SDX, even a kind half typed, gets the choice of sequences and videos.
    dialog.SetType(IsHandover(kind) ? LX_FILE_SCHEDULE : LX_FILE_SEQUENCE_OR_VIDEO);
    dialog.SetPath(start);
    dialog.SetShowSignDirOnly(true);
    return dialog.DoFileSelection();
}

}  // namespace schedule
