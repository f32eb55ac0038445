// Plays sounds on a device, one after another. It has no thread: whoever owns it feeds it until it is done.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <vector>

#include "platform/sound/sound_device.h"
#include "platform/sound/sound_source.h"

namespace platform {

class SoundOutput {
public:
    explicit SoundOutput(SoundDevice& device);

    // After those that play; one with another format ends them. False when the device does not take it.
    bool Play(std::unique_ptr<SoundSource> sound);
    void Stop();

    // Hands the device what it has room for. Gives the moment of the clock's counter at which to call it again, the
    // last there is when nothing plays.
    int64_t Feed();

    size_t SoundsLeft() const { return m_sounds.size(); }  // that the device was not given as a whole
    bool IsPlaying() const;

private:
    SoundDevice& m_device;
    SoundFormat m_format;
    std::unique_ptr<SoundStream> m_stream;
    std::deque<std::unique_ptr<SoundSource>> m_sounds;
    std::vector<float> m_samples;
    int64_t m_end = 0;  // when all that was written will have been heard
};

}  // namespace platform
