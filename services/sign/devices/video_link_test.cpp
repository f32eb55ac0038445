/*
 * Runs a sign computer against a virtual video unit on COM5 and checks what the unit is told,
 * when, and what the link remembers of it. Set writes the sign and its port, Start runs the sign
 * for a minute, and StartWith also drops the commands of that start. The tests then change how the
 * unit answers, let time pass with Sleep and compare what TakeCommands returns. Taking the
 * commands empties the list, so an expectation sees just what was sent since the last taking.
 */
#include "services/sign/devices/video_link.h"

#include <functional>
#include <optional>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/testing/video_unit.h"
#include "common/video_link.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

using platform::Error;
using testing::ElementsAre;

class VideoLink : public testing::Test {
protected:
    // Returns the key so that a test can add settings of its own, such as DODE_TYPE, before Start
    // reads them.
    platform::SettingsKey Set(const TestSign& sign) {
        computer.SetSign("Main", sign);
        auto key = SuiteKey("Signs\\Main");
        key.SetText("RAVEX_Port", "COM5");
        return key;
    }

    // Until the unit has been told all about its sign.
    CRavexLink& Start() {
        CRavexLink& link = computer.StartSign("Main").VideoLink();
        computer.Resume();
        platform::Sleep(60'000);
        return link;
    }
    CRavexLink& StartWith(tag_LX_SIGN_COLOR color) {
        Set({.rows = 64, .columns = 128, .color = color});
        CRavexLink& link = Start();
        unit.TakeCommands();
        return link;
    }

    SignComputer computer{{.isDriven = true}};
    std::optional<VirtualVideoUnit> its{"COM5"};
    // Names the object inside its. Between reset(), which unplugs the unit, and emplace(), which
    // plugs in a new one, there is no such object, so tests that unplug it go through its instead.
    VirtualVideoUnit& unit = *its;
};

// Shows the whole telling in its order. Row sections of 32 and 32 add up to the 64 in CD1, and
// outputs without sections give 0 0. DODE_TYPE 3 makes CC list the column sections, with a space
// after each, instead of the bare column count. CT carries the code of LX_RGB16M, which ColorCode
// gives for every RGB sign.
TEST_F(VideoLink, TheUnitLearnsAboutItsSign) {
    auto key = Set({.rows = 64, .columns = 128, .color = LX_RGB64});
    key.SetNumber("DODE_TYPE", 3);
    key.SetText("RowList", "32,32");
    key.SetText("ColList", "128");
    Start();
    EXPECT_THAT(unit.TakeCommands(), ElementsAre("DD 63", "CT 11", "CS 64 128", "CO V", "CD1 64 128", "CD2 0 0",
                                                 "CD3 0 0", "CD4 0 0", "CR 32 32 ", "CC 128 ", "CM C"));
    // Time for two of the hourly questions. The question itself does not show up among the
    // commands taken, so an empty list means that nothing was set.
    platform::Sleep(7'200'000);
    EXPECT_THAT(unit.TakeCommands(), ElementsAre()) << "it is asked once an hour, and knows";
}

TEST_F(VideoLink, AUnitThatKnowsItsSignIsLeftAlone) {
    // Size, colour code and colour mode fit the sign below. VB has no part in that check: it shows
    // that the link takes over settings from the unit's own text.
    for (auto [item, value] : {std::pair("CS", "64 128"), {"CT", "11"}, {"CM", "C"}, {"VB", "77"}})
        unit.Set(item, value);
    Set({.rows = 64, .columns = 128, .color = LX_RGB16M});
    CRavexLink& link = Start();
    EXPECT_THAT(unit.TakeCommands(), ElementsAre("DD 63")) << "the sign's brightness alone";
    int32_t brightness, contrast, hue, saturation;
    link.ReadBCHS(brightness, contrast, hue, saturation);
    EXPECT_EQ(brightness, 77);
}

TEST_F(VideoLink, AUnitThatComesLaterIsToldLater) {
    unit.AnswerWith("GC", "");
    Set({});
    Start();
    EXPECT_THAT(unit.TakeCommands(), ElementsAre("DD 63"));
    // The reply repeats GC because Judge finds no answer without it. CS 1 1 differs from the 16 by
    // 80 of Set({}), so the link sends the configuration, and within a minute, as the unit has not
    // been heard yet.
    unit.AnswerWith("GC", "GC\r\nCS 1 1\r\nOK\r\n");
    platform::Sleep(60'000);
    EXPECT_THAT(unit.TakeCommands(), testing::Contains("CS 16 80"));
}

TEST_F(VideoLink, AUnitThatForgotItsSignIsToldAgainButNotForEver) {
    constexpr int kHour = 3'600'000;
    Set({});
    Start();
    unit.TakeCommands();
    platform::Sleep(kHour);
    EXPECT_THAT(unit.TakeCommands(), ElementsAre());

    unit.Set("CS", "8 8");
    platform::Sleep(kHour);
    EXPECT_THAT(unit.TakeCommands(), testing::Contains("CS 16 80"));
    platform::Sleep(kHour);
    EXPECT_THAT(unit.TakeCommands(), ElementsAre());

    const char* const other = "GC\r\nCS 1 1\r\nOK\r\n";  // and it never tells anything else
    unit.AnswerWith("GC", other);
    // Three hours hold three questions, each answered with the wrong size, yet the configuration
    // goes out twice: a unit that never takes it must not be told without end.
    platform::Sleep(3 * kHour);
    EXPECT_THAT(unit.TakeCommands(), testing::Contains("CS 16 80").Times(2));

    unit.AnswerWith("GC", "");
    platform::Sleep(2 * kHour);
    EXPECT_THAT(unit.TakeCommands(), ElementsAre());
    // The silence let the count start again, so the same wrong answer brings two more tellings.
    unit.AnswerWith("GC", other);
    platform::Sleep(3 * kHour);
    EXPECT_THAT(unit.TakeCommands(), testing::Contains("CS 16 80").Times(2)) << "after a silence";
}

TEST_F(VideoLink, AUnitWorksWheneverItIsPluggedIn) {
    its.reset();
    Set({});
    CRavexLink& link = Start();
    EXPECT_FALSE(link.IsOpen());
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "The RAVEX port \"COM5\" for sign \"Main\" failed to open.");
    for (int i = 0; i < 2; ++i) {
        its.emplace("COM5");
        platform::Sleep(15'000);
        EXPECT_THAT(its->TakeCommands(), testing::IsSupersetOf({"DD 63", "CS 16 80"}));
        EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
        its.reset();
        platform::Sleep(2000);
        EXPECT_FALSE(link.IsOpen());
    }
    // One error for the start and one for each of the two times the unit was unplugged.
    // ReportStartError counts a fault only if it did not stand already, so more tries during one
    // outage add nothing.
    EXPECT_EQ(computer.Service().startErrors, 3u);
}

TEST_F(VideoLink, AUnitThatWasSwitchedOffIsToldAgain) {
    Set({});
    Start();
    unit.TakeCommands();
    for (const char* command : {"", "GC"}) unit.AnswerWith(command, "");
    platform::Sleep(20'000);
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
    platform::Sleep(60'000);
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "The video unit at \"COM5\" does not answer.");
    unit.AnswerAsUsual();
    unit.Set("CS", "1 1");
    platform::Sleep(20'000);
    EXPECT_THAT(unit.TakeCommands(), testing::IsSupersetOf({"DD 63", "CS 16 80"}));
    EXPECT_EQ(computer.Service().FaultsOf("Main"), "");
}

TEST_F(VideoLink, WhatGetsLostOnTheWayIsSentAgain) {
    its->Set("SS", "W");
    Set({.hasCard = true});
    CRavexLink& link = Start();
    EXPECT_EQ(its->Setting("SS"), "W") << "covered while the card learned about its sign";

    its->AnswerWith("DD", "");
    link.PostDimming(20);
    link.CoverVideo();
    EXPECT_EQ(its->Setting("SS"), "V");
    CRavexLink::Value format, input, source;
    link.ReadFmtInpSrc(format, input, source);
    EXPECT_EQ(source, LX_RAVEX_WINDOWED) << "a program that takes the sign now has to give that back";
    // DD has gone unanswered since PostDimming, and SS does from here on. Once the unit answers
    // again, both have to arrive without another call.
    its->AnswerWith("SS", "");
    link.UncoverVideo();
    platform::Sleep(10'000);
    its->AnswerAsUsual();
    platform::Sleep(10'000);
    EXPECT_EQ(its->Setting("DD"), "20");
    EXPECT_EQ(its->Setting("SS"), "W");

    link.CoverVideo();
    // A source asked for under the cover replaces W as the one to come back. The uncovering then
    // happens with no unit plugged in, so the link has to keep the source and send it when the
    // port is open again.
    EXPECT_EQ(link.SendSource(LX_RAVEX_VIDEO), 0u);
    its.reset();
    link.UncoverVideo();
    platform::Sleep(10'000);
    its.emplace("COM5");
    platform::Sleep(10'000);
    EXPECT_EQ(its->Setting("SS"), "I") << "as somebody has asked meanwhile";
}

TEST_F(VideoLink, AVideoThatWasCoveredIsBackAfterTheNextStart) {
    its->Set("SS", "W");
    Set({.hasCard = true});
    Start().CoverVideo();
    EXPECT_EQ(its->Setting("SS"), "V");
    for (const char* shown : {"W", "I"}) {
        computer.Service().signs.clear();
        Start();
        EXPECT_EQ(its->Setting("SS"), shown);
        its->Set("SS", "I");  // at the unit itself
    }
}

TEST_F(VideoLink, SettingsReachTheUnitAndAreRemembered) {
    using Link = CRavexLink;
    using Value = Link::Value;
    // The command is the last one that send causes; those before it are checked through read,
    // which returns all values of the case. No two cases may set the same value, since the end of
    // the test reads all of them again.
    const struct {
        const char* command;
        std::function<Error(Link&)> send;
        std::function<std::vector<Value>(const Link&)> read;
        std::vector<Value> expected;
    } cases[] = {
        {"VF P",
         [](Link& link) { return link.SendFormat(2); },
         [](const Link& link) {
             Value a, b, c;
             link.ReadFmtInpSrc(a, b, c);
             return std::vector{a};
         },
         {2}},
        {"SI 11 ",
         [](Link& link) { return link.SendInput(3); },
         [](const Link& link) {
             Value a, b, c;
             link.ReadFmtInpSrc(a, b, c);
             return std::vector{b};
         },
         {3}},
        {"SS I",
         [](Link& link) { return link.SendSource(1); },
         [](const Link& link) {
             Value a, b, c;
             link.ReadFmtInpSrc(a, b, c);
             return std::vector{c};
         },
         {1}},
        {"VA 1 2 3 4",
         [](Link& link) { return link.SendViewableArea(1, 2, 3, 4); },
         [](const Link& link) {
             Value a, b, c, d;
             link.ReadViewableArea(a, b, c, d);
             return std::vector{a, b, c, d};
         },
         {1, 2, 3, 4}},
        {"WA 5 6 7 8",
         [](Link& link) { return link.SendWindowArea(5, 6, 7, 8); },
         [](const Link& link) {
             Value a, b, c, d;
             link.ReadWindowArea(a, b, c, d);
             return std::vector{a, b, c, d};
         },
         {5, 6, 7, 8}},
        {"SW 9 8 7 6",
         [](Link& link) { return link.SendWindow(9, 8, 7, 6); },
         [](const Link& link) {
             Value a, b, c, d;
             link.ReadWindow(a, b, c, d);
             return std::vector{a, b, c, d};
         },
         {9, 8, 7, 6}},
        {"VS 4",
         [](Link& link) {
             link.SendBrightness(1);
             link.SendContrast(2);
             link.SendHue(3);
             return link.SendSaturation(4);
         },
         [](const Link& link) {
             Value a, b, c, d;
             link.ReadBCHS(a, b, c, d);
             return std::vector{a, b, c, d};
         },
         {1, 2, 3, 4}},
        {"SK 170 85 0 255",
         [](Link& link) { return link.SendKeyLevels(2, 1, 0, 3); },
         [](const Link& link) {
             // Levels of an LX_RGB64 sign run from 0 to 3 and are sent in steps of 85, so 2
             // becomes 170. ReadVideoUnitSettings shifts right by 8 - 2 = 6, and 170 >> 6 is 2
             // again.
             Value a, b, c, d;
             link.ReadKeyLevels(a, b, c, d);
             return std::vector{a, b, c, d};
         },
         {2, 1, 0, 3}},
        {"XB 7 ",
         [](Link& link) {
             link.SendGammaCorrection(0);
             link.SendGammaValue(22);
             return link.SendBlackLevel(7);
         },
         [](const Link& link) {
             Value a, b, c;
             link.ReadGammaData(a, b, c);
             return std::vector{a, b, c};
         },
         {0, 22, 7}},
        {"VT T ",
         [](Link& link) { return link.SendTimeConstMode('T'); },
         [](const Link& link) {
             char mode;
             link.ReadTimeConstMode(mode);
             return std::vector<Value>{mode};
         },
         {'T'}},
        {"VD 3",
         [](Link& link) {
             link.SendFrameMode(6);
             return link.SendDeintMode(3);
         },
         [](const Link& link) {
             Value a, b;
             link.ReadVideoModes(a, b);
             return std::vector{a, b};
         },
         {6, 3}},
        {"BO 1 ",
         [](Link& link) { return link.SendBlueOnlyMode(1); },
         [](const Link& link) {
             char mode;
             link.ReadBlueOnlyMode(mode);
             return std::vector<Value>{mode};
         },
         {1}},
        {"XX 400 0",
         [](Link& link) { return link.SendColorCorrection(400, 0); },
         [](const Link& link) {
             Value a, b;
             link.ReadColorCorrection(a, b);
             return std::vector{a, b};
         },
         {400, 0}},
        {"FH 4 ",
         [](Link& link) {
             link.SendFrameDelay(1);
             link.SendLineWidth(2);
             link.SendVerticalFilter(3);
             return link.SendHorizontalFilter(4);
         },
         [](const Link& link) {
             Value a, b, c, d;
             link.ReadFrameDelay(a);
             link.ReadLineWidth(b);
             link.ReadVerticalFilter(c);
             link.ReadHorizontalFilter(d);
             return std::vector{a, b, c, d};
         },
         {1, 2, 3, 4}},
    };
    CRavexLink& link = StartWith(LX_RGB64);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.command);
        const uint32_t changes = link.GetChangeCount();
        EXPECT_EQ(each.send(link), 0u);
        const auto commands = unit.TakeCommands();
        ASSERT_FALSE(commands.empty());
        EXPECT_EQ(commands.back(), each.command);
        EXPECT_EQ(each.read(link), each.expected);
        EXPECT_EQ(link.GetChangeCount(), changes + commands.size());
    }

    // Told by the unit, all of it is the same.
    platform::OutBytes text(800);
    // Reads the settings anew from the unit's text, which checks that ReadVideoUnitSettings undoes
    // what the commands did, such as SI 11 back to input 3.
    EXPECT_EQ(link.QueryConfig(text), 0u);
    for (const auto& each : cases) EXPECT_EQ(each.read(link), each.expected) << each.command << text.Text();
}

TEST_F(VideoLink, WhatTheUnitCannotDoIsNotSent) {
    CRavexLink& link = StartWith(LX_QUAD64K);
    // Formats and sources go from 0 to 3, one for each letter, inputs from 0 to 8, frame modes
    // from 1 to 6 and deint modes up to 3. 87 is the error for an invalid parameter, returned
    // before anything is sent.
    for (Error error :
         {link.SendFormat(4), link.SendInput(9), link.SendSource(4), link.SendSource(-1), link.SendFrameMode(0),
          link.SendFrameMode(7), link.SendDeintMode(4), link.SendColorCorrection(0, 401),
          link.SendKeyLevels(16, 0, 0, 0), link.SendKeyLevels(-1, 0, 0, 0)})
        EXPECT_EQ(error, 87u);
    EXPECT_THAT(unit.TakeCommands(), ElementsAre());
    EXPECT_EQ(link.SendKeyLevels(2, 99, 99, 99), 0u) << "one colour for each bulb";
    EXPECT_THAT(unit.TakeCommands(), ElementsAre("SK 2 2 2 2"));
}

TEST_F(VideoLink, WhatTheUnitRefusesIsNotRemembered) {
    CRavexLink& link = StartWith(LX_MONO1);
    link.SendBrightness(50);
    const uint32_t changes = link.GetChangeCount();
    // What Judge makes of a reply: 2 without the repeated command, even if there is an OK, 3 with
    // the command but no known answer, and otherwise the code of the complaint. SIZE MISMATCH has
    // no line end, so Read returns it only after waiting in vain for more. The ? ahead of the last
    // echo is skipped.
    const struct {
        const char* reply;
        Error error;
    } cases[] = {{"", 2},
                 {"OK\r\n", 2},
                 {"VB 60\r\n", 3},
                 {"VB 60\r\nOUT OF RANGE\r\n", 16},
                 {"VB 60\r\nSYNTAX ERROR\r\n", 17},
                 {"VB 60\r\nSIZE MISMATCH", 18},
                 {"VB 60\r\nINVALID\r\n", 19},
                 {"?VB 60\r\nTOO FEW PARAMETERS\r\n", 20}};
    for (const auto& each : cases) {
        unit.AnswerWith("VB", each.reply);
        EXPECT_EQ(link.SendBrightness(60), each.error) << each.reply;
    }
    int32_t brightness, contrast, hue, saturation;
    link.ReadBCHS(brightness, contrast, hue, saturation);
    EXPECT_EQ(brightness, 50);
    EXPECT_EQ(link.GetChangeCount(), changes);

    // The space after the 0 belongs to the command. Judge looks for the command as a whole, so the
    // reply has to repeat the space too.
    unit.AnswerWith("VG", "VG 0 \r\nINVALID\r\n");
    EXPECT_EQ(link.SendGammaCorrection(0), 19u);
}

TEST_F(VideoLink, DimmingBringsTheGammaOfItsBand) {
    Set({}).SetNumber("DimmingGamma", 1);
    CRavexLink& link = Start();
    const auto sentFor = [&](uint8_t level) {
        unit.TakeCommands();
        link.PostDimming(level);
        platform::Sleep(10'000);
        return unit.TakeCommands();
    };
    EXPECT_THAT(sentFor(100), ElementsAre("DD 100")) << "no gamma is known that could be wrong";
    // From here on a gamma is known. Level 100 wants 14 in place of 17, so XG follows; 96 wants
    // the same 14 and sends no gamma.
    link.SendGammaValue(17);
    EXPECT_THAT(sentFor(100), ElementsAre("DD 100", "XG 14 "));
    EXPECT_THAT(sentFor(96), ElementsAre("DD 96"));
    // With the correction switched off, the next change of gamma has to switch it on again, so VG
    // 1 goes ahead of XG.
    link.SendGammaCorrection(0);
    EXPECT_THAT(sentFor(0), ElementsAre("DD 0", "VG 1 ", "XG 18 "));
    EXPECT_THAT(sentFor(128), ElementsAre("DD 128"));
}

// Or no gamma that somebody sets would last longer.
TEST_F(VideoLink, TheUnitIsNotToldEachMinuteHowBrightAScheduleHasItsSign) {
    Set({});
    Start();
    CSign& sign = *computer.Service().FindSign("Main");
    sign.SetDimming(LX_DIM_SCHEDULED, 0);
    const auto sentFor = [&](uint8_t level) {
        sign.SetDimLevel(level);
        platform::Sleep(10'000);
        return unit.TakeCommands();
    };
    EXPECT_THAT(sentFor(0), testing::Contains("DD 0"));
    EXPECT_THAT(sentFor(0), ElementsAre());
}

TEST_F(VideoLink, AnyCommandCanBeSent) {
    CRavexLink& link = StartWith(LX_MONO1);
    platform::OutBytes reply(100);
    // With nothing expected every answer is good, and Read collects until the line is quiet, so
    // the whole reply comes back.
    EXPECT_EQ(link.SendCommand("VB 99\r\n", reply, ""), 0u);
    EXPECT_EQ(reply.Text(), "VB 99\r\nOK\r\n");
    platform::Sleep(10'000);
    int32_t brightness, contrast, hue, saturation;
    link.ReadBCHS(brightness, contrast, hue, saturation);
    EXPECT_EQ(brightness, 99) << "the unit was asked what changed";

    // Five of the six bytes take text and one is kept back, so the reply ends after the O of OK. A
    // short buffer is no error.
    platform::OutBytes small(6);
    EXPECT_EQ(link.GetStatus(small), 0u);
    EXPECT_EQ(small.Text(), "GS\r\nO");

    // Nobody makes the others wait for long.
    unit.AnswerWith("VB", "");
    // Transact cuts the room to 1200 bytes. The seven command bytes take 35 ms, the pause 1200 +
    // 35 ms and the reading at most 250 + 5 * 1200 = 6250 ms: about 7.5 seconds in all, below the
    // ten allowed.
    platform::OutBytes large(1'000'000);
    const int64_t start = platform::Ticks();
    EXPECT_EQ(link.SendCommand("VB 99\r\n", large, "OK"), 2u);
    EXPECT_EQ(link.SendCommand(std::string(100'000, 'V'), large, "OK"), 87u);
    EXPECT_LT(platform::Ticks() - start, 10 * platform::kTicksPerSecond);
}

TEST_F(VideoLink, ASignWithoutUnitSaysSo) {
    // The order matters: start errors are counted for the service and not for a sign, so the empty
    // port, which adds none, has to come before COM9, which adds one.
    for (const char* port : {"", "COM9"}) {
        SCOPED_TRACE(port);
        const std::string name = std::string("Sign") + port;
        computer.SetSign(name);
        SuiteKey("Signs\\" + name).SetText("RAVEX_Port", port);
        CRavexLink& link = computer.StartSign(name).VideoLink();
        computer.Resume();
        platform::Sleep(1000);
        EXPECT_FALSE(link.IsOpen());
        EXPECT_EQ(link.SendBrightness(1), 4u);
        EXPECT_EQ(link.SendSignConfig(), 4u);
        platform::OutBytes text(100), small(5);
        EXPECT_EQ(link.GetStatus(text), 4u);
        EXPECT_EQ(text.Text(), "Port not configured!\r\n");
        EXPECT_EQ(link.GetStatus(small), 4u);
        EXPECT_EQ(small.Text(), "Port");
        EXPECT_EQ(computer.Service().startErrors, *port ? 1u : 0u);
        if (*port) continue;
        link.PostSource(LX_RAVEX_VIDEO);
        CRavexLink::Value format, input, source;
        link.ReadFmtInpSrc(format, input, source);
        EXPECT_NE(source, LX_RAVEX_VIDEO) << "while it shows that, no plays are logged";
    }
}

}  // namespace

}  // namespace signservice
