/*
 * Copies one frame between sequence files in three steps. ReadSource unpacks the picture and keeps
 * the whole chunk of a data frame, DrawData draws the captured live data into that picture, and
 * WriteTarget stores it as a plain graphic frame. Both file steps run under ReadInTime with a time
 * limit, and a Source in memory carries everything between them, so source and target may be the
 * same file.
 */
#include "services/sign/data/frame_store.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "common/bulb_layout.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/sequence_file.h"
#include "libs/playback/data_fields.h"
#include "platform/files/slow_folders.h"
#include "services/sign/playing/live_data.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

constexpr int kPatience = 10'000;  // milliseconds with each of the two folders; the input hears nothing meanwhile

// A default one counts as a failure, so a read that brings nothing is not taken for a picture.
struct Source {
    StoreResult result = kSourceNotOpened;
    tag_LX_SOS_FRM start{};
    tag_LX_GRP_HDR header{};
    std::vector<std::byte> bulbs;
    std::vector<std::byte> dataFrame;  // the whole chunk, if it is one
};

bool IsForSameSign(const tag_LX_SOS_FRM& a, const tag_LX_SOS_FRM& b) {
    return a.rows == b.rows && a.columns == b.columns && a.color == b.color;
}

Source ReadSource(const FramePlace& place) {
    Source source;
    CLxSequenceFile file;
    if (!file.Open(place.path, LxOpenRead)) return source;
    source.start = *file.SosData();
    // The result follows how far the reading got: each early return leaves the reason that applies
    // at that point.
    source.result = kNoSourceFrame;
    const bool hasPlace = place.frame >= 1 && place.frame <= static_cast<uint32_t>(file.FrameCount());
    CLxFrame* frame = hasPlace ? file.Frame(static_cast<int>(place.frame)) : nullptr;
    if (!frame) return source;
    const uint32_t kind = frame->Type();
    const bool hasPicture =
        (kind == FourCC("grp ") || kind == FourCC("dat ")) && static_cast<CLxGphFrame*>(frame)->CanUnpack();
    source.result = hasPicture ? kStored : kNoPicture;
    if (source.result) return source;
    source.header = *static_cast<CLxGphFrame*>(frame)->GphHdr();
    // Comes from the file, not from the frame alone, because a packed picture may build on the one
    // before it.
    source.bulbs = file.Picture(static_cast<int>(place.frame));
    if (kind == FourCC("dat "))
        source.dataFrame.assign(frame->StartOfChunkPtr(), frame->StartOfChunkPtr() + kChunkHeadSize + frame->GetSize());
    return source;
}

// Leaves the picture as it is when the source was no data frame or its chunk cannot be attached;
// storing goes on either way.
void DrawData(const CSign& sign, Source& source) {
    CLxDataFrame frame;
    if (source.dataFrame.empty() || !frame.AttachToFile(source.dataFrame)) return;
    const tag_LX_SOS_FRM& start = source.start;
    const SignSize size{start.rows, start.columns, static_cast<tag_LX_SIGN_COLOR>(start.color)};
    SignLiveData live(sign, SignLiveData::Texts::Captured);
    DataFields fields(live, sign.Service().dataPath, size, platform::kFolderPatience);
    fields.Begin(frame);
    fields.DrawFields(std::span(source.bulbs).first(size.FrameBytes()), {}, true);
}

// The frame of that number as one that has nothing but a picture.
CLxGphFrame* MakePictureFrame(CLxSequenceFile& file, int number) {
    constexpr uint32_t kGraphic = FourCC("grp ");
    // With two frames in the file and number 5, this adds 3, 4 and 5.
    while (file.FrameCount() < number)
        if (file.AddFrame(kGraphic, -1) < 0) return nullptr;
    const auto* frame = dynamic_cast<const CLxGphFrame*>(file.Frame(number));
    const bool isGraphic = frame && frame->Type() == kGraphic && frame->CanUnpack();
    // Any other kind, or a graphic that cannot be unpacked, is replaced at the same place, so the
    // frames after it keep their numbers.
    if (!isGraphic && (!file.RemoveFrame(number) || file.AddFrame(kGraphic, number) != number)) return nullptr;
    return dynamic_cast<CLxGphFrame*>(file.FrameToDraw(number));
}

StoreResult WriteTarget(const Source& source, const FramePlace& target, const SignConfig& config, bool isAlone) {
    CLxSequenceFile file;
    // A target that may exist is opened, not created anew, so a file that is unreadable at the
    // moment is not replaced by an empty one. Nothing reaches the target before Update(), so the
    // returns in between leave it unchanged.
    const bool isOpen = isAlone || !platform::MayExist(target.path)
                            ? file.OpenCreate(target.path, static_cast<uint16_t>(config.rows),
                                              static_cast<uint16_t>(config.columns), config.color, config.pixelTech)
                            : file.Open(target.path, LxOpenEdit);
    if (!isOpen || !file.SosData()) return kTargetNotOpened;

    const bool hasPlace = target.frame >= 1 && target.frame <= CLxSequenceFile::kMaxFrames;
    if (!hasPlace || !IsForSameSign(source.start, *file.SosData())) return kNoTargetFrame;
    CLxGphFrame* frame = MakePictureFrame(file, static_cast<int>(target.frame));
    if (!frame) return kNoTargetFrame;
    *frame->GphHdr() = source.header;
    // The copied header may name a packed method, but the bulbs are unpacked by now; this has to
    // come after the header.
    frame->GphHdr()->bulbMethod = LX_BULB_RAW;
    const std::span<std::byte> bulbs = frame->GetBulbObj()->Content();
    std::copy_n(source.bulbs.begin(), std::min(bulbs.size(), source.bulbs.size()), bulbs.begin());
    return file.Update() ? kStored : kNotSaved;
}

}  // namespace

StoreResult StoreRtdFrame(const CSign& sign, const FramePlace& source, const FramePlace& target, bool isAlone) {
    Source read = platform::ReadInTime(
        source.path, [source] { return ReadSource(source); }, kPatience);
    if (read.result) return read.result;
    DrawData(sign, read);
    // Takes its own copies of the picture, the target and the settings, so the writing does not
    // refer to the sign or to this call.
    const auto write = [read = std::move(read), target, config = sign.Config(), isAlone] {
        // A default StoreResult would be 0, which is kStored. The optional lets a write without an
        // answer become kNotSaved.
        return std::optional(WriteTarget(read, target, config, isAlone));
    };
    return platform::ReadInTime(target.path, write, kPatience).value_or(kNotSaved);
}

}  // namespace signservice
