// A controller card without the hardware. It answers the driver as a real one does, checks what it is sent, and keeps
// what its sign shows.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "common/sign_types.h"
#include "driver/card/lamps.h"
#include "driver/card/register_window.h"

// Everything public may be called by any thread.
//
// As for a real card, the program knows how the sections of a sign lie, where the driver tells only their sizes: they
// stand side by side with a program that contains kAbreast, and below each other with any other.
class VirtualCard : public RegisterWindow {
public:
    static constexpr std::string_view kAbreast = "abreast";

    // `identification` is what the jumpers set. A card without options is an older one: it learns the sections of its
    // sign only, and its dimming with the pictures.
    explicit VirtualCard(uint8_t identification = 0, uint8_t options = 0x04);

    // What the lamps show: weak ones are darker than they were told to be, and corrections make up for it. Where faces
    // differ, it is the first one that is switched on.
    SignPicture Picture() const;
    void SetWeakLamps(std::span<const WeakLamps> weak);  // from the next picture on

    std::array<uint8_t, 4> Dimming() const;  // brightness up to 0xFF; 0x80 leaves it to the photocell of the sign
    uint8_t Faces() const;                   // bit 0 is face A
    // The bulbs that last calibrated a face, 0 to 7, in these bits of a colour component.
    std::vector<std::byte> Calibration(int face, uint8_t component) const;

    // Called with every picture as it appears, and again when corrections change it, on the driver's thread; must be
    // quick and not ask the card.
    void Watch(std::function<void(const SignPicture&)> viewer);

    void SetPhotocell(uint8_t reading);
    void SetTemperature(int celsius);

    void SetAnswerTime(int milliseconds);  // kForever for a card that is dead
    void SetRefusesPrograms(bool refuses);

private:
    uint32_t Read32(uint32_t offset) override;
    uint16_t Read16(uint32_t offset) override;
    void Write32(uint32_t offset, uint32_t value) override;
    void Write16(uint32_t offset, uint16_t value) override;
    uint32_t ShareMemory(std::span<std::byte> memory) override;

    bool HasAnswered() const;
    void Control(uint16_t resets);
    void Reset();
    uint32_t Execute(uint32_t command);
    std::optional<std::span<const std::byte>> Fetch() const;
    std::optional<std::span<const std::byte>> FetchAfterSync() const;
    bool LoadProgram(uint8_t sum);
    bool SetSections(uint8_t sum, uint8_t line);
    bool SetConfiguration(uint8_t sum, bool isPacked);
    void TakeLongConfiguration(uint8_t mark, uint8_t byte);
    void SetSize(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR colour, bool isPacked);
    bool Show();
    uint32_t BitsPerBulb(size_t size) const;
    tag_LX_SIGN_COLOR ColourOf(uint32_t bits) const;
    bool ReadDimming();
    bool Calibrate(uint8_t component);
    void ShineAgain();

    mutable std::mutex m_lock;
    const uint8_t m_identification;
    const uint8_t m_options;

    std::array<std::byte, 64> m_registers{};
    std::span<const std::byte> m_memory;  // of the driver
    int64_t m_answersAt;                  // a moment of the clock's counter
    int m_answerTime = 0;
    bool m_refusesPrograms = false;
    bool m_hasProgram = false;
    bool m_isAbreast = false;  // the sections of the program's signs stand side by side, not below each other
    std::vector<std::byte> m_longConfiguration;

    tag_LX_SIGN_COLOR m_colour = LX_NO_COLOR;  // as the driver tells it
    bool m_isPacked = false;                   // pixels rather than planes
    SignPicture m_picture;
    std::vector<std::byte> m_sent;  // the bulbs of the picture as they came, where the lamps show something else
    Lamps m_lamps;
    bool m_areLampsPrepared = false;  // for this sign, face and corrections
    std::array<uint8_t, 4> m_dimming{0xFF, 0xFF, 0xFF, 0xFF};
    uint8_t m_faces = 0xFF;
    std::map<std::pair<int, uint8_t>, std::vector<std::byte>> m_calibration;
    std::function<void(const SignPicture&)> m_viewer;
};
