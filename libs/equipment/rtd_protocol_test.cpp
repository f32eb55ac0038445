/*
 * Checks both protocols byte for byte against messages that are written out by hand. Marks such as
 * <SYN> stand for control bytes, and Whole turns them into the real ones. Two helpers feed a
 * string to a parser one byte at a time and gather what it gives. A parser keeps its state between
 * calls, so where expectations share one, their order counts. Bodies of framed requests are tested
 * in both directions: built, compared with the expected text, read and built once more.
 */
#include "libs/equipment/rtd_protocol.h"

#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/base/text.h"

namespace {

using testing::ElementsAre;

// As it arrives and, without its ETB, as it is read.
std::string Whole(std::string_view bytes) {
    std::string text(bytes);
    // Marks avoid a trap of escapes: a \x02 directly in front of "12:30" would take the digits 1
    // and 2 as part of its own number.
    for (const auto& [name, byte] : {std::pair("<SYN>", '\x16'),
                                     {"<SOH>", '\x01'},
                                     {"<STX>", '\x02'},
                                     {"<EOT>", '\x04'},
                                     {"<ETB>", '\x17'},
                                     {"<CR>", '\r'}})
        for (size_t at; (at = text.find(name)) != text.npos;) text.replace(at, std::string_view(name).size(), 1, byte);
    return text;
}

std::vector<std::string> Messages(LegacyParser& parser, std::string_view bytes) {
    std::vector<std::string> messages;
    // The view lasts only until the next byte is added, so each message is copied.
    for (char byte : bytes)
        if (std::string_view message = parser.AddLegacyByte(byte); !message.empty()) messages.emplace_back(message);
    return messages;
}

TEST(LegacyMessages, EndWithTheNextWithAMarkOrWithAPause) {
    // Room for 12 bytes with the CR, so of the 16 digits in the last expectation 11 are kept, up
    // to the A.
    LegacyParser parser(12);
    // What comes before the first CR is lost. The second CR ends one message and opens another,
    // which the next line continues.
    EXPECT_THAT(Messages(parser, "lost\r1230  AB\r1"), ElementsAre("\r1230  AB"));
    EXPECT_THAT(Messages(parser, Whole("240  A<EOT>B")), ElementsAre("\r1240  A"));
    EXPECT_TRUE(parser.IsInMessage());
    // The B came behind the EOT and still joined the same message, which the pause now closes.
    EXPECT_EQ(parser.EndMessage(), "\r1240  AB");
    EXPECT_EQ(parser.EndMessage(), "");
    EXPECT_THAT(Messages(parser, Whole("lost<EOT><CR>0123456789ABCDEF<CR>")), ElementsAre("\r0123456789A"));
}

TEST(LegacyMessages, HaveAFrameAFlagAndAText) {
    EXPECT_EQ(BuildLegacyMessage({123, false, "12:30"}, 14), Whole("<CR>42321  12:30"));
    // Message 1 for frame 7: the count 1, then 07, the 3 for dim and 0 for the hundreds.
    EXPECT_EQ(BuildLegacyMessage({7, true, ""}, 1), Whole("<CR>10730  "));
    // Kept in a variable because message->text points into it.
    const std::string bytes = Whole("<CR>1x53x  11:2");
    const auto message = ReadLegacyMessage(bytes);
    ASSERT_TRUE(message);
    // Places 2 and 5 hold an x, so only the 5 in the units is left.
    EXPECT_EQ(message->frame, 5u) << "what is no digit counts as 0";
    EXPECT_TRUE(ReadLegacyMessage(Whole("<CR>42331  "))->isDim);
    EXPECT_EQ(message->text, "11:2");
    // Six bytes, two less than come before a text.
    EXPECT_FALSE(ReadLegacyMessage(Whole("<CR>1x53 ")));
}

// What each byte that is more than a part of a message gives.
std::vector<RtdResult> Results(FramedParser& parser, std::string_view bytes) {
    std::vector<RtdResult> results;
    for (char byte : bytes)
        if (RtdResult result = parser.AddFramedByte(byte); result != kRtdNoReply) results.push_back(result);
    return results;
}

TEST(FramedMessages, HaveAStartAnEndAndAChecksum) {
    // From the 2 through the EOT the bytes add up to 638, and 638 - 512 = 126 is 7E. With address
    // 0 the sum is 2 lower, hence the 7c of the second case, which also shows that small letters
    // are accepted.
    const std::string blank = Whole("<SYN>20000000<SOH>00007<EOT>7E<ETB>");
    // These 39 bytes meet room for 34. The ETB needs none, so four bytes are refused, and the ETB
    // then finds "AA", the last two stored, in the place of the checksum.
    const std::string tooLong = BuildRtdMessage(kRtdWriteData, "0010000" + std::string(15, 'A'), 1);
    const struct {
        std::string bytes;
        std::vector<RtdResult> results;
    } cases[] = {
        {blank, {kRtdDone}},
        {Whole("<SYN>00000000<SOH>00007<EOT>7c<ETB>"), {kRtdDone}},
        {Whole("noise<ETB>") + blank + "noise" + blank, {kRtdDone, kRtdDone}},
        {Whole("<SYN>1half a message") + blank, {kRtdDone}},
        {Whole("<SYN>20000000<SOH>00007<EOT>78<ETB>"), {kRtdWrongChecksum}},
        {Whole("<SYN>10<ETB>00<ETB>000000 x<ETB>"), {kRtdWrongChecksum}},  // an end comes only after the tenth byte
        {tooLong, {kRtdTooLong, kRtdTooLong, kRtdTooLong, kRtdTooLong, kRtdWrongChecksum}},
    };
    for (const auto& one : cases) {
        // A new parser for each case, so that no open message is carried over.
        FramedParser parser(34);
        EXPECT_EQ(Results(parser, one.bytes), one.results) << one.bytes;
    }

    FramedParser parser(34);
    Results(parser, blank);
    // Message and address can still be read after the ETB has closed the message.
    EXPECT_EQ(parser.Message(), blank.substr(0, blank.size() - 1));
    EXPECT_EQ(parser.ReplyAddress(), 2);
    Results(parser, BuildRtdMessage(kRtdBlankSign, "07", 0));
    EXPECT_EQ(parser.ReplyAddress(), 0);
}

TEST(FramedMessages, AreRepliedToWithAResult) {
    EXPECT_EQ(BuildRtdReply(0, 1), Whole("<SYN>10000000<SOH>90000<EOT>7F<ETB>"));
    // The bytes add up to 656, and 656 - 512 = 144 is 90 in hexadecimal.
    EXPECT_EQ(BuildRtdReply(kRtdStarted, 0), Whole("<SYN>00000000<SOH>90099<EOT>90<ETB>"));
}

// Each is built as it stands here, and read back the same.
TEST(FramedMessages, HaveABodyByTheirType) {
    // Both are filled up to the 32 places of a long name.
    const std::string scores = "Scores" + std::string(26, ' '), intro = "Intro" + std::string(27, ' ');
    const RtdFile file{'D', "Scores", "Intro"}, target{'C', "Saved", "A name that is long"};
    RtdRequest ranges{.type = kRtdBlankRanges, .target = 2, .signals = 1};
    // Only the first and the last of the ten ranges are set, so the 80 zeros in the expected body
    // are the eight between them, at ten digits each.
    ranges.ranges[0] = {11, 1};
    ranges.ranges[9] = {12, 300};
    const struct {
        RtdRequest request;
        std::string body;
    } cases[] = {
        {{.type = kRtdBlankSign, .sign = 7}, "07"},
        {{.type = kRtdDimSign, .sign = 7, .dimming = 2}, "0702"},
        {{.type = kRtdPlaySequence, .sign = 7, .playMode = 2, .count = 3, .file = file}, "07200003DScores  Intro   "},
        {{.type = kRtdPlaySequenceLong, .sign = 12, .file = file}, "12000000D" + scores + intro},
        {{.type = kRtdSelectFrame, .sign = 7, .frame = 12}, "070012"},
        {{.type = kRtdWriteData, .target = 1, .signals = 1, .offset = 10, .data = "12:30"}, Whole("1100010<STX>12:30")},
        {{.type = kRtdWriteFields, .data = "A\tB\v"}, Whole("0000000<STX>A\tB\v")},
        {{.type = kRtdCaptureFrame,
          .sign = 7,
          .frame = 12,
          .file = file,
          .targetFile = target,
          .targetFrame = 1,
          .isAlone = 1},
         "07DScores  Intro   0012CSaved   A name t00011"},
        {{.type = kRtdRunSchedule, .sign = 7, .file = file}, "07DScores  Intro   "},
        {{.type = kRtdRunScheduleLong, .sign = 7, .file = file}, "07D" + scores + intro},
        {{.type = kRtdEndSchedule, .sign = 7}, "07"},
        {ranges, "210001100001" + std::string(80, '0') + "0001200300"},
        {{.type = kRtdStoreInterface, .interface = "Scores", .data = "[Formats]"},
         scores + Whole("        <STX>[Formats]")},
        {{.type = kRtdStoreList, .interface = "Scores", .list = "Intro", .data = "1\tA"},
         scores + intro + Whole("        <STX>1\tA")},
    };
    for (const auto& one : cases) {
        const std::string message = BuildRtdRequest(one.request, 3);
        EXPECT_EQ(message, BuildRtdMessage(one.request.type, one.body, 3));
        // The ETB is cut off, as the parser does not store it either.
        const RtdRequest read = ReadRtdRequest(std::string_view(message).substr(0, message.size() - 1));
        EXPECT_EQ(read.type, one.request.type);
        EXPECT_EQ(read.data, one.request.data);
        // Bytes are compared here, not fields, because a name that was cut does not come back
        // whole: "A name that is long" is read as "A name t".
        EXPECT_EQ(BuildRtdRequest(read, 3), message);
    }
}

TEST(FramedMessages, HaveBlankFieldsBeyondTheirEnd) {
    std::string bytes;
    // The texts of a result point into bytes, which therefore lives outside the lambda. Each call
    // replaces it, so the texts of one result have to be checked before the next call.
    const auto read = [&](std::string_view text) { return ReadRtdRequest(bytes = Whole(text)); };
    // The library takes "Scores" and two blanks for its 8 places, so the third blank begins the
    // name. The frame finds three of its four places, and nothing is left for the target.
    const RtdRequest request = read("<SYN>10000000<SOH>005 7CScores   Intro   12<EOT>00");
    EXPECT_EQ(request.sign, 7u);
    EXPECT_EQ(request.file.library, "Scores");
    EXPECT_EQ(request.file.name, " Intro");
    EXPECT_EQ(request.frame, 12u);
    EXPECT_EQ(request.targetFile.drive, ' ');
    EXPECT_EQ(request.targetFile.library, "");
    EXPECT_EQ(request.targetFrame, 0u);
    // The body ends where the STX belongs, so there is no data. The next case has the STX and
    // nothing behind it, which is empty data.
    EXPECT_EQ(read("<SYN>10000000<SOH>0040000010<EOT>00").data, std::nullopt);
    EXPECT_EQ(read("<SYN>10000000<SOH>0040000010<STX><EOT>00").data, "");
    // With two digits of a type, 12 bytes stand in front of the EOT, one less than the body's
    // place 13 calls for.
    EXPECT_EQ(read("<SYN>10000000<SOH>00<EOT>00").type, kRtdNoType);
}

}  // namespace
