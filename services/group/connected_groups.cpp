/*
 * Keeps a set of group numbers under one lock and mirrors it in a text file, one number to a line;
 * Add and Remove note a change only where the set really changed.
 */
#include "services/group/connected_groups.h"

#include "platform/base/text.h"

namespace groupservice {

void ConnectedGroups::KeepIn(const std::string& path, const KeptFile::Tell& tell) {
    platform::Guard guard(m_lock);
    const std::string text = m_file.Open(path, "A restart may forget which groups are connected", tell);
    for (const std::string_view number : platform::Split(text, "\n")) m_groups.insert(platform::LeadingInt(number));
}

void ConnectedGroups::Add(int32_t group) {
    platform::Guard guard(m_lock);
    if (m_groups.insert(group).second) m_file.Change();
    Save();
}

void ConnectedGroups::Remove(int32_t group) {
    platform::Guard guard(m_lock);
    if (m_groups.erase(group)) m_file.Change();
    Save();
}

std::set<int32_t> ConnectedGroups::All() const {
    platform::Guard guard(m_lock);
    return m_groups;
}

void ConnectedGroups::Save() {
    // Add and Remove come here with the lock held, so one thread must be able to take it twice.
    platform::Guard guard(m_lock);
    if (!m_file.TakeChanges()) return;
    std::string text;
    for (const int32_t group : m_groups) text += std::to_string(group) + "\n";
    m_file.Write(text);
}

}  // namespace groupservice
