#include "platform/sound/sound_card.h"

#include <atomic>
#include <string_view>

#include <alsa/asoundlib.h>
#include <portaudio.h>

namespace platform {
namespace {

constexpr double kLatency = 0.2;  // seconds that are written ahead

class CardStream : public SoundStream {
public:
    CardStream(PaStream* stream, uint32_t channels, bool& isThere)
        : m_stream(stream), m_channels(channels), m_isThere(isThere) {}
    ~CardStream() override {
        Pa_AbortStream(m_stream);
        Pa_CloseStream(m_stream);
    }

    size_t Room() override {
        const long room = Pa_GetStreamWriteAvailable(m_stream);
        return room < 0 ? SIZE_MAX : static_cast<size_t>(room);  // Write tells what is wrong
    }

    bool Write(std::span<const float> samples) override {
        const PaError error = Pa_WriteStream(m_stream, samples.data(), samples.size() / m_channels);
        m_isThere = error == paNoError || error == paOutputUnderflowed;
        return m_isThere;
    }

private:
    PaStream* const m_stream;
    const uint32_t m_channels;
    bool& m_isThere;  // the card's
};

class Card : public SoundDevice {
public:
    explicit Card(PaDeviceIndex device) : m_device(device) {}
    ~Card() override { Pa_Terminate(); }

    std::unique_ptr<SoundStream> Open(const SoundFormat& format) override {
        const PaStreamParameters parameters{m_device, static_cast<int>(format.channels), paFloat32, kLatency, nullptr};
        PaStream* stream = nullptr;
        const PaError error = Pa_OpenStream(&stream, nullptr, &parameters, format.rate, paFramesPerBufferUnspecified,
                                            paNoFlag, nullptr, nullptr);
        if (error != paNoError) {
            m_isThere = error == paInvalidSampleRate || error == paInvalidChannelCount || error == paDeviceUnavailable;
            return nullptr;
        }
        auto opened = std::make_unique<CardStream>(stream, format.channels, m_isThere);
        return Pa_StartStream(stream) == paNoError ? std::move(opened) : nullptr;
    }

    bool IsThere() const override { return m_isThere; }

private:
    const PaDeviceIndex m_device;
    bool m_isThere = true;
};

void DropAlsaText(const char*, int, const char*, int, const char*, ...) {}

// PortAudio ends the whole program where the system names no devices: its list cannot be read while too many files are
// open.
bool AreDevicesNamed() {
    snd_config_t* names = nullptr;
    if (snd_config_update() >= 0 && snd_config_search(snd_config, "pcm", &names) == 0) return true;
    snd_config_update_free_global();  // or the empty list would be kept
    return false;
}

bool HasCard() {
    int card = -1;
    return snd_card_next(&card) == 0 && card >= 0;
}

// Services have no part in the sound of a desktop. "sysdefault" leads them to its card, and takes every format there;
// the next best device would be the bare card, which takes few.
PaDeviceIndex FindDevice() {
    const PaDeviceIndex first = Pa_GetDefaultOutputDevice();
    const auto is = [](PaDeviceIndex device, std::string_view name) { return Pa_GetDeviceInfo(device)->name == name; };
    if (first == paNoDevice || is(first, "default")) return first;
    for (PaDeviceIndex device = 0; device < Pa_GetDeviceCount(); ++device)
        if (is(device, "sysdefault")) return device;
    return first;
}

}  // namespace

// PortAudio also looks for a JACK server, whose library takes a lock that all programs of the computer share. One that
// is killed at that moment would leave every other without sound, and waiting for ever. So it finds no server.
extern "C" [[gnu::visibility("default")]] void* jack_client_open(const char*, int, int*, ...);
void* jack_client_open(const char*, int, int*, ...) {
    return nullptr;
}

std::shared_ptr<SoundDevice> OpenSoundCard() {
    snd_lib_error_set_handler(DropAlsaText);  // it prints what it misses while it looks for devices
    // To look at all devices costs memory that is never given back, where a desktop's own can't be reached. So who asks
    // again and again without any card is told at once.
    static std::atomic<bool> wasInVain = false;
    if ((wasInVain && !HasCard()) || !AreDevicesNamed() || Pa_Initialize() != paNoError) return nullptr;
    const PaDeviceIndex device = FindDevice();
    wasInVain = device == paNoDevice;
    if (!wasInVain) return std::make_shared<Card>(device);
    Pa_Terminate();
    return nullptr;
}

}  // namespace platform
