#include <gmock/gmock.h>

#include "libs/datafile/calibration_edit.h"
#include "libs/datafile/data_folder_testing.h"
#include "libs/datafile/sequence_testing.h"
#include "platform/time/clock.h"

namespace {

using platform::Point;
using platform::Rect;
using testing::ElementsAre;

constexpr char kPath[] = "C:\\Data\\North.CAX";

class Calibration : public DataFolderTest {};

std::string File(int32_t columns, int32_t rows, const std::string& data) {
    return "BM" + Number(54 + data.size(), 4) + Zeros(4) + Number(54, 4) + Number(40, 4) +
           Number(static_cast<uint32_t>(columns), 4) + Number(static_cast<uint32_t>(rows), 4) + Number(1, 2) +
           Number(24, 2) + Zeros(24) + data;
}

TEST_F(Calibration, FilesLookLikeBitmaps) {
    CLxFileCalibrationEx file(2, 5);
    EXPECT_FALSE(file.WriteFile());
    Write("North.CAX", std::string(200, 'x'));
    ASSERT_TRUE(file.Open(kPath, LxOpenEdit));
    EXPECT_FALSE(file.WriteFile());  // without data
    file.InitializeDataBuffer(std::byte{0}, 32);
    EXPECT_TRUE(file.SetPixelCalData({0, 1}, {-1, 2, 3}));  // right after the first row
    EXPECT_TRUE(file.WriteFile());
    file.Close();
    const std::string stored = File(5, 2, Zeros(15) + "\xFF\2\3" + Zeros(14));
    EXPECT_EQ(Contents("North.CAX"), stored);

    CLxFileCalibrationEx other(0, 0);
    ASSERT_TRUE(other.Open(kPath, LxOpenRead));
    ASSERT_TRUE(other.ReadFile());
    EXPECT_FALSE(other.WriteFile());
    EXPECT_EQ(other.GetCols(), 5u);
    EXPECT_EQ(other.GetRows(), 2u);
    EXPECT_EQ(other.GetFileHeader().fileSize, 86u);
    PixelCorrection value;
    EXPECT_TRUE(other.GetPixelCalData({0, 1}, value));
    EXPECT_EQ(value, (PixelCorrection{-1, 2, 3}));
    EXPECT_FALSE(file.Open(kPath, LxOpenRead));  // the other one has it
}

TEST_F(Calibration, DamagedFiles) {
    const std::string whole = File(2, 1, "abcdef" + Zeros(2));
    struct {
        const char* what;
        std::string bytes;
        bool isRead;
        size_t size;
        std::string data;
    } cases[] = {
        {"cut short", whole.substr(0, 56), true, 8, "ab" + Zeros(6)},
        {"without headers", whole.substr(0, 20), true, 0, ""},
        {"longer", whole + "more", true, 8, "abcdef" + Zeros(2)},
        {"negative size", File(-2, 1, ""), false, 1, "o"},
        {"a row too many", File(1, 2049, ""), false, 1, "o"},
        {"a column too many", File(16385, 1, ""), false, 1, "o"},
    };
    for (auto& c : cases) {
        Write("North.CAX", c.bytes);
        CLxFileCalibration file(7, 7);
        file.InitializeDataBuffer(std::byte{'o'}, 1);
        ASSERT_TRUE(file.Open(kPath, LxOpenRead));
        EXPECT_EQ(file.ReadFile(), c.isRead) << c.what;
        EXPECT_EQ(file.IsCutOff(), c.what == std::string_view("cut short")) << c.what;
        std::string data(c.size + 1, '?');
        EXPECT_EQ(file.GetFileData(std::as_writable_bytes(std::span(data))), c.size) << c.what;
        EXPECT_EQ(data, c.data + "?") << c.what;
        EXPECT_EQ(file.GetRows() == 7, !c.isRead) << c.what;
    }
}

TEST_F(Calibration, AnOldFileStaysUntilTheNewOneIsWritten) {
    CLxFileCalibration file(1, 1);
    EXPECT_FALSE(file.Open(kPath, LxOpenEdit));
    Write("North.CAX", File(1, 1, "old"));
    ASSERT_TRUE(file.Open(kPath, LxOpenCreate));
    EXPECT_TRUE(file.ReadFile());
    EXPECT_EQ(file.GetDataSize(), 0u);
    file.Close();
    EXPECT_EQ(Contents("North.CAX"), File(1, 1, "old"));
}

TEST_F(Calibration, ModulesAreCopiedPixelByPixel) {
    CLxFileCalibration file(3, 3);
    std::string data =
        "..."
        "abc"
        "def"
        "..."
        "ghi"
        "jkl"
        "...";
    file.SetFileData(std::as_bytes(std::span(data)));
    const Rect module{1, 0, 2, 2};
    EXPECT_EQ(file.GetModuleData(module, {}), 16);
    std::string copy(16, '?');
    const std::span<std::byte> buffer = std::as_writable_bytes(std::span(copy));
    EXPECT_EQ(file.GetModuleData(module, buffer.first(15)), -1);
    EXPECT_EQ(file.GetModuleData(module, buffer), 16);
    EXPECT_EQ(copy, "abcdefghijkl????");

    CLxFileCalibration other(3, 3);
    other.InitializeDataBuffer(std::byte{'.'}, data.size());
    EXPECT_EQ(other.SetModuleData(module, buffer), 16);
    EXPECT_TRUE(std::ranges::equal(other.GetPtrToFileData(), std::as_bytes(std::span(data))));
    for (const Rect& outside : {Rect{2, 0, 2, 1}, Rect{0, 3, 1, 1}, Rect{-1, 1, 1, 1}, Rect{1, 2, 1, 1}})
        EXPECT_EQ(other.SetModuleData(outside, buffer), -1) << outside.x;  // the last one is beyond the data
}

TEST_F(Calibration, OffsetsStopAtTheLimits) {
    CLxFileCalibrationEx file(1, 2);
    file.InitializeDataBuffer(std::byte{0}, 6);
    struct {
        int8_t stored, offset, sum;
        bool clamped;
    } cases[] = {{100, 50, 127, true}, {-100, -50, -128, true}, {10, -20, -10, false}, {-128, 127, -1, false}};
    for (auto& c : cases) {
        PixelCorrection value;
        bool clamped = !c.clamped;
        EXPECT_TRUE(file.SetPixelCalData({1, 0}, {1, 2, c.stored}));
        EXPECT_TRUE(file.OffsetAreaCalData({0, 0, 2, 1}, {0, 0, c.offset}, &clamped));
        EXPECT_TRUE(file.GetPixelCalData({1, 0}, value));
        EXPECT_EQ(value, (PixelCorrection{1, 2, c.sum}));
        EXPECT_EQ(clamped, c.clamped);
        file.SetPixelCalData({0, 0}, {});
    }
    bool clamped = true;
    EXPECT_FALSE(file.OffsetPixelCalData({0, 1}, {1, 1, 1}, &clamped));
    EXPECT_FALSE(clamped);
}

TEST_F(Calibration, Areas) {
    CLxFileCalibrationEx file(2, 2);
    file.InitializeDataBuffer(std::byte{0}, 16);
    const PixelCorrection values[] = {{1, -1, 5}, {2, -2, 5}, {9, 9, 9}, {8, 8, 8}};
    EXPECT_FALSE(file.SetAreaData({0, 0, 2, 2}, std::span(values, 3)));
    EXPECT_TRUE(file.SetAreaData({0, 0, 2, 2}, values));
    EXPECT_FALSE(file.SetAreaData({2, 2, -2, -2}, values));

    PixelCorrection value;
    for (const Rect& top : {Rect{0, 0, 2, 1}, Rect{2, 1, -2, -1}}) {  // from either corner
        EXPECT_TRUE(file.GetAreaAvgCalData(top, value));
        EXPECT_EQ(value, (PixelCorrection{1, -1, 5}));  // towards zero
        EXPECT_TRUE(file.GetAreaTopLeftCalData(top, value));
        EXPECT_EQ(value, values[0]);
    }
    EXPECT_FALSE(file.GetAreaAvgCalData({0, 3, 2, 1}, value));
    EXPECT_EQ(value, PixelCorrection());

    std::vector<PixelCorrection> read(2);
    EXPECT_EQ(file.GetAreaData({1, 0, 1, 2}, {}), 2);
    EXPECT_EQ(file.GetAreaData({0, 0, 2, 2}, read), 0);
    EXPECT_EQ(file.GetAreaData({1, 0, 1, 2}, read), 2);
    EXPECT_THAT(read, ElementsAre(values[1], values[3]));
    EXPECT_TRUE(file.SetAreaCalData({0, 1, 2, 1}, values[0]));
    EXPECT_TRUE(file.GetPixelCalData({-1, -1}, value));
    EXPECT_EQ(value, values[0]);
}

TEST_F(Calibration, NewNamesCountUp) {
    std::tm today{};
    today.tm_mday = 7;
    today.tm_mon = 2;
    today.tm_year = 105;
    platform::DrivenClock clock(platform::FileTimeOf(today));
    using File = CLxFileCalibration;
    CLxRegistryKey names;
    ASSERT_TRUE(names.CreateMachineRegistryKey("Date Names", "Dansk"));
    ASSERT_TRUE(names.SetRegistryString("Month_Abbr3", "mar"));
    EXPECT_EQ(File::CreateNewFileName("North", 1, "Dansk"), "North.07mar05.FA.R01.CAX");
    for (const char* other : {"North.07Mar05.FA.R01.CAX", "north.07mar05.fa.R07.cax", "North.07Mar05.FA.CAX",
                              "North.07Mar05.FB.R99.CAX", "North.07Mar05.FA.R50.CAY"})
        Write(other, "");
    struct {
        const char* sign;
        int face;
        const char* name;
    } cases[] = {{"North", 1, "North.07Mar05.FA.R08.CAX"},   {"North", 2, "North.07Mar05.FB.R100.CAX"},
                 {"North", 8, "North.07Mar05.FH.R01.CAX"},   {"North", 9, "North.07Mar05.F9.R01.CAX"},
                 {"South", -1, "South.07Mar05.F-1.R01.CAX"}, {"I-95 N/B", 1, "I-95 N_B.07Mar05.FA.R01.CAX"}};
    for (auto& c : cases) EXPECT_EQ(File::CreateNewFileName(c.sign, c.face), c.name);
    EXPECT_EQ(CLxFileCalibrationEx::CreateNewFileNameEx("North", 1, "C:\\", "Deutsch"), "North.07_03_05.FA.R01.CAX");
}

TEST_F(Calibration, FilesAreMadeReadOnlyForGood) {
    Write("North.CAX", "x");
    EXPECT_TRUE(CLxFileCalibration::SetReadOnly(kPath, true));
    EXPECT_TRUE(CLxFileCalibration::SetReadOnly(kPath, false));
    CLxFileCalibration file(1, 1);
    EXPECT_FALSE(file.Open(kPath, LxOpenEdit));
    EXPECT_TRUE(file.Open(kPath, LxOpenRead));
}

}  // namespace
