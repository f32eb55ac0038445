#include "apps/designer/fetch/placed_frames.h"

#include <algorithm>
#include <memory>

#include "common/bulb_formats.h"
#include "libs/datafile/data_frame.h"

namespace designer {
namespace {

using platform::Color;

// Letters that the sign would show dark get full light.
Color Lit(Color color, tag_LX_SIGN_COLOR format) {
    const auto most = static_cast<uint8_t>(MaxLevel(format));
    const auto light = [most](std::initializer_list<uint8_t*> levels) {
        if (std::ranges::any_of(levels, [](const uint8_t* level) { return *level; })) return;
        for (uint8_t* level : levels) *level = most;
    };
    switch (KindOf(format)) {
        case BulbKind::Mono:
            light({&color.red});
            break;
        case BulbKind::Quad:
            light({&color.blue, &color.green, &color.red, &color.reserved});
            break;
        case BulbKind::Tri:
            light({&color.green, &color.red});
            break;
        case BulbKind::RGB:
            light({&color.blue, &color.green, &color.red});
            break;
        case BulbKind::None:
            break;
    }
    return color;
}

void CopyFields(const CLxDataFrame& from, CLxDataFrame& to, const BulbRect& whole, const SignSize& sign,
                const BulbRect& area) {
    std::ranges::copy(from.DataHdr()->fonts, to.DataHdr()->fonts);
    for (int input = 0; input < kDataInputs; ++input) to.SetTemplateName(input, from.GetPtrToTemplateName(input));
    for (int i = 0; i < from.GetNumFieldsUsed(); ++i) {
        tag_LX_DATA_FLD& field = to.DataHdr()->fields[i];
        field = from.DataHdr()->fields[i];
        field.textColor = Lit(field.textColor, sign.color);
        if (field.kind && !area.IsEmpty())
            PlaceField(field, whole, area, static_cast<int>(sign.rows), static_cast<int>(sign.columns));
        to.SetFieldDescription(i, from.GetPtrToFieldDescription(i));
        to.SetFieldSampleText(i, from.GetPtrToFieldSampleText(i));
    }
}

// Threads work on it while the sequence gives out the next one.
struct Origin {
    tag_LX_GRP_HDR header;
    std::vector<std::byte> picture;
    std::vector<std::byte> dataFrame;  // as it is stored; empty for others
};

}  // namespace

FrameBatch::Source PlacedFrames(CLxSequenceFile& source, const std::vector<int>& numbers, const SignSize& sign,
                                const PictureArea& place) {
    const SignSize from = source.Sign();
    const SLxBulbLayout fromLayout(from.rows, from.columns, from.color), layout(sign.rows, sign.columns, sign.color);
    return [=, &source, next = size_t{0}]() mutable -> FrameBatch::Work {
        if (next == numbers.size()) return {};
        const int number = numbers[next++];
        const auto* frame = dynamic_cast<const CLxGphFrame*>(source.Frame(number));
        if (!frame) return CopiesOf(source, {number})();

        const auto origin = std::make_shared<Origin>(Origin{*frame->GphHdr(), source.Picture(number), {}});
        if (dynamic_cast<const CLxDataFrame*>(frame)) {
            origin->dataFrame.resize(frame->BytesRequired(0, 0));
            frame->CopyEx(origin->dataFrame, 0, 0);
        }
        return [=](LooseFrame& loose) {
            CLxGphFrame* made = nullptr;
            if (CLxDataFrame stored; stored.AttachToFile(origin->dataFrame, false)) {
                auto& data = loose.Begin<CLxDataFrame>();
                CopyFields(stored, data, WholeOf(fromLayout), sign, place.area);
                made = &data;
            } else {
                made = &loose.Begin<CLxGphFrame>();
            }
            origin->header.bulbMethod = made->GphHdr()->bulbMethod;
            *made->GphHdr() = origin->header;
            StretchBulbRect({fromLayout, origin->picture.data()}, WholeOf(fromLayout), {layout, made->BulbData()},
                            place.area, place.how);
        };
    };
}

}  // namespace designer
