// The driver boards behind the lamps of a sign, and where on them a lamp is found. Places count from 1.
#pragma once

#include <string>
#include <vector>

#include "libs/facades/sign_calls.h"

namespace shell {

// Lamps that a driver board has.
struct DriverSize {
    int rows;
    int columns;
};
inline constexpr DriverSize kDriverSizes[] = {{8, 16}, {16, 32}};

struct LampPlace {
    int row = 1;
    int column = 1;

    bool operator==(const LampPlace&) const = default;
};

// Boards count down and to the right like lamps.
LampPlace DriverOf(LampPlace lamp, DriverSize size);
LampPlace PlaceOnDriver(LampPlace lamp, DriverSize size);

enum class Stride { Lamp, Driver, Edge };

// A row or a column, moved up (-1) or down (1) by a lamp or a board of that size, or as far as there are any.
int Moved(int place, int direction, Stride stride, int driver, int last);

struct DefectiveLamp {
    LampPlace lamp;
    LampPlace driver;
    LampPlace onDriver;
    bool isStuckOn = false;

    std::string Display() const;  // "Row 9    Col 17  "
    std::string Driver() const;   // "Down 2    Right 2   "
    std::string OnDriver() const;
    std::string Problem() const;
};

// What is printed for the repair.
std::vector<std::string> DefectsReport(const std::string& sign, const SignSetup& setup,
                                       const std::vector<DefectiveLamp>& lamps);

}  // namespace shell
