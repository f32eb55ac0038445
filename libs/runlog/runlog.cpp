#include "libs/runlog/runlog.h"

#include <algorithm>
#include <array>

#include "platform/base/text.h"

using platform::Database;
using platform::DbOpen;
using platform::DbValue;
using platform::Error;
using platform::RecordSet;

namespace {

constexpr const char* kMakePlays[] = {
    "CREATE TABLE [tblSign] ([SignID] INTEGER PRIMARY KEY, [SignName] TEXT (255) UNIQUE)",
    "CREATE TABLE [tblFile] ([FileID] INTEGER PRIMARY KEY, [FilePath] TEXT (255) UNIQUE, [Last Used] TEXT)",
    "CREATE TABLE [tblEvent] ([EventID] INTEGER PRIMARY KEY, [FileID] INTEGER, [SignID] INTEGER, [Duration] INTEGER, "
    "[StartTime] TEXT)",
    "CREATE INDEX [Event by time] ON [tblEvent] ([StartTime])",
};
