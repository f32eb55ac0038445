// All that is known of the fields of a data frame, in lines for a printer: a table for each kind that it has.
#pragma once

#include <string>
#include <vector>

#include "libs/datafile/data_frame.h"

namespace designer {

struct ReportTable {
    std::string heading;  // may begin with an empty line
    std::vector<std::string> lines;
};

// The first has no heading; it tells the number of fields and their fonts.
std::vector<ReportTable> FieldReport(const CLxDataFrame& frame);

}  // namespace designer
