#include "apps/rtdtest/test_message.h"

#include <gtest/gtest.h>

namespace rtdtest {

namespace {

TEST(TestMessages, AreThoseOfTheLegacyProtocol) {
    MessageBuilder builder;
    TestSettings settings;
    settings.text = "12";
    CommandValues values;
    values.frame = 123;
    EXPECT_EQ(builder.BuildMessage(kRtdSelectFrame, settings, values), "\r12321  \x04");
    values.dimming = 0;
    EXPECT_EQ(builder.BuildMessage(kRtdDimSign, settings, values), "\r22331  \x04");
    EXPECT_EQ(builder.BuildMessage(kRtdWriteData, settings, values), "\r32331  12\x04");
    EXPECT_EQ(builder.BuildMessage(kRtdBlankSign, settings, values), "") << "it has none";
    for (int i = 4; i < 10; ++i) builder.BuildMessage(kRtdWriteData, settings, values);
    EXPECT_EQ(builder.BuildMessage(kRtdWriteData, settings, values)[1], '0');
}

TEST(TestMessages, AreThoseOfTheFramedProtocol) {
    TestSettings settings;
    settings.isEnhanced = 1;
    settings.asksForReply = 0;
    settings.offset = 3;
    settings.text = "12";
    CommandValues values;
    values.sign = 3;
    values.startedSign = 4;
    values.count = 5;
    values.file.name = "Introduction";
    values.ranges[1] = {10, 20};
    const auto body = [&](uint32_t type) {
        const std::string message = MessageBuilder().BuildMessage(type, settings, values);
        return message.size() < 14 ? message : message.substr(10, message.size() - 14);
    };
    EXPECT_EQ(MessageBuilder().BuildMessage(kRtdBlankSign, settings, values), BuildRtdMessage(0, "03", 0));
    EXPECT_EQ(body(kRtdPlaySequence), "00204000000CDefault Introduc") << "on and on, whatever the count";
    values.playMode = 3;
    EXPECT_EQ(body(kRtdPlaySequence), "00204000005CDefault Introduc") << "a number of times";
    EXPECT_EQ(body(kRtdWriteData),
              "0040100003\x02"
              "12");
    EXPECT_EQ(body(kRtdBlankRanges).substr(0, 25), "00801    0    0   10   20");

    settings.asksForReply = 1;
    MessageBuilder builder;
    std::string addresses;
    for (int i = 0; i < 10; ++i) addresses += builder.BuildMessage(kRtdBlankSign, settings, values)[1];
    EXPECT_EQ(addresses, "1234567891");
}

TEST(TestMessages, HaveCodesBeforeTheText) {
    TestSettings settings;
    settings.text = "A";
    settings.green = 0;
    settings.blue = 1;
    settings.white = 2;
    const struct {
        int32_t color, font, number, flashes;
        uint32_t offset;
        const char* bytes;
        uint32_t first;
    } cases[] = {
        {0, 0, 0, 0, 9, "A", 9},
        {1, 0, 0, 0, 1, "A", 1},
        {1, 0, 0, 0, 2,
         "\x85\x8C"
         "A",
         0},
        {1, 1, 2, 1, 3,
         "\x85\x8C"
         "A",
         1},
        {1, 1, 2, 1, 4,
         "\x81\x81\x85\x8C"
         "A",
         0},
        {0, 1, 0, 0, 9, "\x80   A", 5},
    };
    for (const auto& one : cases) {
        settings.sendsColor = one.color;
        settings.sendsFont = one.font;
        settings.font = one.number;
        settings.flashes = one.flashes;
        settings.offset = one.offset;
        EXPECT_EQ(BuildRtdText(settings).bytes, one.bytes);
        EXPECT_EQ(BuildRtdText(settings).offset, one.first);
    }
}

}  // namespace

}  // namespace rtdtest
