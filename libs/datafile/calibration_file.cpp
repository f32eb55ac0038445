#include "libs/datafile/calibration_file.h"

#include <algorithm>
#include <limits>

#include "common/bulb_layout.h"
#include "libs/datafile/registry.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace {

constexpr size_t kPixelBytes = sizeof(PixelCorrection);
constexpr size_t kHeaderBytes = sizeof(BitmapFileHeader) + sizeof(BitmapInfoHeader);

// Calls `copy` with each pixel and where it lies in the buffer, until one cannot be copied.
template <class Copy>
int CopyModule(const platform::Rect& area, size_t bufferSize, Copy copy) {
    if (area.width < 0 || area.height < 0) return -1;
    const size_t needed = PackedRowBytes(area.width, 24) * area.height;
    if (needed > std::numeric_limits<int>::max()) return -1;
    if (bufferSize == 0) return static_cast<int>(needed);
    if (bufferSize < needed) return -1;
    size_t inBuffer = 0;
    for (int row = 0; row < area.height; ++row)
        for (int column = 0; column < area.width; ++column, inBuffer += kPixelBytes)
            if (!copy(platform::Point{area.x + column, area.y + row}, inBuffer)) return -1;
    return static_cast<int>(needed);
}

// 7 in "North.07Mar26.FA.R07.CAX"; 0 without such a number.
int64_t RevisionOf(std::string_view fileName) {
    const size_t extension = fileName.rfind('.');
    if (extension == fileName.npos) return 0;
    const std::string_view name = fileName.substr(0, extension);
    const size_t point = name.rfind('.');
    return point == name.npos ? 0 : platform::LeadingInt(name.substr(std::min(point + 2, name.size())));
}

}  // namespace

CLxFileCalibration::CLxFileCalibration(uint32_t rows, uint32_t columns) {
    SetRows(rows);
    SetCols(columns);
}

bool CLxFileCalibration::Open(std::string_view path, LxOpenFlags mode) {
    using namespace platform;
    m_isUnwritten = mode == LxOpenCreate;
    return m_file.Open(path, mode == LxOpenRead ? Access::Read : Access::ReadWrite, Share::None,
                       mode == LxOpenCreate ? Disposition::OpenAlways : Disposition::OpenExisting) == 0;
}

bool CLxFileCalibration::ReadFile() {
    std::string bytes;
    if (!IsOpen() || (!m_isUnwritten && platform::ReadWhole(m_file, bytes))) return false;
    bytes.resize(std::max(bytes.size(), kHeaderBytes));
    platform::ByteReader reader(bytes);
    const auto fileHeader = reader.Read<BitmapFileHeader>();
    const auto infoHeader = reader.Read<BitmapInfoHeader>();
    const int32_t rows = infoHeader.height, columns = infoHeader.width;
    if (rows < 0 || columns < 0 || rows > int32_t{kMaxRows} || columns > int32_t{kMaxColumns}) return false;

    m_fileHeader = fileHeader;
    m_infoHeader = infoHeader;
    m_data.assign(rows * PackedRowBytes(columns, 24), std::byte{0});
    const std::string_view stored = reader.Bytes(std::min(reader.Left(), m_data.size()));
    m_isCutOff = !stored.empty() && stored.size() < size_t{GetRows()} * GetCols() * kPixelBytes;
    std::ranges::copy(std::as_bytes(std::span(stored)), m_data.begin());
    return true;
}

bool CLxFileCalibration::WriteFile() {
    if (!IsOpen() || m_data.empty()) return false;
    BitmapFileHeader header = m_fileHeader;
    header.fileSize = static_cast<uint32_t>(kHeaderBytes + m_data.size());
    header.dataOffset = kHeaderBytes;
    platform::ByteWriter writer;
    writer.Write(header);
    writer.Write(m_infoHeader);
    writer.Bytes({reinterpret_cast<const char*>(m_data.data()), m_data.size()});
    if (platform::WriteWhole(m_file, writer.Data())) return false;
    m_fileHeader = header;
    m_isUnwritten = false;
    return true;
}

void CLxFileCalibration::SetFileHeader(const BitmapFileHeader& header) {
    m_fileHeader = {.fileSize = header.fileSize, .dataOffset = header.dataOffset};
}

void CLxFileCalibration::SetInfoHeader(const BitmapInfoHeader& header) {
    m_infoHeader = header;
    m_infoHeader.size = sizeof header;
    m_infoHeader.bits = 24;
}

size_t CLxFileCalibration::GetFileData(std::span<std::byte> buffer) const {
    const size_t size = std::min(buffer.size(), m_data.size());
    std::copy_n(m_data.begin(), size, buffer.begin());
    return size;
}

int CLxFileCalibration::GetModuleData(const platform::Rect& area, std::span<std::byte> buffer) const {
    return GetModuleData(area, buffer, GetCols(), GetRows(), m_data);
}

int CLxFileCalibration::SetModuleData(const platform::Rect& area, std::span<const std::byte> buffer) {
    return SetModuleData(area, buffer, GetCols(), GetRows(), m_data);
}

int CLxFileCalibration::GetModuleData(const platform::Rect& area, std::span<std::byte> buffer, uint32_t columns,
                                      uint32_t rows, std::span<const std::byte> data) {
    return CopyModule(area, buffer.size(), [&](platform::Point pixel, size_t inBuffer) {
        PixelCorrection value;
        if (!GetPixelData(pixel, value, columns, rows, data)) return false;
        platform::Store(&buffer[inBuffer], value);
        return true;
    });
}

int CLxFileCalibration::SetModuleData(const platform::Rect& area, std::span<const std::byte> buffer, uint32_t columns,
                                      uint32_t rows, std::span<std::byte> data) {
    return CopyModule(area, buffer.size(), [&](platform::Point pixel, size_t inBuffer) {
        return SetPixelData(pixel, platform::Load<PixelCorrection>(&buffer[inBuffer]), columns, rows, data);
    });
}

bool CLxFileCalibration::GetPixelData(platform::Point pixel, PixelCorrection& value, uint32_t columns, uint32_t rows,
                                      std::span<const std::byte> data) {
    const int64_t offset = GetPixelOffset(pixel, columns, rows);
    if (offset < 0 || offset + kPixelBytes > data.size()) return false;
    value = platform::Load<PixelCorrection>(&data[offset]);
    return true;
}

bool CLxFileCalibration::SetPixelData(platform::Point pixel, PixelCorrection value, uint32_t columns, uint32_t rows,
                                      std::span<std::byte> data) {
    const int64_t offset = GetPixelOffset(pixel, columns, rows);
    if (offset < 0 || offset + kPixelBytes > data.size()) return false;
    platform::Store(&data[offset], value);
    return true;
}

int64_t CLxFileCalibration::GetPixelOffset(platform::Point pixel, uint32_t columns, uint32_t rows) {
    const bool isInside = pixel.x >= 0 && pixel.y >= 0 && pixel.x < int64_t{columns} && pixel.y < int64_t{rows};
    return isInside ? (pixel.x + int64_t{columns} * pixel.y) * int64_t{kPixelBytes} : -1;
}

bool CLxFileCalibration::SetReadOnly(std::string_view path, bool readOnly) {
    return readOnly ? platform::SetReadOnly(path, true) == 0 : platform::Exists(path);
}

std::string CLxFileCalibration::DateText(const std::tm& day, std::string_view language) {
    const int month = day.tm_mon + 1, year = day.tm_year % 100;
    CLxRegistryKey names;
    if (!names.OpenMachineRegistryKey("Date Names", language) && !platform::EqualNoCase(language, "English"))
        return platform::Format("%02d_%02d_%02d", day.tm_mday, month, year);
    std::string abbreviation = platform::EnglishDateNames().monthAbbreviations.at(day.tm_mon);
    names.GetRegistryString(platform::Format("Month_Abbr%d", month), abbreviation);
    return platform::Format("%02d%s%02d", day.tm_mday, abbreviation.c_str(), year);
}

std::string CLxFileCalibration::StartOfNames(std::string_view sign) {
    std::string start(sign);
    const auto isForbidden = [](char c) { return c != '.' && !platform::IsPlainFileName({&c, 1}); };
    std::ranges::replace_if(start, isForbidden, '_');
    return start + ".";
}

std::string CLxFileCalibration::PatternOfNames(std::string_view sign, int face) {
    return StartOfNames(sign) + platform::Format("*.F%c.*.CAX", 'A' + face - 1);
}

std::string CLxFileCalibration::CreateNewFileName(std::string_view sign, int face, std::string_view dateLanguage) {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    return CreateNewFileNameEx(sign, face, folder, dateLanguage);
}

std::string CLxFileCalibration::CreateNewFileNameEx(std::string_view sign, int face, std::string_view folder,
                                                    std::string_view dateLanguage) {
    const std::string faceText =
        face >= 1 && face <= 8 ? platform::Format("F%c", 'A' + face - 1) : platform::Format("F%d", face);
    const std::string start =
        StartOfNames(sign).append(DateText(platform::LocalTimeNow(), dateLanguage)).append(".").append(faceText);
    if (!platform::IsPlainFileName(start)) return {};
    int64_t revision = 0;
    for (const auto& file : platform::Find(platform::Join(folder, start + ".*.CAX"), platform::FindWhat::Files))
        revision = std::max(revision, RevisionOf(file.name));
    return start + platform::Format(".R%02lld.CAX", static_cast<long long>(revision + 1));
}
