/*
 * Decodes sound files and bare samples to floats with libsndfile. Both ways end in Decoded, which
 * owns the descriptor together with the library's handle; bare samples are first copied to a file
 * in memory to get one. What cannot be opened, or has too many channels or too high a rate, gives
 * null.
 */
#include "platform/sound/sound_source.h"

#include <algorithm>
#include <utility>

#include <sndfile.h>
#include <sys/mman.h>

#include "platform/base/bytes.h"
#include "platform/base/descriptor.h"
#include "platform/files/file.h"

namespace platform {
namespace {

constexpr int kMostChannels = 8;
constexpr int kHighestRate = 384'000;

// Holds what it reads from: a file of the disk or of memory.
template <class Holder>
class Decoded : public SoundSource {
public:
    static std::unique_ptr<SoundSource> Open(Holder holder, int descriptor, SF_INFO info = {}) {
        // SF_FALSE leaves the descriptor to the holder, which closes it on failure too; otherwise
        // it would be closed twice.
        SNDFILE* sound = sf_open_fd(descriptor, SFM_READ, &info, SF_FALSE);
        if (!sound) return nullptr;
        // Made before the limits are checked, so that its destructor closes the handle of a sound
        // that is refused.
        std::unique_ptr<Decoded> decoded(new Decoded(std::move(holder), sound, info));
        const bool isPlayable = info.channels >= 1 && info.channels <= kMostChannels && info.samplerate >= 1 &&
                                info.samplerate <= kHighestRate;
        return isPlayable ? std::move(decoded) : nullptr;
    }
    // Runs before the members are destroyed, so the descriptor is still open while the library
    // lets go of it.
    ~Decoded() override { sf_close(m_sound); }

    const SoundFormat& Format() const override { return m_format; }

    size_t Read(std::span<float> samples) override {
        const auto frames = static_cast<sf_count_t>(samples.size() / m_format.channels);
        // The library counts frames, callers count samples: 16384 stereo samples are asked for as
        // 8192 frames. A negative result counts as the end.
        return static_cast<size_t>(std::max<sf_count_t>(sf_readf_float(m_sound, samples.data(), frames), 0)) *
               m_format.channels;
    }

private:
    Decoded(Holder holder, SNDFILE* sound, const SF_INFO& info)
        : m_holder(std::move(holder)),
          m_sound(sound),
          m_format{static_cast<uint32_t>(info.samplerate), static_cast<uint32_t>(info.channels)} {}

    Holder m_holder;
    SNDFILE* m_sound;
    SoundFormat m_format;
};

constexpr struct {
    uint16_t coding, bits;
    int format;
} kCodings[] = {
    {1, 8, SF_FORMAT_PCM_U8}, {1, 16, SF_FORMAT_PCM_16}, {1, 24, SF_FORMAT_PCM_24}, {1, 32, SF_FORMAT_PCM_32},
    {3, 32, SF_FORMAT_FLOAT}, {3, 64, SF_FORMAT_DOUBLE}, {6, 8, SF_FORMAT_ALAW},    {7, 8, SF_FORMAT_ULAW},
};

}  // namespace

std::unique_ptr<SoundSource> OpenSoundFile(std::string_view path) {
    File file;
    if (file.Open(path, Access::Read, Share::Read)) return nullptr;
    // Taken before the move, after which the file no longer holds it.
    const int descriptor = file.Descriptor();
    return Decoded<File>::Open(std::move(file), descriptor);
}

std::unique_ptr<SoundSource> OpenSamples(std::string_view format, std::string_view samples) {
    if (format.size() < 18) return nullptr;
    SF_INFO info{};
    info.channels = Load16(format.data() + 2);
    // A rate beyond the range of int would turn negative in the cast. Capped at 384001, it is
    // still refused by Decoded.
    info.samplerate = static_cast<int>(std::min<uint32_t>(Load32(format.data() + 4), kHighestRate + 1));
    for (const auto& known : kCodings) {
        // Bare samples have no header, so the library must be told the layout: coding 1 with 16
        // bits gives signed little-endian samples. An unlisted pair leaves the format 0.
        if (known.coding == Load16(format.data()) && known.bits == Load16(format.data() + 14))
            info.format = known.format | SF_FORMAT_RAW | SF_ENDIAN_LITTLE;
    }
    if (info.format == 0) return nullptr;

    OwnedFd memory(memfd_create("sound", MFD_CLOEXEC));
    // Writing at offset 0 with pwrite does not move the file position, so decoding begins at the
    // first sample.
    if (!memory || pwrite(*memory, samples.data(), samples.size(), 0) != static_cast<ssize_t>(samples.size()))
        return nullptr;
    const int descriptor = *memory;
    return Decoded<OwnedFd>::Open(std::move(memory), descriptor, info);
}

}  // namespace platform
