// Nobody hears it, but sounds take their time by the clock.
#pragma once

#include "platform/sound/sound_device.h"

namespace platform {

class SilentStream : public SoundStream {
public:
    explicit SilentStream(const SoundFormat& format) : m_format(format) {}

    size_t Room() override;
    bool Write(std::span<const float> samples) override;

private:
    const SoundFormat m_format;
    int64_t m_start = 0;   // when the first frame was heard
    int64_t m_frames = 0;  // written since
};

class SilentDevice : public SoundDevice {
public:
    std::unique_ptr<SoundStream> Open(const SoundFormat& format) override {
        return std::make_unique<SilentStream>(format);
    }
    bool IsThere() const override { return false; }
};

}  // namespace platform
