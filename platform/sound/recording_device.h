// For tests: a device that keeps what it was given to play, and when; and sounds to play.
#pragma once

#include <atomic>
#include <deque>
#include <string>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/sound/silent_device.h"
#include "platform/time/clock.h"

namespace platform {

class RecordingDevice : public SoundDevice {
public:
    struct Sound {
        SoundFormat format;
        int64_t start = 0;  // moments of the clock's counter
        int64_t end = 0;    // 0 while it plays
        std::vector<float> samples;
    };

    std::unique_ptr<SoundStream> Open(const SoundFormat& format) override {
        if (!isThere || isTaken) return nullptr;
        Sound& sound = sounds.emplace_back(Sound{format, Ticks(), 0, {}});
        ++soundCount;
        return std::make_unique<Stream>(format, sound);
    }

    bool IsThere() const override { return isThere; }

    std::deque<Sound> sounds;  // to be read while nothing plays
    std::atomic<size_t> soundCount = 0;
    bool isThere = true;
    bool isTaken = false;  // by another program

private:
    class Stream : public SilentStream {
    public:
        Stream(const SoundFormat& format, Sound& sound) : SilentStream(format), m_sound(sound) {}
        ~Stream() override { m_sound.end = Ticks(); }

        bool Write(std::span<const float> samples) override {
            m_sound.samples.insert(m_sound.samples.end(), samples.begin(), samples.end());
            return SilentStream::Write(samples);
        }

    private:
        Sound& m_sound;
    };
};

// The record that describes samples, see OpenSamples.
inline std::string WaveFormat(const SoundFormat& format, uint16_t coding, uint32_t bits) {
    ByteWriter record;
    record.Write(coding);
    record.Write(static_cast<uint16_t>(format.channels));
    record.Write(format.rate);
    record.Write(format.rate * format.channels * bits / 8);
    record.Write(static_cast<uint16_t>(format.channels * bits / 8));
    record.Write(static_cast<uint16_t>(bits));
    record.Write(uint16_t{0});
    return record.Take();
}

// A file of 16 bits.
inline std::string WaveFile(const SoundFormat& format, const std::vector<int16_t>& samples) {
    const auto size = static_cast<uint32_t>(samples.size() * 2);
    ByteWriter file;
    file.Bytes("RIFF");
    file.Write(size + 38);
    file.Bytes("WAVEfmt ");
    file.Write(uint32_t{18});
    file.Bytes(WaveFormat(format, 1, 16));
    file.Bytes("data");
    file.Write(size);
    file.Bytes({reinterpret_cast<const char*>(samples.data()), size});
    return file.Take();
}

}  // namespace platform
