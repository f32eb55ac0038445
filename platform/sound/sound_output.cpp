/*
 * Moves samples from a queue of sounds into one open stream, as far as the device has room. Play
 * opens the stream when needed and queues; Feed does the moving and names the time of its next
 * call. The estimate in m_end decides when the stream may close.
 */
#include "platform/sound/sound_output.h"

#include <algorithm>

#include "platform/time/blocking.h"

namespace platform {
namespace {

constexpr size_t kSamplesAtOnce = 16'384;
constexpr int64_t kFeedPeriod = kTicksPerSecond / 20;  // a quarter of what devices hold
constexpr int64_t kTail = kTicksPerSecond / 5;         // devices may begin that late

}  // namespace

SoundOutput::SoundOutput(SoundDevice& device) : m_device(device), m_samples(kSamplesAtOnce) {}

bool SoundOutput::Play(std::unique_ptr<SoundSource> sound) {
    if (m_stream && sound->Format() != m_format) Stop();
    if (!m_stream) {
        m_format = sound->Format();
        m_stream = m_device.Open(m_format);
        if (!m_stream) return false;
    }
    m_sounds.push_back(std::move(sound));
    return true;
}

void SoundOutput::Stop() {
    m_stream.reset();
    m_sounds.clear();
    m_end = 0;
}

int64_t SoundOutput::Feed() {
    while (m_stream) {
        const int64_t now = Ticks();
        if (m_sounds.empty()) {
            // Closing the stream cuts off what is not heard yet, so it stays open for the tail.
            if (now < m_end + kTail) return m_end + kTail;
            Stop();
            break;
        }
        const size_t room = m_stream->Room();
        // Less than 10 milliseconds of room, 441 frames at 44100, is not worth a write.
        if (room < m_format.rate / 100) return now + kFeedPeriod;

        const size_t most = std::min(room, m_samples.size() / m_format.channels) * m_format.channels;
        const size_t count = m_sounds.front()->Read(std::span(m_samples).first(most));
        if (count == 0) {
            if (m_sounds.front()->IsLate()) return now + kFeedPeriod;
            m_sounds.pop_front();
        } else if (m_stream->Write(std::span(m_samples).first(count))) {
            // After a gap m_end lies in the past, so the new samples count from now.
            m_end = std::max(m_end, now) +
                    static_cast<int64_t>(count / m_format.channels) * kTicksPerSecond / m_format.rate;
        } else {
            Stop();
        }
    }
    return kNever;
}

bool SoundOutput::IsPlaying() const {
    return !m_sounds.empty() || Ticks() < m_end;
}

}  // namespace platform
