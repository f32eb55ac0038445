// Reports: a query over the run-time log, and how its rows stand on paper. A report is a text file:
//
//     [Report]
//     Title=Billing
//     Group=Month, Account            a new page whenever one of these columns of the query changes
//     [Above]                         lines above the rows of a group; one whose columns are all empty is left out
//     {Customer}
//     [Columns]                       column of the query = heading, share of the paper's width, kind, "total"
//     File=File, 30
//     Plays=Plays, 10, number, total  kinds are text, number and money, which is rounded to cents before it adds up
//     [Query]                         on as many lines as it takes; none begins with "["
//     SELECT ...
//
// The query can read the database and do nothing else.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/store/record_set.h"

namespace runlog {

struct ReportColumn {
    enum class Kind { Text, Number, Money };

    std::string name, heading;
    int width = 10;
    Kind kind = Kind::Text;
    bool isAddedUp = false;
};

struct Report {
    std::string title;
    std::vector<std::string> groupBy, above;
    std::vector<ReportColumn> columns;
    std::string query;
};

// Nothing for a file that is no such report.
std::optional<Report> ReadReport(const std::string& path);

struct ReportGroup {
    std::vector<std::string> above;
    std::vector<std::vector<std::string>> rows;
    std::vector<std::string> totals;  // empty where nothing is added up
};

struct ReportResult {
    std::vector<ReportGroup> groups;
    std::string failure;  // what is wrong with the query, or empty
};

// Nobody else uses the connection meanwhile.
ReportResult RunReport(platform::Database& database, const Report& report);

// The report of the bills, and its file in the data folder, which is made when it is missing or that of a former
// version: people may change it.
inline constexpr char kBillingReport[] = "lxrtl.rpt";
bool MakeBillingReport(const std::string& folder);

}  // namespace runlog
