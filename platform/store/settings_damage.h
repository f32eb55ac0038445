// What SQLite doesn't notice: a value that has other bytes than it was written with, and a log that goes on behind a
// damaged place. So settings and their copy have sums, and the log is looked through.
#pragma once

#include <filesystem>
#include <string>

#include "platform/store/sql.h"

namespace platform {

// Of the bytes of a database, in four bytes. What SQLite keeps there for the number of an application doesn't count:
// the copy holds its sum itself. Zeros are no sum, and that of no bytes.
inline constexpr size_t kSumSize = 4;
std::string SumOf(std::string bytes);
bool IsSum(std::string_view bytes);

// A copy for services to keep, which is on the disk then.
Error WriteCopy(SqlFile& settings, const std::filesystem::path& file);
Error OpenCopy(const std::filesystem::path& file, SqlFile& copy);  // 13 when it is damaged

// SQLite reads a log up to the first damaged place, as if it ended there. Whether changes stand behind it.
bool HidesChanges(const std::filesystem::path& log);

}  // namespace platform
