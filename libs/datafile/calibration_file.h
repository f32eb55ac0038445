// Calibration: how much a sign adds to the colours of each of its pixels, so that all of them look alike. There is a
// file for each face of a sign.
//
// It looks like a 24-bit bitmap file, so that it can be viewed:
//
//     offset  size
//     0       14    BitmapFileHeader
//     14      40    BitmapInfoHeader
//     54      n     rows * PackedRowBytes(columns, 24)
//
// But unlike in a bitmap, the top row comes first and nothing parts the rows: pixel (x, y) lies at (x + columns * y) *
// 3, and what bitmap rows would be padded with is left over at the end.
#pragma once

#include <cstddef>
#include <cstdint>
#include <ctime>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "libs/datafile/open_flags.h"
#include "platform/files/file.h"
#include "platform/picture/pixels.h"

// For one pixel, as it lies in the data.
struct PixelCorrection {
    int8_t blue = 0;
    int8_t green = 0;
    int8_t red = 0;

    bool operator==(const PixelCorrection&) const = default;
};
static_assert(sizeof(PixelCorrection) == 3);

struct [[gnu::packed]] BitmapFileHeader {
    uint16_t type = 0x4D42;  // "BM"
    uint32_t fileSize = 0;   // this and the next are set when the file is written
    uint32_t reserved = 0;
    uint32_t dataOffset = 0;
};
static_assert(sizeof(BitmapFileHeader) == 14);

struct BitmapInfoHeader {
    uint32_t size = 40;
    int32_t width = 0;
    int32_t height = 0;
    uint16_t planes = 1;
    uint16_t bits = 24;
    uint32_t unused[6] = {};
};
static_assert(sizeof(BitmapInfoHeader) == 40);

class CLxFileCalibration {
public:
    CLxFileCalibration(uint32_t rows, uint32_t columns);  // without data

    // Nobody else can open the file meanwhile. A file that is created counts as empty until it is written, but the one
    // that it replaces stays on the disk until then.
    bool Open(std::string_view path, LxOpenFlags mode);
    void Close() { m_file.Close(); }  // headers and data stay in memory
    bool IsOpen() const { return m_file.IsOpen(); }

    // The file decides on the size then. What it lacks at its end reads as zeros; a size that no sign has is refused.
    bool ReadFile();
    bool IsCutOff() const { return m_isCutOff; }  // as it was read; one without any data is just new
    [[nodiscard]] bool WriteFile();               // false without data

    uint32_t GetRows() const { return static_cast<uint32_t>(m_infoHeader.height); }
    uint32_t GetCols() const { return static_cast<uint32_t>(m_infoHeader.width); }
    void SetRows(uint32_t rows) { m_infoHeader.height = static_cast<int32_t>(rows); }  // leaves the data alone, as does
    void SetCols(uint32_t columns) { m_infoHeader.width = static_cast<int32_t>(columns); }  // this
    const BitmapFileHeader& GetFileHeader() const { return m_fileHeader; }
    const BitmapInfoHeader& GetInfoHeader() const { return m_infoHeader; }
    void SetFileHeader(const BitmapFileHeader& header);
    void SetInfoHeader(const BitmapInfoHeader& header);

    size_t GetDataSize() const { return m_data.size(); }
    std::span<std::byte> GetPtrToFileData() { return m_data; }
    std::span<const std::byte> GetPtrToFileData() const { return m_data; }
    size_t GetFileData(std::span<std::byte> buffer) const;  // as much as fits; gives its size
    void SetFileData(std::span<const std::byte> data) { m_data.assign(data.begin(), data.end()); }
    void InitializeDataBuffer(std::byte fill, size_t size) { m_data.assign(size, fill); }

    // Copies the pixels of a rectangle, one after another from its top left corner. They give the bytes that the buffer
    // must have, PackedRowBytes of the width for each row; without a buffer that is all they do. -1 when it is smaller,
    // and where the rectangle leaves the sign.
    int GetModuleData(const platform::Rect& area, std::span<std::byte> buffer) const;
    int SetModuleData(const platform::Rect& area, std::span<const std::byte> buffer);
    static int GetModuleData(const platform::Rect& area, std::span<std::byte> buffer, uint32_t columns, uint32_t rows,
                             std::span<const std::byte> data);
    static int SetModuleData(const platform::Rect& area, std::span<const std::byte> buffer, uint32_t columns,
                             uint32_t rows, std::span<std::byte> data);

    // One pixel of a sign's data; false outside the sign and beyond the end of the data.
    static bool GetPixelData(platform::Point pixel, PixelCorrection& value, uint32_t columns, uint32_t rows,
                             std::span<const std::byte> data);
    static bool SetPixelData(platform::Point pixel, PixelCorrection value, uint32_t columns, uint32_t rows,
                             std::span<std::byte> data);
    static int64_t GetPixelOffset(platform::Point pixel, uint32_t columns, uint32_t rows);  // -1 outside the sign

    static bool SetReadOnly(std::string_view path, bool readOnly);  // never takes the attribute away

    // A day as the names of files have it: "07Mar26", or "07_03_26" in a language that is not configured.
    static std::string DateText(const std::tm& day, std::string_view language = "English");

    // What the names of a sign's files begin with: "I-95 N_B." for the sign "I-95 N/B".
    static std::string StartOfNames(std::string_view sign);
    static std::string PatternOfNames(std::string_view sign, int face);  // of those for a face, from 1 to 8

    // A name that the data folder does not have yet, as "North.07Mar26.FA.R01.CAX" for face 1 of the sign "North".
    // Empty when the language has a month that no file can have in its name.
    static std::string CreateNewFileName(std::string_view sign, int face, std::string_view dateLanguage = "English");
    static std::string CreateNewFileNameEx(std::string_view sign, int face, std::string_view folder,
                                           std::string_view dateLanguage = "English");  // the same for any folder

private:
    platform::File m_file;
    bool m_isUnwritten = false;  // just created
    bool m_isCutOff = false;
    BitmapFileHeader m_fileHeader;
    BitmapInfoHeader m_infoHeader;
    std::vector<std::byte> m_data;
};
