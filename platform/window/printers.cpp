#include "platform/window/printers.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QLineEdit>
#include <QLocale>
#include <QPrintDialog>
#include <QPrintEngine>
#include <QPrinterInfo>
#include <QRadioButton>
#include <algorithm>
#include <utility>

#include <cups/cups.h>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/dialog.h"
#include "platform/window/focus_below.h"
#include "platform/window/pages.h"
#include "platform/window/placement.h"
#include "platform/window/prompts.h"
#include "platform/window/qt_text.h"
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
    cupsSetServer(kNoPrintServer);
    Ask({Format("The print server \"%s\" does not answer.", server.c_str()), "", PromptIcon::Warning});
}

// The paper that was chosen for this printer. Another one keeps what lies in it.
void UsePaper(QPrinter& printer) {
    printer.setPageMargins({kMargin, kMargin, kMargin, kMargin}, QPageLayout::Inch);
    if (!g_setup.paper.isValid()) return;
    printer.setPageOrientation(g_setup.paper.orientation());
    if (printer.printerName() == g_setup.printer) printer.setPageLayout(g_setup.paper);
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
        if (auto* browse = findChild<QAbstractButton*>(QStringLiteral("fileBrowser"))) {
            browse->disconnect();  // Qt's own dialog would wait for folders
            connect(browse, &QAbstractButton::clicked, this, [this] { Browse(); });
        }
        if (!m_options) return;
        m_options->Enter();
        setOptionTabs({m_options});
    }

    void accept() override {
        if (m_options && !m_options->Leave()) return;
        if (!CheckFile()) return;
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
    QLineEdit* File() const { return findChild<QLineEdit*>(QStringLiteral("filename")); }

    void Browse() {
        const auto path = AskForFile({.kind = FileQuestion::OpenOrNew,
                                      .title = "Print To File",
                                      .path = StoredPath(File()->text().toStdString()).value_or(""),
                                      .extension = "pdf",
                                      .filters = {{"PDF Files", "*.pdf"}}},
                                     this);
        if (const auto native = path ? NativePath(*path) : std::nullopt)
            File()->setText(QString::fromStdString(native->string()));
    }

    // Nobody waits for a folder that doesn't answer.
    bool CheckFile() {
        const QLineEdit* file = File();
        if (!file || !file->isEnabled() || MayWaitForNative(QDir().absoluteFilePath(file->text()).toStdString()))
            return true;
        Ask({FromQt(file->text()) + "\n" + ErrorSentence(kErrorNoAnswer), "", PromptIcon::Warning});
        return false;
    }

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

}  // namespace

void UseSetup(QPrinter& printer) {
    if (!g_setup.printer.isEmpty()) printer.setPrinterName(g_setup.printer);
    printer.setPageSize(QPrinterInfo(printer).defaultPageSize());
    UsePaper(printer);
}

std::unique_ptr<QPrinter> MakePrinter(const std::string& title) {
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
    if (RunBeforeOthers(dialog, [&] { return dialog.exec(); }) != QDialog::Accepted) return nullptr;
    Remember(*printer);
    return printer;
}

bool SetUpPrinter(QWidget* parent, const MakePrintOptions& makeOptions) {
    enum { kPrinter = 1001, kPaper, kPortrait, kLandscape };
    const auto printer = MakePrinter();
    std::string name = FromQt(printer->printerName());
    int orientation = printer->pageLayout().orientation();
    QList<QPageSize> sizes;

    Dialog dialog(1539, "Print Setup", parent);
    auto* printers = Make<QComboBox>(kPrinter);
    printers->addItems(QPrinterInfo::availablePrinterNames());
    printers->setPlaceholderText(ToQt("PDF file"));
    printers->setEnabled(printers->count() > 0);
    printers->setCurrentText(ToQt(name));
    auto* papers = Make<QComboBox>(kPaper);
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

}  // namespace platform
