/*
 * Reads a report from its text file and turns the rows of its query into groups of finished texts.
 * ReadReport checks the form of the file, and RunReport starts the query and hands it to a
 * Builder, which finds the columns by name once and then takes the rows in one pass. A row is
 * compared just with the group before it, so the query must sort by the group's columns. Sums are
 * kept as whole numbers, in cents or ten-thousandths, so that they don't drift.
 */
#include "apps/runlog/report.h"

#include <algorithm>
#include <cmath>

#include "platform/base/text.h"
#include "platform/store/profile_file.h"
#include "platform/store/query.h"

namespace runlog {

using namespace platform;

namespace {

using Kind = ReportColumn::Kind;

std::vector<std::string> Items(std::string_view list) {
    std::vector<std::string> items;
    for (const std::string_view item : Split(list, ",")) items.emplace_back(Trim(item));
    return items;
}

// "Plays=Plays, 10, number, total"
std::optional<ReportColumn> ReadColumn(std::string_view line) {
    const size_t equals = line.find('=');
    // Without a "=" this yields an empty text: for "Plays" the start is 4 + 1, the end of the
    // line. For an empty line size() - 1 wraps to the greatest value and the + 1 brings it back to
    // 0, so substr doesn't throw.
    const std::vector<std::string> items = Items(line.substr(std::min(equals, line.size() - 1) + 1));
    // A share of zero or less is refused, as the layout of the pages divides by the sum of the
    // shares.
    if (equals == line.npos || items.size() < 2 || LeadingInt(items[1]) <= 0) return {};
    ReportColumn column{std::string(line.substr(0, equals)), items[0], LeadingInt(items[1])};
    // The words may stand in any order, and of two kinds the last one counts. An unknown word
    // makes the column invalid, and with it the whole report.
    for (size_t i = 2; i < items.size(); ++i) {
        if (EqualNoCase(items[i], "number")) {
            column.kind = Kind::Number;
        } else if (EqualNoCase(items[i], "money")) {
            column.kind = Kind::Money;
        } else if (EqualNoCase(items[i], "total")) {
            column.isAddedUp = true;
        } else if (!EqualNoCase(items[i], "text")) {
            return {};
        }
    }
    return column;
}

// Numbers have four decimals at most; what lies behind them comes from counting in binary.
constexpr int64_t kParts = 10'000;
int64_t PartsOf(const DbValue& value) {
    // Rounding takes away the binary error: 1.005 times 10,000 may come out just below 10,050 and
    // still gives 10,050.
    return std::llround(RealOf(value) * kParts);
}

std::string NumberText(int64_t parts) {
    if (parts % kParts == 0) return std::to_string(parts / kParts);
    // 27,500 parts become "2.7500" and then "2.75". Whole numbers have left above, so a digit
    // other than zero stands behind the point and the cut can't reach it.
    std::string text = Format("%.4f", static_cast<double>(parts) / kParts);
    return text.substr(0, text.find_last_not_of('0') + 1);
}

// Half a cent counts as one.
int64_t CentsOf(const DbValue& value) {
    const int64_t parts = PartsOf(value);
    // Division cuts towards zero, so the half is added away from zero: 10,050 parts give 10,100 /
    // 100 = 101 cents, and -10,050 give -101.
    return (parts + (parts < 0 ? -50 : 50)) / 100;
}

std::string MoneyText(int64_t cents) {
    const int64_t size = std::abs(cents);
    // The sign is written apart, since -5 / 100 is 0 and would lose it: -5 cents give "-0.05".
    return Format("%s%lld.%02lld", cents < 0 ? "-" : "", static_cast<long long>(size / 100),
                  static_cast<long long>(size % 100));
}

// Good for one pass over a query that has been started. Build may be called only while
// MissingColumn is empty, because a name that wasn't found has an index past the last column.
class Builder {
public:
    Builder(const Report& report, Query& query) : m_report(report), m_query(query), m_names(query.Columns()) {
        for (const std::string& name : report.groupBy) m_groupBy.push_back(Find(name));
        for (const ReportColumn& column : report.columns) m_columns.push_back(Find(column.name));
    }

    const std::string& MissingColumn() const { return m_missing; }

    std::vector<ReportGroup> Build() {
        std::vector<std::string> group;
        while (m_query.Next()) {
            std::vector<std::string> next;
            for (const size_t column : m_groupBy) next.push_back(TextOf(m_query.Get(column)));
            // The test for no groups yet is needed for reports without group columns: there both
            // lists are empty and equal, and the first row would find no group to go to.
            if (m_groups.empty() || next != group) {
                // Closes the former group first, as Finish writes to the last group and reads the
                // sums that are set to zero below.
                Finish();
                m_groups.push_back({Above(), {}, {}});
                m_totals.assign(m_columns.size(), 0);
                group = std::move(next);
            }
            AddRow();
        }
        // No further row closes the last group. Without any rows Finish does nothing, and the
        // result has no groups.
        Finish();
        return std::move(m_groups);
    }

private:
    size_t Find(const std::string& name) {
        const auto found = std::ranges::find_if(m_names, [&](auto& other) { return EqualNoCase(other, name); });
        if (found == m_names.end()) m_missing = name;
        return static_cast<size_t>(found - m_names.begin());
    }

    // Takes the values from the row the query stands on, which is the first of the new group when
    // Build calls it.
    std::vector<std::string> Above() const {
        std::vector<std::string> lines;
        for (const std::string& form : m_report.above) {
            std::string line = form;
            // A line without a brace is plain text and stays in any case.
            bool isEmpty = line.find('{') != line.npos;
            for (size_t i = 0; i < m_names.size(); ++i) {
                const std::string mark = "{" + m_names[i] + "}";
                for (size_t at = 0; (at = FindNoCase(line, mark, at)) != line.npos;) {
                    const std::string text = TextOf(m_query.Get(i));
                    line.replace(at, mark.size(), text);
                    // Goes on behind the inserted value; a value that holds its own mark would
                    // otherwise be replaced again without end.
                    at += text.size();
                    isEmpty = isEmpty && text.empty();
                }
            }
            if (!isEmpty) lines.emplace_back(Trim(line));
        }
        return lines;
    }

    void AddRow() {
        std::vector<std::string> row;
        for (size_t i = 0; i < m_columns.size(); ++i) {
            const DbValue value = m_query.Get(m_columns[i]);
            // A money column without a value keeps the text of the empty value, so a missing price
            // doesn't look like 0.00.
            const bool isAmount =
                m_report.columns[i].kind == Kind::Money && !std::holds_alternative<std::monostate>(value);
            row.push_back(isAmount ? MoneyText(CentsOf(value)) : TextOf(value));
            // Adds the rounded cents, so the total agrees with the rows on paper: twice 1.005 is
            // shown as 1.01 and 1.01, and adds up to 2.02, not 2.01.
            if (m_report.columns[i].isAddedUp) m_totals[i] += isAmount ? CentsOf(value) : PartsOf(value);
        }
        m_groups.back().rows.push_back(std::move(row));
    }

    void Finish() {
        if (m_groups.empty()) return;
        for (size_t i = 0; i < m_columns.size(); ++i) {
            const ReportColumn& column = m_report.columns[i];
            // Columns that aren't added up get an empty text, so that totals and columns keep the
            // same indexes.
            m_groups.back().totals.push_back(!column.isAddedUp            ? std::string()
                                             : column.kind == Kind::Money ? MoneyText(m_totals[i])
                                                                          : NumberText(m_totals[i]));
        }
    }

    const Report& m_report;
    Query& m_query;
    const std::vector<std::string> m_names;
    std::vector<size_t> m_groupBy, m_columns;
    std::string m_missing;
    std::vector<ReportGroup> m_groups;
    std::vector<int64_t> m_totals;  // in cents, or parts of a number
};

}  // namespace

std::optional<Report> ReadReport(const std::string& path) {
    ProfileText file;
    if (ReadProfile(path, file)) return {};
    // The text is converted and then taken apart a second time, so that title, headings and query
    // all come from the converted one.
    file = ProfileText(FromAnyEncoding(file.Text()));  // people write it with any editor
    Report report{file.Get("Report", "Title").value_or(""),
                  Items(file.Get("Report", "Group").value_or("")),
                  file.GetSection("Above"),
                  {},
                  {}};
    for (const std::string& line : file.GetSection("Columns")) {
        const auto column = ReadColumn(line);
        if (!column) return {};
        report.columns.push_back(*column);
    }
    // The line ends stay, so the last word of one line and the first of the next don't run
    // together.
    for (const std::string& line : file.GetSection("Query")) report.query += line + "\n";
    if (report.columns.empty() || report.query.empty()) return {};
    return report;
}

ReportResult RunReport(Database& database, const Report& report) {
    database.RunViews();
    Query query(database, report.query);
    if (query.Failure()) return {{}, database.Message()};
    Builder builder(report, query);
    // Has to come before Build, which would ask the query for a column that doesn't exist.
    if (!builder.MissingColumn().empty()) return {{}, "The query has no column " + builder.MissingColumn() + "."};
    ReportResult result{builder.Build(), {}};
    // Rows are fetched within Build, so a query can still fail halfway. The groups made so far are
    // then returned together with the message.
    if (query.Failure()) result.failure = database.Message();
    return result;
}

}  // namespace runlog
