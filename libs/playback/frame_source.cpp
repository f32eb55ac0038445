/*
 * Hands out a stored sequence or an AVI video as chunks: number 0 is the start record, then come
 * the frames, and beyond the last there is an end record. The file's extension decides which kind
 * of source is made. Raw frames of a sequence are given where they lie, while unpacked copies,
 * video pictures and end records are built in the caller's memory, which the next call may
 * overwrite. Sources opened by path are checked against the sign; one made from a file that is
 * already open is not.
 */
#include "libs/playback/frame_source.h"

#include <algorithm>

#include "common/film_frames.h"
#include "common/four_cc.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/sequence_file.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/picture/video_file.h"

namespace {

class SequenceSource : public FrameSource {
public:
    SequenceSource(CLxSequenceFile& file, std::span<std::byte> memory) : m_file(file), m_memory(memory) {}

    uint32_t LastFrame() const override { return static_cast<uint32_t>(m_file.FrameCount()); }
    bool StaysOpen() const override { return false; }

    // A number within the count without a frame means damage, one beyond it is the ordinary end.
    // With 10 frames, a missing frame 7 gives damage {7, true} and an end record numbered 7; frame
    // 11 gives just the end record.
    FrameChunk Frame(uint32_t number) override {
        CLxFrame* frame = m_file.Frame(static_cast<int>(number));
        if (!frame && number <= static_cast<uint32_t>(m_file.FrameCount())) m_damage = {number, true};
        if (!frame || frame->Type() == FourCC("end ")) return MakeEnd(m_memory, number);
        auto picture = dynamic_cast<CLxGphFrame*>(frame);
        if (picture && picture->GphHdr()->bulbMethod != LX_BULB_RAW) {
            // Such a picture holds what differs from earlier ones, so those have to be unpacked
            // first; a jump into the middle would otherwise give a wrong picture.
            if (picture->BuildsOnOthers()) m_file.UnpackBefore(static_cast<int>(number));
            const std::byte* end = picture->CopyEx(m_memory, -1, 1);
            if (!end) return {};
            // An end pointer alone does not prove that unpacking worked, so the copy itself is
            // asked. One that is still packed is left out as damage of this frame alone, and
            // playing can go on with the next.
            if (IsUnpacked()) return m_memory.first(static_cast<size_t>(end - m_memory.data()));
            m_damage = {number, false};
            return {};
        }
        // The frame's size leaves out the head of the chunk, which the span has to include.
        return {frame->StartOfChunkPtr(), kChunkHeadSize + frame->GetSize()};
    }
    std::optional<FrameDamage> Damage() const override { return m_damage; }

private:
    // The copy in the memory.
    bool IsUnpacked() const {
        CLxRiffChunk frame;
        CLxGraphicHdr header;
        return frame.AttachToFile(m_memory) && header.AttachToFile(frame.FindSubChunk(FourCC("grph"))) &&
               header.Get()->bulbMethod == LX_BULB_RAW;
    }

    CLxSequenceFile& m_file;
    std::span<std::byte> m_memory;
    std::optional<FrameDamage> m_damage;
};

// Colours are compared by the bytes that a frame takes, not by their value, so two kinds that need
// equally many bytes both pass.
bool IsFor(const SignSize& sign, const tag_LX_SOS_FRM& start) {
    return start.rows == sign.rows && start.columns == sign.columns &&
           BulbBytes(sign.rows, sign.columns, static_cast<tag_LX_SIGN_COLOR>(start.color)) == sign.FrameBytes();
}

// What a sign plays. Frames that are longer than the memory do not reach it.
class SignSequenceSource : public FrameSource {
public:
    explicit SignSequenceSource(std::span<std::byte> memory) : m_frames(m_file, memory), m_longest(memory.size()) {}

    bool Open(std::string_view path, const SignSize& sign, bool letsOthersSave) {
        if (!m_file.Open(path, LxOpenRead)) return false;
        if (letsOthersSave) m_file.LetOthersSave();
        const tag_LX_SOS_FRM& start = *m_file.SosData();
        // A count of 0 in the start record falls back to what the file itself counts.
        m_lastFrame = start.frameCount ? start.frameCount : m_frames.LastFrame();
        return IsFor(sign, start) && !start.previewOnly;
    }

    uint32_t LastFrame() const override { return m_lastFrame; }
    bool StaysOpen() const override { return false; }

    FrameChunk Frame(uint32_t number) override {
        const FrameChunk chunk = m_frames.Frame(number);
        // Raw chunks lie in the file and can have any length, so the limit has to be checked here
        // as well; a longer one becomes an empty chunk, without damage being reported.
        return chunk.size() <= m_longest ? chunk : FrameChunk();
    }
    std::optional<FrameDamage> Damage() const override { return m_frames.Damage(); }

private:
    // Stands before m_frames, which keeps a reference to it: it is made first and destroyed last.
    CLxSequenceFile m_file;
    SequenceSource m_frames;
    size_t m_longest;
    uint32_t m_lastFrame = 0;
};

class VideoSource : public FrameSource {
public:
    VideoSource(const SignSize& sign, std::span<std::byte> memory) : m_sign(sign), m_memory(memory) {}

    bool Open(std::string_view path, uint32_t maxFrameRate) {
        platform::File file;
        if (file.Open(path, platform::Access::Read, platform::Share::ReadWrite)) return false;
        m_video = platform::VideoFile::Open(file.Descriptor());
        if (!m_video) return false;
        const platform::VideoInfo& info = m_video->Info();
        m_frames = FilmFrames(info.length, info.rate, info.scale, maxFrameRate);
        return true;
    }

    uint32_t LastFrame() const override { return m_frames.Count(); }
    bool StaysOpen() const override { return true; }

    // Pictures are neither stretched nor shrunk: the sign shows their top left corner.
    FrameChunk Frame(uint32_t number) override {
        if (number == 0) return MakeStart(m_memory, m_sign, LastFrame(), RunTime());
        if (number > LastFrame()) return MakeEnd(m_memory, number);
        // Three ways of counting meet here: frames start at 1, FilmFrames at 0 and the video at
        // its own start. Frame 1 thus asks for start + PictureOf(0).
        const platform::Bitmap* picture = m_video->Picture(m_video->Info().start + m_frames.PictureOf(number - 1));
        if (!picture) return {};

        tag_LX_GRP_HDR header{};
        // The field has 16 bits, so later frames all carry 65535; frame 70000 would otherwise wrap
        // round to 4464.
        header.frame.frameNumber = static_cast<uint16_t>(std::min<uint32_t>(number, UINT16_MAX));
        header.entryMultiplier = 1;
        header.exitMultiplier = 1;
        header.holdTime = m_frames.HoldTime(number - 1);
        // Lays out the chunk first, since the conversion then writes straight into the bulbs
        // inside it.
        PictureFrame frame = MakePicture(m_memory, m_sign, header);
        const int result = ConvDIB2BulbEnh(picture->Info(), picture->Data(), picture->Size(), frame.bulbs.data(),
                                           frame.bulbs.size(), m_sign.rows, m_sign.columns, m_sign.color);
        return result == 0 ? frame.chunk : FrameChunk();
    }

private:
    // In milliseconds.
    uint32_t RunTime() const {
        const platform::VideoInfo& info = m_video->Info();
        // Three pictures with scale 1 and rate 25 run for 1000 * 3 * 1 / 25 = 120 ms. Reckoning in
        // double keeps long videos from overflowing before the cap below.
        const double time = 1000.0 * info.length * info.scale / info.rate;
        return static_cast<uint32_t>(std::min<double>(time, UINT32_MAX));
    }

    const SignSize m_sign;
    std::span<std::byte> m_memory;
    std::unique_ptr<platform::VideoFile> m_video;
    FilmFrames m_frames;
};

// The frame rate matters to videos alone, and letting others save to sequences alone.
std::unique_ptr<FrameSource> OpenSource(std::string_view path, const SignSize& sign, std::span<std::byte> memory,
                                        uint32_t maxFrameRate, bool letsOthersSave) {
    if (IsVideo(path)) {
        auto video = std::make_unique<VideoSource>(sign, memory);
        return video->Open(path, maxFrameRate) ? std::move(video) : nullptr;
    }
    auto sequence = std::make_unique<SignSequenceSource>(memory);
    return sequence->Open(path, sign, letsOthersSave) ? std::move(sequence) : nullptr;
}

}  // namespace

bool IsVideo(std::string_view path) {
    return platform::EqualNoCase(platform::ExtensionOf(path), ".AVI");
}

std::unique_ptr<FrameSource> FrameSource::Open(std::string_view path, const SignSize& sign, std::span<std::byte> memory,
                                               uint32_t maxFrameRate) {
    return OpenSource(path, sign, memory, maxFrameRate, false);
}

std::unique_ptr<FrameSource> FrameSource::OpenForPreview(std::string_view path, const SignSize& sign,
                                                         std::span<std::byte> memory, uint32_t maxFrameRate) {
    return OpenSource(path, sign, memory, maxFrameRate, true);
}

// Also false for a file that cannot be opened, and for one that is refused merely because it is
// for preview only.
bool FrameSource::IsForOtherSign(std::string_view path, const SignSize& sign) {
    CLxSequenceFile file;
    return !IsVideo(path) && file.Open(path, LxOpenRead) && !IsFor(sign, *file.SosData());
}

// Keeps a reference, so the file has to outlive the source.
std::unique_ptr<FrameSource> FrameSource::Of(CLxSequenceFile& file, std::span<std::byte> memory) {
    return std::make_unique<SequenceSource>(file, memory);
}
