/*
 * Keeps a frame of one sequence in memory and starts frames for another sign from it. The
 * constructor copies layout, header, picture and, for a frame with fields, its stored bytes, so
 * that later work doesn't go back to the sequence. Begin then makes a data frame or a plain one,
 * converts the fields' colours and places, and puts the header on last. The bulbs are left to the
 * caller, who reads them through Picture.
 */
#include "apps/designer/arrivals/source_frame.h"

#include <algorithm>

#include "common/bulb_formats.h"
#include "libs/datafile/data_frame.h"

namespace designer {
namespace {

using platform::Color;

// Levels keep their share of the brightest one. Letters that the sign would show dark get full light.
Color ToFormat(Color color, tag_LX_SIGN_COLOR from, tag_LX_SIGN_COLOR format) {
    // Levels above the former maximum are cut to it, then scaled with rounding. From a maximum of
    // 3 to one of 255, level 1 gives (255 + 1) / 3 = 85. The other way, 40 gives (120 + 127) / 255
    // = 0 and is raised to 1, so that a lit level doesn't go out.
    const auto most = static_cast<uint8_t>(MaxLevel(format));
    for (uint8_t* level : {&color.blue, &color.green, &color.red, &color.reserved}) {
        const uint32_t former = std::min<uint32_t>(*level, MaxLevel(from));
        const uint32_t scaled = (former * most + MaxLevel(from) / 2) / MaxLevel(from);
        *level = static_cast<uint8_t>(former ? std::max(scaled, 1u) : 0);
    }
    // Looks at just the levels that this kind of sign uses. Pure green text for a Mono sign has
    // red 0, so red becomes the brightest level although green was lit.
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

void CopyFields(const CLxDataFrame& from, const SLxBulbLayout& layout, CLxDataFrame& to, const SignSize& sign,
                const BulbRect& area) {
    std::ranges::copy(from.DataHdr()->fonts, to.DataHdr()->fonts);
    for (int input = 0; input < kDataInputs; ++input) to.SetTemplateName(input, from.GetPtrToTemplateName(input));
    for (int i = 0; i < from.GetNumFieldsUsed(); ++i) {
        tag_LX_DATA_FLD& field = to.DataHdr()->fields[i];
        // The whole field is copied first, since the colour and the place are then changed in the
        // copy.
        field = from.DataHdr()->fields[i];
        field.textColor = ToFormat(field.textColor, layout.color, sign.color);
        // An empty area leaves the fields at the places they had in the source.
        if (field.kind && !area.IsEmpty())
            PlaceField(field, WholeOf(layout), area, static_cast<int>(sign.rows), static_cast<int>(sign.columns));
        to.SetFieldDescription(i, from.GetPtrToFieldDescription(i));
        to.SetFieldSampleText(i, from.GetPtrToFieldSampleText(i));
    }
}

}  // namespace

SourceFrame::SourceFrame(CLxSequenceFile& sequence, const CLxGphFrame& frame, int number)
    : m_layout(sequence.Sign()), m_header(*frame.GphHdr()), m_picture(sequence.Picture(number)) {
    // Picture hands out a bare pointer with the layout, so the buffer must have the size the
    // layout tells. Missing bytes become zero.
    m_picture.resize(m_layout.size);
    // Leaving m_dataFrame empty here is what makes HasFields false.
    if (!dynamic_cast<const CLxDataFrame*>(&frame)) return;
    m_dataFrame.resize(frame.BytesRequired(0, 0));
    frame.CopyEx(m_dataFrame, 0, 0);
}

CLxGphFrame& SourceFrame::Begin(LooseFrame& loose, const SignSize& sign, const BulbRect& area) {
    CLxDataFrame stored;
    CLxGphFrame* made = nullptr;
    if (stored.AttachToFile(m_dataFrame, false)) {
        auto& data = loose.Begin<CLxDataFrame>();
        CopyFields(stored, m_layout, data, sign, area);
        made = &data;
    } else {
        made = &loose.Begin<CLxGphFrame>();
    }
    CopyTimes(*made);
    return *made;
}

void SourceFrame::CopyTimes(CLxGphFrame& to) const {
    // Read before the header is overwritten: the method stays that of the frame being made, while
    // all other header values come from the source.
    const auto method = to.GphHdr()->bulbMethod;
    *to.GphHdr() = m_header;
    to.GphHdr()->bulbMethod = method;
}

}  // namespace designer
