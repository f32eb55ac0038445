/*
 * Lists the services of kServices with their state, and starts, stops or restarts the selected
 * one. ShowServices asks for the states anew, every 300 milliseconds once Enter has started the
 * timer and again after a switch, and ends in EnableButtons, so the buttons follow both the
 * selection and the state. Switch needs a selected row, and the buttons are grey without one.
 */
#include "apps/shell/diagnostics/services_page.h"

#include <QPushButton>

#include "libs/commondlg/signs/switch_service.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kPeriod = 300;  // milliseconds

std::string LabelOf(const ServiceRow& row) {
    return std::string(row.service->label);
}
std::string StateOf(const ServiceRow& row) {
    return std::string(GetServiceStateText(row.state));
}

}  // namespace

ServicesPage::ServicesPage()
    : Page(150),
      m_list(new List<ServiceRow>(
          kServiceList, {{"Service", LabelOf}, {"Description", &ServiceRow::displayName}, {"Status", StateOf}})),
      m_timer([this] { ShowServices(); }) {
    m_list->setMinimumSize(fontMetrics().averageCharWidth() * 60, fontMetrics().height() * 12);
    m_list->setSelectionMode(QAbstractItemView::SingleSelection);
    SetContents(Row({{m_list, 1},
                     Column({Make<QPushButton>(kStart, "&Start"), Make<QPushButton>(kStop, "S&top"),
                             Make<QPushButton>(kRestart, "&Restart"), Stretch()})}));
    OnClick(kStart, [this] { Switch(StartServiceAndWait, false); });
    OnClick(kStop, [this] { Switch(StopServiceWithDependents, true); });
    OnClick(kRestart, [this] { Switch(RestartServiceWithDependents, true); });
    connect(m_list->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { EnableButtons(); });
}

void ServicesPage::Enter() {
    Page::Enter();
    ShowServices();
    m_list->SelectRow(0);
    m_timer.Start(kPeriod);
}

void ServicesPage::ShowServices() {
    std::vector<ServiceRow> rows;
    for (const SuiteService& service : kServices)
        rows.push_back({&service, ServiceManager::DisplayName(service.name), ServiceManager::State(service.name)});
    if (m_list->RowCount() == 0) m_list->SetRows(rows);
    // Rows may stand in another order by now.
    for (int i = 0; i < m_list->RowCount(); ++i) {
        // Rows are matched by their pointer into kServices, and only those that differ are
        // changed, so the list isn't built anew on each tick.
        for (const ServiceRow& row : rows)
            if (row.service == m_list->Rows()[i].service && row != m_list->Rows()[i]) m_list->Change(i, row);
    }
    EnableButtons();
}

void ServicesPage::EnableButtons() {
    const ServiceRow* row = m_list->Selected();
    // No selection counts as not installed, which greys all three buttons. Stopped allows only
    // Start, Running only Stop and Restart, and the three states around a pause allow all of them.
    const ServiceState state = row ? row->state : ServiceState::NotInstalled;
    const bool isBetween =
        state == ServiceState::ContinuePending || state == ServiceState::PausePending || state == ServiceState::Paused;
    Control<QWidget>(kStart)->setEnabled(state == ServiceState::Stopped || isBetween);
    for (int number : {kStop, kRestart})
        Control<QWidget>(number)->setEnabled(state == ServiceState::Running || isBetween);
}

void ServicesPage::Switch(bool (*change)(std::string_view name), bool stops) {
    // The reference leads to the entry in kServices and not to the row, which ShowServices may
    // replace below.
    const SuiteService& service = *m_list->Selected()->service;
    if (stops && !AgreesToStop(service)) return;
    SwitchService(this, service.name, change);
    ShowServices();
    // After a start or restart the service is meant to run, so the person is told whether it does;
    // after a plain stop there is nothing to tell.
    if (change != StopServiceWithDependents) TellWhetherItRuns(service.name);
}

}  // namespace shell
