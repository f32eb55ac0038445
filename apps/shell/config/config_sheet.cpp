/*
 * Puts the configuration pages into one sheet from a table of titles and factories, and deals with
 * the sign service afterwards. While the sheet is open, pages may mark the service as outdated;
 * EditConfiguration reads that mark once the sheet has closed and then calls OfferRestart, which
 * can also be called by itself.
 */
#include "apps/shell/config/config_sheet.h"

#include <QTabWidget>

#include "apps/shell/config/config_files.h"
#include "apps/shell/config/data_fonts_page.h"
#include "apps/shell/config/data_ports_pages.h"
#include "apps/shell/config/drive_conversions_page.h"
#include "apps/shell/config/drivers_page.h"
#include "apps/shell/config/file_paths_page.h"
#include "apps/shell/config/file_servers_page.h"
#include "apps/shell/config/grouping_page.h"
#include "apps/shell/config/languages_page.h"
#include "apps/shell/config/mirrors_page.h"
#include "apps/shell/config/sensors_page.h"
#include "apps/shell/config/sign_services_page.h"
#include "apps/shell/config/signs_page.h"
#include "apps/shell/service_control.h"
#include "libs/commondlg/signs/switch_service.h"

namespace shell {

using namespace platform;

namespace {

// Gives every page class a function of the same type, so that the table can hold them side by
// side.
template <class PageType>
Page* MakePage() {
    return new PageType;
}

// The order here is the order of the tabs, and the tests open pages by their place: 3 is Drivers
// and 4 is Signs.
constexpr struct {
    std::string_view title;
    Page* (*make)();
} kPages[] = {
    {"File Paths", MakePage<FilePathsPage>},
    {"Services", MakePage<SignServicesPage>},
    {"File Servers", MakePage<FileServersPage>},
    {"Drivers", MakePage<DriversPage>},
    {"Signs", MakePage<SignsPage>},
    {"Temp. Sensors", MakePage<SensorsPage>},
    {"RTD Inputs", MakePage<InputsPage>},
    {"TXD Outputs", MakePage<OutputsPage>},
    {"Date Languages", MakePage<LanguagesPage>},
    {"Data Fonts", MakePage<DataFontsPage>},
    {"Drive Conversions", MakePage<DriveConversionsPage>},
    {"Mirrors", MakePage<MirrorsPage>},
    {"Grouping", MakePage<GroupingPage>},
};

}  // namespace

ConfigSheet::ConfigSheet(QWidget* parent)
    : PropertySheet(104, "System Configuration", parent, {kOk, {kBackup, "Backup"}, {kPrintReport, "Print"}, kHelp}) {
    for (const auto& page : kPages) AddPage(page.title, page.make);
    ListTitles();
    OnClick(kBackup, BackUpConfiguration);
    OnClick(kPrintReport, [this] { ReportConfiguration(this); });
    // Room for about 80 average characters by 18 lines, measured in the current font so that it
    // grows with it.
    Tabs()->setMinimumSize(fontMetrics().averageCharWidth() * 80, fontMetrics().height() * 18);
    RememberPlace(Restore::PlaceAndSize);
}

void EditConfiguration(QWidget* parent) {
    ConfigSheet sheet(parent);
    sheet.exec();
    // The mark counts however the sheet was closed, since a page may have stored something before
    // that.
    if (sheet.IsServiceOutdated()) OfferRestart(parent);
}

void OfferRestart(QWidget* parent) {
    const ServiceState state = ServiceManager::State(kSignService.name);
    // A service that is not running holds no older settings; it reads the new ones when it starts.
    if (state == ServiceState::NotInstalled || state == ServiceState::Stopped) return;
    // The second question comes only after a yes to the first, and a no to either leaves the
    // service running as it is.
    if (!SaysYes("Need to Restart Sign Service. Restart Now?") || !AgreesToStop(kSignService)) return;
    SwitchService(parent, kSignService.name, RestartServiceWithDependents);
    TellWhetherItRuns(kSignService.name);
}

}  // namespace shell
