/*
 * Writes pictures into an AVI file through libavformat, raw or packed as PNG or JPEG. VideoWriter
 * only passes calls on to Output, which owns the muxer and remembers the position in the file, the
 * first number still to come and any error of the disk. Begin writes the header, Pack turns a
 * bitmap into bytes without touching the file, Write stores such bytes under a picture number, and
 * End brings the film to its full length and completes it. Keeping Pack apart from Write lets the
 * costly part be done independently of the order in which pictures are stored.
 */
#include "platform/picture/video_writer.h"

#include <cerrno>
#include <string>

#include <unistd.h>

#include "platform/picture/codec.h"
#include "platform/picture/picture_file.h"

namespace platform {

class VideoWriter::Output {
public:
    explicit Output(int descriptor) : m_descriptor(descriptor) {}

    // Also clears up after a Begin that failed halfway. The buffer is freed by way of the context,
    // which may hold another than the first by now.
    ~Output() {
        avformat_free_context(m_format);
        if (!m_io) return;
        av_freep(&m_io->buffer);
        avio_context_free(&m_io);
    }

    bool Begin(const VideoOutput& output) {
        codec::Silence();
        avformat_alloc_output_context2(&m_format, nullptr, "avi", nullptr);
        AVStream* stream = m_format ? avformat_new_stream(m_format, nullptr) : nullptr;
        m_io = avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBuffer)), kBuffer, 1, this, nullptr, Write, Seek);
        // Checked before the header is written, so refused settings leave the file untouched.
        if (!stream || !m_io || output.width < 1 || output.height < 1 || !output.rate || !output.scale) return false;
        m_packing = output.packing;
        // One tick lasts one picture, for instance 1001 / 30000 of a second, so picture numbers
        // can serve as times in Put.
        stream->time_base = {static_cast<int>(output.scale), static_cast<int>(output.rate)};
        stream->avg_frame_rate = av_inv_q(stream->time_base);
        AVCodecParameters& pictures = *stream->codecpar;
        pictures.codec_type = AVMEDIA_TYPE_VIDEO;
        // The value of the packing is the index, so the table has to keep the order of that enum.
        pictures.codec_id = kCodecs[static_cast<size_t>(output.packing)];
        pictures.width = output.width;
        pictures.height = output.height;
        pictures.format = AV_PIX_FMT_BGR24;
        pictures.bits_per_coded_sample = 24;
        m_format->pb = m_io;
        m_format->flags |= AVFMT_FLAG_BITEXACT;  // names no program
        AVDictionary* options = nullptr;
        // The option only marks raw rows as stored from the bottom up. Turning them round is left
        // to Pack, and the two have to agree.
        av_dict_set(&options, "flipped_raw_rgb", "1", 0);  // players take no other order of rows
        const int result = avformat_write_header(m_format, &options);
        av_dict_free(&options);
        return result >= 0;
    }

    // Needs a Begin that succeeded, as the size is compared with that of the stream. An unsuitable
    // picture gives an empty string, which Write then reports as an error.
    std::string Pack(const Bitmap& picture) const {
        const AVCodecParameters& pictures = *m_format->streams[0]->codecpar;
        if (picture.Bits() != 24 || picture.Width() != pictures.width || picture.Height() != pictures.height) return {};
        // The last step of quality takes twice the time for one byte in fifty.
        if (m_packing == VideoPacking::Png) return WritePicture(picture, PictureFormat::Png, {.quality = 75});
        if (m_packing == VideoPacking::Jpeg) return WritePicture(picture, PictureFormat::Jpeg);
        std::string rows;  // the lowest first
        rows.reserve(picture.Size());
        const ConstPixels pixels = picture;
        // Runs from height - 1 down to 0. Rows are copied with their whole stride, including any
        // filling at the end.
        for (int y = pixels.height; y-- > 0;)
            rows.append(reinterpret_cast<const char*>(pixels.Row(y)), static_cast<size_t>(pixels.stride));
        return rows;
    }

    Error Write(std::string& packed, int64_t number) {
        return packed.empty() ? kErrorNotEnoughMemory : Put(packed, number);
    }

    Error End(int64_t length) {
        // The library fills gaps before a packet, and takes an empty one as the last part of such a gap.
        std::string none;
        // With 7 as the last picture and a length of 10, an empty one is put at 9 and the library
        // fills 8. If the last number is already 9, nothing is added.
        if (const Error error = length - 1 > m_last ? Put(none, length - 1) : 0) return error;
        return Check(av_write_trailer(m_format));
    }

private:
    static constexpr int kBuffer = 1 << 16;
    static constexpr AVCodecID kCodecs[] = {AV_CODEC_ID_RAWVIDEO, AV_CODEC_ID_PNG, AV_CODEC_ID_MJPEG};

    Error Put(std::string& bytes, int64_t number) {
        AVPacket& packet = *m_packet;
        // The packet borrows the bytes and does not own them. They only have to last until
        // av_write_frame returns, and the unref below makes the packet ready for the next use.
        packet.data = reinterpret_cast<uint8_t*>(bytes.data());
        packet.size = static_cast<int>(bytes.size());
        // Numbers have to rise from call to call, as libavformat refuses times that do not.
        // Left-out numbers become gaps that repeat the picture before.
        packet.pts = packet.dts = m_last = number;
        // A packed picture stands alone, so decoding can begin at it; an empty one only repeats.
        packet.flags = bytes.empty() ? 0 : AV_PKT_FLAG_KEY;
        packet.stream_index = 0;
        const int result = av_write_frame(m_format, &packet);
        av_packet_unref(&packet);
        return Check(result);
    }

    // What the file says counts more.
    Error Check(int result) const {
        // The library learns no more than EIO from the callback, while m_error keeps the true
        // reason, such as a full disk. It also makes later calls fail, even where the library
        // reports success.
        if (m_error) return m_error;
        return result < 0 ? kErrorWriteFault : 0;
    }

    static int Write(void* output, auto* bytes, int size) {  // constant ones since libavformat 61
        auto& self = *static_cast<Output*>(output);
        for (int done = 0; done < size;) {
            // The position moves on only after the whole block is written, so until then `done` is
            // added to it.
            const ssize_t written =
                pwrite(self.m_descriptor, bytes + done, static_cast<size_t>(size - done), self.m_at + done);
            if (written < 0 && errno == EINTR) continue;
            if (written <= 0) {
                self.m_error = ErrorFromErrno(written ? errno : ENOSPC);
                return AVERROR(EIO);
            }
            done += static_cast<int>(written);
        }
        self.m_at += size;
        return size;
    }

    // The muxer goes back to fill in sizes and counts, so the descriptor must belong to a file
    // that allows writing at any place.
    static int64_t Seek(void* output, int64_t to, int whence) {
        auto& self = *static_cast<Output*>(output);
        if (whence & AVSEEK_SIZE) return lseek(self.m_descriptor, 0, SEEK_END);
        if ((whence & ~AVSEEK_FORCE) != SEEK_SET || to < 0) return AVERROR(EINVAL);
        return self.m_at = to;
    }

    const int m_descriptor;
    int64_t m_at = 0;
    Error m_error = 0;  // of the file, the first one
    AVIOContext* m_io = nullptr;
    AVFormatContext* m_format = nullptr;
    VideoPacking m_packing = VideoPacking::None;
    codec::Owned<AVPacket> m_packet{av_packet_alloc()};
    int64_t m_last = -1;  // the number of the last picture that was written
};

VideoWriter::VideoWriter(std::unique_ptr<Output> output) : m_output(std::move(output)) {}
// Defined here because Output has to be a complete type where it is destroyed.
VideoWriter::~VideoWriter() = default;

std::unique_ptr<VideoWriter> VideoWriter::Begin(int descriptor, const VideoOutput& output) {
    auto writer = std::make_unique<Output>(descriptor);
    return writer->Begin(output) ? std::unique_ptr<VideoWriter>(new VideoWriter(std::move(writer))) : nullptr;
}

std::string VideoWriter::Pack(const Bitmap& picture) const {
    return m_output->Pack(picture);
}

// Taken by value because a packet wants bytes that are not constant, and this copy belongs to the
// call.
Error VideoWriter::Write(std::string packed, int64_t number) {
    return m_output->Write(packed, number);
}

Error VideoWriter::End(int64_t length) {
    return m_output->End(length);
}

}  // namespace platform
