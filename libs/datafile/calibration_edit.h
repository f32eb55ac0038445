// What an operator does to calibration data: single pixels and areas are read, set and moved up or down.
#pragma once

#include "libs/datafile/calibration_file.h"

// Places are taken without their signs, and a column beyond the last one lies in the rows below. An area may be given
// from any of its corners. Results are false where a pixel lies outside the data; for an area its last one counts.
class CLxFileCalibrationEx : public CLxFileCalibration {
public:
    using CLxFileCalibration::CLxFileCalibration;

    // Adding to a colour stops at its limits; `clamped` tells whether one of them was passed.
    static bool GetPixelCalData(platform::Point pixel, PixelCorrection& value, uint32_t columns,
                                std::span<const std::byte> data);
    static bool SetPixelCalData(platform::Point pixel, PixelCorrection value, uint32_t columns,
                                std::span<std::byte> data);
    static bool OffsetPixelCalData(platform::Point pixel, PixelCorrection offset, uint32_t columns,
                                   std::span<std::byte> data, bool* clamped = nullptr);
    static bool SetAreaCalData(const platform::Rect& area, PixelCorrection value, uint32_t columns,
                               std::span<std::byte> data);
    static bool OffsetAreaCalData(const platform::Rect& area, PixelCorrection offset, uint32_t columns,
                                  std::span<std::byte> data, bool* clamped = nullptr);
    static bool GetAreaAvgCalData(const platform::Rect& area, PixelCorrection& value, uint32_t columns,
                                  std::span<const std::byte> data);  // of the pixels that there are
    static bool GetAreaTopLeftCalData(const platform::Rect& area, PixelCorrection& value, uint32_t columns,
                                      std::span<const std::byte> data);

    // The same in this object's data.
    bool GetPixelCalData(platform::Point pixel, PixelCorrection& value) const {
        return GetPixelCalData(pixel, value, GetCols(), GetPtrToFileData());
    }
    bool SetPixelCalData(platform::Point pixel, PixelCorrection value) {
        return SetPixelCalData(pixel, value, GetCols(), GetPtrToFileData());
    }
    bool OffsetPixelCalData(platform::Point pixel, PixelCorrection offset, bool* clamped = nullptr) {
        return OffsetPixelCalData(pixel, offset, GetCols(), GetPtrToFileData(), clamped);
    }
    bool SetAreaCalData(const platform::Rect& area, PixelCorrection value) {
        return SetAreaCalData(area, value, GetCols(), GetPtrToFileData());
    }
    bool OffsetAreaCalData(const platform::Rect& area, PixelCorrection offset, bool* clamped = nullptr) {
        return OffsetAreaCalData(area, offset, GetCols(), GetPtrToFileData(), clamped);
    }
    bool GetAreaAvgCalData(const platform::Rect& area, PixelCorrection& value) const {
        return GetAreaAvgCalData(area, value, GetCols(), GetPtrToFileData());
    }
    bool GetAreaTopLeftCalData(const platform::Rect& area, PixelCorrection& value) const {
        return GetAreaTopLeftCalData(area, value, GetCols(), GetPtrToFileData());
    }

    // All pixels of an area, row by row. Reading gives their number, 0 when `values` is too short for them; without
    // `values` it only tells the number. For writing the area must be given from its top left corner.
    int GetAreaData(const platform::Rect& area, std::span<PixelCorrection> values) const;
    bool SetAreaData(const platform::Rect& area, std::span<const PixelCorrection> values);

    static size_t GetPixelOffset(platform::Point pixel, uint32_t columns);
};
