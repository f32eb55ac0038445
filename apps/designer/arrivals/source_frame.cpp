#include "apps/designer/arrivals/source_frame.h"

#include <algorithm>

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

SLxBulbLayout LayoutOf(const SignSize& sign) {
    return {sign.rows, sign.columns, sign.color};
}

}  // namespace

SourceFrame::SourceFrame(CLxSequenceFile& sequence, const CLxGphFrame& frame, int number)
    : m_layout(LayoutOf(sequence.Sign())), m_header(*frame.GphHdr()), m_picture(sequence.Picture(number)) {
    m_picture.resize(m_layout.size);
    if (!dynamic_cast<const CLxDataFrame*>(&frame)) return;
    m_dataFrame.resize(frame.BytesRequired(0, 0));
    frame.CopyEx(m_dataFrame, 0, 0);
}

CLxGphFrame& SourceFrame::Begin(LooseFrame& loose, const SignSize& sign, const BulbRect& area) {
    CLxDataFrame stored;
    CLxGphFrame* made = nullptr;
    if (stored.AttachToFile(m_dataFrame, false)) {
        auto& data = loose.Begin<CLxDataFrame>();
        CopyFields(stored, data, WholeOf(m_layout), sign, area);
        made = &data;
    } else {
        made = &loose.Begin<CLxGphFrame>();
    }
    CopyTimes(*made);
    return *made;
}

void SourceFrame::CopyTimes(CLxGphFrame& to) const {
    const auto method = to.GphHdr()->bulbMethod;
    *to.GphHdr() = m_header;
    to.GphHdr()->bulbMethod = method;
}

}  // namespace designer
