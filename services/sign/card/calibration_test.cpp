/*
 * Tests calibration from the conversion of pixels to what a virtual card has stored in the end.
 * The first two tests call ToCalibrationBulbs directly; the others use a fixture with a running
 * sign and its card. Most of the work there is driven by hand, waiting for IsDue and then calling
 * SendNext, and the results are read from the card by face and component or from the faults of the
 * service.
 */
#include "services/sign/card/calibration.h"

#include <numeric>
#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/bulbconv/bulbconv.h"
#include "libs/datafile/calibration_file.h"
#include "platform/base/bytes.h"
#include "platform/files/file.h"
#include "services/sign/card/card_start.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using testing::IsEmpty;

using Bytes = std::vector<std::byte>;

SignConfig Config(tag_LX_SIGN_COLOR color, uint32_t rows = 16, uint32_t columns = 32) {
    SignConfig config;
    config.rows = rows;
    config.columns = columns;
    config.color = color;
    return config;
}

Bytes Pixels(const SignConfig& config) {
    Bytes pixels(CalibrationBytes(config));
    // As 37 is odd, the bytes run through all 256 values before they repeat: 0, 37, 74 and so on,
    // with 3 at index 7. The 1536 bytes of a sign of 16 by 32 hold each value six times.
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = static_cast<std::byte>(i * 37);
    return pixels;
}

TEST(Calibration, PixelsKeepEveryBitOnTheirWayToBulbs) {
    struct Case {
        tag_LX_SIGN_COLOR color;
        std::vector<uint8_t> components;
    };
    // The last two formats have no calibration, so they must give no frames, and HasCalibration
    // must agree.
    const Case cases[] = {
        {LX_RGB4K, {0xF0, 0x0F}}, {LX_RGB32KB, {0xF8, 0x07}}, {LX_RGB16M, {0xFF}}, {LX_RGB16MB, {0xFF}}, {LX_RGB64, {}},
        {LX_MONO64, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.color);
        const SignConfig config = Config(c.color);
        const Bytes pixels = Pixels(config);
        const auto frames = ToCalibrationBulbs(pixels, config);
        ASSERT_EQ(frames.size(), c.components.size());
        EXPECT_EQ(HasCalibration(c.color), !c.components.empty());

        if (frames.empty()) continue;

        // What the bulbs show, from the top, put together again.
        Bytes seen(pixels.size());
        // Converts each frame back to a picture and joins the bits that it carried. A value of
        // 0x25 comes as 0x20 in the frame of 0xF8 and as 0xA0 in that of 0x07, which is 5 after
        // the shift back, and both together give 0x25 again.
        for (size_t frame = 0; frame < frames.size(); ++frame) {
            const auto& [component, bulbs] = frames[frame];
            EXPECT_EQ(component, c.components[frame]);
            ASSERT_EQ(bulbs.size(), config.FrameBytes());
            platform::Bitmap picture(32, 16, static_cast<int>(CalcBulbDIBSize(16, 32, c.color).bits));
            ASSERT_EQ(
                Bulb2DIB(bulbs.data(), bulbs.size(), 16, 32, c.color, picture.Info(), picture.Data(), picture.Size()),
                kBulbsConverted);
            for (int i = 0; i < 16 * 32; ++i) {
                const platform::Color color = picture.ColorAt(i % 32, i / 32);
                const uint8_t values[] = {color.blue, color.green, color.red};
                // The shift binds tighter than the mask, which then drops what the conversion back
                // may have put into bits that this frame does not carry.
                for (int k = 0; k < 3; ++k)
                    seen[i * 3 + k] |= std::byte(values[k] >> std::countl_zero(component) & component);
            }
        }
        EXPECT_EQ(seen, pixels);
    }
}

TEST(Calibration, WordsOfPackedPixels) {
    const SignConfig config = Config(LX_RGB32KB);
    Bytes pixels(CalibrationBytes(config));
    pixels[0] = std::byte{0xFF};
    pixels[1] = std::byte{0x80};
    pixels[2] = std::byte{0x01};
    const auto frames = ToCalibrationBulbs(pixels, config);
    // Five bits each, blue lowest: 0xFF gives 31, 0x80 gives 16 << 5 or 0x200, and 0x01 has
    // nothing in its upper five bits.
    EXPECT_EQ(platform::Load16(frames[0].bulbs.data()), 0x021F);
    // Shifted by 5, the values are 0xE0, 0x00 and 0x20, so blue gives 28 or 0x1C and red 4 << 10
    // or 0x1000.
    EXPECT_EQ(platform::Load16(frames[1].bulbs.data()), 0x101C);
    // A single byte too few gives no frame at all instead of a partial one.
    EXPECT_THAT(ToCalibrationBulbs(std::span(pixels).first(pixels.size() - 1), config), IsEmpty());
}

// The sign has a format with two frames to a face, so the tests go through both masks and the wait
// between them.
class CalibrationOfSign : public testing::Test {
protected:
    CalibrationOfSign() {
        m_computer.SetSign("Main", {.rows = 16, .columns = 32, .color = LX_RGB32KB, .hasCard = true});
        m_sign = &m_computer.StartSign("Main");
        m_card = DownloadController(*m_sign, {});
        EXPECT_TRUE(SendSignSize(*m_sign, m_sign->VideoLink(), m_card, {}));
    }

    // Enters the path in the settings and writes a file of the size in `config`, which may differ
    // from the sign's to get a file that does not fit. A failed ASSERT leaves just this helper,
    // not the test that called it.
    void SetFile(char face, std::string_view path, const SignConfig& config) {
        SuiteKey("Signs\\Main").SetText(std::string("Calibration_File_F") + face, path);
        CLxFileCalibration file(config.rows, config.columns);
        ASSERT_TRUE(file.Open(path, LxOpenCreate));
        file.SetFileData(Pixels(config));
        ASSERT_TRUE(file.WriteFile());
    }

    // Ten seconds outlast the longest wait of Begin, 9 seconds, and the 5 seconds before unread
    // files are looked at again, but not the 60 after a refusal. So the loop ends when all is
    // sent, when the files left stay unreadable, or after one round with a card that refuses.
    void SendAll(Calibration& calibration) {
        calibration.Begin();
        while (calibration.IsDue().Wait(10'000)) calibration.SendNext(m_card);
    }

    SignComputer m_computer{{.isDriven = true}};
    CSign* m_sign;
    platform::Device m_card;
};

TEST_F(CalibrationOfSign, EachFaceGetsItsFile) {
    const SignConfig config = m_sign->Config();
    // The first and the last face, so that a number off by one would show in the loop below. The
    // card counts faces from 0.
    SetFile('A', "C:\\A.CAX", config);
    SetFile('H', "C:\\H.CAX", config);
    Calibration calibration(*m_sign, m_sign->VideoLink());
    SendAll(calibration);
    const VirtualCard& card = *m_computer.CardOf("Main");
    const auto frames = ToCalibrationBulbs(Pixels(config), config);
    for (int face = 0; face < 8; ++face)
        for (const auto& [component, bulbs] : frames)
            EXPECT_EQ(card.Calibration(face, component), face == 0 || face == 7 ? bulbs : Bytes()) << face;
    EXPECT_EQ(card.Faces(), 0xFF);
}

TEST_F(CalibrationOfSign, RefusesWhatIsNoCalibrationOfTheSign) {
    const SignConfig config = m_sign->Config();
    const auto check = [&](uint32_t face) { return CheckCalibrationFile(*m_sign, face); };
    EXPECT_EQ(check(0), platform::kErrorInvalidParameter);
    EXPECT_EQ(check(9), platform::kErrorInvalidParameter);
    EXPECT_EQ(check(2), 0u) << "it has none";

    // The first size has too little data. The second has more than enough and the third exactly
    // enough, so those two are refused for their columns.
    for (const auto& [rows, columns] : {std::pair(8, 32), {16, 48}, {32, 16}}) {
        SetFile('B', "C:\\B.CAX", Config(LX_RGB32KB, rows, columns));
        EXPECT_EQ(check(2), platform::kErrorBadFormat) << rows << " x " << columns;
    }
    SetFile('B', "C:\\B.CAX", config);
    EXPECT_EQ(check(2), 0u);
    std::string file;
    ASSERT_EQ(platform::ReadWhole("C:\\B.CAX", file), 0u);
    // Cut by one byte, the file still opens but is no longer whole.
    file.pop_back();
    ASSERT_EQ(platform::WriteWhole("C:\\B.CAX", file), 0u);
    EXPECT_EQ(check(2), platform::kErrorBadFormat);
    ASSERT_EQ(platform::Delete("C:\\B.CAX"), 0u);
    EXPECT_EQ(check(2), platform::kErrorFileNotFound);
    SuiteKey("Signs\\Main").SetText("Calibration_File_FB", "C:\\ORVID");
    EXPECT_EQ(check(2), platform::kErrorAccessDenied) << "a folder";
}

TEST_F(CalibrationOfSign, WhatFailsIsAFaultAndDoneAgain) {
    const SignConfig config = m_sign->Config();
    SetFile('A', "C:\\A.CAX", config);
    SetFile('C', "C:\\C.CAX", config);
    // The path stays in the settings, so face C counts as one with a missing file, not as one
    // without a file.
    ASSERT_EQ(platform::Delete("C:\\C.CAX"), 0u);
    EXPECT_EQ(m_sign->SendCalibrationFile(1), 0u);
    EXPECT_EQ(m_sign->SendCalibrationFile(3), platform::kErrorFileNotFound);

    Calibration calibration(*m_sign, m_sign->VideoLink());
    SendAll(calibration);
    EXPECT_EQ(m_computer.Service().FaultsOf("Main"),
              "The lamps of face C are not corrected, \"C:\\C.CAX\": The file was not found.");
    // The question whether the file can be read is asked again and again meanwhile, and the answer
    // stays no.
    EXPECT_FALSE(calibration.IsDue().Wait(60'000));
    SetFile('C', "C:\\C.CAX", config);
    EXPECT_TRUE(calibration.IsDue().Wait(10'000));
    // One call is enough, as face A was erased from the missing ones when it was sent.
    calibration.SendNext(m_card);
    EXPECT_EQ(m_computer.Service().FaultsOf("Main"), "");
    const auto frames = ToCalibrationBulbs(Pixels(config), config);
    for (const auto& [component, bulbs] : frames)
        EXPECT_EQ(m_computer.CardOf("Main")->Calibration(2, component), bulbs);
}

TEST_F(CalibrationOfSign, IsMixedUpByNobodyWhoSwitchesFaces) {
    const SignConfig config = m_sign->Config();
    SetFile('A', "C:\\A.CAX", config);
    m_card = {};
    VirtualCard& card = *m_computer.CardOf("Main");
    card.SetAnswerTime(platform::kForever);
    m_computer.Resume();
    platform::Sleep(20'000);
    card.SetAnswerTime(0);
    // About 33 seconds of switching. Mask 4 is bit 2, so a frame sent while this switch was in
    // force would turn up at index 2, which has to stay empty.
    for (int i = 0; i < 1000; ++i) {
        std::ignore = m_sign->SetFaceEnable(4);  // refused until there is a card
        platform::Sleep(33);
    }
    for (const auto& [component, bulbs] : ToCalibrationBulbs(Pixels(config), config)) {
        EXPECT_EQ(card.Calibration(0, component), bulbs);
        EXPECT_EQ(card.Calibration(2, component), Bytes());
    }
    EXPECT_EQ(card.Faces(), 4);
}

TEST_F(CalibrationOfSign, OtherFacesNeverGetWhatTheCardWasTooLateFor) {
    SetFile('A', "C:\\A.CAX", m_sign->Config());
    VirtualCard& card = *m_computer.CardOf("Main");
    card.SetAnswerTime(platform::kForever);
    Calibration calibration(*m_sign, m_sign->VideoLink());
    // Enabling the face already times out, so no frame may follow, and the loop ends because the
    // next attempt is a minute away.
    SendAll(calibration);
    EXPECT_NE(m_computer.Service().FaultsOf("Main"), "");
    card.SetAnswerTime(0);
    EXPECT_EQ(platform::Device().Open(m_sign->Config().device, platform::Share::Read), 0u) << "another chance for it";
    platform::Sleep(1000);
    // 0xF8 is the mask of the first frame, the one that would have been sent.
    for (int face = 0; face < 8; ++face) EXPECT_TRUE(card.Calibration(face, 0xF8).empty()) << face;
}

TEST_F(CalibrationOfSign, GivesTheFirstError) {
    // A header without bulbs: the face is enabled, the card refuses the frame, and all faces have
    // to be on again afterwards.
    const Bytes tooShort(kCalibrationHeaderSize);
    EXPECT_EQ(SendCalibrationFrame(*m_sign, m_card, 1, tooShort), platform::kErrorInvalidParameter);
    EXPECT_EQ(m_computer.CardOf("Main")->Faces(), 0xFF);
}

}  // namespace

}  // namespace signservice
