// Download lists: what the remote service sends to another site, and which schedules it starts there. A DLX file is
// text, with a line feed after each line and tabs between the fields:
//
//     SERVICE          service  phone-book entry
//     SEND             path     remote file server  ALWAYS or NEWER
//     START SCHEDULE   sign     path                remote file server  CHECK or DON'T CHECK
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct DownloadCommand {
    bool startsSchedule = false;  // else it sends a file or a folder
    std::string sign = {};        // for a schedule
    std::string path = {};
    std::string server = {};  // the remote one
    std::string option = {};

    friend bool operator==(const DownloadCommand&, const DownloadCommand&) = default;
};

struct DownloadList {
    std::string service = {};
    std::string phoneEntry = {};
    std::vector<DownloadCommand> commands = {};

    friend bool operator==(const DownloadList&, const DownloadList&) = default;
};

// None of the fields may be empty: readers take several tabs for one.
std::string WriteDownloadList(const DownloadList& list);
std::optional<DownloadList> ReadDownloadList(std::string_view text);  // nothing for what is no such list
