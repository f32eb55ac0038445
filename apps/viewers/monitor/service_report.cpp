/*
 * Draws the state of all signs of a service as a table, or a notice in its place when the view
 * holds no report. DrawServiceStatus can be called for each new view: it switches between the two
 * and refills the table only when a row differs.
 */
#include "apps/viewers/monitor/service_report.h"

#include <QHeaderView>

#include "platform/base/text.h"
#include "platform/window/layout.h"
#include "platform/window/qt_text.h"

namespace monitor {

using platform::Format;
using platform::ToQt;

// The members are plain pointers: setLayout makes this widget the parent of all three, and it
// deletes them.
ServiceReport::ServiceReport(int listNumber)
    : m_title(new QLabel),
      m_signs(new platform::List(listNumber, platform::TextColumns<ReportTexts>(kReportHeadings))),
      m_silence(new QLabel) {
    QFont bold = font();
    bold.setBold(true);
    m_title->setFont(bold);
    for (QLabel* label : {m_title, m_silence}) label->setAlignment(Qt::AlignCenter);
    m_signs->setFrameShape(QFrame::NoFrame);
    m_signs->setSortingEnabled(false);
    m_signs->setSelectionMode(QAbstractItemView::NoSelection);
    setLayout(platform::Column({m_title, {m_signs, 1}, {m_silence, 1}}));
    setAutoFillBackground(true);
}

// The list has no frame, so the columns and the side margins of the layout make up the width.
int ServiceReport::NeededWidth() const {
    const QMargins around = layout()->contentsMargins();
    return m_signs->header()->length() + around.left() + around.right();
}

void ServiceReport::SetBackground(const QColor& color) {
    QPalette colors = palette();
    const QColor text = color == Qt::black ? Qt::white : Qt::black;
    // Window lies behind the labels and Base behind the table rows, so both must change together.
    for (QPalette::ColorRole role : {QPalette::Window, QPalette::Base}) colors.setColor(role, color);
    for (QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text}) colors.setColor(role, text);
    setPalette(colors);
}

void ServiceReport::DrawServiceStatus(const MonitorView& view) {
    const std::string& service = view.watched.service;
    m_title->setText(ToQt(Format("Status for Service \"%s\"", service.c_str())));
    m_silence->setText(ToQt(Format("Service \"%s\" is not connected.\n\nNo status available.", service.c_str())));
    m_title->setVisible(view.report.has_value());
    m_signs->setVisible(view.report.has_value());
    m_silence->setVisible(!view.report);
    if (!view.report) return;

    std::vector<ReportTexts> rows;
    for (const SignReport& sign : *view.report) rows.push_back(ReportRow(sign));
    if (rows != m_signs->Rows()) m_signs->SetRows(std::move(rows));
}

}  // namespace monitor
