/*
 * Puts the diagnostic pages into one sheet and fits the buttons to the page in front. PageShown
 * runs as pages change and decides whether Print and Cancel are seen. Closing by reject first asks
 * the intensity page, if there is one, and then leaves the pages.
 */
#include "apps/shell/diagnostics/diagnostics_sheet.h"

#include <QPushButton>

#include "apps/shell/diagnostics/intensity_page.h"
#include "apps/shell/diagnostics/lamp_test_page.h"
#include "apps/shell/diagnostics/live_data_page.h"
#include "apps/shell/diagnostics/photocell_page.h"
#include "apps/shell/diagnostics/pixel_locator_page.h"
#include "apps/shell/diagnostics/services_page.h"

namespace shell {

DiagnosticsSheet::DiagnosticsSheet(QWidget* parent)
    : PropertySheet(103, "Diagnostics", parent, {platform::kOk, platform::kCancel, {kPrint, "&Print"}}) {
    AddPage("Services", [] { return new ServicesPage; });
    AddPage("Pixel Locator", [] { return new PixelLocatorPage; });
    AddPage("Lamp Test", [] { return new LampTestPage; });
    AddPage("RTD", [] { return new LiveDataPage; });
    AddPage("Photocell", [] { return new PhotocellPage; });
    resize(fontMetrics().averageCharWidth() * 110, fontMetrics().height() * 24);
    // Must stay the last page, because reject looks for it at PageCount() - 1.
    AddPage("Intensity Adjustment", [] { return new IntensityPage; });
    RememberPlace(platform::Restore::PlaceAndSize);
    // The cast throws for another page, so this relies on PageShown hiding the button elsewhere.
    OnClick(kPrint, [this] { dynamic_cast<PixelLocatorPage&>(*ActivePage()).PrintReport(); });
}

// Only the balance of modules has something to cancel.
void DiagnosticsSheet::PageShown() {
    Control<QWidget>(kPrint)->setVisible(dynamic_cast<PixelLocatorPage*>(ActivePage()));
    Control<QWidget>(platform::kCancel.number)->setVisible(dynamic_cast<IntensityPage*>(ActivePage()));
}

// However the sheet closes, the page in front is left properly: it may hold what somebody has worked for.
void DiagnosticsSheet::reject() {
    auto* intensity = dynamic_cast<IntensityPage*>(PageAt(PageCount() - 1));
    // The order matters: if MayCancel refuses, no page is left and the sheet stays open.
    if ((!intensity || intensity->MayCancel()) && LeavePages()) PropertySheet::reject();
}

}  // namespace shell
