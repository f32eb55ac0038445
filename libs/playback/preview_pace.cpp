#include "libs/playback/preview_pace.h"

#include <algorithm>

#include "platform/time/clock.h"

namespace {

constexpr int kMostSkipped = 10;

}  // namespace

PreviewPace::PreviewPace(bool skipsPictures) : m_skipsPictures(skipsPictures), m_due(platform::Ticks()) {}

// Without skipping a preview that is late goes on from there: it would run too fast otherwise.
std::optional<int> PreviewPace::Next(int64_t time) {
    const int64_t now = platform::Ticks();
    m_due += time;
    if (m_skipsPictures && m_due <= now && m_skipped < kMostSkipped) {
        ++m_skipped;
        return std::nullopt;
    }
    m_skipped = 0;
    if (!m_skipsPictures) m_due = std::max(m_due, now);
    const int64_t wait = (m_due - now + platform::kTicksPerMillisecond / 2) / platform::kTicksPerMillisecond;
    return static_cast<int>(std::clamp<int64_t>(wait, 0, INT32_MAX));
}
