#include "libs/mirror/log_file.h"

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace mirror {

namespace {

constexpr size_t kLongestLine = 254;  // without its end

void Tell(const char* text, const std::string& path, platform::Error error) {
    platform::Ask({platform::Format(text, path.c_str(), static_cast<int>(error))});
}

}  // namespace

std::string LogFile::PathFor(std::string_view definitionFile) {
    const std::string_view extension = platform::ExtensionOf(definitionFile);
    return std::string(definitionFile.substr(0, definitionFile.size() - extension.size())) + ".log";
}

void LogFile::OpenLogFile(std::string_view definitionFile) {
    if (definitionFile.empty()) return;
    m_count = 0;
    const std::string path = PathFor(definitionFile);
    if (platform::Error error =
            m_file.Open(path, platform::Access::ReadWrite, platform::Share::Read, platform::Disposition::CreateAlways))
        Tell("Could not open the log file %s!\nERROR CODE : %d", path, error);
}

void LogFile::WriteLogText(std::string_view text) {
    if (!IsOpen() || text.empty()) return;
    std::string lines;
    std::string head = platform::Format("%05d   ", m_count++);
    for (;;) {
        const size_t end = text.find('\n');
        lines += (head + std::string(text.substr(0, end))).substr(0, kLongestLine) + "\r\n";
        if (end == text.npos) break;
        text.remove_prefix(end + 1);
        head = std::string(22, ' ');
    }
    if (platform::Error error = m_file.Write(lines.data(), lines.size())) {
        const std::string path = m_file.Path();
        CloseLogFile();
        Tell("Could not write to file %s!\nERROR CODE : %d", path, error);
    }
}

}  // namespace mirror
