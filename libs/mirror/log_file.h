// What mirrors did, as a text file beside their definition file: "Main.log" for "Main.MRX".
#pragma once

#include <string>
#include <string_view>

#include "platform/files/file.h"

namespace mirror {

class LogFile {
public:
    static std::string PathFor(std::string_view definitionFile);

    // Begins it anew. Failures are told to the person, once, and the mirrors go on without the file.
    void OpenLogFile(std::string_view definitionFile);
    void CloseLogFile() { m_file.Close(); }
    bool IsOpen() const { return m_file.IsOpen(); }

    // Numbers the texts; further lines of one are indented.
    void WriteLogText(std::string_view text);

private:
    platform::File m_file;
    int m_count = 0;
};

}  // namespace mirror
