/*
 * Wraps a calendar whose selected date is the dialog's only record of the day: SetStartDate
 * presets it, and the getters read it.
 */
#include "libs/commondlg/date_dialog.h"

#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/placement.h"

CLxCmnDlgDate::CLxCmnDlgDate(QWidget* parent)
    : Dialog(177, "Select Date", parent), m_calendar(platform::Make<QCalendarWidget>(1268)) {
    m_calendar->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    connect(m_calendar, &QCalendarWidget::activated, this, [this] { accept(); });  // Enter or a double click
    SetHelpPage(kSharedDialogs);
    SetContents(platform::Column({m_calendar}));
}

void CLxCmnDlgDate::SetStartDate(int day, int month, int year) {
    if (const QDate date(year, month, day); date.isValid()) m_calendar->setSelectedDate(date);
}

void CLxCmnDlgDate::SetStartLocation(int x, int y) {
    // The size must be settled before the move, so that BringOnScreen judges the dialog by its
    // real extent.
    adjustSize();
    move(x, y);
    platform::BringOnScreen(*this);
}
