/*
 * Opens, edits and saves a sequence on top of the general RIFF file of the base class. Frames are
 * found by position: GetStartIndex locates the start record, frame n lies n objects behind it, and
 * new frames go in before the end record. CreateChunk hands picture frames the address of settings
 * shared by the whole file, which SizePictures fills from the start record. Those settings also
 * carry the state that pictures stored as differences build on; UnpackBefore restores it for
 * reading, and SeparatePictures does away with such pictures when a file is opened for editing.
 */
#include "libs/datafile/sequence_file.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "common/bulb_layout.h"
#include "libs/datafile/chunk_writer.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frame_batch.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/text_frame.h"
#include "libs/transitions/effects.h"

namespace {

// How long an entry or exit effect takes, in ticks.
int64_t EffectTime(int32_t effect, int32_t delay, uint16_t multiplier, const tag_LX_SOS_FRM& start) {
    // Other multipliers, 0 included, count as 1, so the division below never meets a zero.
    const bool isDivided = (multiplier == 2 || multiplier == 4 || multiplier == 8) && effect > kTransVenetianDown &&
                           (effect < kTransZoomTopOut || effect > kTransKaleidoscopeDiagonal);
    // A step takes the delay plus 4 ticks: 80 steps without delay are 320 ticks, or 160 with a
    // multiplier of 2 that counts. The sum is made in 64 bits because a delay near INT32_MAX would
    // overflow 32.
    return (int64_t{delay} + 4) * TransGetStepCount(effect, start.rows, start.columns) / (isDivided ? multiplier : 1);
}

int64_t FrameTime(const tag_LX_GRP_HDR& header, const tag_LX_SOS_FRM& start) {
    int64_t hold = header.holdTime;
    // Without this a frame with neither hold time nor effects would add nothing to the run time.
    if (hold == 0 && header.entryEffect == 0 && header.exitEffect == 0) hold = 4;
    return hold + EffectTime(header.entryEffect, header.entryDelay, header.entryMultiplier, start) +
           EffectTime(header.exitEffect, header.exitDelay, header.exitMultiplier, start);
}

}  // namespace

bool CLxSequenceFile::Open(std::string_view path, LxOpenFlags mode) {
    // SeparatePictures switches buildOnEachOther off in these settings. Without the reset that
    // would carry over to a file opened next for reading.
    m_pictureSettings = {};
    m_colorSettings = {};
    if (!CLxRiffFile::Open(path, mode, FourCC("seqx"))) return false;
    // Picture frames of a file that is read are made before the settings they point to have a
    // size, so these are filled here. SizePictures accepts a missing start record, hence the
    // second test.
    if (!SizePictures() || (mode == LxOpenRead && !SosData())) {
        Close();
        return Fail(platform::kErrorInvalidData);
    }
    if (mode == LxOpenRead) return true;
    // FrameCount takes it that there is an end record, and SeparatePictures counts the frames
    // next.
    if (mode == LxOpenEdit && SosData() && !EosData()) AddObject(FourCC("end "), -1);
    SeparatePictures();
    return true;
}

bool CLxSequenceFile::OpenCreate(std::string_view path, uint16_t rows, uint16_t columns, tag_LX_SIGN_COLOR color,
                                 tag_LX_PIXEL_TECH pixelTech) {
    if (!Open(path, LxOpenCreate)) return false;
    SetSoftwareString("Orvid Sequence Designer");
    if (AddObject(FourCC("sos "), -1) >= 0 && AddObject(FourCC("end "), -1) >= 0) {
        tag_LX_SOS_FRM* start = SosData();
        start->rows = rows;
        start->columns = columns;
        start->color = color;
        start->pixelTech = pixelTech;
        if (SizePictures()) return true;
        Fail(platform::kErrorInvalidParameter);
    }
    Close();
    return false;
}

bool CLxSequenceFile::Update() {
    if (IsWriteable()) {
        // The run time and the frame count are kept in the start record, so both must be written
        // there before the base class saves.
        if (!SosData()) return Fail("Update error");
        CalcRunTime();
        SosData()->frameCount = static_cast<uint16_t>(FrameCount());
    }
    return CLxRiffFile::Update();
}

// ---- Records

int CLxSequenceFile::GetStartIndex() {
    // Only the list of texts and the file's header come before it. Frames behind it can't be read before it is known.
    for (int index : {0, 1, 2}) {
        if (dynamic_cast<CLxSosFrame*>(GetObjectA(index))) return index;
    }
    return -1;
}

tag_LX_SOS_FRM* CLxSequenceFile::SosData() {
    // GetStartIndex has checked the class already, so a static_cast is enough. Without a start
    // record this relies on GetObjectA giving null for -1.
    auto start = static_cast<CLxSosFrame*>(GetObjectA(GetStartIndex()));
    return start ? start->SosFrame() : nullptr;
}

tag_LX_EOS_FRM* CLxSequenceFile::EosData() {
    auto end = dynamic_cast<CLxEosFrame*>(FindObject(FourCC("end "), GetObjectCount() - 1));
    return end ? end->EosFrame() : nullptr;
}

SignSize CLxSequenceFile::Sign() {
    const tag_LX_SOS_FRM* start = SosData();
    return start ? SignSize{start->rows, start->columns, ToSignColor(start->color)} : SignSize();
}

bool CLxSequenceFile::SetPreviewOnly(bool previewOnly) {
    if (!IsWriteable() || !SosData()) return false;
    SosData()->previewOnly = previewOnly;
    return true;
}

uint8_t CLxSequenceFile::IsPreviewOnly() {
    return SosData() ? SosData()->previewOnly : 255;
}

// ---- Frames

int CLxSequenceFile::FrameCount() {
    // The header, the start and the end record are no frames, nor is the list of texts where there
    // is one: 6 objects without that list are 3 frames. The clamp also turns a closed file into 0
    // frames.
    return std::clamp(GetObjectCount() - (InfoChunk() ? 4 : 3), 0, kMaxFrames);
}

int CLxSequenceFile::ThumbnailFrame() {
    const int number = SosData() ? SosData()->thumbnailFrame : 1;
    return number >= 1 && number <= FrameCount() ? number : 1;
}

CLxFrame* CLxSequenceFile::Frame(int number) {
    const int start = GetStartIndex();
    if (start < 0 || number < 0 || number > FrameCount() + 1) return nullptr;
    return dynamic_cast<CLxFrame*>(GetObjectA(start + number));
}

// Has `add` put an object at an index, and gives the number of the frame that it is.
template <class AddAt>
int CLxSequenceFile::AddFrameAt(int number, AddAt add) {
    const int start = GetStartIndex(), last = GetObjectCount() - 1;
    if (FrameCount() >= kMaxFrames) return -2;
    if (start < 0) return -1;
    // While a file is edited, `last` is the end record, and what is put at its index lands right
    // before it. With start at 2 and last at 4 there is one frame: number 1 goes to index 3, while
    // 2, 99 and -1 go to index 4 and come back as 2.
    const int index = add(number >= 1 && number <= last - start ? start + number : last);
    return index < 0 ? -1 : index - start;
}

int CLxSequenceFile::AddFrame(uint32_t kind, int number) {
    return AddFrameAt(number, [&](int index) { return AddObject(kind, index); });
}

int CLxSequenceFile::AddFrame(const CLxRiffChunk& source, int number) {
    return AddFrameAt(number, [&](int index) {
        index = AddObject(source, index);
        auto frame = dynamic_cast<CLxGphFrame*>(GetObjectA(index));
        // The size can only be compared once the copy is there and raw, as the source may be
        // packed; a copy that doesn't fit is taken out again. Where AddObject failed, the cast
        // gives null and its negative index is passed on.
        const bool isForOtherSign =
            frame && frame->GetBulbObj()->GetSize() != RoundUpToEven(m_pictureSettings.pictureSize);
        if (isForOtherSign) RemoveObject(index);
        return isForOtherSign ? -1 : index;
    });
}

CLxFrame* CLxSequenceFile::MakeRoom(int number, bool unpacks) {
    CLxFrame* frame = number >= 1 && number <= FrameCount() ? Frame(number) : nullptr;
    const auto* picture = dynamic_cast<CLxGphFrame*>(frame);
    // Asked before any room is made, so that a refused frame stays as it was.
    if (unpacks && picture && !picture->CanUnpack()) return nullptr;
    return frame && CLxRiffFile::MakeRoom(GetStartIndex() + number, unpacks) ? frame : nullptr;
}

bool CLxSequenceFile::RemoveFrame(int number) {
    const int start = GetStartIndex();
    // The range keeps the start record, number 0, and the end record from being removed.
    return start >= 0 && number >= 1 && number <= FrameCount() && RemoveObject(start + number);
}

// --- Frames that a batch has made

int CLxSequenceFile::InsertKept(const std::vector<std::span<std::byte>>& frames, int number) {
    std::vector<Object> objects;
    for (const std::span<std::byte> kept : frames) {
        Object& object = objects.emplace_back(Object{CreateChunk(ChunkWalk(kept).Kind()), true});
        object.chunk->AttachToFile(kept);
    }
    const int start = GetStartIndex(), last = GetObjectCount() - 1;
    const int index = number >= 1 && number <= last - start ? start + number : last;
    // All go in at once, so the number given is that of the first one. Neither kMaxFrames nor the
    // start record is checked here; that is up to the caller.
    Insert(std::move(objects), index);
    return index - start;
}

void CLxSequenceFile::ReplaceKept(int number, std::span<std::byte> frame) {
    Replace(GetStartIndex() + number, frame, false);
}

// --- Pictures that are stored as what differs from the one before

// Goes back to the last picture that stands for itself, or that was unpacked last. Cinepak pictures are nothing to
// build on.
void CLxSequenceFile::UnpackBefore(int number) {
    struct Chain {
        SLxBulbCompInfo& settings;
        std::vector<CLxBulbData> (CLxGphFrame::*pictures)() const;
    };
    // Pictures and the colours of texts are two separate chains, each with its own settings. A
    // frame can have several colours, so these may build on each other within one frame, too.
    for (const Chain& chain :
         {Chain{m_pictureSettings, &CLxGphFrame::Pictures}, {m_colorSettings, &CLxGphFrame::Colors}}) {
        const auto picturesOf = [&](int at) {
            const auto* frame = dynamic_cast<CLxGphFrame*>(Frame(at));
            return frame ? (frame->*chain.pictures)() : std::vector<CLxBulbData>();
        };
        if (std::ranges::none_of(picturesOf(number), &CLxBulbData::BuildsOnOthers)) continue;

        std::vector<CLxBulbData> missing;  // the last one first
        bool isWhole = false;
        for (int at = number - 1; at >= 1 && !isWhole; --at) {
            for (const CLxBulbData& picture : picturesOf(at) | std::views::reverse) {
                if (picture.GetCompressMethod() == LX_BULB_CINEPAK) continue;
                // The picture unpacked last is still at hand: the walk ends there without
                // unpacking it again.
                if (!picture.IsPrevious()) missing.push_back(picture);
                isWhole = picture.IsPrevious() || !picture.BuildsOnOthers();
                if (isWhole) break;
            }
        }
        // The walk came to frame 1 without a picture to start from, so nothing of an earlier
        // unpacking may be left to build on.
        if (!isWhole) chain.settings.CleanUp();
        // They are unpacked for what that leaves in the settings, not for the result. If 3 builds
        // on 2 and 2 on 1, `missing` holds 2 and 1, and 1 is unpacked first. Frame 3 itself is
        // left to the caller.
        for (const CLxBulbData& picture : missing | std::views::reverse) std::ignore = picture.Picture();
    }
}

// While a file is edited any frame may go or change: no picture builds on another one then.
void CLxSequenceFile::SeparatePictures() {
    for (int number = 1; number <= FrameCount(); ++number) {
        const auto* frame = dynamic_cast<CLxGphFrame*>(Frame(number));
        if (!frame || !frame->BuildsOnOthers()) continue;
        UnpackBefore(number);
        LooseFrame separate(*this);
        separate.Open(*frame);
        ReplaceKept(number, Keep(separate.Packed(true, PackingLevel()), DiskFull::TakeMemory));
    }
    // This has to wait until the loop is done, since unpacking there builds on what CleanUp drops.
    for (SLxBulbCompInfo* settings : {&m_pictureSettings, &m_colorSettings}) {
        settings->buildOnEachOther = false;
        settings->CleanUp();
    }
}

std::vector<std::byte> CLxSequenceFile::Picture(int number) {
    const auto* frame = dynamic_cast<const CLxGphFrame*>(Frame(number));
    if (!frame) return {};
    if (frame->BuildsOnOthers()) UnpackBefore(number);
    return frame->GetBulbObj()->Picture();
}

uint32_t CLxSequenceFile::CalcRunTime() {
    tag_LX_SOS_FRM* start = SosData();
    if (!start) return 0;

    // The most ticks whose milliseconds still fit into 32 bits. At 120 ticks a second that is
    // 515,396,075, or 4,294,967,291 ms.
    constexpr int64_t kMostTicks = int64_t{UINT32_MAX} * kFrameTicksPerSecond / 1000;
    int64_t ticks = 0;
    uint16_t includes = 0;
    const int count = FrameCount();
    for (int number = 1; number <= count; ++number) {
        CLxFrame* frame = Frame(number);
        if (!frame) continue;
        // Additions and removals leave old numbers behind. Only wrong ones are written, so a frame
        // in its place is not touched.
        if (frame->GetFrameNumber() != number) frame->SetFrameNumber(static_cast<uint16_t>(number));
        if (auto picture = dynamic_cast<CLxGphFrame*>(frame)) {
            // Limited after each frame, as damaged delays can make a frame's time huge or
            // negative.
            ticks = std::clamp<int64_t>(ticks + FrameTime(*picture->GphHdr(), *start), 0, kMostTicks);
        } else if (dynamic_cast<CLxIncFrame*>(frame)) {
            ++includes;
        }
    }
    const auto runTime = static_cast<uint32_t>(ticks * 1000 / kFrameTicksPerSecond);
    if (IsWriteable()) {
        start->runTime = runTime;
        start->includeCount = includes;
    }
    return runTime;
}

// ---- What the file knows about its chunks

std::unique_ptr<CLxRiffChunk> CLxSequenceFile::CreateChunk(uint32_t kind) {
    switch (kind) {
        case FourCC("sos "):
            return std::make_unique<CLxSosFrame>();
        case FourCC("end "):
            return std::make_unique<CLxEosFrame>();
        case FourCC("grp "):
            return CreatePictureFrame<CLxGphFrame>();
        case FourCC("dat "):
            return CreatePictureFrame<CLxDataFrame>();
        case FourCC("txt "):
            return CreatePictureFrame<CLxTextFrame>();
        case FourCC("inc "):
            return std::make_unique<CLxIncFrame>();
        case FourCC("cmd "):
            return std::make_unique<CLxCmdFrame>();
        case FourCC("snd "):
            return std::make_unique<CLxSndFrame>();
        case FourCC("txd "):
            return std::make_unique<CLxTxdFrame>();
        default:
            return CLxRiffFile::CreateChunk(kind);
    }
}

template <class Frame>
std::unique_ptr<CLxRiffChunk> CLxSequenceFile::CreatePictureFrame() {
    // While a file is copied to be edited, the start record is there before the frames.
    if (IsWriteable() && !SizePictures()) return nullptr;
    auto frame = std::make_unique<Frame>();
    // The frame gets the address, not the values: in a file that is read the size is filled in
    // later by Open.
    frame->SetBulbCompInfoPtr(&m_pictureSettings);
    if constexpr (std::is_same_v<Frame, CLxTextFrame>) frame->SetBulbCompColorInfoPtr(&m_colorSettings);
    return frame;
}

bool CLxSequenceFile::SizePictures() {
    const tag_LX_SOS_FRM* start = SosData();
    if (!start) return true;
    if (start->rows > kMaxRows || start->columns > kMaxColumns) return false;
    const auto color = static_cast<tag_LX_SIGN_COLOR>(start->color);
    // Threads that make frames only read them.
    const SLxBulbCompInfo& sized = m_pictureSettings;
    // A sign of no size could equal settings that were never filled. The rows of the colour
    // settings tell the two apart, as they are set together with the others.
    if (sized.rows == start->rows && sized.columns == start->columns && sized.color == color && m_colorSettings.rows)
        return true;
    m_pictureSettings.SetSizeAndColor(start->rows, start->columns, color);
    m_colorSettings.SetSizeAndColor(SLxBulbCompInfo::kColorSide, SLxBulbCompInfo::kColorSide, color);
    return true;
}

size_t CLxSequenceFile::MappingPageSize() {
    constexpr size_t kMiB = 1 << 20;
    const size_t picture = SosData() && SizePictures() ? m_pictureSettings.pictureSize : 0;
    if (picture == 0) return kDefaultPageSize;
    // Larger pictures get fewer to a page: 160 bytes make 2560, and 1.5 MiB make 12 MiB. A size of
    // 0 was sorted out above, as it would give a page of 0.
    return picture * (picture < kMiB ? 16 : picture < 2 * kMiB ? 8 : picture < 4 * kMiB ? 4 : 2);
}
