#include "platform/picture/cinepak.h"

#include <algorithm>
#include <cstring>

#include "platform/base/bytes.h"
#include "platform/picture/codec.h"

namespace platform {
namespace {

using codec::Owned;

// A codec that is ready for one picture of that size, or null.
Owned<AVCodecContext> OpenCodec(const AVCodec* type, int width, int height, AVDictionary** options = nullptr) {
    codec::Silence();
    Owned<AVCodecContext> context(type ? avcodec_alloc_context3(type) : nullptr);
    if (!context) return {};
    context->width = width;
    context->height = height;
    context->pix_fmt = AV_PIX_FMT_RGB24;
    context->time_base = {1, 30};
    context->gop_size = 1;
    context->thread_count = 1;
    context->flags |= AV_CODEC_FLAG_QSCALE;
    context->global_quality = 1;  // the best one
    if (avcodec_open2(context.get(), type, options) < 0) return {};
    return context;
}

// The encoder rounds down, by which red and blue lose more than a level each time that a picture is packed. With one
// more they stay within three levels for good, and black stays black.
void ToRgb(const ConstPixels& picture, int y, uint8_t* rgb) {
    const auto raised = [](uint8_t level) { return static_cast<uint8_t>(std::min(level + 1, 255)); };
    for (int x = 0; x < picture.width; ++x, rgb += 3) {
        const Color color = ColorOf(GetPixel(picture, x, y), picture.bits);
        rgb[0] = raised(color.red);
        rgb[1] = color.green;
        rgb[2] = raised(color.blue);
    }
}

// The nearest of the 32 levels that a pixel of 16 bits has, in the upper bits.
uint8_t NearestLevel(uint8_t level) {
    return static_cast<uint8_t>((level * 31 + 127) / 255 << 3);
}

void FromRgb(const uint8_t* rgb, int width, int bits, uint8_t* to) {
    for (int x = 0; x < width; ++x, rgb += 3) {
        if (bits == 16) {
            const Color color{NearestLevel(rgb[2]), NearestLevel(rgb[1]), NearestLevel(rgb[0])};
            Store16(to + x * 2, static_cast<uint16_t>(PixelOf(color, bits)));
        } else {
            const uint32_t pixel = PixelOf({rgb[2], rgb[1], rgb[0]}, bits);
            std::memcpy(to + x * 3, &pixel, 3);
        }
    }
}

// A frame begins with flags, its length (24 bits), width, height and the number of its strips (16 bits each); a strip
// with 10 or 11 hexadecimal. What lies behind that length is none of the frame. Empty when it is damaged.
std::string_view FrameIn(std::string_view bytes) {
    constexpr size_t kHead = 10, kStripHead = 12;
    if (bytes.size() < kHead + kStripHead) return {};
    const auto at = [&](size_t index) { return static_cast<uint8_t>(bytes[index]); };
    const size_t length = size_t{at(1)} << 16 | size_t{at(2)} << 8 | at(3);
    const bool hasStrip = at(8) + at(9) > 0 && (at(kHead) == 0x10 || at(kHead) == 0x11);
    return hasStrip && length <= bytes.size() ? bytes.substr(0, length) : std::string_view();
}

bool HasColors(const ConstPixels& picture) {
    return picture.width > 0 && picture.height > 0 && (picture.bits == 16 || picture.bits == 24);
}

}  // namespace

std::string EncodeCinepak(const ConstPixels& picture) {
    if (!HasColors(picture) || picture.width % 4 || picture.height % 4) return {};
    // Left alone, the encoder tries one to three strips and keeps the smallest result, at four times the time. Four
    // look better than any of those and cost a few bytes. A strip is at least one block of four rows high.
    const int strips = std::min(4, picture.height / 4);
    AVDictionary* options = nullptr;
    av_dict_set_int(&options, "min_strips", strips, 0);
    av_dict_set_int(&options, "max_strips", strips, 0);
    av_dict_set_int(&options, "max_extra_cb_iterations", 0, 0);
    Owned<AVCodecContext> encoder =
        OpenCodec(avcodec_find_encoder(AV_CODEC_ID_CINEPAK), picture.width, picture.height, &options);
    av_dict_free(&options);
    Owned<AVFrame> frame(av_frame_alloc());
    Owned<AVPacket> packet(av_packet_alloc());
    if (!encoder || !frame || !packet) return {};

    frame->width = picture.width;
    frame->height = picture.height;
    frame->format = AV_PIX_FMT_RGB24;
    frame->quality = encoder->global_quality;
    frame->pts = 0;
    if (av_frame_get_buffer(frame.get(), 0) < 0) return {};
    for (int y = 0; y < picture.height; ++y) {
        ToRgb(picture, y, frame->data[0] + y * frame->linesize[0]);
    }
    if (avcodec_send_frame(encoder.get(), frame.get()) < 0) return {};
    if (avcodec_receive_packet(encoder.get(), packet.get()) < 0) return {};
    return {reinterpret_cast<const char*>(packet->data), static_cast<size_t>(packet->size)};
}

bool DecodeCinepak(std::string_view bytes, const Pixels& picture) {
    bytes = FrameIn(bytes);
    if (!HasColors(picture) || bytes.empty()) return false;
    Owned<AVCodecContext> decoder = OpenCodec(avcodec_find_decoder(AV_CODEC_ID_CINEPAK), picture.width, picture.height);
    Owned<AVFrame> frame(av_frame_alloc());
    Owned<AVPacket> packet(av_packet_alloc());
    if (!decoder || !frame || !packet || av_new_packet(packet.get(), static_cast<int>(bytes.size())) < 0) return false;

    std::memcpy(packet->data, bytes.data(), bytes.size());
    packet->flags |= AV_PKT_FLAG_KEY;
    if (avcodec_send_packet(decoder.get(), packet.get()) < 0) return false;
    if (avcodec_receive_frame(decoder.get(), frame.get()) < 0) return false;
    if (frame->format != AV_PIX_FMT_RGB24 || frame->width != picture.width || frame->height != picture.height) {
        return false;
    }
    for (int y = 0; y < picture.height; ++y) {
        FromRgb(frame->data[0] + y * frame->linesize[0], picture.width, picture.bits, picture.Row(y));
    }
    return true;
}

}  // namespace platform
