// A file as the database engine of former years made it, small and with one table of texts.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

std::string OldDatabase(std::string_view table, const std::vector<std::string>& columns,
                        const std::vector<std::vector<std::string>>& rows);

}  // namespace platform
