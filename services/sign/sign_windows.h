// The windows of a sign: places where the pictures of other signs are seen.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/link/parameters.h"
#include "platform/time/lock.h"
#include "services/sign/shown_pictures.h"

class CSign;

// How well the windows keep up with their signs: the last 255 pictures that were seen in them.
//
//     0     u32  sequence number of the picture that the window is on
//     4     u32  that of the picture in the window
//     8     u32  1 when the former was made only because the latter changed
//     12    u32  window, from 1
//     16    i64  when the picture that the window is on is due
//     24    i64  when the picture in the window is
//     32    i64  when the window was drawn
//     40    i64  ticks a second
//     48    16 bytes of zeros
//
// The oldest record is blank at first.
class WindowTrace {
public:
    void Add(int window, const ShownPicture& on, const ShownPicture& in, bool followsWindow);
    int32_t Get(platform::OutBytes& records) const;  // the latest ones; gives their number

private:
    static constexpr uint32_t kRecords = 256;
    static constexpr size_t kRecordSize = 64;

    mutable platform::Lock m_lock;
    std::vector<char> m_records;  // none before the first window is drawn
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

    // Of the signs in open windows, as ShownPictures tells it.
    int64_t NextChange(int64_t after, int64_t before) const;
    bool AreKnownUntil(int64_t moment) const;

    void Draw(std::span<std::byte> bulbs, const ShownPicture& picture, bool followsWindow) const;

private:
    struct Window {
        const CSign* source = nullptr;
        int32_t row = 0;
        int32_t column = 0;
        bool isOpen = false;
    };

    CSign& m_sign;
    WindowTrace& m_trace;
    std::array<Window, 16> m_windows;
    bool m_exist = false;
};
