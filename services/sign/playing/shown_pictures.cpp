/*
 * Keeps the pictures of a sign in slots under one lock and finds the one due at a moment or the
 * next to come; a slot without bulbs counts as empty.
 */
#include "services/sign/playing/shown_pictures.h"

#include <algorithm>

namespace signservice {

// Takes no lock: ReadAt holds it for as long as the pointer is used. Of two with the same moment,
// the lower slot wins.
const ShownPicture* ShownPictures::LatestAt(int64_t moment) const {
    const ShownPicture* latest = nullptr;
    for (const ShownPicture& picture : m_pictures) {
        if (!picture.bulbs.empty() && picture.due <= moment && (!latest || picture.due > latest->due))
            latest = &picture;
    }
    return latest;
}

int64_t ShownPictures::NextChange(int64_t after, int64_t before) const {
    platform::Guard guard(m_lock);
    for (const ShownPicture& picture : m_pictures) {
        if (!picture.bulbs.empty() && picture.due > after) before = std::min(before, picture.due);
    }
    return before;
}

int64_t ShownPictures::KnownUntil() const {
    platform::Guard guard(m_lock);
    return m_knownUntil;
}

void ShownPictures::Add(int slot, const ShownPicture& picture, int64_t knownUntil) {
    platform::Guard guard(m_lock);
    m_pictures[slot] = picture;
    m_pictures[slot].number = ++m_count;
    m_knownUntil = knownUntil;
}

void ShownPictures::SetKnownUntil(int64_t moment) {
    platform::Guard guard(m_lock);
    m_knownUntil = moment;
}

void ShownPictures::Remove(int slot) {
    platform::Guard guard(m_lock);
    // Once this returns, no ReadAt is still reading the bulbs.
    m_pictures[slot] = {};
}

}  // namespace signservice
