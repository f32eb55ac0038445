#include "platform/picture/video_sound.h"

#include <algorithm>
#include <cerrno>

#include <unistd.h>

#include "platform/picture/avi_input.h"

namespace platform {
namespace {

using codec::Owned;

// A file that the library writes a WAV into.
class WaveOutput {
public:
    explicit WaveOutput(int descriptor) : m_descriptor(descriptor) {
        constexpr int kBuffer = 1 << 16;
        m_io = avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBuffer)), kBuffer, 1, this, nullptr, Write, Seek);
        avformat_alloc_output_context2(&m_format, nullptr, "wav", nullptr);
        if (!m_format) return;
        m_format->pb = m_io;
        m_format->flags |= AVFMT_FLAG_BITEXACT;  // no word about the library
    }
    ~WaveOutput() {
        avformat_free_context(m_format);
        if (m_io) av_freep(&m_io->buffer);
        avio_context_free(&m_io);
    }
    WaveOutput(const WaveOutput&) = delete;
    WaveOutput& operator=(const WaveOutput&) = delete;

    bool Begin(const AVStream& sound) {
        AVStream* stream = m_io && m_format ? avformat_new_stream(m_format, nullptr) : nullptr;
        if (!stream || avcodec_parameters_copy(stream->codecpar, sound.codecpar) < 0) return false;
        stream->codecpar->codec_tag = 0;  // that of this kind of file
        stream->time_base = sound.time_base;
        return avformat_write_header(m_format, nullptr) >= 0;
    }
    bool Write(AVPacket* packet) {
        packet->stream_index = 0;
        return av_write_frame(m_format, packet) >= 0 && !HasFailed();
    }
    bool End() {
        const bool isWritten = av_write_trailer(m_format) >= 0;
        avio_flush(m_io);
        return isWritten && !HasFailed();
    }
    bool HasFailed() const { return m_io->error < 0; }

private:
    static int Write(void* output, uint8_t* from, int size) {
        auto& self = *static_cast<WaveOutput*>(output);
        for (int written = 0; written < size;) {
            const ssize_t count =
                pwrite(self.m_descriptor, from + written, static_cast<size_t>(size - written), self.m_at);
            if (count < 0 && errno == EINTR) continue;
            if (count <= 0) return AVERROR(EIO);
            written += static_cast<int>(count);
            self.m_at += count;
        }
        return size;
    }
    static int64_t Seek(void* output, int64_t to, int whence) {
        auto& self = *static_cast<WaveOutput*>(output);
        if (whence & AVSEEK_SIZE) return lseek(self.m_descriptor, 0, SEEK_END);
        if ((whence & ~AVSEEK_FORCE) != SEEK_SET || to < 0) return AVERROR(EINVAL);
        return self.m_at = to;
    }

    const int m_descriptor;
    int64_t m_at = 0;
    AVIOContext* m_io = nullptr;
    AVFormatContext* m_format = nullptr;
};

}  // namespace

SoundResult SaveVideoSound(int video, int wave, const std::function<bool(int percent)>& goOn) {
    codec::AviInput input(video);
    if (!input.Open()) return SoundResult::CannotRead;
    AVFormatContext* format = input.Format();
    const AVStream* sound = nullptr;
    for (unsigned i = 0; i < format->nb_streams; ++i) {
        AVStream* stream = format->streams[i];
        const bool isFirst = !sound && stream->codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
        stream->discard = isFirst ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
        if (isFirst) sound = stream;
    }
    if (!sound) return SoundResult::NoSound;

    WaveOutput output(wave);
    if (!output.Begin(*sound)) return output.HasFailed() ? SoundResult::CannotWrite : SoundResult::FormatUnknown;
    const Owned<AVPacket> packet(av_packet_alloc());
    int result = 0;
    for (int shown = -1; (result = av_read_frame(format, packet.get())) >= 0; av_packet_unref(packet.get())) {
        const int percent = static_cast<int>(
            std::clamp<int64_t>(avio_tell(format->pb) * 100 / std::max<int64_t>(input.Size(), 1), 0, 100));
        if (percent != shown && !goOn(shown = percent)) return SoundResult::Cancelled;
        if (packet->stream_index == sound->index && !output.Write(packet.get())) return SoundResult::CannotWrite;
    }
    if (result != AVERROR_EOF) return SoundResult::CannotRead;
    return output.End() ? SoundResult::Saved : SoundResult::CannotWrite;
}

}  // namespace platform
