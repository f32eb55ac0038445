#include "libs/commondlg/date_dialog.h"

#include <QCalendarWidget>

#include "platform/time/clock.h"
#include "platform/window/placement.h"

namespace {

constexpr int kCalendar = 1268;

}  // namespace

CLxCmnDlgDate::CLxCmnDlgDate(QWidget* parent) : Dialog(177, "Select Date", parent) {
    auto* calendar = platform::Make<QCalendarWidget>(kCalendar);
    calendar->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    connect(calendar, &QCalendarWidget::activated, this, [this] { accept(); });
    SetContents(platform::Column({calendar}));
    SetHelpOffset(0x1000000);
    const std::tm now = platform::LocalTimeNow();
    SetStartDate(now.tm_mday, now.tm_mon + 1, now.tm_year + 1900);
}

void CLxCmnDlgDate::SetStartDate(int day, int month, int year) {
    Control<QCalendarWidget>(kCalendar)->setSelectedDate(QDate(year, month, day));
}

QDate CLxCmnDlgDate::Date() const {
    return Control<QCalendarWidget>(kCalendar)->selectedDate();
}

void CLxCmnDlgDate::setVisible(bool visible) {
    if (visible && m_topLeft) {
        adjustSize();
        move(*m_topLeft);
        platform::BringOnScreen(*this);
    }
    Dialog::setVisible(visible);
}
