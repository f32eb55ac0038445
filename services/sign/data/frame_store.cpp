#include "services/sign/data/frame_store.h"

#include <algorithm>
#include <vector>

#include "common/bulb_layout.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/sequence_file.h"
#include "libs/playback/data_fields.h"
#include "services/sign/playing/live_data.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

namespace {

struct Picture {
    tag_LX_GRP_HDR header;
    std::vector<std::byte> bulbs;
};

bool IsForSameSign(const tag_LX_SOS_FRM& a, const tag_LX_SOS_FRM& b) {
    return a.rows == b.rows && a.columns == b.columns && a.color == b.color;
}

StoreResult ReadPicture(const CSign& sign, CLxSequenceFile& file, uint32_t number, Picture& picture) {
    if (number < 1 || number > static_cast<uint32_t>(file.FrameCount())) return kNoSourceFrame;
    CLxFrame* frame = file.Frame(static_cast<int>(number));
    if (!frame) return kNoSourceFrame;
    if (frame->Type() != FourCC("grp ") && frame->Type() != FourCC("dat ")) return kNoPicture;
    picture.header = *static_cast<CLxGphFrame*>(frame)->GphHdr();
    picture.bulbs = file.Picture(static_cast<int>(number));

    if (const auto* withData = dynamic_cast<const CLxDataFrame*>(frame)) {
        const tag_LX_SOS_FRM start = *file.SosData();
        const auto color = static_cast<tag_LX_SIGN_COLOR>(start.color);
        SignLiveData live(sign, SignLiveData::Texts::Captured);
        DataFields fields(live, sign.Service().dataPath, start.rows, start.columns, color);
        fields.Begin(*withData);
        fields.DrawFields(std::span(picture.bulbs).first(BulbBytes(start.rows, start.columns, color)), {}, true);
    }
    return kStored;
}

// The frame of that number as one that has nothing but a picture.
CLxGphFrame* MakePictureFrame(CLxSequenceFile& file, int number) {
    constexpr uint32_t kGraphic = FourCC("grp ");
    while (file.FrameCount() < number)
        if (file.AddFrame(kGraphic, -1) < 0) return nullptr;
    const CLxFrame* frame = file.Frame(number);
    const bool isGraphic = frame && frame->Type() == kGraphic;
    if (!isGraphic && (!file.RemoveFrame(number) || file.AddFrame(kGraphic, number) != number)) return nullptr;
    return dynamic_cast<CLxGphFrame*>(file.FrameToDraw(number));
}

}  // namespace

StoreResult StoreRtdFrame(const CSign& sign, const FramePlace& source, const FramePlace& target, bool isAlone) {
    Picture picture;
    tag_LX_SOS_FRM start;
    {
        // Closed before the target is saved, which may be the same file.
        CLxSequenceFile file;
        if (!file.Open(source.path, LxOpenRead)) return kSourceNotOpened;
        start = *file.SosData();
        if (StoreResult result = ReadPicture(sign, file, source.frame, picture)) return result;
    }

    CLxSequenceFile file;
    const SignConfig& config = sign.Config();
    const bool isOpen = isAlone || !platform::Exists(target.path)
                            ? file.OpenCreate(target.path, static_cast<uint16_t>(config.rows),
                                              static_cast<uint16_t>(config.columns), config.color, config.pixelTech)
                            : file.Open(target.path, LxOpenEdit);
    if (!isOpen || !file.SosData()) return kTargetNotOpened;

    const bool hasPlace = target.frame >= 1 && target.frame <= CLxSequenceFile::kMaxFrames;
    if (!hasPlace || !IsForSameSign(start, *file.SosData())) return kNoTargetFrame;
    CLxGphFrame* frame = MakePictureFrame(file, static_cast<int>(target.frame));
    if (!frame) return kNoTargetFrame;
    *frame->GphHdr() = picture.header;
    frame->GphHdr()->bulbMethod = LX_BULB_RAW;
    const std::span<std::byte> bulbs = frame->GetBulbObj()->Content();
    std::copy_n(picture.bulbs.begin(), std::min(bulbs.size(), picture.bulbs.size()), bulbs.begin());
    return file.Update() ? kStored : kNotSaved;
}

}  // namespace signservice
