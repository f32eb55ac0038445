// Which pictures of a film a sign shows, and for how long each. The film lasts as long there as everywhere else, and so
// keeps up with its sound, though frames stay for whole ticks and signs show only so many pictures a second.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "common/frame_records.h"

class FilmFrames {
public:
    FilmFrames() : FilmFrames(0, 1, 1, 0) {}
    // `length` pictures, rate / scale a second, for a sign that shows at most `mostPerSecond`; 0 counts as 30.
    FilmFrames(uint32_t length, uint32_t rate, uint32_t scale, uint32_t mostPerSecond)
        : m_length(length),
          m_perPicture(std::min(double{kFrameTicksPerSecond} * scale / std::max(rate, 1u), kLongest)) {
        const double shortest = double{kFrameTicksPerSecond} / (mostPerSecond ? mostPerSecond : 30);
        m_shortest = static_cast<uint32_t>(std::ceil(shortest));
        m_keepsSignsPace = m_perPicture == shortest;
        // Every picture, or every second one, moves more smoothly than as many as possible.
        const double several = std::round(m_shortest / m_perPicture) * m_perPicture;
        m_perFrame =
            m_keepsSignsPace || m_perPicture >= m_shortest ? m_perPicture : std::max<double>(several, m_shortest);
    }

    uint32_t Count() const {
        return m_length ? std::max(static_cast<uint32_t>(m_length * m_perPicture / m_perFrame + kRounding), 1u) : 0;
    }

    // All are counted from 0.
    uint32_t PictureOf(uint32_t frame) const {
        return std::min(static_cast<uint32_t>(std::round(frame * m_perFrame / m_perPicture)), m_length - 1);
    }

    // In ticks. Those of all frames together are the time of the film.
    uint32_t HoldTime(uint32_t frame) const {
        if (m_keepsSignsPace) return static_cast<uint32_t>(m_perFrame);  // the sign makes up for the rest
        const double end = frame + 1 < Count() ? (frame + 1) * m_perFrame : m_length * m_perPicture;
        return std::max(static_cast<uint32_t>(std::round(end) - std::round(frame * m_perFrame)), m_shortest);
    }

private:
    static constexpr double kLongest = UINT32_MAX / 1000;  // of one picture, in ticks
    static constexpr double kRounding = 1e-6;

    uint32_t m_length;
    double m_perPicture;  // ticks
    double m_perFrame;
    uint32_t m_shortest;  // that a frame may stay
    bool m_keepsSignsPace;
};
