// The rows of a query that people have written, in the file of a report for one. It can read the tables of its database
// and nothing else: neither change them, nor open another file.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/store/record_set.h"

namespace platform {

// The database must do nothing else until this is gone.
class Query {
public:
    Query(Database& database, std::string_view sql);
    ~Query();

    std::vector<std::string> Columns() const;
    bool Next();  // to the first row, too
    DbValue Get(size_t column) const;
    Error Failure() const;  // Database::Message() then says more

private:
    struct Rows;
    std::unique_ptr<Rows> m_rows;
};

}  // namespace platform
