// What mirrors did, as a text file beside their definition file: "Main.log" for "Main.MRX". When it grows beyond a
// megabyte it becomes "Main.old.log" and starts anew.
#pragma once

#include <string>
#include <string_view>

#include "platform/files/file.h"

namespace mirror {

class LogFile {
public:
    static std::string PathFor(std::string_view definitionFile);
    static bool IsLog(std::string_view path);  // of any definition file, the former one, too

    // Begins it anew. Mirrors go on without it: both give what went wrong, once, and nothing otherwise.
    std::string OpenLogFile(std::string_view definitionFile);
    std::string WriteLogText(std::string_view text);  // numbers the texts; further lines of one are indented
    void CloseLogFile() { m_file.Close(); }
    bool IsOpen() const { return m_file.IsOpen(); }

private:
    platform::Error Create(const std::string& path);

    platform::File m_file;
    int m_count = 0;
    platform::Error m_failure = 0;  // a full disk has room again some day
};

}  // namespace mirror
