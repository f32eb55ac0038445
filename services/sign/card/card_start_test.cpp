/*
 * Tests the start of controller cards, from the program file to the size block, against virtual
 * cards. Most tests build a sign in a SignComputer, call DownloadController and SendSignSize
 * themselves, and then look at the card, the event log and the sign's faults. Two let the sign run
 * its own threads, to see it recover from a silent card and take leave of a Tolan card. The size
 * blocks are also checked alone, word by word.
 */
#include "services/sign/card/card_start.h"

#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/link/device_driver.h"
#include "platform/service/event_log.h"
#include "services/sign/card/card_size.h"
#include "services/sign/card/tolan_card.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Load32;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Written with other capitals than in the code under test; Windows paths do not tell them apart.
constexpr const char* kProgram = "C:\\ORVID\\C256P1a.mav";

// The whole event log as text, empty if there is no file yet.
std::string Events() {
    std::ifstream log(platform::EventLogFile());
    return {std::istreambuf_iterator<char>(log), {}};
}

class CardStart : public testing::Test {
protected:
    // The sign belongs to m_computer. Settings that it must find at its start have to be written
    // before this call.
    CSign& Start(const TestSign& sign = {.hasCard = true}) {
        m_computer.SetSign("Main", sign);
        return m_computer.StartSign("Main");
    }

    SignComputer m_computer{{.isDriven = true}};
};

TEST_F(CardStart, GivesTheCardItsProgramAndSize) {
    CSign& sign = Start({.rows = 24, .columns = 96, .color = LX_RGB16M, .hasCard = true});
    // The folder can be empty because the sign names no program and gets the standard one by its
    // full path.
    const platform::Device card = DownloadController(sign, {});
    EXPECT_TRUE(card.IsOpen());
    // The empty function is never called, since only Tolan cards wait for partners.
    EXPECT_TRUE(SendSignSize(sign, sign.VideoLink(), card, {}));
    const SignPicture picture = m_computer.CardOf("Main")->Picture();
    EXPECT_EQ(picture.rows, 24u);
    EXPECT_EQ(picture.columns, 96u);
    EXPECT_THAT(Events(), IsEmpty());
}

TEST_F(CardStart, TellsWhyASignStaysDarkThatIsTooLargeForItsCard) {
    CSign& sign = Start({.rows = 256, .columns = 512, .color = LX_RGB16M, .hasCard = true});
    // The card takes the size all the same: 256 * 512 * 3 = 393216 bytes are too many for the
    // driver's buffer, which is a fault but no failure of this call.
    EXPECT_TRUE(SendSignSize(sign, sign.VideoLink(), DownloadController(sign, {}), {}));
    EXPECT_THAT(Events(), HasSubstr("Sign Main: It stays dark: its pictures have 393216 bytes"));
}

TEST_F(CardStart, WithoutAProgramTheSignGoesOnWithoutItsCard) {
    CSign& sign = Start();
    ASSERT_EQ(platform::Delete(kProgram), 0u);
    const platform::Device card = DownloadController(sign, {});
    EXPECT_THAT(Events(), HasSubstr("C000100C"));
    EXPECT_EQ(m_computer.Service().startErrors, 1u);
    // The sign is found though its name is written "Main" elsewhere.
    EXPECT_EQ(m_computer.Service().FaultsOf("main"),
              "The file \"C:\\ORVID\\c256p1a.mav\" for sign \"Main\" failed to download.");
    EXPECT_TRUE(card.IsOpen());  // it may have one
    // The card has no program and refuses the size. The function closes its own copy of the
    // device, and the next line shows that this closes ours.
    EXPECT_FALSE(SendSignSize(sign, sign.VideoLink(), card, {}));
    EXPECT_FALSE(card.IsOpen());
}

TEST_F(CardStart, TriesAgainWhileTheCardRefuses) {
    CSign& sign = Start();
    VirtualCard& card = *m_computer.CardOf("Main");
    card.SetRefusesPrograms(true);
    platform::Thread repair("repair", [&] {
        // The first attempt fails, and a later one falls after the repair: the pauses of ten
        // further attempts alone take at least 700 ms.
        platform::Sleep(300);
        card.SetRefusesPrograms(false);
    });
    EXPECT_TRUE(DownloadController(sign, {}).IsOpen());
    EXPECT_THAT(Events(), IsEmpty());

    // Now nobody repairs it, so all attempts are used up and the device comes back closed.
    card.SetRefusesPrograms(true);
    EXPECT_FALSE(DownloadController(sign, {}).IsOpen());
    EXPECT_THAT(Events(), HasSubstr("C000100D"));
}

// It is busy, or switched on later. The sign plays a picture that stays.
TEST_F(CardStart, GoesOnUntilTheCardTakesItsPictures) {
    CSign& sign = Start();
    SaveSequence("C:\\A.SQX", sign.Config(), 1, [&](int, CLxGphFrame& frame) {
        std::fill_n(frame.BulbData(), sign.Config().FrameBytes(), std::byte{0x5A});
        // A whole day, far longer than all the sleeps below, so the picture never gives way to
        // another that would be sent anew.
        frame.GphHdr()->holdTime = 24 * 3600 * kFrameTicksPerSecond;
    });
    VirtualCard& card = *m_computer.CardOf("Main");
    const auto shown = [&] {
        const SignPicture picture = card.Picture();
        // 0 stands for a card without a picture, which the 0x5A of the frame cannot be mistaken
        // for.
        return picture.bulbs.empty() ? 0 : uint8_t(picture.bulbs[0]);
    };
    // Silent before the sign's threads run, so that the very first start fails.
    card.SetAnswerTime(platform::kForever);
    ASSERT_TRUE(sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    m_computer.Resume();
    EXPECT_EQ(sign.SetFaceEnable(8), 0u);
    platform::Sleep(300'000);
    // The sign plays on without its card.
    EXPECT_EQ(sign.State()->current.file, "C:\\A.SQX");
    EXPECT_THAT(m_computer.Service().FaultsOf("Main"), HasSubstr("failed to download"));
    const size_t logged = Events().size();
    platform::Sleep(300'000);
    EXPECT_EQ(Events().size(), logged) << "it is told once";
    card.SetAnswerTime(0);
    // The pause between two attempts grows to 16 seconds at most, so 30 seconds hold the next one.
    platform::Sleep(30'000);
    EXPECT_EQ(shown(), 0x5A);
    EXPECT_EQ(card.Faces(), 8) << "as somebody asked while it was silent";
    EXPECT_EQ(m_computer.Service().FaultsOf("Main"), "");

    // Now the card falls silent after a good start, so it is the writing of a picture that fails
    // and not the download.
    card.SetAnswerTime(platform::kForever);
    // Blanking and playing again gives the sign something to write; the staying picture alone
    // would not show that the card is gone.
    sign.BlankSign(Store::No);
    ASSERT_TRUE(sign.PlaySequence("C:\\A.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(120'000);
    EXPECT_THAT(m_computer.Service().FaultsOf("Main"), HasSubstr("failed to write a frame"));
    card.SetAnswerTime(0);
    platform::Sleep(40'000);
    EXPECT_EQ(shown(), 0x5A);
    EXPECT_EQ(m_computer.Service().FaultsOf("Main"), "");
}

TEST_F(CardStart, TellsOfAMissingDriver) {
    // Written before the sign starts, and no virtual card stands behind this name, so opening it
    // fails.
    SuiteKey("Signs\\Main").SetText("Device", "\\\\.\\Mavec_7");
    EXPECT_FALSE(DownloadController(Start({}), {}).IsOpen());
    EXPECT_THAT(Events(), HasSubstr("C0001001"));
}

TEST(CardSize, TellsWhatTheMakeOfCardUnderstands) {
    struct Case {
        tag_LX_SIGN_COLOR color;
        const char* epldFile;
        uint32_t colorTech, packed, planes;
    };
    // A name with O24 turns a three-colour format into LX_RGB16M, in small letters too. Packed and
    // Planes go on describing the sign's own format.
    const Case cases[] = {
        {LX_MONO1, "C256P1a.mav", LX_MONO1, 0, 1},        {LX_RGB4K, "RGBP12a.mav", LX_RGB4K, 0, 12},
        {LX_RGB4K, "rgbp12o24a.mav", LX_RGB16M, 0, 12},   {LX_RGB32KB, "RGBB16a.mav", LX_RGB32KB, 1, 16},
        {LX_RGB32KB, "RGBB16O24a.mav", LX_RGB16M, 1, 16}, {LX_RGB16MB, "", LX_RGB16M, 1, 24},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.color << c.epldFile);
        SignConfig config;
        config.color = c.color;
        config.epldFile = c.epldFile;
        const SIZE_BLOCK size = MavecSize(config);
        EXPECT_EQ(size.Color_Tech, c.colorTech);
        EXPECT_EQ(size.Packed, c.packed);
        EXPECT_EQ(size.Planes, c.planes);
    }

    SignConfig config;
    config.rows = 48;
    config.columns = 80;
    config.color = LX_RGB32KB;
    // Two outputs from the second on: outputs[0] goes to output 2 and outputs[1] to output 3,
    // while 1 and 4 stay unused.
    config.outputCount = config.firstOutput = 2;
    config.outputs[0] = {.rowList = {16, 16}, .columnList = {80}, .sections = {80}};
    config.outputs[1] = {.rowList = {16}, .columnList = {64, 16}, .sections = {64, 16}};
    const auto sepra = SepraSize(config);
    // The Sepra block has the rows, columns and colour of the whole sign, not those of its
    // outputs.
    EXPECT_EQ(Load32(&sepra[12]), 48u);
    EXPECT_EQ(Load32(&sepra[140]), 80u);
    EXPECT_EQ(Load32(&sepra[268]), uint32_t{LX_RGB32KB});

    const auto tolan = TolanSize(config, 12);
    // Counts outputs from 1, as the configuration does.
    const auto output = [&](int n) { return platform::Load<SIZE_BLOCK>(&tolan[(n - 1) * sizeof(SIZE_BLOCK)]); };
    EXPECT_EQ(output(1).Rows, 0u);
    // The row sections 16 + 16, not the 48 rows of the sign.
    EXPECT_EQ(output(2).Rows, 32u);
    EXPECT_EQ(output(3).Cols, 80u);
    EXPECT_EQ(output(3).Section[1], 16u);
    std::vector<uint32_t> words;
    for (size_t at = 1888; at < tolan.size(); at += 4) words.push_back(Load32(&tolan[at]));
    // Four format words, 1 for the two outputs with 5:5:5 pixels; then 2 + 4 = 6 for the outputs
    // in use, 0 for the arrangement and 16 - 12 = 4 for the rate.
    EXPECT_THAT(words, ElementsAre(0, 1, 1, 0, 6, 0, 4));
    EXPECT_EQ(Load32(&TolanSize(config, 0)[1912]), 15u);
    EXPECT_EQ(Load32(&TolanSize(config, 20)[1912]), 0u);
}

// Notes what it is sent, and remembers the program that it has.
class TolanCard : public platform::DeviceDriver {
public:
    platform::Error Open(platform::Share) override { return 0; }
    // Closing keeps m_held, so what one download writes is there for the next to read.
    void Close(const platform::DeviceHandle&) override {}
    void Cancel(const platform::DeviceCall&) override {}
    platform::Error Start(std::shared_ptr<platform::DeviceCall> call) override {
        sent.emplace_back(call->Code(), call->Data().size());
        if (call->Code() == kTolanWriteInformation)
            platform::Store(&m_held, platform::Load<TolanInformation>(call->Data().data()));
        if (call->Code() == kTolanReadInformation) {
            platform::Store(call->Reply().data(), m_held);
            call->SetCount(sizeof m_held);
        }
        // Only the loading of a program can fail; the other calls succeed at once.
        return call->Code() == kCardSetEPLD ? answer : 0;
    }

    std::vector<std::pair<uint32_t, size_t>> sent;
    platform::Error answer = 0;

private:
    TolanInformation m_held;
};

TEST_F(CardStart, ATolanCardGetsItsProgramOnce) {
    TolanCard driver;
    // Declared after the driver, so the name goes before the driver does.
    const platform::DeviceName name("\\\\.\\Tolan_0", driver);
    ASSERT_EQ(platform::MakeFolder("C:\\ORVID"), 0u);
    ASSERT_EQ(platform::WriteWhole("C:\\ORVID\\Rgb.tol", "logic"), 0u);
    SuiteKey("Signs\\Main").SetText("Device", "\\\\.\\Tolan_0");
    CSign& sign = Start({});
    // The load has the same size whatever the file holds; here that is five letters.
    const std::pair<uint32_t, size_t> read{kTolanReadInformation, 0}, write{kTolanWriteInformation, 28},
        load{kCardSetEPLD, 524'300};

    driver.answer = platform::kErrorGeneralFailure;
    DownloadController(sign, {});
    // After the failed load the information is written a second time. The next download therefore
    // does not take the program for loaded and sends it again.
    EXPECT_THAT(driver.sent, ElementsAre(read, write, load, write));
    EXPECT_THAT(Events(), HasSubstr("C000100D"));

    driver.sent.clear();
    driver.answer = 0;
    DownloadController(sign, {});
    EXPECT_THAT(driver.sent, ElementsAre(read, write, load));
    EXPECT_THAT(Events(), HasSubstr("00001013"));

    driver.sent.clear();
    DownloadController(sign, {});
    // The information read back now matches, so nothing is loaded.
    EXPECT_THAT(driver.sent, ElementsAre(read));

    m_computer.Resume();
    platform::Sleep(10'000);
    sign.SignalStop();
    // The threads must have ended before `sent` is read, as they add to it.
    EXPECT_TRUE(sign.WaitForThreads(platform::kForever));
    ASSERT_FALSE(driver.sent.empty());
    // SendSignSize always sends the size after this call, so one at the very end was made as the
    // sign stopped.
    EXPECT_EQ(driver.sent.back().first, kTolanPrepare);
}

}  // namespace

}  // namespace signservice
