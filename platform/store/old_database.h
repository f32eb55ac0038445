// Databases of the engine that the suite's files were made with in former years. Debian's mdbtools read them: in
// processes of their own, with limits on time and size, since such files come from anywhere. Nothing writes them.
#pragma once

#include <string_view>

#include "platform/files/file.h"
#include "platform/store/sql.h"

namespace platform {

bool IsOldDatabase(const File& file);

// Makes the tables and their rows in an empty database. Pictures and other bytes that are no text are left out. 13 when
// the file is damaged, or there is nothing to read it with.
Error ReadOldDatabase(const File& file, SqlFile& database);

// Puts a database of the present kind into its place. The old file stays beside it, as "Week.SDX.old".
Error ReplaceOldDatabase(std::string_view path);

}  // namespace platform
