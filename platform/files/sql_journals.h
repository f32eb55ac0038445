// Journals lie beside databases, where others can put files as well, and SQLite believes them. One that was written
// together with journals of other databases names a common one, and whoever opens the database after a crash deletes
// that: it could be any file. So on a journal's word nothing is written but its own database, and nothing is deleted
// but files that are named as SQLite names common journals, in whatever folder. What is no plain file is never opened:
// a pipe would hold up whoever does.
#pragma once

#include <string_view>

struct sqlite3_vfs;

namespace platform {

// "Log.mdb-journal" and the like. Beside a database from another moment it would ruin that.
bool IsSqlJournal(std::string_view name);

// Then it belongs to the change that somebody is making, and not to a database that was put into that place since.
bool IsBeingWritten(const char* journal);

void DistrustJournals(sqlite3_vfs& disk);  // in all that is opened by this way of SQLite's to the disk

const char* SqlDisk();  // for SqlFile::Open: SQLite's usual way, with that distrust

}  // namespace platform
