// SQLite's locks on a database, held by the open file. Those that SQLite takes by itself belong to the process, and are
// gone as soon as anybody there closes the file, be it only after copying it.
#pragma once

namespace platform {

const char* SqlLocks();  // for SqlFile::Open. A write-ahead log cannot have them.

}  // namespace platform
