// The windows of a sign: places where the pictures of other signs are seen.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "common/frame_trace.h"
#include "platform/link/parameters.h"
#include "platform/time/lock.h"
#include "services/sign/play_state.h"
#include "services/sign/playing/shown_pictures.h"

namespace signservice {

class CSign;

// How well the windows of a sign keep up: the last 255 pictures in them. The oldest record is blank at first.
class WindowTrace {
public:
    void AddTrace(const FrameTraceEntry& entry);
    int32_t GetTrace(platform::OutBytes& entries) const;  // the latest that fit; gives their number

private:
    static constexpr uint32_t kEntries = 256;

    mutable platform::Lock m_lock;
    std::vector<FrameTraceEntry> m_entries;  // none before the first window is drawn
    uint32_t m_oldest = 0;
    uint32_t m_newest = 0;
};

// Used by the frame generator's thread.
class SignWindows {
public:
    SignWindows(CSign& sign, WindowTrace& trace);  // the windows must have been read

    bool Exist() const { return m_exist; }
    void Update();  // which are open, and where
    bool AreOpen() const;

    // Of the signs in open windows, as ShownPictures tells it. The moment itself, if what was drawn last for it is not
    // what such a sign shows, which has taken that back, or somebody has moved, opened or closed a window.
    int64_t NextChange(int64_t after, int64_t before) const;
    bool AreKnownUntil(int64_t moment) const;

    void Draw(std::span<std::byte> bulbs, const ShownPicture& picture, bool followsWindow);

private:
    struct Window {
        const CSign* source = nullptr;
        int32_t row = 0;
        int32_t column = 0;
        bool isOpen = false;
        std::optional<uint64_t> drawn;  // the number of its sign's picture
    };

    CSign& m_sign;
    WindowTrace& m_trace;
    std::array<Window, kSignWindows> m_windows;
    bool m_exist = false;
    bool m_areChanged = false;  // since they were drawn last
};

}  // namespace signservice
