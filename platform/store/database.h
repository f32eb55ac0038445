// What the databases of record_set.h are inside.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/file.h"
#include "platform/store/record_set.h"
#include "platform/store/sql.h"

namespace platform {

struct Database::Connection {
    ~Connection() { Close(); }

    Error Open(std::string_view path, DbOpen how, int attempts = 100);  // it may be replaced between two looks
    void Close();

    SqlRows Start(std::string_view sql, std::span<const DbValue> values);
    Error Run(std::string_view sql, std::span<const DbValue> values = {});
    Error Note(Error error);  // keeps what there is to say about it
    Error CopyTo(std::string_view path, bool overwrite);
    Error OpenOther(std::string_view path);
    Error RunTriggers(const std::vector<std::string>& own);
    void Watch();

    SqlFile sql;
    std::string message;
    std::function<bool()> goesOn;

private:
    Error EndLog();
    Error TakeOver();  // a file of an older version
    Error OpenOld();
    Error KeepToRows(DbOpen how);
    Error CheckCopy(std::string_view path) const;

    File m_share;  // tells the other users of the file, and keeps it from being replaced
    File m_otherShare;
};

DbValue ValueOf(const SqlRows& rows, int column);

// Within a page. SQLite takes the last one for whole, however much of it is missing.
bool IsCutOff(const File& database);

// "Time Slot" for "[Time Slot]".
std::string_view PlainName(std::string_view name);
std::string QuotedName(std::string_view name);

}  // namespace platform
