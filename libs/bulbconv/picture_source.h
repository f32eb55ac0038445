// The rows of a picture that a caller hands in, whatever its depth.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "libs/bulbconv/level_run.h"
#include "platform/picture/bitmap.h"

class PictureSource {
public:
    // Shows the top left `rows` x `columns` at most. A negative width means that rows go from right to left.
    PictureSource(const platform::DibInfo& info, uint32_t bits, const void* pixels, uint32_t rows, uint32_t columns);

    // Bytes of the whole picture, at most as many as there are numbers for.
    static size_t Size(const platform::DibInfo& info, uint32_t bits);

    uint32_t Rows() const { return m_rows; }
    uint32_t Columns() const { return m_columns; }
    uint32_t Bits() const { return m_bits; }

    // Each row begins where the pixels of the one above it end.
    bool IsSeamless() const { return m_stride == static_cast<ptrdiff_t>(uint64_t{m_columns} * m_bits / 8); }

    const uint8_t* Row(uint32_t row) const { return m_top + static_cast<ptrdiff_t>(row) * m_stride; }

    // The components of a run, 8 bits each. For pictures of 4, 8, 16, 24 and 32 bits.
    void ReadColors(uint32_t row, uint32_t first, uint32_t count, LevelRun& colors) const;

private:
    void TurnRound(uint32_t width);

    const platform::Color* m_colors;
    uint32_t m_bits;
    uint32_t m_rows;
    uint32_t m_columns;
    const uint8_t* m_top;
    ptrdiff_t m_stride;
    std::vector<uint8_t> m_turned;
};

// Pixels of 4 or 8 bits as bytes. `first` is even.
void ReadIndexes(const uint8_t* row, uint32_t bits, uint32_t first, uint32_t count, uint8_t* indexes);
