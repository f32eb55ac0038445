/*
 * Writes numbered texts to a log beside a definition file and keeps one former log. OpenLogFile
 * starts the count and the failure state again, and WriteLogText does nothing until a file is
 * open. Both return a message for people instead of an error number.
 */
#include "libs/mirror/log_file.h"

#include <utility>

#include "platform/base/text.h"
#include "platform/files/path.h"

namespace mirror {

namespace {

// The number or indent in front counts, too: a first line has room for 246 characters after its
// "00007   ".
constexpr size_t kLongestLine = 254;  // without its end
constexpr uint64_t kLongestLog = 1 << 20;
constexpr std::string_view kEnd = ".log", kFormer = ".old";

std::string Failure(const char* text, const std::string& path, platform::Error error) {
    return platform::Format(text, path.c_str(), static_cast<int>(error));
}

}  // namespace

std::string LogFile::PathFor(std::string_view definitionFile) {
    const std::string_view extension = platform::ExtensionOf(definitionFile);
    return std::string(definitionFile.substr(0, definitionFile.size() - extension.size())).append(kEnd);
}

// "Main.old.log" loses ".log" and then ".old", and is a log if "Main.MRX" exists.
bool LogFile::IsLog(std::string_view path) {
    if (!platform::EqualNoCase(platform::ExtensionOf(path), kEnd)) return false;
    path.remove_suffix(kEnd.size());
    if (platform::EqualNoCase(platform::ExtensionOf(path), kFormer)) path.remove_suffix(kFormer.size());
    return platform::Exists(std::string(path) + ".MRX");
}

platform::Error LogFile::Create(const std::string& path) {
    return m_file.Open(path, platform::Access::ReadWrite, platform::Share::Read, platform::Disposition::CreateAlways);
}

std::string LogFile::OpenLogFile(std::string_view definitionFile) {
    if (definitionFile.empty()) return {};
    m_count = 0;
    m_failure = 0;
    const std::string path = PathFor(definitionFile);
    const platform::Error error = Create(path);
    return error ? Failure("Could not open the log file %s!\nERROR CODE : %d", path, error) : std::string();
}

std::string LogFile::WriteLogText(std::string_view text) {
    if (!IsOpen() || text.empty()) return {};
    std::string lines;
    std::string head = platform::Format("%05d   ", m_count++);
    for (;;) {
        const size_t end = text.find('\n');
        lines += (head + std::string(text.substr(0, end))).substr(0, kLongestLine) + "\r\n";
        // A text that ends in a line break gets one more line, of blanks alone.
        if (end == text.npos) break;
        text.remove_prefix(end + 1);
        head = std::string(22, ' ');
    }
    // Taken before the file is closed, as the move, the new file and the message need it.
    const std::string path = m_file.Path();
    platform::Error error = 0;
    // Asked before writing, so that a text is not split between two logs.
    if (m_file.Position() + lines.size() > kLongestLog) {
        const std::string former = path.substr(0, path.size() - kEnd.size()).append(kFormer).append(kEnd);
        m_file.Close();
        std::ignore = platform::Delete(former);
        std::ignore = platform::Move(path, former);  // or its lines go, so that there is room for new ones
        error = Create(path);
    }
    if (!error) error = m_file.Write(lines.data(), lines.size());
    // Success sets m_failure back to 0, so an error is told again after it. Of the results 5, 5,
    // 0, 5 the first and the last are reported.
    if (std::exchange(m_failure, error) == error || !error) return {};
    return Failure("Could not write to file %s!\nERROR CODE : %d", path, error);
}

}  // namespace mirror
