// Colours as settings and files of the suite hold them: 0xBBGGRR.
#pragma once

#include <QColor>
#include <cstdint>

namespace platform {

inline QColor FromStoredColor(uint32_t stored) {
    const auto part = [=](int shift) { return static_cast<int>(stored >> shift & 0xFF); };
    return {part(0), part(8), part(16)};
}

inline uint32_t ToStoredColor(const QColor& color) {
    return static_cast<uint32_t>(color.red() | color.green() << 8 | color.blue() << 16);
}

}  // namespace platform
