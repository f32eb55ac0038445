/*
 * Provides the input fields for times, dates and choices. TimeFields joins two NumberBoxes with AM
 * and PM buttons and exchanges a TimeEntry with its user through Show and Read. ChoiceBox is an
 * editable combo box that runs m_choose instead of opening a list; DateBox uses this to open the
 * dialog of PickDate and show the date picked there.
 */
#include "apps/schedule/entry_fields.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

#include "libs/commondlg/date_dialog.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"

namespace schedule {

using namespace platform;

// Its least value stands for none.
NumberBox::NumberBox(int low, int high, int digits, bool wraps) : m_digits(digits) {
    SetStepRange(low, high);
    SetStepHook([=, this](int value, int step) {
        // From none, a step up gives low and a step down gives high. With wrapping on 0 to 59, 55
        // + 10 gives 0, not 5. Steps don't lead back to none; that takes an empty text.
        if (value == minimum()) return step > 0 ? low : high;
        const int next = value + step;
        if (next > high) return wraps ? low : high;
        return next >= low ? next : wraps ? high : low;
    });
}

std::optional<int> NumberBox::Number() const {
    return value() == minimum() ? std::nullopt : std::optional(value());
}

QString NumberBox::textFromValue(int value) const {
    // With two digits 5 shows as 05, with one as 5. None shows as an empty text, which
    // valueFromText turns back into the minimum.
    return value == minimum() ? QString() : QStringLiteral("%1").arg(value, m_digits, 10, QLatin1Char('0'));
}

int NumberBox::valueFromText(const QString& text) const {
    return text.isEmpty() ? minimum() : text.toInt();
}

QValidator::State NumberBox::validate(QString& text, int&) const {
    // An empty text has to pass, as it means none. The range isn't tested here, so 75 can be typed
    // as a minute.
    const bool isNumber = text.size() <= 2 && std::ranges::all_of(text, [](QChar c) { return c >= u'0' && c <= u'9'; });
    return isNumber ? QValidator::Acceptable : QValidator::Invalid;
}

TimeFields::TimeFields(const Numbers& numbers, bool is24Hour)
    : m_hour(new NumberBox(is24Hour ? 0 : 1, is24Hour ? 23 : 12, 1)),
      m_minute(new NumberBox(0, 59, 2)),
      m_morning(Make<QRadioButton>(numbers.morning, "AM")),
      m_afternoon(Make<QRadioButton>(numbers.afternoon, "PM")) {
    SetNumber(*m_hour, numbers.hour);
    SetNumber(*m_minute, numbers.minute);
    QHBoxLayout* row = Row({m_hour, new QLabel(ToQt(":")), m_minute, m_morning, m_afternoon, Stretch()});
    row->setContentsMargins(0, 0, 0, 0);
    // Makes this widget the parent of the fields in the row, which then deletes them.
    setLayout(row);
    setFocusPolicy(Qt::ClickFocus);  // a label can lead here
    setFocusProxy(m_hour);
    m_hour->installEventFilter(this);
    // One button is checked from the start, also on a 24-hour clock, where both are hidden and the
    // choice has no effect on the time.
    m_morning->setChecked(true);
    m_morning->setVisible(!is24Hour);
    m_afternoon->setVisible(!is24Hour);
}

// Who types "8:30" gets to the minutes.
bool TimeFields::eventFilter(QObject* object, QEvent* event) {
    const bool isColon =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->text() == QLatin1String(":");
    if (isColon) platform::FocusAndSelect(*m_minute);
    // True swallows the colon, which would be no valid text for the hour box.
    return isColon || QWidget::eventFilter(object, event);
}

void TimeFields::Show(const TimeEntry& entry) {
    m_hour->SetNumber(entry.hour);
    m_minute->SetNumber(entry.minute);
    (entry.isAfternoon ? m_afternoon : m_morning)->setChecked(true);
}

TimeEntry TimeFields::Read() const {
    // Takes over text that is still being typed, which value() may not reflect yet.
    m_hour->interpretText();
    m_minute->interpretText();
    return {m_hour->Number(), m_minute->Number(), m_afternoon->isChecked()};
}

ChoiceBox::ChoiceBox(int number) {
    SetNumber(*this, number);
    TakeTyped(*this);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(12);
}

std::string ChoiceBox::Text() const {
    return FromQt(currentText().trimmed());
}

void ChoiceBox::SetText(const std::string& text) {
    setEditText(ToQt(text));
}

// Once the click is over.
void ChoiceBox::showPopup() {
    // QComboBox::showPopup isn't called, so its own list stays shut. The queued call runs from the
    // event loop after this method has returned.
    QMetaObject::invokeMethod(this, m_choose, Qt::QueuedConnection);
}

DateBox::DateBox(int number) : ChoiceBox(number) {
    OnChoose([this] { Pick(); });
}

void DateBox::SetDate(std::optional<Date> date) {
    m_date = date;
    SetText(date ? DateText(*date) : "");
}

void DateBox::Pick() {
    const auto picked = PickDate(m_date, mapToGlobal(rect().bottomLeft()), window());
    // If the dialog was cancelled, m_date is shown again and replaces whatever was typed in the
    // box.
    SetDate(picked ? picked : m_date);
    lineEdit()->selectAll();
}

std::optional<Date> PickDate(std::optional<Date> preset, QPoint place, QWidget* parent) {
    CLxCmnDlgDate dialog(parent);
    // Without a preset the dialog keeps its own start date.
    if (preset) {
        dialog.SetStartDate(static_cast<int>(static_cast<unsigned>(preset->day())),
                            static_cast<int>(static_cast<unsigned>(preset->month())), static_cast<int>(preset->year()));
    }
    // In global coordinates, as Pick passes them.
    dialog.SetStartLocation(place.x(), place.y());
    if (dialog.exec() != QDialog::Accepted) return {};
    return Date(std::chrono::year(dialog.GetYear()), std::chrono::month(static_cast<unsigned>(dialog.GetMonth())),
                std::chrono::day(static_cast<unsigned>(dialog.GetDay())));
}

}  // namespace schedule
