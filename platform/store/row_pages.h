// The rows of a database as they lie in the pages of its file, for when nothing leads to them any more.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace platform {

struct StoredValue {
    int type;  // SQLITE_INTEGER and so on
    int64_t number = 0;
    double real = 0;
    std::string_view bytes = {};  // of a text, in UTF-8, or a blob
};

// `take` gets the key and the values of each row of each table. In the place of a column that is the key itself there
// is null. Rows that are longer than a page, and those of pages that are damaged or free, are left out.
void VisitStoredRows(std::string_view file,
                     const std::function<void(int64_t key, std::span<const StoredValue> values)>& take);

}  // namespace platform
