/*
 * Counts frames against the clock instead of playing them: Write adds to the count, and Room takes
 * off what the time since the start has used up.
 */
#include "platform/sound/silent_device.h"

#include <algorithm>

#include "platform/time/clock.h"

namespace platform {
namespace {

constexpr int64_t kBuffersASecond = 5;

}  // namespace

size_t SilentStream::Room() {
    const int64_t heard = (Ticks() - m_start) * m_format.rate / kTicksPerSecond;
    if (heard >= m_frames) m_frames = 0;  // it ran dry, or did not begin yet
    const int64_t waiting = m_frames == 0 ? 0 : m_frames - heard;
    // At 44100 frames a second 8820 fit; with 8820 written and 0.1 seconds gone, there is room for
    // 4410.
    return static_cast<size_t>(std::max<int64_t>(m_format.rate / kBuffersASecond - waiting, 0));
}

bool SilentStream::Write(std::span<const float> samples) {
    if (m_frames == 0) m_start = Ticks();
    m_frames += static_cast<int64_t>(samples.size() / m_format.channels);
    return true;
}

}  // namespace platform
