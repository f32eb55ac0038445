// The pictures that a sign shows and is about to show, for all who look at it: the windows of other signs, status calls
// and monitors. Its lock is the last one that anybody takes, and is held for a copy only.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "platform/time/lock.h"

struct ShownPicture {
    int64_t due = 0;  // a moment of the clock's counter
    uint32_t sequence = 0;
    std::span<const std::byte> bulbs;
};

class ShownPictures {
public:
    static constexpr int kPictures = 10;

    // The latest picture that is due at that moment, as `read` sees it; false, and no call, when there is none.
    bool ReadAt(int64_t moment, const std::function<void(const ShownPicture&)>& read) const;

    // The first moment strictly between the two at which the picture changes, or `before`.
    int64_t NextChange(int64_t after, int64_t before) const;

    // Until when it is known what the sign shows. A dark sign without a sequence is known for ever.
    int64_t KnownUntil() const;

    // By the frame generator. The bulbs stay where they are and unchanged until Remove.
    void Add(int slot, const ShownPicture& picture, int64_t knownUntil);
    void Remove(int slot);
    void SetDark();

private:
    struct Slot {
        bool isShown = false;
        ShownPicture picture;
    };

    mutable platform::Lock m_lock;
    std::array<Slot, kPictures> m_slots;
    int64_t m_knownUntil = 0;
};
