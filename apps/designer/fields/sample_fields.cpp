/*
 * Keeps a picture of a data frame's bulbs with sample values drawn over them, and redraws just
 * what a change touches. Draw compares the frame with the fields remembered from the call before,
 * measures those that differ, and spreads the redrawing to fields that overlap them. It then
 * restores the bulbs below and draws the due fields again. The remembered fields and the picture
 * belong together, so a call builds on the one before it.
 */
#include "apps/designer/fields/sample_fields.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "apps/designer/fields/field_values.h"
#include "common/bulb_layout.h"
#include "platform/files/file.h"
#include "platform/files/slow_folders.h"

namespace designer {
namespace {

using platform::Rect;

// The index is the record's format number, so equal neighbours have to stay: formats 4 and 5 both
// show HH:MM, and dropping one would shift the texts after it.
constexpr const char* kTimes[] = {"SS", "MM", "HH",       "HH",       "HH:MM",    "HH:MM",
                                  "X",  "XM", "HH:MM XM", "HH:MM:SS", "HH:MM:SS", "HH:MM:SS XM"};
constexpr const char* kDates[] = {"DOW",
                                  "Wednesday",
                                  "0D",
                                  "DD",
                                  "0M",
                                  "MM",
                                  "OCT",
                                  "September",
                                  "YY",
                                  "YYYY",
                                  "September 24",
                                  "6/24/00",
                                  "Wednesday, September 27, 2000"};

std::string Entry(std::span<const char* const> texts, uint32_t format) {
    return format < texts.size() ? texts[format] : "???";
}

Rect Together(const Rect& a, const Rect& b) {
    // An empty area must not count, or its position would stretch the result. Otherwise {2, 3, 4,
    // 5} and {10, 1, 2, 2} give {2, 1, 10, 7}.
    if (IsEmpty(a) || IsEmpty(b)) return IsEmpty(a) ? b : a;
    const int x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.x + a.width, b.x + b.width) - x, std::max(a.y + a.height, b.y + b.height) - y};
}

}  // namespace

std::string GetFieldSampleText(const CLxDataFrame& frame, int field) {
    const tag_LX_DATA_FLD& record = frame.DataHdr()->fields[field];
    switch (record.kind) {
        case kInputText:
        case kInputPicture: {
            std::string text(frame.GetPtrToFieldSampleText(field));
            // Cuts or pads to the field's length, with kMaxFieldText as the limit: in a field of
            // 6, Team is followed by two spaces.
            text.resize(std::min<size_t>(record.source.length, kMaxFieldText), ' ');
            return text;
        }
        case kTime:
            return Entry(kTimes, record.format);
        case kDate:
            return Entry(kDates, record.format);
        case kTemperature:
            return Entry(FormatsOf(kTemperature), record.format);
        default:
            return "???";
    }
}

SampleFields::SampleFields(const SignSize& sign, std::string dataPath)
    : m_sign(sign),
      m_dataPath(std::move(dataPath)),
      m_picture(sign.FrameBytes()),
      m_canvas(sign),
      m_fields(kMaxDataFields),
      m_areas(kMaxDataFields) {}

// Takes over what the frame says of a field; true when that has changed.
bool SampleFields::Update(Field& field, const CLxDataFrame& frame, int number) {
    const tag_LX_DATA_HDR& header = *frame.DataHdr();
    static constexpr tag_LX_DATA_FLD kUnused{};  // a stored frame ends with its last field in use
    // A number past fieldCount reads as an unused record, so a field that was removed differs from
    // its remembered state and gets its old place cleared.
    const tag_LX_DATA_FLD& record = number < header.fieldCount ? header.fields[number] : kUnused;
    if (record.kind == kNoField && field.record.kind == kNoField) return false;

    // Compared apart from the record, because a header font can change while the fields that refer
    // to it stay the same.
    const platform::FontRecord font = header.fonts[FontOf(record)];
    std::string text = record.kind == kNoField ? "" : GetFieldSampleText(frame, number);
    platform::FileInfo file;
    if (record.kind == kInputPicture) {
        text = FieldPicturePath(m_dataPath, text);
        if (platform::GetInfo(text, file)) file.writeTime = 0;
    }
    if (std::memcmp(&field.record, &record, sizeof record) == 0 && field.font == font && field.text == text &&
        field.fileTime == file.writeTime)
        return false;
    field.record = record;
    field.font = font;
    field.text = std::move(text);
    field.fileTime = file.writeTime;
    return true;
}

void SampleFields::Measure(Field& field) {
    field.place = {};
    if (field.record.kind == kNoField) return;
    field.place.outline = OutlineOf(field.record);
    if (field.record.kind != kInputPicture) {
        field.place.area = AreaOfText(field.record, platform::Font(field.font), field.text);
        return;
    }
    const platform::Point at = PositionOf(field.record);
    field.picture =
        platform::ReadInTime(field.text, [path = field.text, at, size = PictureSizeOf(field.record), sign = m_sign] {
            return LoadFieldPicture(path, at, size, sign);
        });
    field.place.area = field.picture.area;
    constexpr int kMissingPicture = 16;  // bulbs each way, so that there is something to take hold of
    if (IsEmpty(field.place.area)) field.place.area = {at.x, at.y, kMissingPicture, kMissingPicture};
}

// Edges are clamped, not the size: with 64 columns, an outlined area at x 60 and 10 wide gets left
// 59 and right 64, so width 5. One wholly beside the sign ends up with width or height 0.
Rect SampleFields::AreaOf(const Field& field) const {
    const Rect& area = field.place.area;
    const int around = field.place.outline ? 1 : 0;
    const auto column = [&](int x) { return std::clamp(x, 0, static_cast<int>(m_sign.columns)); };
    const auto row = [&](int y) { return std::clamp(y, 0, static_cast<int>(m_sign.rows)); };
    const int left = column(area.x - around), top = row(area.y - around);
    return {left, top, column(area.x + area.width + around) - left, row(area.y + area.height + around) - top};
}

Rect SampleFields::Draw(const CLxDataFrame& frame, std::span<const std::byte> bulbs, const Rect& changed) {
    std::vector<Rect> dirty = {changed};
    for (int i = 0; i < kMaxDataFields; ++i) {
        Field& field = m_fields[static_cast<size_t>(i)];
        field.isDue = Update(field, frame, i);
        if (!field.isDue) continue;
        // The old place has to be noted before Measure overwrites it. Both are needed, one to
        // clear and one to draw.
        dirty.push_back(field.place.Covered());
        Measure(field);
        dirty.push_back(field.place.Covered());
        m_areas[static_cast<size_t>(i)] = AreaOf(field);
    }
    // Whatever lies below or above a place that is drawn anew has to be drawn anew, too.
    for (size_t i = 0; i < dirty.size(); ++i) {
        for (Field& field : m_fields) {
            const Rect covered = field.place.Covered();
            // isDue lets a field join the list at most once here, which ends the loop although the
            // list grows. If field 0 changed and touches 1, and 1 touches 2, then 2 is redrawn as
            // well.
            if (field.isDue || !Overlap(covered, dirty[i])) continue;
            field.isDue = true;
            dirty.push_back(covered);
        }
    }

    Rect result;
    m_canvas.Begin(m_picture, bulbs);
    // The parts are restored before the first field is drawn, since restoring later would wipe out
    // what was already drawn there.
    for (const Rect& part : dirty) {
        if (!IsEmpty(part)) m_canvas.Restore(part, true);
        result = Together(result, part);
    }
    for (const Field& field : m_fields) {
        if (!field.isDue || field.record.kind == kNoField) continue;
        if (field.record.kind == kInputPicture) {
            m_canvas.Draw(field.place, field.picture);
        } else {
            const platform::Font font(field.font);
            m_canvas.Draw(field.place, font, LookOfText(field.record, font, field.text));
        }
    }
    return result;
}

}  // namespace designer
