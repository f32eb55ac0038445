#include "apps/shell/diagnostics/diagnostics_sheet.h"

#include <QTabWidget>

#include "apps/shell/diagnostics/services_page.h"

namespace shell {

DiagnosticsSheet::DiagnosticsSheet(QWidget* parent) : PropertySheet(103, "Diagnostics", parent, {platform::kOk}) {
    AddPage("Services", [] { return new ServicesPage; });
    Tabs()->setMinimumSize(fontMetrics().averageCharWidth() * 72, fontMetrics().height() * 14);
    RememberPlace(platform::Restore::PlaceAndSize);
}

}  // namespace shell
