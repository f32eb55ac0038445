/*
 * Reads a text table of light readings, one number for each lamp, and turns the distance of each
 * reading from the average into steps of color correction. Load keeps the readings and works out
 * their mean and deviation; Adjust then needs the readings and the mean, so Load comes first. A
 * Load that fails leaves no readings behind, and a later Adjust refuses instead of working with
 * those of an earlier file.
 */
#include "apps/calibration/measured_lamps.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"

namespace calibration {

using platform::Format;

namespace {

bool IsBlank(char letter) {
    return letter == ' ' || letter == '\t' || letter == '\r';
}

// The next word of the line, which loses it; empty at its end.
std::string_view NextWord(std::string_view& line) {
    const auto begin = std::ranges::find_if_not(line, IsBlank);
    const std::string_view word(begin, std::find_if(begin, line.end(), IsBlank));
    line = {word.end(), line.end()};
    return word;
}

// 0 for a word that does not begin with a number.
float ToNumber(std::string_view word) {
    // from_chars takes no leading plus. Where it finds no number it leaves the 0 alone, and it
    // stops at the first letter that does not fit, so "12abc" gives 12.
    if (word.starts_with('+')) word.remove_prefix(1);
    float number = 0;
    std::from_chars(word.data(), word.data() + word.size(), number);
    // from_chars also reads "inf" and "nan", and one of them would spoil the mean for all lamps.
    return std::isfinite(number) ? number : 0;
}

int8_t Add(int8_t value, int steps) {
    return static_cast<int8_t>(std::clamp(value + steps, -128, 127));
}

}  // namespace

// Every line needs a number for each lamp, or the corrections of all that follows would land on others.
bool CLxCalDataImport::Read(std::string_view text, uint32_t rows, uint32_t columns) {
    // foundColumns starts as what is wanted and keeps the first row length that differs: for a
    // sign of 2 x 3, rows of 3 and then 2 numbers give 2 x 2.
    uint32_t foundRows = 0, foundColumns = columns;
    m_values.reserve(size_t{rows} * columns);
    for (std::string_view line : platform::Split(text, "\n")) {
        const size_t before = m_values.size();
        for (std::string_view word = NextWord(line); !word.empty(); word = NextWord(line))
            m_values.push_back(ToNumber(word));
        const auto count = static_cast<uint32_t>(m_values.size() - before);
        if (count == 0) continue;
        ++foundRows;
        if (foundColumns == columns) foundColumns = count;
    }
    const bool isRight = foundRows == rows && foundColumns == columns;
    m_log(
        LogType::Import, isRight,
        Format("Validating data file  %s -- source data dimensions  %u x %u", m_path.c_str(), foundRows, foundColumns));
    if (isRight) return true;
    platform::Ask(
        {Format("Invalid calibration data file %s!\nCurrent sign dimensions are  %u x %u  and file data "
                "dimensions are  %u x %u.",
                m_path.c_str(), rows, columns, foundRows, foundColumns)});
    m_values.clear();
    return false;
}

size_t CLxCalDataImport::Load(const std::string& path, uint32_t rows, uint32_t columns) {
    m_path = path;
    m_values.clear();
    m_mean = m_deviation = 0;
    std::string text;
    const bool isOpen = platform::ReadWhole(path, text) == 0;
    m_log(LogType::Import, isOpen, "Opening calibration data file  " + path);
    if (!isOpen) platform::Ask({"Error opening " + path + "!  Make sure the file exists and try again."});
    text = platform::FromAnyEncoding(text);
    std::ranges::replace(text, ',', '.');  // in many languages it is the decimal point
    if (!isOpen || !Read(text, rows, columns)) return 0;

    const auto count = double(m_values.size());
    for (const float value : m_values) m_mean += value / count;
    for (const float value : m_values) m_deviation += (value - m_mean) * (value - m_mean);
    // Divides by one less than the count, as for a sample. A single lamp divides by 1 instead of 0
    // and has a deviation of 0.
    m_deviation = std::sqrt(m_deviation / std::max(count - 1, 1.0));
    m_log(LogType::Import, true,
          Format("Loaded data file  %s -- pixels loaded=%zu,  average=%6.2f,  STDev=%6.2f", path.c_str(),
                 m_values.size(), m_mean, m_deviation));
    return m_values.size();
}

bool CLxCalDataImport::Adjust(std::span<PixelCorrection> corrections, uint32_t color, double percent) const {
    const bool isRight = !m_values.empty() && corrections.size() == m_values.size();
    const double step = m_mean * percent * 0.01;
    // A mean or a percentage of 0 makes a step of 0, which cannot be divided by. Nothing changes
    // then, and the result is still true.
    for (size_t i = 0; isRight && step != 0 && i < corrections.size(); ++i) {
        // With a mean of 100 and 0.4 percent a step is 0.4, so a reading of 99.5 gives 1.25, cut
        // to 1. The clamp comes before the cast because a double that does not fit an int has no
        // defined result; 255 steps already span all of int8_t.
        const int steps = static_cast<int>(std::clamp((m_mean - m_values[i]) / step, -255.0, 255.0));
        PixelCorrection& value = corrections[i];
        if (color == kImportRed || color == kImportWhite) value.red = Add(value.red, steps);
        if (color == kImportGreen || color == kImportWhite) value.green = Add(value.green, steps);
        if (color == kImportBlue || color == kImportWhite) value.blue = Add(value.blue, steps);
    }
    m_log(LogType::Import, isRight,
          Format("Adjust calibration data file  %s --  percent change %6.2f", m_path.c_str(), percent));
    return isRight;
}

}  // namespace calibration
