#include "platform/picture/video_file.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <utility>
#include <vector>

#include "platform/picture/avi_input.h"
#include "platform/picture/frame_converter.h"

namespace platform {

using codec::Owned;

struct VideoPicture::Decoded {
    Owned<AVFrame> frame{av_frame_alloc()};
};

VideoPicture::VideoPicture(std::unique_ptr<Decoded> decoded) : m_decoded(std::move(decoded)) {}
VideoPicture::~VideoPicture() = default;

Bitmap VideoPicture::ToBitmap() const {
    thread_local codec::FrameConverter converter;
    Bitmap picture;
    return converter.Convert(*m_decoded->frame, picture) ? picture : Bitmap();
}

class VideoFile::Reader {
public:
    template <class Source>
    explicit Reader(Source source) : m_input(std::move(source)) {}

    // Also takes an open one back to its beginning.
    bool Open() {
        Forget();
        if (!m_input.Open()) return false;
        int index;
        m_decoder = codec::OpenDecoder(m_input.Format(), index);
        if (!m_decoder) return false;
        // Films of high definition have these colours, though few say so.
        constexpr int kHighDefinition = 720;
        if (m_decoder->colorspace == AVCOL_SPC_UNSPECIFIED && m_decoder->height >= kHighDefinition)
            m_decoder->colorspace = AVCOL_SPC_BT709;
        m_stream = m_input.Format()->streams[index];
        const AVCodecID coding = m_decoder->codec_id;
        const AVCodecDescriptor* known = avcodec_descriptor_get(coding);
        m_knowsKeys = avformat_index_get_entries_count(m_stream) > 0 || coding == AV_CODEC_ID_MPEG4 ||
                      (known && known->props & AV_CODEC_PROP_INTRA_ONLY);
        return m_packet && m_current && m_next && ReadInfo();
    }

    // Whether any of the first ones can be decoded.
    bool HasPictures() {
        constexpr uint32_t kEnough = 100;
        const uint32_t length = std::exchange(m_info.length, std::min(m_info.length, kEnough));
        const bool isShown = Show(m_info.start);
        m_info.length = length;
        return isShown;
    }

    const VideoInfo& Info() const { return m_info; }
    bool HasVanished() const { return m_input.HasVanished(); }

    const Bitmap* Picture(int64_t number) {
        if (!Show(number)) return nullptr;
        if (m_pictureTime != m_currentTime && !m_converter.Convert(*m_current, m_picture)) return nullptr;
        m_pictureTime = m_currentTime;
        return &m_picture;
    }

    std::shared_ptr<const VideoPicture> Decode(int64_t number) {
        if (!Show(number)) return nullptr;
        auto decoded = std::make_unique<VideoPicture::Decoded>();
        // The decoder leaves it alone as long as it is held here.
        if (av_frame_ref(decoded->frame.get(), m_current.get()) < 0) return nullptr;
        return std::shared_ptr<const VideoPicture>(new VideoPicture(std::move(decoded)));
    }

private:
    static constexpr int64_t kNone = -1;

    // A file that was cut off meanwhile may be whole again.
    bool IsOpen() {
        if (!m_stream && !Open()) m_stream = nullptr;
        return m_stream;
    }

    // Decodes until the current picture is that of the number.
    bool Show(int64_t number) {
        if (!IsOpen() || number < m_info.start || number - m_info.start >= m_info.length) return false;
        int64_t key = KeyBefore(number);
        if (number >= m_currentTime && key <= std::max(m_sentTime + 1, int64_t{m_info.start})) {
            DecodeUntil(number);
            return m_currentTime != kNone;
        }
        // Pictures right behind a key may build on those before it, too.
        for (int64_t further = 1;; further *= 8) {
            Seek(key);
            if (!m_stream) return false;
            DecodeUntil(number);
            if ((m_currentTime != kNone && m_currentTime <= number) || key <= m_info.start) break;
            key = KeyBefore(std::max(key - further, int64_t{m_info.start}));
        }
        return m_currentTime != kNone;
    }

    void DecodeUntil(int64_t number) {
        while (m_currentTime < number && (m_nextTime != kNone || DecodeNext())) {
            if (m_nextTime > number && m_currentTime != kNone) break;  // nothing new until then
            m_current.swap(m_next);
            m_currentTime = std::exchange(m_nextTime, kNone);
        }
    }

    // Numbers of pictures are the file's times. The first one only shows in the first packet, which waits to be
    // decoded.
    bool ReadInfo() {
        const AVCodecParameters& parameters = *m_stream->codecpar;
        if (parameters.width < 1 || parameters.height < 1 || !ReadPacket()) return false;
        m_info.start = static_cast<uint32_t>(m_packet->dts);
        const codec::AviInput::Pictures pictures = m_input.CountPictures(*m_stream);
        m_info.length = static_cast<uint32_t>(pictures.count);
        m_info.isCutOff = pictures.isCutOff;
        m_info.scale = static_cast<uint32_t>(m_stream->time_base.num);
        m_info.rate = static_cast<uint32_t>(m_stream->time_base.den);
        m_info.width = parameters.width;
        m_info.height = parameters.height;
        size_t size = 0;
        if (const uint8_t* colors = av_packet_get_side_data(m_packet.get(), AV_PKT_DATA_PALETTE, &size))
            m_colors.assign(colors, colors + size);
        return m_info.length > 0;
    }

    // Only the first packet of a file brings the colour table, which those who begin elsewhere need, too.
    void AddColors() {
        if (!std::exchange(m_lacksColors, false) || m_colors.empty()) return;
        if (uint8_t* colors = av_packet_new_side_data(m_packet.get(), AV_PKT_DATA_PALETTE, m_colors.size()))
            std::copy(m_colors.begin(), m_colors.end(), colors);
    }

    void Forget() {
        m_times.clear();
        m_currentTime = m_nextTime = m_pictureTime = m_sentTime = kNone;
        m_atEnd = false;
        m_lacksColors = true;
        if (m_packet) av_packet_unref(m_packet.get());
    }

    // The picture from which decoding can begin to reach that number.
    int64_t KeyBefore(int64_t number) const {
        if (!m_knowsKeys) return m_info.start;
        const int entry = av_index_search_timestamp(m_stream, number, AVSEEK_FLAG_BACKWARD);
        return entry < 0 ? m_info.start : avformat_index_get_entry(m_stream, entry)->timestamp;
    }

    void Seek(int64_t number) {
        if (av_seek_frame(m_input.Format(), m_stream->index, number, AVSEEK_FLAG_BACKWARD) < 0) {
            m_stream = nullptr;
            IsOpen();
            return;
        }
        avcodec_flush_buffers(m_decoder.get());
        Forget();
    }

    bool ReadPacket() {
        if (m_packet->data) return true;
        while (av_read_frame(m_input.Format(), m_packet.get()) >= 0) {
            if (m_packet->stream_index == m_stream->index && m_packet->size > 0) {
                m_packet->dts = TimeOf(*m_packet);
                return true;
            }
            av_packet_unref(m_packet.get());
        }
        return false;
    }

    // The library jumps to the sound that goes with a picture, and then counts those twice that are missing in between.
    // The index knows the time of each.
    int64_t TimeOf(const AVPacket& packet) const {
        constexpr int64_t kChunkHead = 8;
        const int64_t at = packet.pos - kChunkHead;
        int entry = av_index_search_timestamp(m_stream, packet.dts, AVSEEK_FLAG_BACKWARD | AVSEEK_FLAG_ANY);
        while (entry > 0 && avformat_index_get_entry(m_stream, entry)->pos > at) --entry;
        const AVIndexEntry* known = avformat_index_get_entry(m_stream, entry);
        return known && known->pos == at ? known->timestamp : packet.dts;
    }

    // Pictures come out in the order in which they are shown, so they take the times of the packets in turn, whatever
    // order these are stored in. What cannot be decoded is left out.
    bool DecodeNext() {
        for (;;) {
            const int result = avcodec_receive_frame(m_decoder.get(), m_next.get());
            if (result == AVERROR(EAGAIN) && !m_atEnd) {
                Send();
                continue;
            }
            if (result >= 0) break;
            if (result == AVERROR_EOF || result == AVERROR(EAGAIN) || m_times.empty()) return false;
            m_times.pop_back();
        }
        // Pictures that the decoder doesn't hold back and that have not come were lost: they built on others before the
        // place where it began.
        const auto held = static_cast<size_t>(std::max(m_decoder->has_b_frames + !m_atEnd, 1));
        while (m_times.size() > held) m_times.pop_front();
        if (m_times.empty()) return false;
        m_nextTime = m_times.front();
        m_times.pop_front();
        return true;
    }

    // Behind the last picture there may be anything.
    void Send() {
        m_atEnd = m_sentTime + 1 >= int64_t{m_info.start} + m_info.length || !ReadPacket();
        if (!m_atEnd) {
            m_sentTime = m_packet->dts;
            m_times.push_back(m_sentTime);
            AddColors();
        }
        if (avcodec_send_packet(m_decoder.get(), m_atEnd ? nullptr : m_packet.get()) < 0 && !m_atEnd)
            m_times.pop_back();
        av_packet_unref(m_packet.get());
    }

    codec::AviInput m_input;
    Owned<AVCodecContext> m_decoder;
    AVStream* m_stream = nullptr;  // also null when the file was cut off meanwhile and could not be opened again
    VideoInfo m_info;

    Owned<AVPacket> m_packet{av_packet_alloc()};  // holds data while it waits to be decoded
    std::deque<int64_t> m_times;                  // of packets whose pictures are still to come
    int64_t m_sentTime = kNone;                   // of the last packet that the decoder got
    bool m_atEnd = false;
    std::vector<uint8_t> m_colors;
    bool m_lacksColors = true;
    bool m_knowsKeys = true;  // else the library takes each picture for one: the file has no index

    Owned<AVFrame> m_current{av_frame_alloc()}, m_next{av_frame_alloc()};
    int64_t m_currentTime = kNone, m_nextTime = kNone;
    codec::FrameConverter m_converter;
    Bitmap m_picture;
    int64_t m_pictureTime = kNone;
};

VideoFile::VideoFile(std::unique_ptr<Reader> reader) : m_reader(std::move(reader)) {}
VideoFile::~VideoFile() = default;

std::unique_ptr<VideoFile> VideoFile::Open(std::unique_ptr<Reader> reader) {
    return reader->Open() && reader->HasPictures() ? std::unique_ptr<VideoFile>(new VideoFile(std::move(reader)))
                                                   : nullptr;
}
std::unique_ptr<VideoFile> VideoFile::Open(int descriptor) {
    return Open(std::make_unique<Reader>(descriptor));
}
std::unique_ptr<VideoFile> VideoFile::Open(std::string bytes) {
    return Open(std::make_unique<Reader>(std::move(bytes)));
}

const VideoInfo& VideoFile::Info() const {
    return m_reader->Info();
}

bool VideoFile::HasVanished() const {
    return m_reader->HasVanished();
}

const Bitmap* VideoFile::Picture(uint32_t number) {
    return m_reader->Picture(number);
}

std::shared_ptr<const VideoPicture> VideoFile::Decode(uint32_t number) {
    return m_reader->Decode(number);
}

}  // namespace platform
