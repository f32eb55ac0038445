// The pictures that a sign shows and is about to show, for all who look at it: the windows of other signs, status calls
// and monitors. Its lock is the last one that anybody takes, and is held for a copy only.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/time/blocking.h"
#include "platform/time/lock.h"

namespace signservice {

struct ShownPicture {
    int64_t due = 0;  // a moment of the clock's counter
    uint32_t sequence = 0;
    std::span<const std::byte> bulbs;
    uint64_t number = 0;  // by ShownPictures: what takes the place of a picture has another one
};

class ShownPictures {
public:
    static constexpr int kPictures = 10;

    // The latest picture that is due at that moment, as `read` sees it; false, and no call, when there is none.
    template <class Read>
    bool ReadAt(int64_t moment, Read read) const {
        platform::Guard guard(m_lock);
        const ShownPicture* picture = LatestAt(moment);
        if (picture) read(*picture);
        return picture != nullptr;
    }

    // The first moment strictly between the two at which the picture changes, or `before`.
    int64_t NextChange(int64_t after, int64_t before) const;

    // Until when it is known what the sign shows: for ever while it is dark and nothing plays.
    int64_t KnownUntil() const;

    // By the frame generator. The bulbs stay where they are and unchanged until Remove.
    void Add(int slot, const ShownPicture& picture, int64_t knownUntil);
    void SetKnownUntil(int64_t moment);
    void Remove(int slot);

private:
    const ShownPicture* LatestAt(int64_t moment) const;

    mutable platform::Lock m_lock;
    std::array<ShownPicture, kPictures> m_pictures;  // without bulbs where there is none
    uint64_t m_count = 0;                            // so far
    int64_t m_knownUntil = platform::kNever;
};

}  // namespace signservice
