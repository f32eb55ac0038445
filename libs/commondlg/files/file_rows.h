// The files of a folder as a list shows them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct FileRow {
    std::string name;  // without its extension
    uint64_t size = 0;
    int64_t writeTime = 0;  // 100 ns since 1601, UTC

    uint64_t Kilobytes() const { return size / 1024; }
    int64_t Minute() const;
    std::string SizeText() const;      // "   12 KB"
    std::string ModifiedText() const;  // "12/31/26 01:34 PM", local
};

enum class FileAge { Today, Last7Days, LastMonth, ThisMonth, Any };

bool IsOfAge(int64_t writeTime, FileAge age);  // as seen from now

// By name. A folder that cannot be read has none.
std::vector<FileRow> ReadFiles(std::string_view folder, std::string_view extension, FileAge age = FileAge::Any);
