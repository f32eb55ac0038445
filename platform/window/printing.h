// Printing, in units that don't depend on the printer.
#pragma once

#include <QPainter>
#include <QPrinter>
#include <QWidget>
#include <functional>
#include <memory>

namespace platform {

// The printer and the pages that the person chose, from 1 to `lastPage`; null when cancelled.
std::unique_ptr<QPrinter> AskForPrinter(QWidget* parent, int lastPage = 1);

using PrinterHook = std::function<std::unique_ptr<QPrinter>()>;
PrinterHook SetPrinterHook(PrinterHook hook);  // gives back the former one

inline constexpr int kTwipsPerInch = 1440;

// Lets the painter draw in twips, with (0, 0) at the left top of the paper that can be printed on.
void UseTwips(QPainter& painter);

QSize PageInTwips(const QPrinter& printer);

}  // namespace platform
