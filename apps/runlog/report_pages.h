// The pages of a report: each group begins a new one, with its lines above the rows and its totals below.
#pragma once

#include <memory>

#include "apps/runlog/report.h"
#include "platform/window/printing.h"

namespace runlog {

platform::Printout ReportPages(const Report& report, std::vector<ReportGroup> groups);

}  // namespace runlog
