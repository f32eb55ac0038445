// Decoded pictures of the video library as bitmaps with 24 bits. One for each thread.
#pragma once

#include <array>
#include <cstring>

#include "platform/picture/bitmap.h"
#include "platform/picture/codec.h"

namespace platform::codec {

class FrameConverter {
public:
    bool Convert(const AVFrame& from, Bitmap& picture) {
        if (picture.Width() != from.width || picture.Height() != from.height)
            picture = Bitmap(from.width, from.height, 24);
        if (picture.IsEmpty()) return false;
        if (from.format == AV_PIX_FMT_BGR24) return Copy(from, picture);
        if (!IsReadyFor(from)) return false;
        sws_scale(m_scaler.get(), from.data, from.linesize, 0, from.height, m_room->data, m_room->linesize);
        return Copy(*m_room, picture);
    }

private:
    // The library would go on with a scaler that doesn't fit: black is 0 in some films, and 16 in others.
    bool IsReadyFor(const AVFrame& from) {
        const std::array kind{from.width, from.height, from.format, int{from.colorspace}};
        if (m_scaler && kind == m_kind) return true;
        m_kind = kind;
        // The same pixels on every processor.
        constexpr int kFlags = SWS_BILINEAR | SWS_ACCURATE_RND | SWS_BITEXACT;
        m_scaler.reset(sws_getContext(from.width, from.height, static_cast<AVPixelFormat>(from.format), from.width,
                                      from.height, AV_PIX_FMT_BGR24, kFlags, nullptr, nullptr, nullptr));
        if (!m_scaler) return false;
        MixColorsOf(from);
        // The library writes past the end of a row, so it gets room of its own.
        av_frame_unref(m_room.get());
        m_room->width = from.width;
        m_room->height = from.height;
        m_room->format = AV_PIX_FMT_BGR24;
        if (av_frame_get_buffer(m_room.get(), 0) < 0) m_scaler.reset();
        return m_scaler != nullptr;
    }

    // Brightness and hue are made of red, green and blue in several ways.
    void MixColorsOf(const AVFrame& from) {
        int *former = nullptr, *target = nullptr, range = 0, targetRange = 0, brightness = 0, contrast = 0,
            strength = 0;
        const int known = sws_getColorspaceDetails(m_scaler.get(), &former, &range, &target, &targetRange, &brightness,
                                                   &contrast, &strength);
        if (known >= 0)
            sws_setColorspaceDetails(m_scaler.get(), sws_getCoefficients(from.colorspace), range, target, targetRange,
                                     brightness, contrast, strength);
    }

    static bool Copy(const AVFrame& from, const Pixels& to) {
        for (int y = 0; y < to.height; ++y)
            std::memcpy(to.Row(y), from.data[0] + y * from.linesize[0], static_cast<size_t>(to.width) * 3);
        return true;
    }

    Owned<AVFrame> m_room{av_frame_alloc()};
    Owned<SwsContext> m_scaler;
    std::array<int, 4> m_kind{};  // of the frames that it takes
};

}  // namespace platform::codec
