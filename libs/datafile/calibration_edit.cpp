/*
 * Reads and changes the colour corrections of single pixels and of rectangles in calibration data,
 * where the entries lie row by row. The functions for areas walk through ForEachPixel and leave
 * each pixel to a function for one, which finds its entry and tells whether it was there. A pixel
 * beyond the data does not stop the walk, so the others are still read or written.
 */
#include "libs/datafile/calibration_edit.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/bytes.h"

namespace {

// Gives what `action` says of the last pixel, false without any.
template <class Action>
bool ForEachPixel(platform::Rect area, Action action) {
    // A rectangle drawn leftwards or upwards is turned round: x 5 and width -2 become x 3 and
    // width 2, so columns 3 and 4 are visited.
    if (area.width < 0) area = {area.x + area.width, area.y, -area.width, area.height};
    if (area.height < 0) area = {area.x, area.y + area.height, area.width, -area.height};
    // Each answer replaces the one before. With coordinates of 0 and above the last pixel lies
    // furthest into the data, so where it is there, the others are too.
    bool ok = false;
    for (int row = 0; row < area.height; ++row)
        for (int column = 0; column < area.width; ++column) ok = action(platform::Point{area.x + column, area.y + row});
    return ok;
}

int8_t CalcNewCalDataFromOffset(int value, int offset, bool& clamped) {
    // 100 + 50 is limited to 127 and sets the flag. The flag is not reset here, so one can serve
    // all three colours, but the caller must start it at false.
    const int sum = value + offset, limited = std::clamp(sum, -128, 127);
    clamped |= sum != limited;
    return static_cast<int8_t>(limited);
}

}  // namespace

size_t CLxFileCalibrationEx::GetPixelOffset(platform::Point pixel, uint32_t columns) {
    // Signs are dropped after widening, because the lowest int has no positive counterpart of its
    // type. With 10 columns pixel (2, 1) is entry 12, and so is (12, 0), as x is not compared with
    // the columns.
    return (size_t{columns} * std::abs(int64_t{pixel.y}) + std::abs(int64_t{pixel.x})) * sizeof(PixelCorrection);
}

bool CLxFileCalibrationEx::GetPixelCalData(platform::Point pixel, PixelCorrection& value, uint32_t columns,
                                           std::span<const std::byte> data) {
    const size_t offset = GetPixelOffset(pixel, columns);
    // The whole entry must fit, not just its first byte. Otherwise value keeps what it had.
    if (offset + sizeof value > data.size()) return false;
    value = platform::Load<PixelCorrection>(&data[offset]);
    return true;
}

bool CLxFileCalibrationEx::SetPixelCalData(platform::Point pixel, PixelCorrection value, uint32_t columns,
                                           std::span<std::byte> data) {
    const size_t offset = GetPixelOffset(pixel, columns);
    if (offset + sizeof value > data.size()) return false;
    platform::Store(&data[offset], value);
    return true;
}

bool CLxFileCalibrationEx::OffsetPixelCalData(platform::Point pixel, PixelCorrection offset, uint32_t columns,
                                              std::span<std::byte> data, bool* clamped) {
    // A flag of its own, because the caller may pass null for clamped.
    bool isClamped = false;
    PixelCorrection value;
    const bool isThere = GetPixelCalData(pixel, value, columns, data);
    if (isThere) {
        value.blue = CalcNewCalDataFromOffset(value.blue, offset.blue, isClamped);
        value.green = CalcNewCalDataFromOffset(value.green, offset.green, isClamped);
        value.red = CalcNewCalDataFromOffset(value.red, offset.red, isClamped);
        SetPixelCalData(pixel, value, columns, data);
    }
    // Set for a missing pixel too, then to false. OffsetAreaCalData relies on this, as it passes a
    // flag without a first value.
    if (clamped) *clamped = isClamped;
    return isThere;
}

bool CLxFileCalibrationEx::SetAreaCalData(const platform::Rect& area, PixelCorrection value, uint32_t columns,
                                          std::span<std::byte> data) {
    return ForEachPixel(area, [&](platform::Point pixel) { return SetPixelCalData(pixel, value, columns, data); });
}

bool CLxFileCalibrationEx::OffsetAreaCalData(const platform::Rect& area, PixelCorrection offset, uint32_t columns,
                                             std::span<std::byte> data, bool* clamped) {
    bool isAnyClamped = false;
    const bool ok = ForEachPixel(area, [&](platform::Point pixel) {
        bool isClamped;
        const bool isThere = OffsetPixelCalData(pixel, offset, columns, data, &isClamped);
        // Gathered here, since the call for the next pixel starts with a new flag.
        isAnyClamped |= isClamped;
        return isThere;
    });
    if (clamped) *clamped = isAnyClamped;
    return ok;
}

bool CLxFileCalibrationEx::GetAreaAvgCalData(const platform::Rect& area, PixelCorrection& value, uint32_t columns,
                                             std::span<const std::byte> data) {
    int64_t blue = 0, green = 0, red = 0, count = 0;
    const bool ok = ForEachPixel(area, [&](platform::Point pixel) {
        PixelCorrection one;
        // A pixel beyond the data is not counted, so it does not pull the average towards 0.
        if (!GetPixelCalData(pixel, one, columns, data)) return false;
        blue += one.blue;
        green += one.green;
        red += one.red;
        ++count;
        return true;
    });
    // Division drops the fraction towards 0: a sum of -7 over 2 pixels gives -3. Without any pixel
    // each average is 0, and value is set although the answer is false.
    auto average = [&](int64_t sum) { return static_cast<int8_t>(count ? sum / count : 0); };
    value = {average(blue), average(green), average(red)};
    return ok;
}

bool CLxFileCalibrationEx::GetAreaTopLeftCalData(const platform::Rect& area, PixelCorrection& value, uint32_t columns,
                                                 std::span<const std::byte> data) {
    // Turns the area round as ForEachPixel does, but for one corner: (8, 8) with sides of -3 and
    // -2 gives (5, 6). Even an empty area has this pixel.
    return GetPixelCalData({area.x + std::min(area.width, 0), area.y + std::min(area.height, 0)}, value, columns, data);
}

int CLxFileCalibrationEx::GetAreaData(const platform::Rect& area, std::span<PixelCorrection> values) const {
    // Widened before multiplying, and without its sign: sides of -3 and 2 need 6 entries.
    const int64_t count = std::abs(int64_t{area.width} * area.height);
    // An empty span asks how many entries are needed; a second call with that much room fetches
    // them.
    if (values.empty()) return static_cast<int>(count);
    if (static_cast<int64_t>(values.size()) < count) return 0;
    auto value = values.begin();
    // The place in values moves on for each pixel, found or not, so later entries keep their
    // positions.
    ForEachPixel(area, [&](platform::Point pixel) { return GetPixelCalData(pixel, *value++); });
    return static_cast<int>(count);
}

bool CLxFileCalibrationEx::SetAreaData(const platform::Rect& area, std::span<const PixelCorrection> values) {
    // Negative sides are refused here, though GetAreaData takes them.
    if (area.width < 0 || area.height < 0) return false;
    // Checked before the first pixel, so a refusal changes nothing. Values beyond the area are
    // ignored.
    if (static_cast<int64_t>(values.size()) < int64_t{area.width} * area.height) return false;
    auto value = values.begin();
    return ForEachPixel(area, [&](platform::Point pixel) { return SetPixelCalData(pixel, *value++); });
}
