/*
 * Hands out the lines of a shared log one by one, and starts over when the last one no longer
 * stands where it was read.
 */
#include "apps/viewers/groups/log_reader.h"

#include <string_view>

#include "common/group_log.h"

namespace groupmonitor {

std::optional<std::string> LogReader::Next() {
    if (!m_log.Data() && m_log.Open(kGroupLogName, kGroupLogSize, false)) return std::nullopt;
    const std::string_view log(reinterpret_cast<const char*>(m_log.Data()), m_log.Size());
    // After "abc\n" at the start, the offset is 4 and bytes 0 to 3 must still hold that line.
    if (log.substr(m_offset - m_last.size(), m_last.size()) != m_last) {
        m_offset = 0;
        m_last.clear();
    }
    constexpr std::string_view kEnds("\n\0", 2);
    const size_t end = log.find_first_of(kEnds, m_offset);
    // A zero byte before a line break means an unfinished line: the offset stays, and a later call
    // reads it whole.
    if (end == log.npos || log[end] == '\0') return std::nullopt;
    m_last = log.substr(m_offset, end + 1 - m_offset);
    m_offset = end + 1;
    return m_last.substr(0, m_last.size() - 1);
}

}  // namespace groupmonitor
