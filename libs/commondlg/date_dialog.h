// Lets a person pick a day in a calendar:
//
//     CLxCmnDlgDate dialog(this);
//     dialog.SetStartDate(4, 7, 1998);
//     if (dialog.exec() == QDialog::Accepted) Take(dialog.GetDay(), dialog.GetMonth(), dialog.GetYear());
#pragma once

#include <QCalendarWidget>

#include "platform/window/dialog.h"

class CLxCmnDlgDate : public platform::Dialog {
public:
    explicit CLxCmnDlgDate(QWidget* parent = nullptr);

    void SetStartDate(int day, int month, int year);  // today without a call, or with a day that there isn't
    void SetStartLocation(int x, int y);              // of the left top corner on the screen

    int GetDay() const { return m_calendar->selectedDate().day(); }
    int GetMonth() const { return m_calendar->selectedDate().month(); }
    int GetYear() const { return m_calendar->selectedDate().year(); }

private:
    QCalendarWidget* m_calendar;
};
