/*
 * Appends lines to a shared memory block until the room runs short, then clears it and begins at
 * its start again. The methods take one lock, which must be re-entrant, since some call
 * ClearGroupLog while they hold it. When the block could not be opened, lines are dropped.
 */
#include "services/group/group_log.h"

#include <algorithm>
#include <cstring>

#include "common/group_log.h"
#include "common/sign_groups.h"

namespace groupservice {

namespace {

constexpr size_t kLongestLine = 1023;

}  // namespace

const char* StatusText(uint32_t status) {
    return status < kGroupStatusTexts.size() - 1 ? kGroupStatusTexts[status] : " ";
}

void GroupLog::Open() {
    platform::Guard guard(m_lock);
    std::ignore = m_block.Open(kGroupLogName, kGroupLogSize);
    ClearGroupLog();
}

void GroupLog::Close() {
    platform::Guard guard(m_lock);
    m_block.Close();
}

void GroupLog::AppendGroupLog(Type type, const std::vector<std::string>& fields) {
    std::string line = std::to_string(type);
    for (const std::string& field : fields) {
        line += '\t';
        const size_t start = line.size();
        line += field.empty() ? " " : field;
        // Tabs part the fields and a line break ends the line, so neither may occur within a
        // field.
        std::replace_if(
            line.begin() + start, line.end(), [](char c) { return static_cast<uint8_t>(c) < ' '; }, ' ');
    }
    line.resize(std::min(line.size(), kLongestLine - 1));
    line += '\n';

    platform::Guard guard(m_lock);
    if (!m_block.Data()) return;
    // A line has at most 1023 bytes, so at least one zero byte remains behind the last line.
    if (m_offset > kGroupLogSize - kLongestLine - 1) ClearGroupLog();
    std::memcpy(m_block.Data() + m_offset, line.data(), line.size());
    m_offset += line.size();
}

void GroupLog::ClearGroupLog() {
    platform::Guard guard(m_lock);
    if (m_block.Data()) std::memset(m_block.Data(), 0, kGroupLogSize);
    m_offset = 0;
}

}  // namespace groupservice
