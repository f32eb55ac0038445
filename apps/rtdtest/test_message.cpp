#include "apps/rtdtest/test_message.h"

#include <algorithm>

#include "common/sign_types.h"
#include "platform/base/text.h"

namespace rtdtest {

using platform::Format;

namespace {

constexpr char kEndOfText = 4;

constexpr char kInterface[] = "Players";
constexpr char kConfiguration[] =
    "[Configuration]\r\nComboBox1Label=Guest:\r\nComboBox2Label=Home:\r\nComboBoxField=Name\r\nRequestCommand=801\r\n"
    "[Formats]\r\nCount=1\r\nFormat1=Player Number Name\r\n"
    "[FieldParams]\r\nCount=2\r\nField1=Number,4,Number:,2\r\nField2=Name,20,Name:,20\r\n";
constexpr char kList[] = "Home";
constexpr char kPlayers[] = "Number\tName\tPosition\r\n7\tAdams\tGuard\r\n12\tBaker\tForward\r\n23\tClark\tCenter\r\n";

// One bit of each level.
char ColorCode(const TestSettings& settings, int bit) {
    const auto at = [bit](int32_t level, int place) { return (level >> bit & 1) << place; };
    return static_cast<char>(0x80 | at(settings.white, 3) | at(settings.red, 2) | at(settings.green, 1) |
                             at(settings.blue, 0));
}

RtdRequest RequestOf(uint32_t type, const TestSettings& settings, const CommandValues& values, const RtdText& text) {
    RtdRequest request{.type = type};
    const auto take = [](int value) { return static_cast<uint32_t>(value); };
    switch (type) {
        case kRtdDimSign:
            request.sign = take(values.dimmedSign);
            request.dimming = take(values.dimming);
            break;
        case kRtdPlaySequence:
        case kRtdPlaySequenceLong: {
            // A sign plays a number of times when it is to play on and on and is told a number.
            constexpr int kOnAndOn = 0, kNumberOfTimes = 3;
            request.sign = take(values.startedSign);
            request.playMode = values.playMode == kNumberOfTimes ? kOnAndOn : take(values.playMode);
            request.count = values.playMode == kOnAndOn ? 0 : take(values.count);
            request.file = values.file.File();
            break;
        }
        case kRtdRunSchedule:
        case kRtdRunScheduleLong:
            request.sign = take(values.startedSign);
            request.file = values.file.File();
            break;
        case kRtdWriteData:
            request.target = take(settings.target);
            request.signals = take(settings.signals);
            request.offset = text.offset;
            request.data = text.bytes;
            break;
        case kRtdWriteFields:
            request.target = take(settings.target);
            request.signals = take(settings.signals);
            request.offset = settings.offset;
            request.data = settings.text;
            break;
        case kRtdCaptureFrame:
        case kRtdCaptureFrameLong:
            request.sign = take(values.capturedSign);
            request.file = values.from.File();
            request.frame = take(values.from.frame);
            request.targetFile = values.to.File();
            request.targetFrame = take(values.to.frame);
            request.isAlone = take(values.isAlone);
            break;
        case kRtdStoreInterface:
            request.interface = kInterface;
            request.data = kConfiguration;
            break;
        case kRtdStoreList:
            request.interface = kInterface;
            request.list = kList;
            request.data = kPlayers;
            break;
        default:
            request.sign = take(values.sign);
            request.frame = take(values.frame);
    }
    return request;
}

// Equipment fills these numbers up with blanks.
std::string BlankRanges(const CommandValues& values) {
    std::string body = Format("%d%d", values.blankTarget, values.blankSignals);
    for (const RtdRange& range : values.ranges) body += Format("%5u%5u", range.offset, range.length);
    return body;
}

}  // namespace

RtdText BuildRtdText(const TestSettings& settings) {
    const bool hasCodes = (settings.sendsColor || settings.sendsFont) && settings.offset >= 2;
    std::string codes;
    if (hasCodes && settings.sendsFont && settings.offset > 3) {
        codes += static_cast<char>(settings.flashes ? 0x81 : 0x80);
        codes += settings.font ? static_cast<char>(0x80 + settings.font - 1) : ' ';
    }
    if (hasCodes) {
        codes += settings.sendsColor ? ColorCode(settings, 0) : ' ';
        codes += settings.sendsColor ? ColorCode(settings, 1) : ' ';
    }
    return {codes + settings.text, settings.offset - static_cast<uint32_t>(codes.size())};
}

std::string MessageBuilder::BuildMessage(uint32_t type, const TestSettings& settings, const CommandValues& values) {
    const RtdText text = BuildRtdText(settings);
    if (settings.isEnhanced) {
        if (settings.asksForReply) m_count = m_count % 9 + 1;
        const int address = settings.asksForReply ? m_count : 0;
        if (type == kRtdBlankRanges) return BuildRtdMessage(type, BlankRanges(values), address);
        return BuildRtdRequest(RequestOf(type, settings, values, text), address);
    }
    if (type != kRtdWriteData && type != kRtdSelectFrame && type != kRtdDimSign) return {};
    m_count = (m_count + 1) % 10;
    LegacyMessage message;
    message.frame = static_cast<uint32_t>(values.frame);
    message.isDim = values.dimming == LX_DIM_MANUAL_DIM;
    if (type == kRtdWriteData) message.text = text.bytes;
    return BuildLegacyMessage(message, static_cast<uint32_t>(m_count)) + kEndOfText;
}

}  // namespace rtdtest
