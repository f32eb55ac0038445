// What the program did, line by line, and the same in a file if the person wants one.
#pragma once

#include <string>

#include "apps/calibration/output_log.h"
#include "apps/calibration/settings.h"
#include "platform/files/file.h"
#include "platform/window/lists.h"

namespace calibration {

struct OutputLine {
    std::string date;
    std::string time;
    std::string text;
    bool isWell = true;
};

class CLxOutputList : public platform::List<OutputLine> {
public:
    explicit CLxOutputList(int number);

    void AddMessage(LogType type, bool isWell, const std::string& text);
    void ClearOutput() { SetRows({}); }

    // What is logged changes at once; columns and the file do at the next start.
    void SetOutputSettings(const CLxCalOutputSettings& settings) { m_settings = settings; }

private:
    explicit CLxOutputList(int number, const CLxCalOutputSettings& settings);
    void WriteLogLine(const OutputLine& line);
    void CheckFile(platform::Error error);

    CLxCalOutputSettings m_settings;
    platform::File m_file;
};

}  // namespace calibration
