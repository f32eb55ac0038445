// SQLite's locks on a database, held by the open file. Those that SQLite takes by itself belong to the process, and are
// gone as soon as anybody there closes the file, be it only after copying it.
#pragma once

namespace platform {

const char* SqlLocks();  // for SqlFile::Open. A write-ahead log cannot have them.

// As long as it lives, this thread opens with these locks only the file that is open as `descriptor`, and refuses every
// other with 32: the path of a database may lead elsewhere since it was looked at.
class OnlyDatabase {
public:
    explicit OnlyDatabase(int descriptor);
    ~OnlyDatabase();
    OnlyDatabase(const OnlyDatabase&) = delete;
    OnlyDatabase& operator=(const OnlyDatabase&) = delete;
};

}  // namespace platform
