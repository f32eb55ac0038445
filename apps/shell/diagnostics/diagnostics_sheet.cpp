#include "apps/shell/diagnostics/diagnostics_sheet.h"

#include <QPushButton>

#include "apps/shell/diagnostics/lamp_test_page.h"
#include "apps/shell/diagnostics/live_data_page.h"
#include "apps/shell/diagnostics/photocell_page.h"
#include "apps/shell/diagnostics/pixel_locator_page.h"
#include "apps/shell/diagnostics/services_page.h"

namespace shell {

DiagnosticsSheet::DiagnosticsSheet(QWidget* parent)
    : PropertySheet(103, "Diagnostics", parent, {platform::kOk, {kPrint, "&Print"}}) {
    AddPage("Services", [] { return new ServicesPage; });
    AddPage("Pixel Locator", [] { return new PixelLocatorPage; });
    AddPage("Lamp Test", [] { return new LampTestPage; });
    AddPage("RTD", [] { return new LiveDataPage; });
    AddPage("Photocell", [] { return new PhotocellPage; });
    resize(fontMetrics().averageCharWidth() * 90, fontMetrics().height() * 24);
    RememberPlace(platform::Restore::PlaceAndSize);
    OnClick(kPrint, [this] { dynamic_cast<PixelLocatorPage&>(*ActivePage()).PrintReport(); });
}

void DiagnosticsSheet::PageShown() {
    Control<QWidget>(kPrint)->setVisible(dynamic_cast<PixelLocatorPage*>(ActivePage()));
}

// However the sheet closes, the page in front is left properly: it may hold what somebody has worked for.
void DiagnosticsSheet::reject() {
    if (LeavePages()) PropertySheet::reject();
}

}  // namespace shell
