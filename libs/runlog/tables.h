// The tables of the database in which plays are counted, and how files of earlier versions get them.
#pragma once

#include <ctime>
#include <string>
#include <vector>

#include "platform/store/record_set.h"

struct LogColumn {
    const char* name;
    const char* type;
    const char* preset = nullptr;  // null without one
    bool isEdited = true;          // by people; a change there counts as one of the row
};

struct LogTable {
    const char* name;
    const char* key;
    std::vector<LogColumn> columns;
    // Rows that people add and change. They have an s_GUID each, and the time of their last change with the copy that
    // made it, s_Generation and s_Lineage: the copies of a database go by them when they are made alike. The time is in
    // milliseconds, and later than that of the change before whatever the clock says.
    bool isEdited = true;
};

const std::vector<LogTable>& LogTables();

std::string ColumnList(const LogTable& table);  // "[FID], [Filename], [Cust Acct], …", the key first

std::string DateText(const std::tm& moment);  // "1998-07-04", as it is stored
std::string TimeText(const std::tm& moment);  // "21:05:00"

// Makes it a copy of its own, other than the one that it was made of.
platform::Error NumberAnew(platform::Database& database);

// To the rows that have none, since all of them would count as deleted when one is. `copy` is "main" or "other".
platform::Error GiveIds(platform::Database& database, const char* copy);

// Makes what a database lacks of it, and takes over what former versions and the database engine of former years left.
platform::Error MakeLogTables(platform::Database& database);
