#include "platform/window/printing.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFile>
#include <QFileInfo>
#include <QFontMetricsF>
#include <QLineEdit>
#include <QLocale>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinterInfo>
#include <QProgressDialog>
#include <QRadioButton>
#include <algorithm>
#include <cmath>
#include <utility>

#include <cups/cups.h>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/next_content.h"
#include "platform/files/place.h"
#include "platform/window/dialog.h"
#include "platform/window/pages.h"
#include "platform/window/placement.h"
#include "platform/window/print_preview.h"
#include "platform/window/wait_cursor.h"

namespace platform {
namespace {

PrinterHook g_hook;

// What the person chose last.
struct PrinterSetup {
    QString printer;
    QPageLayout paper;
};
PrinterSetup g_setup;

constexpr double kMargin = 0.25;  // inches; less than that few printers can print on

constexpr char kNoServer[] = "/dev/null";

// Qt asks the print server for each detail, and would wait half a minute or for ever for each answer of one that is
// silent. That one is left out until the next printout: files can still be printed.
void ReachPrintServer() {
    cupsSetServer(nullptr);  // the one that is set up for this person
    const std::string server = cupsServer();
    const WaitCursor busy;
    http_t* connection =
        httpConnect2(server.c_str(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1, 2000 /* ms */, nullptr);
    if (!connection && (server == "localhost" || server.starts_with('/'))) return;  // this computer has none
    ipp_t* answer = nullptr;
    if (connection) {
        const auto giveUp = [](http_t*, void*) { return 0; };
        httpSetTimeout(connection, 5 /* s */, giveUp, nullptr);
        answer = cupsDoRequest(connection, ippNewRequest(IPP_OP_CUPS_GET_DEFAULT), "/");
        httpClose(connection);
    }
    if (answer) return ippDelete(answer);
    cupsSetServer(kNoServer);
    Ask({Format("The print server \"%s\" does not answer.", server.c_str()), "", PromptIcon::Warning});
}

// The paper that was chosen for this printer, or else what lies in it.
void UsePaper(QPrinter& printer) {
    printer.setPageSize(QPrinterInfo(printer).defaultPageSize());
    printer.setPageMargins({kMargin, kMargin, kMargin, kMargin}, QPageLayout::Inch);
    if (!g_setup.paper.isValid()) return;
    printer.setPageOrientation(g_setup.paper.orientation());
    if (printer.printerName() == g_setup.printer) printer.setPageLayout(g_setup.paper);
}

void UseSetup(QPrinter& printer) {
    if (!g_setup.printer.isEmpty()) printer.setPrinterName(g_setup.printer);
    UsePaper(printer);
}

// A PDF file is offered the title as its name, or the name in it if it is a path.
std::unique_ptr<QPrinter> MakePrinter(const std::string& title = {}) {
    ReachPrintServer();
    auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    printer->setDocName(ToQt(title.substr(title.find_last_of("\\/") + 1)));
    // Files, and printers that were never used, don't tell which paper they have.
    const bool isAmerican = QLocale::system().measurementSystem() == QLocale::ImperialUSSystem;
    printer->setPageSize(QPageSize(isAmerican ? QPageSize::Letter : QPageSize::A4));
    UseSetup(*printer);
    return printer;
}

void Remember(const QPrinter& printer) {
    if (printer.outputFormat() == QPrinter::NativeFormat || g_setup.printer.isEmpty())
        g_setup = {printer.printerName(), printer.pageLayout()};
}

QList<QPageSize> PaperOf(const QString& printer) {
    const QList<QPageSize> sizes = QPrinterInfo::printerInfo(printer).supportedPageSizes();
    if (!sizes.isEmpty()) return sizes;
    return {QPageSize(QPageSize::Letter), QPageSize(QPageSize::Legal), QPageSize(QPageSize::Tabloid),
            QPageSize(QPageSize::A4), QPageSize(QPageSize::A3)};
}

class PrintDialog : public QPrintDialog {
public:
    PrintDialog(QPrinter* printer, QWidget* parent, const Printout& printout, const MakePrintOptions& makeOptions)
        : QPrintDialog(printer, parent), m_printout(printout), m_options(makeOptions ? makeOptions() : nullptr) {
        if (!m_options) return;
        m_options->Enter();
        setOptionTabs({m_options});
    }

    void accept() override {
        if (m_options && !m_options->Leave()) return;
        if (!CheckList()) return;
        const bool hasChosenPaper = findChild<QDialog*>();  // in the printer's properties
        QPrintDialog::accept();
        if (result() != Accepted) return;
        if (!hasChosenPaper) UsePaper(*printer());
        TakePages();
    }

protected:
    void showEvent(QShowEvent* event) override {
        QPrintDialog::showEvent(event);
        if (m_options) ShowOptions();
    }

private:
    // Qt would print all pages in place of those that it cannot read.
    bool CheckList() {
        auto* list = findChild<QLineEdit*>(QStringLiteral("pagesLineEdit"));
        if (!list || !list->isEnabled()) return true;
        const int first = QPageRanges::fromString(list->text()).firstPage();
        if (first >= minPage() && first <= maxPage()) return true;
        Ask({Format("Enter pages between %d and %d, as in 1,3-5.", minPage(), maxPage()), "", PromptIcon::Warning});
        list->setFocus();
        return false;
    }

    // Qt leaves a list of pages ("1,3-4"), and the odd or even ones, to the print server, which would choose again
    // among those that it gets.
    void TakePages() {
        constexpr auto kServerOptions = static_cast<QPrintEngine::PrintEnginePropertyKey>(0xfe00);  // names and values
        QStringList options = printer()->printEngine()->property(kServerOptions).toStringList();
        for (const char* choice : {"page-ranges", "page-set"})
            if (const auto at = options.indexOf(ToQt(choice)); at >= 0) options.remove(at, 2);
        printer()->printEngine()->setProperty(kServerOptions, options);

        const auto* set = findChild<QComboBox*>(QStringLiteral("pageSetCombo"));  // all, odd, even
        if (!set || !set->isEnabled() || set->currentIndex() <= 0) return;
        const QPageRanges ranges = printer()->pageRanges();
        const int last = m_printout.countPages(*printer());
        QPageRanges chosen;
        chosen.addPage(last + 1);  // no page at all would stand for each
        for (int page = set->currentIndex(); page <= last; page += 2)
            if (ranges.isEmpty() || ranges.contains(page)) chosen.addPage(page);
        printer()->setPageRanges(chosen);
    }

    // Qt keeps them behind a button and other tabs, and offers a range of pages that the choices may change.
    void ShowOptions() {
        for (auto* buttons : findChildren<QDialogButtonBox*>())
            for (QAbstractButton* button : buttons->buttons())
                if (buttons->buttonRole(button) == QDialogButtonBox::ResetRole) button->click();
        if (auto* tabs = findChild<QTabWidget*>()) tabs->setCurrentWidget(m_options);
        if (auto* range = findChild<QWidget*>(QStringLiteral("gbPrintRange"))) range->hide();
        // It has grown downwards, on a small screen beyond the edge.
        QMetaObject::invokeMethod(
            this, [this] { BringOnScreen(*this); }, Qt::QueuedConnection);
    }

    const Printout& m_printout;
    Page* m_options;
};

std::unique_ptr<QPrinter> AskForPrinter(QWidget* parent, const Printout& printout,
                                        const MakePrintOptions& makeOptions) {
    if (g_hook) return g_hook();
    auto printer = MakePrinter(printout.title);
    const int pages = makeOptions ? 0 : printout.countPages(*printer);  // the program's choices may decide on them
    PrintDialog dialog(printer.get(), parent, printout, makeOptions);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange, pages > 1);
    if (pages > 1) {
        dialog.setMinMax(1, pages);
        dialog.setFromTo(1, pages);
    }
    if (dialog.exec() != QDialog::Accepted) return nullptr;
    Remember(*printer);
    return printer;
}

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
    if (printer.outputFormat() != QPrinter::PdfFormat) return cupsLastError() < IPP_STATUS_REDIRECTION_OTHER_SITE;
    QFile file(printer.outputFileName());
    return file.open(QFile::ReadOnly) && file.seek(std::max<qint64>(file.size() - kEnd, 0)) &&
           file.read(kEnd).contains("%%EOF");
}

enum class Printed { Wholly, Partly, Not };

// From page to page other windows live on, but only Cancel can be used.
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
    progress.setValue(0);
    QPainter painter;
    for (int done = 0; const int page : pages) {
        if (!(done ? printer.newPage() : painter.begin(&printer))) return Printed::Not;
        DrawPage(printout, painter, page);
        progress.setValue(++done);  // at the end it closes, before a print server asks for a password
        if (progress.wasCanceled()) {
            cupsSetServer(kNoServer);  // a printer gets all pages at the end
            painter.end();
            cupsSetServer(nullptr);
            return Printed::Partly;
        }
    }
    return painter.end() && IsWhole(printer) ? Printed::Wholly : Printed::Not;
}

// What the file held stays until the pages are all there.
Printed PrintToFile(QWidget* parent, const Printout& printout, QPrinter& printer) {
    const QString name = printer.outputFileName();
    Place place;
    NextContent pages;
    if (place.FindNative(QFile::encodeName(QFileInfo(name).absoluteFilePath()).toStdString(), pages.kLink) ||
        pages.Begin(place, false))
        return Printed::Not;
    printer.setOutputFileName(ToQt(PathOfOpen(pages.Number()).native()));
    const Printed printed = DrawPages(parent, printout, printer);
    printer.setOutputFileName(name);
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
        Remember(*printer);
        Print(preview, printout);
        UseSetup(*printer);  // what was chosen there holds here, too
    };
    PrintPreview(*printer, printout, print, parent).exec();
    Remember(*printer);
}

bool SetUpPrinter(QWidget* parent, const MakePrintOptions& makeOptions) {
    enum { kPrinter = 1001, kPaper, kPortrait, kLandscape };
    const auto printer = MakePrinter();
    std::string name = FromQt(printer->printerName());
    int orientation = printer->pageLayout().orientation();

    Dialog dialog(1539, "Print Setup", parent);
    auto* printers = Make<QComboBox>(kPrinter);
    printers->addItems(QPrinterInfo::availablePrinterNames());
    printers->setPlaceholderText(ToQt("PDF file"));
    printers->setEnabled(printers->count() > 0);
    printers->setCurrentText(ToQt(name));
    auto* papers = Make<QComboBox>(kPaper);
    QList<QPageSize> sizes;
    const auto showPapers = [&](const QPageSize& chosen) {
        sizes = PaperOf(printers->currentText());
        papers->clear();
        for (const QPageSize& size : sizes) papers->addItem(size.name());
        papers->setCurrentIndex(static_cast<int>(std::max<qsizetype>(sizes.indexOf(chosen), 0)));
    };
    showPapers(printer->pageLayout().pageSize());
    QObject::connect(printers, &QComboBox::currentTextChanged, papers,
                     [=](const QString& other) { showPapers(QPrinterInfo::printerInfo(other).defaultPageSize()); });

    auto* contents = Column({
        Form({{"&Printer:", printers}, {"P&aper:", papers}}),
        Row({Make<QRadioButton>(kPortrait, "P&ortrait"), Make<QRadioButton>(kLandscape, "&Landscape"), Stretch()}),
    });
    Page* options = makeOptions ? makeOptions() : nullptr;
    if (options) {
        contents->addWidget(Group(FromQt(options->windowTitle()), Column({options})));
        options->Enter();
        dialog.Check([=] { return options->Leave(); });
    }
    dialog.SetContents(contents);
    dialog.Bind(kPrinter, name);
    dialog.BindChoice({kPortrait, kLandscape}, orientation);
    if (dialog.exec() != QDialog::Accepted) return false;

    if (!name.empty()) printer->setPrinterName(ToQt(name));
    printer->setPageSize(sizes[papers->currentIndex()]);
    printer->setPageOrientation(static_cast<QPageLayout::Orientation>(orientation));
    Remember(*printer);
    return true;
}

PrinterHook SetPrinterHook(PrinterHook hook) {
    return std::exchange(g_hook, std::move(hook));
}

QSize PageInTwips(const QPaintDevice& paper) {
    return {paper.width() * kTwipsPerInch / paper.logicalDpiX(), paper.height() * kTwipsPerInch / paper.logicalDpiY()};
}

QFont PrintFont(std::string_view face, int height, int weight, int width) {
    QFont font(ToQt(face));
    font.setPixelSize(height);
    font.setWeight(static_cast<QFont::Weight>(weight));
    const double natural = QFontMetricsF(font).averageCharWidth();
    if (width > 0) font.setStretch(static_cast<int>(std::lround(100 * width / natural)));
    return font;
}

}  // namespace platform
