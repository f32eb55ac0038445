// Rounds of pictures that show dead and weak lamps, wrong driver boards and faults of single colours. They are shown on
// a sign one after another, or stored in a sequence.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "apps/shell/diagnostics/driver_boards.h"
#include "libs/facades/sign_calls.h"
#include "libs/signpicture/sign_canvas.h"
#include "platform/window/progress.h"

namespace shell {

class LampTest {
public:
    enum Kind {
        Drivers,    // each board with its place, then the same inverted
        BrightDim,  // the same boards while the sign is dimmed in steps
        Colors,     // each colour from dark to its brightest
        Columns,    // every other column
        Gradients   // each colour, brighter from left to right
    };

    LampTest() = default;
    LampTest(Kind kind, const SignSetup& sign, DriverSize drivers) : m_kind(kind), m_sign(sign), m_drivers(drivers) {}

    // Draws picture `number`, from 0, and tells what it is. After the last one comes the first.
    std::string Draw(SignCanvas& canvas, int number) const;
    int Count() const;          // of the pictures in a sequence
    int Period() const;         // until the next picture, or the next step of dimming, in milliseconds
    uint16_t HoldTime() const;  // in a sequence, in 1/120 seconds

    struct Dimming {
        tag_LX_SIGN_DIM_MODE mode;
        int32_t level;
        std::string description;
    };
    Dimming DimmingAt(int step) const;

private:
    int MostLevel() const;
    int Channels() const;
    const char* NameOf(int channel) const;
    BulbPattern InkOf(int channel, int level) const;

    std::string DrawDrivers(SignCanvas& canvas, bool isInverted) const;
    std::string DrawColor(SignCanvas& canvas, int channel, int level) const;
    std::string DrawColumns(SignCanvas& canvas, int first) const;
    std::string DrawGradient(SignCanvas& canvas, int channel) const;

    Kind m_kind = Drivers;
    SignSetup m_sign;
    DriverSize m_drivers = kDriverSizes[0];
};

// Adds one round to a sequence, or to a new one. Gives what went wrong, for the person to read; nothing when it went
// well, and when the person has cancelled it, which leaves the file as it was.
std::string StoreLampTest(const LampTest& test, const SignSetup& sign, const std::string& path,
                          platform::Progress& progress);

// The level of each column, rising from left to right.
std::vector<int> GradientLevels(int columns, tag_LX_SIGN_COLOR color);

}  // namespace shell
