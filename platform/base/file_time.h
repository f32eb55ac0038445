// Moments as files, settings and calls carry them: UTC, in ticks of 100 ns since 1601.
#pragma once

#include <cstdint>
#include <ctime>

namespace platform {

inline constexpr int64_t kTicksPerSecond = 10'000'000;
inline constexpr int64_t kSecondsTo1970 = 11'644'473'600;

constexpr int64_t FileTimeOf(const timespec& time) {
    return (time.tv_sec + kSecondsTo1970) * kTicksPerSecond + time.tv_nsec / 100;
}

}  // namespace platform
