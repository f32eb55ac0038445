/*
 * Prints a printout on a printer or into a PDF file, shows its preview, and offers the scaling,
 * page size and fonts for drawing it. Print gets a printer from AskForPrinter and hands it to
 * PrintOn, which sends files by way of PrintToFile; both ways end in DrawPages, which picks the
 * pages and draws them under a progress dialog. The Printed result decides whether a new file
 * replaces the old one and whether a message appears. The preview draws through the same DrawPage.
 */
#include "platform/window/printing.h"

#include <QFile>
#include <QFileInfo>
#include <QFontMetricsF>
#include <QProgressDialog>
#include <algorithm>
#include <cmath>

#include <cups/cups.h>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/next_content.h"
#include "platform/files/place.h"
#include "platform/window/focus_below.h"
#include "platform/window/print_preview.h"
#include "platform/window/printers.h"
#include "platform/window/qt_text.h"
#include "platform/window/wait_cursor.h"

namespace platform {
namespace {

// Pages count from 1, and no ranges stand for all pages. The range 4-9 of 5 pages gives 4 and 5,
// or 5 and 4 when the last page goes first.
std::vector<int> ChosenPages(const QPrinter& printer, int count) {
    std::vector<int> pages;
    const QPageRanges ranges = printer.pageRanges();
    for (int page = 1; page <= count; ++page) {
        if (ranges.isEmpty() || ranges.contains(page)) pages.push_back(page);
    }
    if (printer.pageOrder() == QPrinter::LastPageFirst) std::reverse(pages.begin(), pages.end());
    return pages;
}

// Qt notices neither a full disk while it writes a PDF file, nor a print server that takes nothing.
bool IsWhole(const QPrinter& printer) {
    constexpr int kEnd = 16;  // bytes, of which the last ones tell
    // The statuses of success lie below this one.
    if (printer.outputFormat() != QPrinter::PdfFormat) return cupsLastError() < IPP_STATUS_REDIRECTION_OTHER_SITE;
    QFile file(printer.outputFileName());
    // A complete PDF file ends with this mark. The maximum keeps a file of fewer than 16 bytes
    // from being read from a negative position.
    return file.open(QFile::ReadOnly) && file.seek(std::max<qint64>(file.size() - kEnd, 0)) &&
           file.read(kEnd).contains("%%EOF");
}

// Partly also covers a cancelled printout and one without pages: it brings no message, but PrintOn
// returns false for it.
enum class Printed { Wholly, Partly, Not };

// From page to page other windows live on, but only Cancel can be used.
Printed DrawPages(const Printout& printout, QPrinter& printer, const std::vector<int>& pages,
                  QProgressDialog& progress) {
    progress.setValue(0);
    QPainter painter;
    for (int done = 0; const int page : pages) {
        // For pages 4 and 7, begin() opens the paper for 4 and newPage() makes the one for 7.
        if (!(done ? printer.newPage() : painter.begin(&printer))) return Printed::Not;
        DrawPage(printout, painter, page);
        progress.setValue(++done);  // at the end it closes, before a print server asks for a password
        // The dialog is modal, so setValue handles events, and a click on Cancel is noticed here,
        // between two pages.
        if (progress.wasCanceled()) {
            const bool isFile = printer.outputFormat() == QPrinter::PdfFormat;
            if (!isFile) cupsSetServer(kNoPrintServer);  // a printer gets all pages at the end
            painter.end();
            if (!isFile) cupsSetServer(nullptr);
            return Printed::Partly;
        }
    }
    // end() comes first, since it writes the rest of the file, whose last bytes IsWhole reads.
    return painter.end() && IsWhole(printer) ? Printed::Wholly : Printed::Not;
}

Printed DrawPages(QWidget* parent, const Printout& printout, QPrinter& printer) {
    const std::vector<int> pages = [&] {
        const WaitCursor busy;
        return ChosenPages(printer, printout.countPages(printer));
    }();
    if (pages.empty()) return Printed::Partly;  // nothing was chosen, or a message has told why there are none
    QProgressDialog progress(ToQt(printout.title), ToQt("Cancel"), 0, static_cast<int>(pages.size()), parent);
    progress.setWindowTitle(QStringLiteral("Print"));
    progress.setWindowModality(Qt::ApplicationModal);
    progress.setMinimumDuration(300);
    return Printed{RunBeforeOthers(progress, [&] { return int(DrawPages(printout, printer, pages, progress)); })};
}

// What the file held stays until the pages are all there.
Printed PrintToFile(QWidget* parent, const Printout& printout, QPrinter& printer) {
    const QString name = printer.outputFileName();
    Place place;
    NextContent pages;
    // Both calls give a true value when they fail, so the first failure ends this before anything
    // is drawn.
    if (place.FindNative(QFile::encodeName(QFileInfo(name).absoluteFilePath()).toStdString(), pages.kLink) ||
        pages.Begin(place))
        return Printed::Not;
    // IsWhole reads the file back by this name, so the person's own name returns only after
    // DrawPages.
    printer.setOutputFileName(ToQt(PathOfOpen(pages.Number()).native()));
    const Printed printed = DrawPages(parent, printout, printer);
    printer.setOutputFileName(name);
    // PutInPlace is true on failure, too: complete pages that cannot be put in place count as Not.
    // After any other result it isn't called.
    return printed == Printed::Wholly && pages.PutInPlace() ? Printed::Not : printed;
}

bool PrintOn(QWidget* parent, QPrinter& printer, const Printout& printout) {
    const bool isFile = printer.outputFormat() == QPrinter::PdfFormat;
    const Printed printed = isFile ? PrintToFile(parent, printout, printer) : DrawPages(parent, printout, printer);
    if (printed == Printed::Not)
        Ask({Format("\"%s\" could not be printed.", printout.title.c_str()), "", PromptIcon::Warning});
    return printed == Printed::Wholly;
}

}  // namespace

void DrawPage(const Printout& printout, QPainter& painter, int page) {
    const QPaintDevice& paper = *painter.device();
    painter.save();
    // Lets drawPage work in twips on any paper: at 1200 dots per inch, 720 twips become 600 dots.
    // One painter serves all pages of a printout, so without save and restore the scales would
    // multiply from page to page.
    painter.scale(static_cast<double>(paper.logicalDpiX()) / kTwipsPerInch,
                  static_cast<double>(paper.logicalDpiY()) / kTwipsPerInch);
    printout.drawPage(painter, page);
    painter.restore();
}

bool Print(QWidget* parent, const Printout& printout, const MakePrintOptions& makeOptions) {
    const auto printer = AskForPrinter(parent, printout, makeOptions);
    return printer && PrintOn(parent, *printer, printout);
}

void ShowPrintPreview(QWidget* parent, const Printout& printout) {
    const auto printer = MakePrinter(printout.title);
    const auto print = [&](QWidget* preview) {
        // The dialog in Print starts from what is remembered, and so from the paper as it was
        // turned in the preview.
        Remember(*printer);
        Print(preview, printout);
        UseSetup(*printer);  // what was chosen there holds here, too
    };
    PrintPreview preview(*printer, printout, print, parent);
    RunBeforeOthers(preview, [&] { return preview.exec(); });
    Remember(*printer);
}

QSize PageInTwips(const QPaintDevice& paper) {
    // Multiplying first keeps the fraction of an inch: 9900 dots at 1200 per inch give 11880
    // twips, where dividing first would give 11520.
    return {paper.width() * kTwipsPerInch / paper.logicalDpiX(), paper.height() * kTwipsPerInch / paper.logicalDpiY()};
}

QFont PrintFont(std::string_view face, int height, int weight, int width) {
    QFont font(ToQt(face));
    font.setPixelSize(height);
    font.setWeight(static_cast<QFont::Weight>(weight));
    // Measured before stretching, as the stretch is a percentage of the natural width: 60 wanted
    // over 50 natural gives 120. A width of 0 leaves the font as it is.
    const double natural = QFontMetricsF(font).averageCharWidth();
    if (width > 0) font.setStretch(static_cast<int>(std::lround(100 * width / natural)));
    return font;
}

}  // namespace platform
