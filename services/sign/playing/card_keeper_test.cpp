/*
 * Plays sequences on a sign whose controller card is virtual, and checks what that card shows and
 * has been told after it was silent, was reset or got corrections. A test sets the sign up, starts
 * it, lets time pass with Sleep and then reads the card or the sign's State. SetColor writes both
 * the sign's settings and the sequence file, so it comes before Start; Play does both and leaves
 * the sign in continuous play. An answer time of platform::kForever makes the card silent, and 0
 * ends the silence.
 */
#include "services/sign/playing/card_keeper.h"

#include <algorithm>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/calibration_file.h"
#include "services/sign/card/card_control.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Sleep;
using testing::Each;

constexpr char kFile[] = "C:\\A.SQX";  // shows a picture of ones, anew each second

class CardKeeperTest : public testing::Test {
protected:
    void SetColor(tag_LX_SIGN_COLOR color) {
        m_computer.SetSign("Main", {.color = color, .hasCard = true});
        const SignConfig config = m_computer.ConfigOf("Main");
        SaveSequence(kFile, config, 1, [&](int, CLxGphFrame& frame) {
            std::fill_n(frame.BulbData(), config.FrameBytes(), std::byte{1});
            // One frame held for a second makes a pass of one second, and the counts in the tests
            // rest on this: ten seconds give ten pictures and ten passes.
            frame.GphHdr()->holdTime = kFrameTicksPerSecond;
        });
    }
    CSign& Start() {
        CSign& sign = m_computer.StartSign("Main");
        m_computer.Resume();
        return sign;
    }
    CSign& Play() {
        SetColor(LX_MONO1);
        CSign& sign = Start();
        Sleep(10'000);
        EXPECT_TRUE(sign.PlaySequence(kFile, LX_PLAY_CONTINUOUS, 0, Store::No));
        Sleep(5'000);
        return sign;
    }

    // Of the first face.
    static void SaveCalibration() {
        SuiteKey("Signs\\Main").SetText("Calibration_File_FA", "C:\\A.CAX");
        CLxFileCalibration file(16, 80);
        ASSERT_TRUE(file.Open("C:\\A.CAX", LxOpenCreate));
        // The tests that use this file look at whether a face has corrections, not at their
        // values, so one value for all 3840 bytes will do.
        file.SetFileData(std::vector<std::byte>(16 * 80 * 3, std::byte{9}));
        ASSERT_TRUE(file.WriteFile());
    }

    VirtualCard& Card() { return *m_computer.CardOf("Main"); }
    uint64_t PicturesInTenSeconds() {
        const uint64_t before = Card().Picture().number;
        Sleep(10'000);
        return Card().Picture().number - before;
    }

    SignComputer m_computer{{.isDriven = true}};
};

TEST_F(CardKeeperTest, ACardThatGivesUpStopsNoSign) {
    CSign& sign = Play();
    Card().SetAnswerTime(platform::kForever);
    EXPECT_TRUE(sign.SendSignConfig(1));
    Sleep(60'000);
    // CardKeeper::Use puts a device here that is not open once the card is lost, while the starter
    // goes on trying.
    EXPECT_FALSE(sign.FrameGen().Card().Device().IsOpen());
    const uint32_t passes = sign.State()->shown.passes;
    Sleep(10'000);
    EXPECT_EQ(sign.State()->shown.passes, passes + 10);
}

TEST_F(CardKeeperTest, ACardThatWasSilentShowsPicturesAgain) {
    Play();
    Card().SetAnswerTime(platform::kForever);
    Sleep(5'000);
    Card().SetAnswerTime(0);
    Sleep(5'000);  // a lost answer is given up
    EXPECT_EQ(PicturesInTenSeconds(), 10u);
}

TEST_F(CardKeeperTest, ACardThatSomebodyHasResetShowsPicturesAgain) {
    CSign& sign = Play();
    // The picture has to be gone right after the request, or the count that follows would not show
    // that the sign recovered.
    const auto expectPicturesAfter = [&](uint32_t control, std::span<const std::byte> data) {
        ASSERT_EQ(DriverIoctl(sign.FrameGen().Card().Device(), control, data), 0u);
        EXPECT_THAT(Card().Picture().bulbs, testing::IsEmpty());
        Sleep(20'000);
        EXPECT_EQ(PicturesInTenSeconds(), 10u);
    };
    expectPicturesAfter(kCardReset, {});
    const OPREG_WRITE resetCard{.Register = 15, .Value = 0x01000000};  // the driver doesn't learn of it
    expectPicturesAfter(kCardWriteOpReg, std::as_bytes(std::span(&resetCard, 1)));
}

TEST_F(CardKeeperTest, ACardThatWasSilentIsToldOfABlankSign) {
    CSign& sign = Play();
    Card().SetAnswerTime(platform::kForever);
    Sleep(2'000);
    // The blank picture falls into the silence, so the card still shows ones eight seconds later.
    // The zeros have to arrive after it answers again, without a second command.
    sign.BlankSign(Store::No);
    Sleep(8'000);
    EXPECT_THAT(Card().Picture().bulbs, Each(std::byte{1}));
    Card().SetAnswerTime(0);
    Sleep(7'000);
    EXPECT_THAT(Card().Picture().bulbs, Each(std::byte{0}));
}

TEST_F(CardKeeperTest, OperatorsCalibrateFaces) {
    SetColor(LX_RGB4K);
    CSign& sign = Start();
    Sleep(60'000);
    EXPECT_TRUE(sign.ShowFrame(std::string(sign.Config().FrameBytes(), '\x5A')));
    Sleep(1000);
    const std::string pixels(CalibrationBytes(sign.Config()), '\xA5');
    // The mask 4 has only bit 2 set: the third face, which the card counts as 2, from 0.
    EXPECT_TRUE(sign.SendCalibration(pixels, 4));
    Sleep(300'000);
    EXPECT_THAT(Card().Picture().bulbs, Each(std::byte{0x5A})) << "the operator goes on with it";
    for (const CalibrationBulbs& part : ToCalibrationBulbs(std::as_bytes(std::span(pixels)), sign.Config()))
        EXPECT_EQ(Card().Calibration(2, part.component), part.bulbs);
    // To send corrections the keeper takes the faces; as nobody asked for a choice of them,
    // GiveBackFaces has to leave all on.
    EXPECT_EQ(Card().Faces(), 0xFF);

    SaveCalibration();
    const auto playing = [&] {
        Sleep(10'000);
        return sign.State()->current.file;
    };
    EXPECT_EQ(sign.SendCalibrationFile(1), 0u);
    Sleep(100);  // it takes seconds
    EXPECT_TRUE(sign.PlaySequence(kFile, LX_PLAY_CONTINUOUS, 0, Store::No));
    EXPECT_EQ(playing(), kFile);
    EXPECT_EQ(sign.SendCalibrationFile(1), 0u);
    EXPECT_EQ(playing(), kFile) << "nothing else was asked for";
    EXPECT_EQ(Card().Picture().bulbs[0], std::byte{1});
}

// At its start the card gets the corrections of each face alone; nobody's wish for another face may come between.
TEST_F(CardKeeperTest, FacesAreSwitchedOnceTheyAreCalibrated) {
    SetColor(LX_RGB16M);
    SaveCalibration();
    CSign& sign = Start();
    while (Card().Faces() != 1) Sleep(1);
    // While the first face alone is on, the keeper holds the faces. SignCard::EnableFaces then
    // only stores the mask and returns 0, and GiveBackFaces sends it later.
    EXPECT_EQ(sign.SetFaceEnable(8), 0u);
    Sleep(60'000);
    EXPECT_EQ(Card().Faces(), 8);
    EXPECT_FALSE(Card().Calibration(0, 0xFF).empty());
    EXPECT_TRUE(Card().Calibration(3, 0xFF).empty());
}

TEST_F(CardKeeperTest, ACardThatMissesItSwitchesAllFacesOnLater) {
    SetColor(LX_RGB16M);
    SaveCalibration();
    EXPECT_TRUE(Start().PlaySequence(kFile, LX_PLAY_CONTINUOUS, 0, Store::No));
    while (Card().Faces() != 0x0F) Sleep(1);
    // The silence is to swallow the request that switches all faces on again. Tend then sets
    // m_switchFacesAt 5000 ms ahead and GiveBackFaces tries anew, so the 15 seconds after the
    // silence leave room for it.
    Card().SetAnswerTime(platform::kForever);
    Sleep(8'000);
    Card().SetAnswerTime(0);
    Sleep(15'000);
    EXPECT_EQ(Card().Faces(), 0xFF);
}

TEST_F(CardKeeperTest, ASignPlaysWhileItsFacesAreCalibrated) {
    SetColor(LX_RGB16M);
    SaveCalibration();
    for (char face = 'B'; face <= 'H'; ++face)
        SuiteKey("Signs\\Main").SetText(std::string("Calibration_File_F") + face, "C:\\A.CAX");
    CSign& sign = Start();
    Sleep(2'000);
    // Blank and playing take turns every three seconds until the last face, index 7, has its
    // corrections. The sequence is all ones, so zeros are expected in the dark turns alone.
    for (bool isDark = false; Card().Calibration(7, 0xFF).empty(); isDark = !isDark) {
        isDark ? sign.BlankSign(Store::No) : void(sign.PlaySequence(kFile, LX_PLAY_CONTINUOUS, 0, Store::No));
        Sleep(3'000);
        EXPECT_EQ(std::ranges::count(Card().Picture().bulbs, std::byte{0}) > 0, isDark);
    }
    for (int face = 0; face < 8; ++face) EXPECT_FALSE(Card().Calibration(face, 0xFF).empty()) << face;
}

// It waits behind the next pictures, and the card forgets all that waits.
TEST_F(CardKeeperTest, AFaceIsSwitchedWhileTheSignIsBlanked) {
    CSign& sign = Play();
    Sleep(800);
    // The call waits for the card, so it needs its own thread for the sign to be blanked
    // meanwhile. EnableFaces repeats a request that ends with kErrorOperationAborted, so the
    // person still gets 0.
    platform::Thread person("person", [&] { EXPECT_EQ(sign.SetFaceEnable(8), 0u); });
    Sleep(10);
    EXPECT_NE(Card().Faces(), 8);
    sign.BlankSign(Store::No);
    Sleep(1000);
    EXPECT_EQ(Card().Faces(), 8);
}

}  // namespace

}  // namespace signservice
