/*
 * Asks for the day, hour and minute at which something is to start, beginning with the present
 * local time. m_time holds the result in the form of std::tm: months count from 0 and years from
 * 1900, so each way in or out converts them. Hour and minute are bound to spin boxes, while the
 * date changes only through the calendar that ChooseDate opens.
 */
#include "libs/commondlg/sites/schedule_download_dialog.h"

#include <QLineEdit>
#include <QPushButton>

#include "libs/commondlg/date_dialog.h"
#include "platform/base/text.h"
#include "platform/time/clock.h"
#include "platform/window/spin_box.h"

using platform::Make;

namespace {

constexpr int kHour = 1024, kMinute = 1025, kDate = 1026, kChoose = 1027;

}  // namespace

CLxCmnDlgScheduleDl::CLxCmnDlgScheduleDl(QWidget* parent)
    : CLxCmnDlgDllBase(113, "Schedule Downlaod", parent), m_time(platform::LocalTimeNow()) {
    auto* date = Make<QLineEdit>(kDate);
    // Typing is shut off, so the text can't differ from m_time and never has to be parsed.
    date->setReadOnly(true);
    auto* choose = Make<QPushButton>(kChoose, "...");
    choose->setAccessibleName(platform::ToQt("Select Date"));
    SetContents(platform::Column({
        platform::Form({
            {"&Date:", platform::Row({date, choose})},
            {"&Hour:", Make<platform::SpinBox>(kHour)},
            {"&Minute:", Make<platform::SpinBox>(kMinute)},
        }),
        platform::Stretch(),
    }));
    // The ranges are those of tm_hour and tm_min, so the caller can pack both without checking
    // them.
    Bind(kHour, m_time.tm_hour, 0, 23);
    Bind(kMinute, m_time.tm_min, 0, 59);
    OnClick(kChoose, [this] { ChooseDate(); });
    ShowDate();
}

// Month first, with the day padded to two places: tm_mon 2, tm_mday 5 and tm_year 124 give "3/
// 5/2024". Must run after each change of the date in m_time.
void CLxCmnDlgScheduleDl::ShowDate() {
    const std::string date = platform::Format("%d/%2d/%4d", m_time.tm_mon + 1, m_time.tm_mday, m_time.tm_year + 1900);
    Control<QLineEdit>(kDate)->setText(platform::ToQt(date));
}

void CLxCmnDlgScheduleDl::ChooseDate() {
    CLxCmnDlgDate dialog(this);
    const auto* date = Control<QLineEdit>(kDate);
    // The calendar takes screen coordinates, and this corner puts it right below the date field.
    const QPoint place = date->mapToGlobal(date->rect().bottomLeft());
    dialog.SetStartLocation(place.x(), place.y());
    dialog.SetStartDate(m_time.tm_mday, m_time.tm_mon + 1, m_time.tm_year + 1900);
    // A cancelled calendar leaves m_time and the text as they were.
    if (dialog.exec() != Accepted) return;
    m_time.tm_mday = dialog.GetDay();
    m_time.tm_mon = dialog.GetMonth() - 1;
    m_time.tm_year = dialog.GetYear() - 1900;
    ShowDate();
}
