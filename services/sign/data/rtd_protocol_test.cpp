/*
 * Feeds bytes to both parsers and checks which messages and results come out, compares built
 * replies byte for byte, and reads fields at and beyond the end of a message. Parsers answer byte
 * by byte, so two helpers collect what is more than silence into vectors that a test can compare
 * at once.
 */
#include "services/sign/data/rtd_protocol.h"

#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "services/sign/data/rtd_testing.h"

namespace signservice {

namespace {

using testing::ElementsAre;

// Copies the messages, since a view lasts just until the next byte.
std::vector<std::string> Messages(LegacyParser& parser, std::string_view bytes) {
    std::vector<std::string> messages;
    for (char byte : bytes)
        if (std::string_view message = parser.AddLegacyByte(byte); !message.empty()) messages.emplace_back(message);
    return messages;
}

// An EOT gives the text so far without closing it, so B still joins and the pause gives the longer
// text. The limit of 12 counts the CR: 0 to 9 and A fit, the rest is lost.
TEST(LegacyMessages, EndWithTheNextWithAMarkOrWithAPause) {
    LegacyParser parser(12);
    EXPECT_THAT(Messages(parser, "lost\r1230  AB\r1"), ElementsAre("\r1230  AB"));
    EXPECT_THAT(Messages(parser,
                         "240  A\x04"
                         "B"),
                ElementsAre("\r1240  A"));
    EXPECT_TRUE(parser.IsInMessage());
    EXPECT_EQ(parser.EndMessage(), "\r1240  AB");
    EXPECT_EQ(parser.EndMessage(), "");
    EXPECT_THAT(Messages(parser, "lost\x04\r0123456789ABCDEF\r"), ElementsAre("\r0123456789A"));
}

// What each byte that is more than a part of a message gives.
std::vector<RtdResult> Results(FramedParser& parser, std::string_view bytes) {
    std::vector<RtdResult> results;
    for (char byte : bytes)
        if (RtdResult result = parser.AddFramedByte(byte); result != kNoReply) results.push_back(result);
    return results;
}

TEST(FramedMessages, HaveAStartAnEndAndAChecksum) {
    const std::string blank = Framed("00007", '2');
    std::string lowerCase = blank, wrong = blank, earlyEnd = Framed("00007");
    for (char& c : lowerCase) c = platform::LowerChar(c);
    wrong[wrong.size() - 2] ^= 1;
    // Where three ETBs come, the first two follow 3 and 6 bytes and are plain bytes; the third
    // ends the message, and a blank with x is no checksum. The last message has 38 bytes before
    // its ETB: 34 fit, four give kTooLong.
    const struct {
        std::string bytes;
        std::vector<RtdResult> results;
    } cases[] = {
        {blank, {kDone}},
        {lowerCase, {kDone}},
        {"noise\x17" + blank + "noise" + blank, {kDone, kDone}},
        {"\x16"
         "1half a message" +
             blank,
         {kDone}},
        {wrong, {kWrongChecksum}},
        {"\x16"
         "10\x17"
         "00\x17"
         "000000 x\x17",
         {kWrongChecksum}},  // an end comes only after the tenth byte
        {Framed("0040010000" + std::string(15, 'A')), {kTooLong, kTooLong, kTooLong, kTooLong, kWrongChecksum}},
    };
    for (const auto& one : cases) {
        FramedParser parser(34);
        EXPECT_EQ(Results(parser, one.bytes), one.results) << one.bytes;
    }

    FramedParser parser(34);
    Results(parser, blank);
    EXPECT_EQ(parser.Message(), blank.substr(0, blank.size() - 1));
    EXPECT_EQ(parser.ReplyAddress(), 2);
    Results(parser, Framed("00007", '0'));
    EXPECT_EQ(parser.ReplyAddress(), 0);
}

TEST(FramedMessages, AreRepliedToWithAResult) {
    // The bytes from the address to the EOT add up to 639, and 639 - 512 is 127, or 7F.
    EXPECT_EQ(BuildRtdReply(0, 1),
              "\x16"
              "10000000\x01"
              "90000\x04"
              "7F\x17");
    EXPECT_EQ(BuildRtdReply(kStarted, 0),
              "\x16"
              "00000000\x01"
              "90099\x04"
              "90\x17");
    EXPECT_EQ(BuildRtdReply(5, 3), Reply(5, '3'));
}

// The name field starts at 24, on the third blank after Scores, and keeps it, as blanks are cut at
// the end alone. The body ends at 35, so Number(32, 4) reads the three characters that are left.
TEST(FramedMessages, HaveBlankFieldsBeyondTheirEnd) {
    const std::string message = Framed("005 7CScores   Intro   12");
    const FramedFields fields(std::string_view(message).substr(0, message.size() - 1));
    EXPECT_EQ(fields.Type(), 5u);
    EXPECT_EQ(fields.Number(13, 2), 7u);
    const RtdFile file = fields.SplitFileSpec(15, 8);
    EXPECT_EQ(file.drive, 'C');
    EXPECT_EQ(file.library, "Scores");
    EXPECT_EQ(file.name, " Intro");
    EXPECT_EQ(fields.Number(32, 4), 12u);
    EXPECT_EQ(fields.Number(35, 4), 0u);
    EXPECT_EQ(fields.SplitFileSpec(1000, 32).library, "");
    EXPECT_EQ(fields.Character(35), ' ');
    EXPECT_EQ(fields.Data(35), "");
    EXPECT_FALSE(fields.Data(36));
    // These 13 bytes less the three of the tail leave 10, too few for a type.
    EXPECT_FALSE(FramedFields(std::string("\x16"
                                          "100000000000",
                                          13))
                     .Type());
}

}  // namespace

}  // namespace signservice
