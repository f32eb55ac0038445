/*
 * Merges what other signs show into the picture of this sign. Update takes over from the sign's
 * state which windows are open and where, NextChange tells when a new picture is needed, and Draw
 * merges the sources and notes the number of each picture it used. NextChange compares these
 * numbers later. Each merged window leaves an entry in the trace, a ring of the latest ones.
 */
#include "services/sign/playing/sign_windows.h"

#include <algorithm>
#include <string>

#include "libs/playback/window_merge.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

void WindowTrace::AddTrace(const FrameTraceEntry& entry) {
    platform::Guard guard(m_lock);
    // Changes the size at the first entry only, so a trace without entries takes no memory for
    // them.
    m_entries.resize(kEntries);
    m_newest = (m_newest + 1) % kEntries;
    // The ring is full: the oldest entry gives way to the new one. With 8 entries, newest going
    // from 5 to 6 moves oldest from 6 to 7, and the count stays 8.
    if (m_newest == m_oldest) m_oldest = (m_oldest + 1) % kEntries;
    m_entries[m_newest] = entry;
}

int32_t WindowTrace::GetTrace(platform::OutBytes& entries) const {
    platform::Guard guard(m_lock);
    if (m_entries.empty()) return 0;
    const uint32_t count = (m_newest + kEntries - m_oldest) % kEntries + 1;
    const auto wanted = static_cast<uint32_t>(std::min<size_t>(entries.Room() / sizeof(FrameTraceEntry), count));
    std::string latest;
    for (uint32_t i = 0; i < wanted; ++i) {
        // Oldest first, up to the newest. With 8 entries, newest at 2 and 3 wanted, it reads 0, 1
        // and 2; adding kEntries keeps the difference from going below zero.
        const FrameTraceEntry& entry = m_entries[(m_newest + kEntries - wanted + 1 + i) % kEntries];
        latest.append(reinterpret_cast<const char*>(&entry), sizeof entry);
    }
    entries.SetBytes(latest);
    return static_cast<int32_t>(wanted);
}

SignWindows::SignWindows(CSign& sign, WindowTrace& trace) : m_sign(sign), m_trace(trace) {
    const auto state = sign.State().Hold();
    for (size_t i = 0; i < m_windows.size(); ++i) {
        const std::string& name = state->windows[i].sign;
        // Looked up once, here. A window whose sign is not found has no source and never opens.
        m_windows[i].source = name.empty() ? nullptr : sign.Service().FindSign(name);
        m_exist = m_exist || m_windows[i].source;
    }
}

void SignWindows::Update() {
    if (!m_exist) return;
    const auto state = m_sign.State().Hold();
    const bool isCovered = state->current.file == kHandedOverPicture;  // whose program needs all of the sign
    for (size_t i = 0; i < m_windows.size(); ++i) {
        const CSignWindow& now = state->windows[i];
        Window& window = m_windows[i];
        const bool isOpen = now.isEnabled && window.source && !isCovered;
        // Only added to, so that a change stays noted over several updates until Draw. A closed
        // window that moves changes nothing.
        m_areChanged |= isOpen != window.isOpen || (isOpen && (now.row != window.row || now.column != window.column));
        window.row = now.row;
        window.column = now.column;
        window.isOpen = isOpen;
    }
}

bool SignWindows::AreOpen() const {
    return m_exist && std::ranges::any_of(m_windows, &Window::isOpen);
}

int64_t SignWindows::NextChange(int64_t after, int64_t before) const {
    if (!m_exist) return before;
    if (m_areChanged) return std::min(before, after);
    for (const Window& window : m_windows) {
        if (!window.isOpen) continue;
        const ShownPictures& pictures = window.source->FrameGen().Pictures();
        before = pictures.NextChange(after, before);
        if (!window.drawn) continue;
        pictures.ReadAt(after, [&](const ShownPicture& source) {
            // Another picture may have been added with a moment that has already passed. The
            // search above looks only after `after` and would miss it, but its number differs from
            // the one drawn.
            if (source.number != window.drawn) before = std::min(before, after);
        });
    }
    return before;
}

bool SignWindows::AreKnownUntil(int64_t moment) const {
    return !m_exist || std::ranges::all_of(m_windows, [&](const Window& window) {
        return !window.isOpen || window.source->FrameGen().Pictures().KnownUntil() >= moment;
    });
}

// The first window lies on top.
void SignWindows::Draw(std::span<std::byte> bulbs, const ShownPicture& picture, bool followsWindow) {
    m_areChanged = false;
    for (int i = static_cast<int>(m_windows.size()) - 1; i >= 0; --i) {
        Window& window = m_windows[i];
        window.drawn.reset();
        if (!window.isOpen) continue;
        ShownPicture seen;
        // The merge happens under the lock of the source's pictures, since their bulbs may go once
        // it is released. Of `seen`, only the numbers and the moment are used afterwards.
        const bool isSeen = window.source->FrameGen().Pictures().ReadAt(picture.due, [&](const ShownPicture& source) {
            MergeWindow(bulbs, m_sign.Config(), source.bulbs, window.source->Config(), window.row, window.column);
            seen = source;
        });
        if (!isSeen) continue;
        window.drawn = seen.number;
        // Outside ReadAt, because the trace takes a lock of its own and that of the pictures has
        // to be the last one taken.
        m_trace.AddTrace({.sequence = picture.sequence,
                          .sourceSequence = seen.sequence,
                          .followsWindow = followsWindow,
                          .window = static_cast<uint32_t>(i) + 1,
                          .due = picture.due,
                          .sourceDue = seen.due,
                          .drawn = platform::Ticks(),
                          .ticksPerSecond = platform::kTicksPerSecond,
                          .unused = {}});
    }
}

}  // namespace signservice
