#include "services/group/connected_groups.h"

#include <utility>

#include "platform/base/text.h"
#include "platform/files/file.h"

namespace groupservice {

void ConnectedGroups::KeepIn(std::string file, std::function<void(const std::string& text)> tell) {
    platform::Guard guard(m_lock);
    m_file = std::move(file);
    m_tell = std::move(tell);
    std::string text;
    const platform::Error error = platform::ReadWhole(m_file, text);
    if (error != platform::kErrorFileNotFound) Tell(error);
    for (const std::string_view number : platform::Split(text, "\n")) m_groups.insert(platform::LeadingInt(number));
}

void ConnectedGroups::Add(int32_t group) {
    platform::Guard guard(m_lock);
    if (m_groups.insert(group).second) Save();
}

void ConnectedGroups::Remove(int32_t group) {
    platform::Guard guard(m_lock);
    if (m_groups.erase(group)) Save();
}

std::set<int32_t> ConnectedGroups::All() const {
    platform::Guard guard(m_lock);
    return m_groups;
}

void ConnectedGroups::Save() {
    if (m_file.empty()) return;
    std::string text;
    for (const int32_t group : m_groups) text += std::to_string(group) + "\n";
    Tell(platform::WriteWhole(m_file, text));
}

void ConnectedGroups::Tell(platform::Error error) const {
    if (error && m_tell)
        m_tell("A restart may forget which groups are connected: " + m_file + ": " +
               std::string(platform::Trim(platform::ErrorText(error))));
}

}  // namespace groupservice
