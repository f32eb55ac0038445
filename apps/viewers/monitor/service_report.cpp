#include "apps/viewers/monitor/service_report.h"

#include <QHeaderView>

#include "apps/viewers/monitor/monitor_texts.h"
#include "platform/base/text.h"
#include "platform/window/layout.h"
#include "platform/window/lists.h"

namespace monitor {

using platform::Format;
using platform::ToQt;

namespace {

constexpr int kColumnWidths[] = {125, 130, 130, 50, 100};

template <class Texts>
std::vector<std::string_view> Views(const Texts& texts) {
    return {texts.begin(), texts.end()};
}

}  // namespace

ServiceReport::ServiceReport(int listNumber)
    : m_title(new QLabel), m_signs(platform::MakeList(listNumber, Views(kReportHeadings))), m_silence(new QLabel) {
    QFont bold = font();
    bold.setBold(true);
    m_title->setFont(bold);
    for (QLabel* label : {m_title, m_silence}) {
        label->setAlignment(Qt::AlignCenter);
        label->setTextFormat(Qt::PlainText);
    }
    m_signs->setFrameShape(QFrame::NoFrame);
    m_signs->setSortingEnabled(false);
    m_signs->setSelectionMode(QAbstractItemView::NoSelection);
    for (int column = 0; column < m_signs->columnCount(); ++column)
        m_signs->header()->resizeSection(column, kColumnWidths[column]);
    setLayout(platform::Column({m_title, {m_signs, 1}, {m_silence, 1}}));
    setAutoFillBackground(true);
}

void ServiceReport::SetBackground(const QColor& color) {
    QPalette colors = palette();
    const QColor text = color == Qt::black ? Qt::white : Qt::black;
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

    std::vector<std::array<std::string, 5>> rows;
    for (const SignReport& sign : *view.report) rows.push_back(ReportRow(sign));
    if (rows == m_rows) return;
    m_rows = std::move(rows);
    while (m_signs->topLevelItemCount() > static_cast<int>(m_rows.size())) delete m_signs->topLevelItem(0);
    for (size_t i = 0; i < m_rows.size(); ++i) {
        QTreeWidgetItem* row = m_signs->topLevelItem(static_cast<int>(i));
        platform::SetTexts(row ? *row : *platform::AddRow(*m_signs, {}), Views(m_rows[i]));
    }
}

}  // namespace monitor
