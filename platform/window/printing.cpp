#include "platform/window/printing.h"

#include <QPrintDialog>
#include <utility>

namespace platform {
namespace {

PrinterHook g_hook;

}  // namespace

std::unique_ptr<QPrinter> AskForPrinter(QWidget* parent, int lastPage) {
    if (g_hook) return g_hook();
    auto printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    QPrintDialog dialog(printer.get(), parent);
    dialog.setMinMax(1, lastPage);
    dialog.setFromTo(1, lastPage);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange, lastPage > 1);
    return dialog.exec() == QDialog::Accepted ? std::move(printer) : nullptr;
}

PrinterHook SetPrinterHook(PrinterHook hook) {
    return std::exchange(g_hook, std::move(hook));
}

void UseTwips(QPainter& painter) {
    const QPaintDevice& device = *painter.device();
    painter.scale(static_cast<double>(device.logicalDpiX()) / kTwipsPerInch,
                  static_cast<double>(device.logicalDpiY()) / kTwipsPerInch);
}

QSize PageInTwips(const QPrinter& printer) {
    return {printer.width() * kTwipsPerInch / printer.logicalDpiX(),
            printer.height() * kTwipsPerInch / printer.logicalDpiY()};
}

}  // namespace platform
