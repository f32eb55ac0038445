/*
 * Offers the usual rates and packings and turns the choice, which may be typed, into a FilmKind.
 */
#include "apps/designer/export/rate_dialog.h"

#include <algorithm>
#include <cstdlib>

#include "libs/commondlg/choice_box.h"

namespace designer {

using namespace platform;

static constexpr int kRate = 2838, kPacking = 2839;
static constexpr int kMostPictures = 1000;  // a second

CDlgExportRate::CDlgExportRate(QWidget* parent) : Dialog(5197, "Export Rate", parent) {
    auto* rate = MakeChoice(kRate, {"120", "60", "30", "29.97", "24", "17", "15", "10", "5", "1", "Exact # frames"});
    TakeTyped(*rate);
    SetContents(Form({{"&Frames/Second:", rate},
                      {"&Compression:", MakeChoice(kPacking, {"None: plays everywhere", "PNG: small, without loss",
                                                              "Motion JPEG: small"})}}));
    Bind(kRate, m_rate);
    Bind(kPacking, m_packing);
}

// atoi reads up to the first character that is no digit: "29.97" gives 29, which is kTelevision,
// and "Exact # frames" gives 0, which is kEachPicture. A typed 5000 becomes 1000.
FilmKind CDlgExportRate::Kind() const {
    return {std::clamp(std::atoi(m_rate.c_str()), 0, kMostPictures), m_packing};
}

}  // namespace designer
