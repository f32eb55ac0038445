/*
 * Takes the first sound stream out of an AVI file and writes it as a WAV file through libavformat.
 * SaveVideoSound reads packet by packet and hands those of the chosen stream to WaveOutput, which
 * either copies them as they are or decodes them to samples of 16 bits. Which way is taken is
 * settled in Begin and shows in whether there is a decoder. Begin has to come first and End last,
 * since End empties the decoder and completes the header. The library reaches the file by the
 * callbacks Write and Seek, which share the position m_at.
 */
#include "platform/picture/video_sound.h"

#include <algorithm>
#include <cerrno>

#include <unistd.h>

#include "platform/picture/avi_input.h"

namespace platform {
namespace {

using codec::Owned;

// As samples or in one of the few codings that are usual in wave files.
bool IsPlayable(AVCodecID coding) {
    constexpr AVCodecID kCodings[] = {AV_CODEC_ID_ADPCM_MS, AV_CODEC_ID_ADPCM_IMA_WAV, AV_CODEC_ID_GSM_MS,
                                      AV_CODEC_ID_MP3};
    // Goes by the order of ids in libavcodec, where the plain samples stand below the first ADPCM
    // coding. Video codings have lower ids as well, so this may be asked for sound only.
    return coding < AV_CODEC_ID_ADPCM_IMA_QT || std::ranges::find(kCodings, coding) != std::end(kCodings);
}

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
        // Freed by way of the context, because the library may have replaced the first buffer by
        // another, and avio_context_free does not free it.
        if (m_io) av_freep(&m_io->buffer);
        avio_context_free(&m_io);
    }
    // The library keeps `this` for its callbacks, so the object has to stay where it is.
    WaveOutput(const WaveOutput&) = delete;
    WaveOutput& operator=(const WaveOutput&) = delete;

    bool Begin(const AVStream& sound) {
        AVStream* stream = m_io && m_format ? avformat_new_stream(m_format, nullptr) : nullptr;
        if (!stream || avcodec_parameters_copy(stream->codecpar, sound.codecpar) < 0) return false;
        stream->codecpar->codec_tag = 0;  // that of this kind of file
        stream->time_base = sound.time_base;
        // Must come before the header, which is made from the parameters that BeginSamples
        // changes.
        if (!IsPlayable(sound.codecpar->codec_id) && !BeginSamples(*stream->codecpar)) return false;
        return avformat_write_header(m_format, nullptr) >= 0;
    }
    bool Write(AVPacket* packet) { return m_decoder ? WriteSamples(packet) : Put(packet); }
    bool End() {
        // The decoder gives out its rest before the trailer is written, as the trailer goes back
        // and fills in the sizes.
        const bool isWritten = (!m_decoder || WriteSamples(nullptr)) && av_write_trailer(m_format) >= 0;
        // The last bytes may reach the disk only here, so errors are asked for once more
        // afterwards.
        avio_flush(m_io);
        return isWritten && !HasFailed();
    }
    bool HasFailed() const { return m_io->error < 0; }

private:
    bool Put(AVPacket* packet) {
        // The packet still carries its stream number from the film, while the WAV file has a
        // single stream.
        packet->stream_index = 0;
        return av_write_frame(m_format, packet) >= 0 && !HasFailed();
    }

    // Of 16 bits, for two loudspeakers at most.
    bool BeginSamples(AVCodecParameters& sound) {
        // Until the decoder is open, `sound` describes the coded stream, and from then on the
        // samples to be written. The decoder has to be set up first, or it would see the wrong
        // coding and too few channels. Where only a number of channels is known, the usual layout
        // for it is taken.
        AVChannelLayout& channels = sound.ch_layout;
        if (channels.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&channels, channels.nb_channels);
        const AVCodec* codec = avcodec_find_decoder(sound.codec_id);
        m_decoder.reset(codec ? avcodec_alloc_context3(codec) : nullptr);
        if (!m_decoder || avcodec_parameters_to_context(m_decoder.get(), &sound) < 0 ||
            avcodec_open2(m_decoder.get(), codec, nullptr) < 0)
            return false;
        sound.codec_id = AV_CODEC_ID_PCM_S16LE;
        sound.bits_per_coded_sample = 16;
        av_channel_layout_default(&channels, std::min(channels.nb_channels, 2));
        return true;
    }

    // What the decoder has by now; without a packet the rest. Damaged ones are passed over.
    bool WriteSamples(const AVPacket* coded) {
        const AVCodecParameters& sound = *m_format->streams[0]->codecpar;
        const Owned<AVPacket> packet(av_packet_alloc());
        const Owned<AVFrame> decoded(av_frame_alloc());
        avcodec_send_packet(m_decoder.get(), coded);
        while (avcodec_receive_frame(m_decoder.get(), decoded.get()) >= 0) {
            const Owned<AVFrame> samples(av_frame_alloc());
            samples->format = AV_SAMPLE_FMT_S16;
            samples->sample_rate = decoded->sample_rate;  // else a damaged film could fill the disk
            samples->ch_layout = sound.ch_layout;
            if (swr_convert_frame(m_converter.get(), samples.get(), decoded.get()) < 0) {
                // The converter is set up by the first frame and refuses one of another kind. Once
                // closed, it sets itself up anew from the frame at hand.
                swr_close(m_converter.get());  // the film may go on with other loudspeakers
                if (swr_convert_frame(m_converter.get(), samples.get(), decoded.get()) < 0) continue;
            }
            // The packet only borrows the bytes, so `samples` has to live until Put returns. The
            // size is counted from the samples, since the buffer may be longer: 1152 of them in
            // stereo are 1152 * 2 * 2 = 4608 bytes.
            packet->data = samples->data[0];
            packet->size = samples->nb_samples * sound.ch_layout.nb_channels * 2;
            if (!Put(packet.get())) return false;
        }
        return true;
    }

    static int Write(void* output, auto* from, int size) {  // constant bytes since libavformat 61
        auto& self = *static_cast<WaveOutput*>(output);
        // pwrite may take less than it was given, so the rest is tried again from the new
        // position. A count of 0 is treated as a failure, or the loop might never end.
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
        // This moves the descriptor's own position, which does no harm because writing goes by
        // m_at.
        if (whence & AVSEEK_SIZE) return lseek(self.m_descriptor, 0, SEEK_END);
        if ((whence & ~AVSEEK_FORCE) != SEEK_SET || to < 0) return AVERROR(EINVAL);
        return self.m_at = to;
    }

    const int m_descriptor;
    int64_t m_at = 0;
    AVIOContext* m_io = nullptr;
    AVFormatContext* m_format = nullptr;
    Owned<AVCodecContext> m_decoder;  // for samples
    const Owned<SwrContext> m_converter{swr_alloc()};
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
        // Lets the demuxer pass over the pictures and further sound streams instead of delivering
        // them.
        stream->discard = isFirst ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
        if (isFirst) sound = stream;
    }
    if (!sound) return SoundResult::NoSound;

    WaveOutput output(wave);
    if (!output.Begin(*sound)) return output.HasFailed() ? SoundResult::CannotWrite : SoundResult::FormatUnknown;
    const Owned<AVPacket> packet(av_packet_alloc());
    int result = 0;
    for (int shown = -1; (result = av_read_frame(format, packet.get())) >= 0; av_packet_unref(packet.get())) {
        // Progress is the place in the film, not the amount of sound: byte 250000 of 1000000 gives
        // 25. The lower bound of 1 avoids a division by zero.
        const int percent = static_cast<int>(
            std::clamp<int64_t>(avio_tell(format->pb) * 100 / std::max<int64_t>(input.Size(), 1), 0, 100));
        // As `shown` begins at -1, 0 is reported too; after that only changes are. Cancelling
        // skips End, so the WAV file is left without its final sizes.
        if (percent != shown && !goOn(shown = percent)) return SoundResult::Cancelled;
        if (packet->stream_index == sound->index && !output.Write(packet.get())) return SoundResult::CannotWrite;
    }
    // The loop ends on damage as well as at the end of the film, and only the latter counts as
    // success.
    if (result != AVERROR_EOF) return SoundResult::CannotRead;
    return output.End() ? SoundResult::Saved : SoundResult::CannotWrite;
}

}  // namespace platform
