/*
 * Lists the files of a folder by extension and age, and sorts them for display. ReadFiles passes
 * what it finds through IsOfAge, cuts off the ending and sorts by name. Sizes are compared in
 * whole KB and times in whole minutes, just as SizeText and ModifiedText show them, so rows that
 * look alike in a column count as equal there.
 */
#include "libs/commondlg/file_rows.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace {

constexpr int64_t kMinute = 60 * platform::kTicksPerSecond;

}  // namespace

std::string FileRow::SizeText() const {
    // Rounded down: 1023 bytes show as 0 KB.
    return platform::Format("%5llu KB", static_cast<unsigned long long>(size / 1024));
}

std::string FileRow::ModifiedText() const {
    const std::tm time = platform::LocalTimeOf(writeTime);
    // The hour goes to a clock of twelve: 0 gives 11 % 12 + 1 = 12 AM, and 13 gives 24 % 12 + 1 =
    // 1 PM.
    return platform::Format("%02d/%02d/%02d %02d:%02d %s", time.tm_mon + 1, time.tm_mday, time.tm_year % 100,
                            (time.tm_hour + 11) % 12 + 1, time.tm_min, time.tm_hour < 12 ? "AM" : "PM");
}

bool IsOfAge(int64_t writeTime, FileAge age) {
    const std::tm file = platform::LocalTimeOf(writeTime), now = platform::LocalTimeNow();
    // Counts across the turn of the year: from December to January it is 12 + 0 - 11 = 1.
    const int monthsAgo = (now.tm_year - file.tm_year) * 12 + now.tm_mon - file.tm_mon;
    constexpr int64_t kDay = 24 * 3600 * platform::kTicksPerSecond;
    switch (age) {
        case FileAge::Today:
            return monthsAgo == 0 && now.tm_mday == file.tm_mday;
        case FileAge::Last7Days:
            // The division drops part days: an age of 5 days and 23 hours gives 5 and passes, 6
            // full days do not.
            return (platform::FileTimeNow() - writeTime) / kDay < 6;  // six times 24 hours touch seven dates
        case FileAge::LastMonth:
            return monthsAgo == 1;
        case FileAge::ThisMonth:
            return monthsAgo == 0;
        case FileAge::Any:
            break;
    }
    return true;
}

std::vector<FileRow> ReadFiles(std::string_view folder, std::string_view extension, FileAge age) {
    std::vector<FileRow> rows;
    const std::string ending = std::string(".").append(extension);
    for (platform::FileInfo& file : platform::Find(platform::Join(folder, "*" + ending), platform::FindWhat::Files)) {
        if (!IsOfAge(file.writeTime, age)) continue;
        // The ending includes the dot, so "Intro.SQX" loses four letters and becomes "Intro".
        file.name.resize(file.name.size() - ending.size());
        rows.push_back({std::move(file.name), file.size, file.writeTime});
    }
    SortFiles(rows, FileColumn::Name, true);
    return rows;
}

void SortFiles(std::vector<FileRow>& rows, FileColumn column, bool ascending) {
    auto isLess = [=](const FileRow& a, const FileRow& b) {
        switch (column) {
            case FileColumn::Name:
                return platform::CompareNoCase(a.name, b.name) < 0;
            case FileColumn::Size:
                return a.size / 1024 < b.size / 1024;
            case FileColumn::Modified:
                return a.writeTime / kMinute < b.writeTime / kMinute;
            case FileColumn::Type:
                break;  // all are of one
        }
        return false;
    };
    // Descending swaps the two rows instead of negating the result. A negated test would call
    // equal rows less than each other, which stable_sort does not allow; this way they keep their
    // order in both directions.
    std::ranges::stable_sort(rows, [&](auto& a, auto& b) { return ascending ? isLess(a, b) : isLess(b, a); });
}
