/*
 * Reads the files of a folder into rows and puts their size and time into words. ReadFiles finds
 * them by extension, drops those of another age, cuts the extension and sorts by name. IsOfAge
 * compares local calendar dates, except for the seven days, which it measures as elapsed time.
 */
#include "libs/commondlg/files/file_rows.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

int64_t FileRow::Minute() const {
    // As exact as ModifiedText, so files that show the same time there compare as equal.
    return writeTime / (60 * platform::kTicksPerSecond);
}

std::string FileRow::SizeText() const {
    return platform::Format("%5llu KB", static_cast<unsigned long long>(Kilobytes()));
}

std::string FileRow::ModifiedText() const {
    const std::tm time = platform::LocalTimeOf(writeTime);
    // Months count from 0 in std::tm. The hour is brought to twelve: 0 gives 11 % 12 + 1 = 12, and
    // 13 gives 24 % 12 + 1 = 1.
    return platform::Format("%02d/%02d/%02d %02d:%02d %s", time.tm_mon + 1, time.tm_mday, time.tm_year % 100,
                            (time.tm_hour + 11) % 12 + 1, time.tm_min, time.tm_hour < 12 ? "AM" : "PM");
}

bool IsOfAge(int64_t writeTime, FileAge age) {
    const std::tm file = platform::LocalTimeOf(writeTime), now = platform::LocalTimeNow();
    // Counts across the turn of the year: January 2026 less December 2025 is 12 + 0 - 11 = 1.
    const int monthsAgo = (now.tm_year - file.tm_year) * 12 + now.tm_mon - file.tm_mon;
    constexpr int64_t kDay = 24 * 3600 * platform::kTicksPerSecond;
    switch (age) {
        case FileAge::Today:
            // Zero months also means the same year, so the day of the month is enough.
            return monthsAgo == 0 && now.tm_mday == file.tm_mday;
        case FileAge::Last7Days:
            // The division cuts: 5 days and 23 hours give 5 and pass, six full days do not. A time
            // in the future passes, too.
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
        // Cuts by length, not by text, so "late.sqx" found for "SQX" becomes "late".
        file.name.resize(file.name.size() - ending.size());
        rows.push_back({std::move(file.name), file.size, file.writeTime});
    }
    // Names that differ only in case keep the order in which they were found.
    std::ranges::stable_sort(rows, platform::LessNoCase(), &FileRow::name);
    return rows;
}
