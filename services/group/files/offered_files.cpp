/*
 * Keeps for each place the version that was asked for last, and lets an earlier request pass only
 * if it is for that same version.
 */
#include "services/group/files/offered_files.h"

namespace groupservice {

namespace {

constexpr size_t kMostKept = 100'000;

}  // namespace

bool OfferedFiles::Offer(const Place& place, int64_t asked, const FileVersion& version) {
    platform::Guard guard(m_lock);
    // Only a new place empties a full table; a known one is updated in it.
    if (m_last.size() >= kMostKept && !m_last.contains(place)) m_last.clear();
    auto& last = m_last[place];
    if (asked < last.first) return version == last.second;
    last = {asked, version};
    return true;
}

}  // namespace groupservice
