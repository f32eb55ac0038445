/*
 * Finds the best video stream of an opened container and opens a decoder for it, held to one
 * thread and a largest picture size; a step that fails gives an empty owner.
 */
#include "platform/picture/codec.h"

#include "platform/picture/picture_file.h"

namespace platform::codec {

Owned<AVCodecContext> OpenDecoder(AVFormatContext* format, int& stream) {
    const AVCodec* type = nullptr;
    stream = av_find_best_stream(format, AVMEDIA_TYPE_VIDEO, -1, -1, &type, 0);
    Owned<AVCodecContext> decoder(stream < 0 || !type ? nullptr : avcodec_alloc_context3(type));
    if (!decoder || avcodec_parameters_to_context(decoder.get(), format->streams[stream]->codecpar) < 0) return {};
    decoder->thread_count = 1;
    decoder->max_pixels = kMaxPicturePixels;
    return avcodec_open2(decoder.get(), type, nullptr) < 0 ? nullptr : std::move(decoder);
}

}  // namespace platform::codec
