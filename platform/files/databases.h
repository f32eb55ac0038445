// Databases as files. Whoever changes one keeps beside it what undoes the change until that is whole, and nothing else
// tells that the change is half done. After a crash both lie there until somebody opens the database: whoever copies,
// moves or deletes files looks here first.
#pragma once

#include "platform/files/place.h"

namespace platform {

bool IsDatabase(int descriptor);  // one of SQLite's

// Whether a change of it is half done, by somebody at work or by whom a crash has cut off.
bool IsHalfChanged(int database);

// Undoes a change that a crash has cut off five seconds ago or more, so that the file alone is whole. What somebody is
// at work with goes on. On shares, where nobody can tell, everything stays as it is.
void UndoCutChange(int file);

// For what could not be undone: where the database goes, there goes what undoes the change. It would ruin another one,
// so that of a former database goes away.
void MoveJournal(const Place& from, const Place& target);

}  // namespace platform
