// The printer and the paper for a printout: what the person chose last, or else what the print server says.
#pragma once

#include <memory>
#include <string>

#include "platform/window/printing.h"

namespace platform {

// A PDF file is offered the title as its name, or the name in it if it is a path.
std::unique_ptr<QPrinter> MakePrinter(const std::string& title = {});
// Nothing when the person gives up.
std::unique_ptr<QPrinter> AskForPrinter(QWidget* parent, const Printout& printout, const MakePrintOptions& makeOptions);

void Remember(const QPrinter& printer);
void UseSetup(QPrinter& printer);  // what is remembered

inline constexpr char kNoPrintServer[] = "/dev/null";

}  // namespace platform
