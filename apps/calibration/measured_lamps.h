// What a meter told of the lamps of a face, as text: a line for each row of the sign, with a number for each lamp.
// Lamps that are darker than the average get more light. The unit of the numbers does not matter.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "apps/calibration/output_log.h"

namespace calibration {

enum ImportColor : uint32_t { kImportRed, kImportGreen, kImportBlue, kImportWhite };  // white is all of them

class CLxCalDataImport {
public:
    explicit CLxCalDataImport(Log log) : m_log(std::move(log)) {}

    // Gives how many lamps it tells of. 0 for a file of another sign or none at all, which the person has read then.
    size_t Load(const std::string& path, uint32_t rows, uint32_t columns);
    double GetMean() const { return m_mean; }
    double GetStdDev() const { return m_deviation; }

    // `percent` is how much of the average light a step of a correction is. False unless they are those of the sign.
    bool Adjust(std::span<PixelCorrection> corrections, uint32_t color, double percent) const;

private:
    bool Read(std::string_view text, uint32_t rows, uint32_t columns);

    const Log m_log;
    std::string m_path;
    std::vector<float> m_values;
    double m_mean = 0;
    double m_deviation = 0;
};

}  // namespace calibration
