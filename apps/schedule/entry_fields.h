// The fields in which dialogs take numbers, times, dates and files.
#pragma once

#include <QComboBox>
#include <QRadioButton>
#include <functional>
#include <optional>
#include <string>

#include "apps/schedule/entry_checks.h"
#include "platform/window/spin_box.h"

namespace schedule {

// A number that may be missing.
class NumberBox : public platform::SpinBox {
public:
    NumberBox(int low, int high, int digits, bool wraps = true);

    std::optional<int> Number() const;
    void SetNumber(std::optional<int> number) { setValue(number.value_or(minimum())); }

private:
    QString textFromValue(int value) const override;
    int valueFromText(const QString& text) const override;
    QValidator::State validate(QString& text, int& place) const override;

    int m_digits;
};

// Hour and minute, and the half of the day where hours go to 12.
class TimeFields : public QWidget {
public:
    struct Numbers {
        int hour, minute, morning, afternoon;  // of the controls
    };
    TimeFields(const Numbers& numbers, bool is24Hour);

    void Show(const TimeEntry& entry);
    TimeEntry Read() const;

private:
    bool eventFilter(QObject* object, QEvent* event) override;

    NumberBox *m_hour, *m_minute;
    QRadioButton *m_morning, *m_afternoon;
};

// A line to type in, with an arrow that opens a dialog.
class ChoiceBox : public QComboBox {
public:
    explicit ChoiceBox(int number);

    void OnChoose(std::function<void()> choose) { m_choose = std::move(choose); }
    std::string Text() const;
    void SetText(const std::string& text);

private:
    void showPopup() override;

    std::function<void()> m_choose;
};

// The arrow opens a calendar at the date that was set or picked last.
class DateBox : public ChoiceBox {
public:
    explicit DateBox(int number);

    void SetDate(std::optional<Date> date);

private:
    void Pick();

    std::optional<Date> m_date;
};

// What a person picks in the calendar that opens there; nothing after Cancel.
std::optional<Date> PickDate(std::optional<Date> preset, QPoint place, QWidget* parent);

}  // namespace schedule
