/*
 * Builds the page of print options for the platform's dialogs, either alone or below a choice of
 * the frames to print. OptionRows makes the controls that both forms share, and BindOptions ties
 * them by number to the caller's PrintOptions, so the contents are set before anything is bound.
 * The options and the range are bound by reference and must outlive the page.
 */
#include "apps/designer/printing/print_options.h"

#include <QCheckBox>
#include <QLabel>
#include <QRadioButton>

#include "apps/designer/number_rules.h"

namespace designer {

using namespace platform;

namespace {

// Each number appears where its control is made and again where it is bound; the two must agree.
constexpr int kDescription = 2646, kInvert = 2647, kKeywords = 2645, kTransitions = 2644, kGrid = 2648;
constexpr int kIncludeText = 2655, kDataText = 2656, kSkips = 2653, kEvery = 2652, kPerPage = 2649;
constexpr int kAll = 1056, kThumbnail = 4501, kOneFrame = 2626, kFrame = 2627, kFromTo = 1058, kFirst = 1152,
              kLast = 1153;

// Makes new controls at each call, because a widget can have only one parent and each page needs
// its own.
QLayout* OptionRows() {
    return Column({
        Grid({{Make<QCheckBox>(kDescription, "Description"), Make<QCheckBox>(kIncludeText, "Include Frame Text")},
              {Make<QCheckBox>(kKeywords, "Keywords"), Make<QCheckBox>(kDataText, "Data Frame Text")},
              {Make<QCheckBox>(kTransitions, "Transitions"), Make<QCheckBox>(kGrid, "Grid")},
              {Make<QCheckBox>(kInvert, "Invert"), nullptr}}),
        Row({Make<QCheckBox>(kSkips, "Print every "), CountBox(kEvery, 2, 20), Make<QLabel>(0, "frames"), Stretch()}),
        Row({Make<QLabel>(0, "Frames per page:"), CountBox(kPerPage, 1, 10), Stretch()}),
    });
}

void BindOptions(Page& page, PrintOptions& options) {
    page.Bind(kDescription, options.hasDescription);
    page.Bind(kInvert, options.isInverted);
    page.Bind(kKeywords, options.hasKeywords);
    page.Bind(kTransitions, options.hasTransitions);
    page.Bind(kGrid, options.hasGrid);
    page.Bind(kIncludeText, options.hasIncludeText);
    page.Bind(kDataText, options.hasDataText);
    page.Bind(kSkips, options.skips);
    // The limits here and below repeat those of the boxes in OptionRows, so change them together.
    page.Bind(kEvery, options.every, 2, 20);
    page.Bind(kPerPage, options.perPage, 1, 10);
    page.EnableWith(kSkips, {kEvery});
}

}  // namespace

PrintOptionsPage::PrintOptionsPage(PrintOptions& options) : Page(1539) {
    setWindowTitle(QStringLiteral("Frames"));
    SetContents(OptionRows());
    BindOptions(*this, options);
}

// The boxes for frames go from 1 to frameCount, so the sequence needs at least one frame for these
// limits to make sense.
PrintOptionsPage::PrintOptionsPage(PrintOptions& options, PrintRange& range, int frameCount) : Page(1538) {
    setWindowTitle(QStringLiteral("Frames"));
    SetContents(Column({
        Group("Print",
              Column({
                  Make<QRadioButton>(kAll, "&All"),
                  Make<QRadioButton>(kThumbnail, "Thumbnail"),
                  Row({Make<QRadioButton>(kOneFrame, "Frame #"), CountBox(kFrame, 1, frameCount), Stretch()}),
                  Row({Make<QRadioButton>(kFromTo, "Ran&ge"), Make<QLabel>(0, "from:"), CountBox(kFirst, 1, frameCount),
                       Make<QLabel>(0, "to:"), CountBox(kLast, 1, frameCount), Stretch()}),
              })),
        OptionRows(),
    }));
    // The buttons stand in the order of PrintRange::Kind, from All as 0 to FromTo as 3. A new kind
    // needs the same position in both.
    BindChoice({kAll, kThumbnail, kOneFrame, kFromTo}, range.kind);
    Bind(kFrame, range.frame, 1, frameCount);
    Bind(kFirst, range.first, 1, frameCount);
    Bind(kLast, range.last, 1, frameCount);
    // Frame numbers can be changed only while the button they belong to is chosen.
    EnableWith(kOneFrame, {kFrame});
    EnableWith(kFromTo, {kFirst, kLast});
    BindOptions(*this, options);
}

}  // namespace designer
