// Samples out of a sound file, or out of memory.
#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string_view>

#include "platform/sound/sound_device.h"

namespace platform {

class SoundSource {
public:
    virtual ~SoundSource() = default;

    virtual const SoundFormat& Format() const = 0;

    // Whole frames, as many as fit or are left; gives the samples written. 0 at the end, and where more is on its way.
    virtual size_t Read(std::span<float> samples) = 0;
    virtual bool IsLate() const { return false; }  // more is on its way
};

// WAV and other common kinds; the content decides. Null when the file cannot be read as a sound.
std::unique_ptr<SoundSource> OpenSoundFile(std::string_view path);

// Bare samples, described by the record of 18 bytes that stands in wave files:
//
//     0   u16  coding: 1 integers, 3 floating point, 6 A-law, 7 u-law
//     2   u16  channels
//     4   u32  frames a second
//     8   u32  bytes a second
//     12  u16  bytes of a frame
//     14  u16  bits of a sample
//     16  u16  size of what follows elsewhere
//
// The samples are copied. Null for other codings.
std::unique_ptr<SoundSource> OpenSamples(std::string_view format, std::string_view samples);

}  // namespace platform
