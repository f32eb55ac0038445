/*
 * Shows log messages as rows of a list and, if wanted, writes them to a file as well. AddMessage
 * drops what the settings do not ask for, stamps the rest with the time, and hands each line first
 * to the file and then to the list. The columns and the file are set up once in the constructor,
 * while the filter follows the current settings. A file that fails is closed, and one line in the
 * list says why.
 */
#include "apps/calibration/output_list.h"

#include <numeric>

#include "platform/base/text.h"
#include "platform/time/clock.h"
#include "platform/window/icons.h"

namespace calibration {

using platform::Format;

namespace {

constexpr int kMostLines = 10'000;
// Removing in batches spares most messages that work: 10,001 rows drop to 9,976, and the next
// removal comes 25 messages later.
constexpr int kRemovedAtOnce = 25;

std::vector<platform::ListColumn<OutputLine>> ColumnsFor(const CLxCalOutputSettings& settings) {
    std::vector<platform::ListColumn<OutputLine>> columns;
    if (settings.showsDate) columns.push_back({"Date", &OutputLine::date});
    if (settings.showsTime) columns.push_back({"Time", &OutputLine::time});
    columns.push_back({"Action", &OutputLine::text});
    return columns;
}

OutputLine LineNow(bool isWell, const std::string& text) {
    const std::tm now = platform::LocalTimeNow();
    return {Format("%d/%d/%d", now.tm_mon + 1, now.tm_mday, now.tm_year + 1900),
            Format("%d:%02d:%02d", now.tm_hour, now.tm_min, now.tm_sec), text, isWell};
}

}  // namespace

// Loads the settings once and passes them on, because the base class needs them for its columns
// before m_settings exists.
CLxOutputList::CLxOutputList(int number) : CLxOutputList(number, Loaded<CLxCalOutputSettings>()) {}

CLxOutputList::CLxOutputList(int number, const CLxCalOutputSettings& settings)
    : List(number, ColumnsFor(settings)), m_settings(settings) {
    // Rows have to stay in the order they came in, as AddMessage takes the first ones for the
    // oldest.
    setSortingEnabled(false);
    const QIcon success = platform::LineIcon("<path d='M3 8.5l3.5 3.5L13 4.5'/>");
    const QIcon failure = platform::LineIcon("<circle cx='8' cy='8' r='6.5'/><path d='M5.5 5.5l5 5M10.5 5.5l-5 5'/>");
    SetLook([success, failure](const OutputLine& line, int column) {
        // The icon belongs to the first column, whether that is the date, the time or the action.
        return platform::CellLook{.icon = column ? QIcon() : line.isWell ? success : failure};
    });
    if (settings.logsToFile && !settings.logPath.empty())
        CheckFile(m_file.Open(settings.logPath, platform::Access::ReadWrite, platform::Share::Read,
                              platform::Disposition::CreateAlways));
}

// The list goes on without it.
void CLxOutputList::CheckFile(platform::Error error) {
    if (!error) return;
    m_file.Close();
    const std::string reason = platform::ErrorText(error);
    // Goes straight to Add: AddMessage could filter the line out or try to write it to the file
    // that just failed.
    Add(LineNow(false, m_settings.logPath + "  cannot be written: " + std::string(platform::Trim(reason))));
}

void CLxOutputList::AddMessage(LogType type, bool isWell, const std::string& text) {
    if (!m_settings.isEnabled || !(m_settings.types & BitOf(type))) return;
    OutputLine line = LineNow(isWell, text);
    // Has to come before the line is moved into the list. If the write fails, the row about the
    // failure stands above this one.
    if (m_settings.logsToFile) WriteLogLine(line);
    if (RowCount() > kMostLines) {
        std::vector<int> oldest(kRemovedAtOnce);
        std::iota(oldest.begin(), oldest.end(), 0);
        Model().Remove(oldest);
    }
    Add(std::move(line));
}

void CLxOutputList::WriteLogLine(const OutputLine& line) {
    // The file is not open after a failure, nor when logging to it was turned on after the start.
    if (!m_file.IsOpen()) return;
    std::string text = Format("%-6s", line.isWell ? "" : "ERR");
    if (m_settings.showsDate) text += Format("%-16s", line.date.c_str());
    if (m_settings.showsTime) text += Format("%-14s", line.time.c_str());
    text += line.text + "\r\n";
    CheckFile(m_file.Write(text.data(), text.size()));
}

}  // namespace calibration
