// What makes sounds heard: the machine's card, a silent device that takes as long, or a test's own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace platform {

struct SoundFormat {
    uint32_t rate = 0;  // frames a second; a frame is one sample for each channel
    uint32_t channels = 0;

    bool operator==(const SoundFormat&) const = default;
};

// Ends at once, whatever has not been heard yet, when it is destroyed.
class SoundStream {
public:
    virtual ~SoundStream() = default;

    virtual size_t Room() = 0;                               // frames that can be written without waiting
    virtual bool Write(std::span<const float> samples) = 0;  // from -1 to 1; false when the device is gone
};

// One thread uses a device and its streams.
class SoundDevice {
public:
    virtual ~SoundDevice() = default;

    // Null when the device does not play that format, or is taken.
    virtual std::unique_ptr<SoundStream> Open(const SoundFormat& format) = 0;

    virtual bool IsThere() const { return true; }  // false for good: open the machine's device anew
};

// The card, if there is one. A driven clock gets the silent device, which keeps to it. May take a moment.
std::shared_ptr<SoundDevice> OpenSoundDevice();

// What OpenSoundDevice gives from now on; null brings back the machine's own.
void SetSoundDevice(std::shared_ptr<SoundDevice> device);

}  // namespace platform
