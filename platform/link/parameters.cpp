/*
 * Fills a caller's buffer within its fixed room, as raw bytes, as one text or line by line.
 */
#include "platform/link/parameters.h"

namespace platform {

bool OutBytes::SetBytes(Bytes bytes) {
    m_bytes.clear();
    if (bytes.size() > m_room) return false;
    m_bytes = bytes;
    return true;
}

bool OutBytes::SetText(std::string_view text) {
    bool fits = text.size() < m_room;
    m_bytes.clear();
    if (fits) m_bytes = text;
    if (m_room) m_bytes += '\0';
    return fits;
}

bool OutBytes::AddLine(std::string_view line) {
    size_t used = m_bytes.empty() ? 0 : m_bytes.size() - 1;
    // After "abc", `used` is 3 and "defg" needs 4 + 3 + 2 = 9 bytes, with line feed and zero.
    if (line.size() + used + 2 > m_room) {
        if (m_bytes.empty()) SetText({});
        return false;
    }
    m_bytes.resize(used);
    if (used) m_bytes += '\n';
    m_bytes += line;
    m_bytes += '\0';
    return true;
}

}  // namespace platform
