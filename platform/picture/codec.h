// Owners for the objects of the video libraries.
#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/frame.h>
#include <libavutil/log.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <memory>

namespace platform::codec {

struct Free {
    void operator()(AVCodecContext* context) const { avcodec_free_context(&context); }
    void operator()(AVFormatContext* context) const { avformat_close_input(&context); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(SwrContext* context) const { swr_free(&context); }
    void operator()(SwsContext* context) const { sws_freeContext(context); }
};
template <class T>
using Owned = std::unique_ptr<T, Free>;

// For the pictures of a film or camera. `stream` becomes the number under which they come.
Owned<AVCodecContext> OpenDecoder(AVFormatContext* format, int& stream);

// The libraries print what they think of damaged files unless told not to.
inline void Silence() {
    static bool once = (av_log_set_level(AV_LOG_QUIET), true);
    (void)once;
}

}  // namespace platform::codec
