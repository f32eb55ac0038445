// SQLite's locks on a database, held by the open file. Those that SQLite takes by itself belong to the process, and are
// gone as soon as anybody there closes the file, be it only after copying it.
#pragma once

namespace platform {

const char* SqlLocks();  // for SqlFile::Open. A write-ahead log cannot have them.

// What SQLite fails with in the thread of windows while the share of an open database hangs: one of its IOERR numbers
// that nothing else gives on this system (VNODE).
inline constexpr int kSqlNoAnswer = 10 | 27 << 8;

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
