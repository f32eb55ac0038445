// The messages with which equipment outside feeds and controls signs: scoreboards, timers, programs of others. They
// travel over serial lines, datagrams and pipes, in one of two protocols.
//
//     RtdRequest request{.type = kRtdPlaySequence, .sign = 7, .file = {'D', "Scores", "Intro"}};
//     line.Write(BuildRtdRequest(request, 1));
//
//     FramedParser parser(size);
//     for (char byte : arrived)
//         if (parser.AddFramedByte(byte) == kRtdDone) Do(ReadRtdRequest(parser.Message()));
//
// Numbers are decimal digits, offsets count from the first byte.
//
//   The legacy protocol: a text for an input, with a frame number ABC.
//     0   CR              starts a message and ends the one before
//     1   a digit that counts the messages
//     2   B, C            tens and units of the frame
//     4   '3' dims, anything else is bright
//     5   A               hundreds
//     6   two blanks
//     8   the text
//         EOT             what came so far is a message, and more of it may follow; so does a pause on some lines
//
//   The framed protocol: one of many requests, with a reply.
//     0   SYN             starts a message, also in the middle of another
//     1   '1' to '9' asks for a reply with that address
//     2   "0000000"
//     9   SOH
//    10   type, three digits
//    13   body, as the type has it
//         EOT
//         checksum        of all from 1 to the EOT, two hexadecimal digits
//         ETB             ends the message
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// --- The legacy protocol

struct LegacyMessage {
    uint32_t frame = 0;  // up to 999
    bool isDim = false;
    std::string_view text;
};

std::string BuildLegacyMessage(const LegacyMessage& message, uint32_t count);  // without an EOT
std::optional<LegacyMessage> ReadLegacyMessage(std::string_view message);      // nothing when it is too short

// Takes messages out of the bytes that arrive.
class LegacyParser {
public:
    explicit LegacyParser(size_t most) : m_most(most) {}  // bytes of a message; what is more gets lost

    // The message that the byte ends, or nothing. It stays until the next call.
    std::string_view AddLegacyByte(char byte);

    bool IsInMessage() const { return m_isInMessage; }
    std::string_view EndMessage();  // the same for a pause

private:
    size_t m_most;
    bool m_isInMessage = false;
    std::string m_bytes;
    std::string m_ended;
};

// --- The framed protocol

enum RtdType : uint32_t {
    kRtdBlankSign = 0,
    kRtdDimSign = 1,
    kRtdPlaySequence = 2,
    kRtdSelectFrame = 3,
    kRtdWriteData = 4,
    kRtdCaptureFrame = 5,
    kRtdRunSchedule = 6,
    kRtdEndSchedule = 7,
    kRtdBlankRanges = 8,
    kRtdPlaySequenceLong = 9,  // with names of up to 32 characters, not 8
    kRtdRunScheduleLong = 10,
    kRtdCaptureFrameLong = 11,
    kRtdWriteWideData = 12,  // in UTF-16
    kRtdWriteFields = 101,
    kRtdRequestLists = 802,
    kRtdStoreInterface = 803,
    kRtdStoreList = 804,
    kRtdReply = 900,
    kRtdNoType = UINT32_MAX,  // the message ends before it
};

// What a reply tells of a request.
enum RtdResult : int32_t {
    kRtdNoReply = -1,
    kRtdDone = 0,
    kRtdTooLong = 2,
    kRtdWrongChecksum = 3,
    kRtdUnknownMessage = 4,
    kRtdNoSign = 5,
    kRtdDimmingRefused = 6,
    kRtdWrongPlayMode = 7,
    kRtdWrongTarget = 12,
    kRtdWriteFailed = 13,
    kRtdSelectFailed = 14,
    kRtdPlayFailed = 15,
    kRtdScheduleFailed = 16,
    // 18 to 27 tell why a frame was not captured.
    kRtdStarted = 99,  // unasked for, when a line is opened
};

// A file in the folders of a drive: "D", "Scores", "Intro".
struct RtdFile {
    char drive = ' ';
    std::string_view library;
    std::string_view name;
};

// A range of an input's text.
struct RtdRange {
    uint32_t offset = 0;
    uint32_t length = 0;
};

// What a message asks for. Each type has some of the fields; the others stay as they are here.
struct RtdRequest {
    uint32_t type = kRtdNoType;

    uint32_t sign = 0;      // its number in the configuration
    uint32_t dimming = 0;   // tag_LX_SIGN_DIM_MODE
    uint32_t playMode = 0;  // 0 plays on and on, or `count` times; 1 steps; 2 selects frame `count`
    uint32_t count = 0;
    uint32_t frame = 0;
    RtdFile file = {};
    RtdFile targetFile = {};  // of a captured frame
    uint32_t targetFrame = 0;
    uint32_t isAlone = 0;  // 1 when the target is to hold nothing else

    uint32_t target = 0;   // 0 what signs show, 1 what is prepared, 2 both
    uint32_t signals = 0;  // 1 when signs show it at once
    uint32_t offset = 0;
    std::array<RtdRange, 10> ranges{};

    std::string_view interface = {};
    std::string_view list = {};

    std::optional<std::string_view> data = {};  // nothing when the message ends before it
};

// Fields beyond the end of the message are blank. Texts in the result are parts of the message.
RtdRequest ReadRtdRequest(std::string_view message);

// `address` asks for a reply, unless it is 0. Texts are cut to the width of their field.
std::string BuildRtdRequest(const RtdRequest& request, int address);
std::string BuildRtdReply(int32_t result, int address);
std::string BuildRtdMessage(uint32_t type, std::string_view body, int address);  // for what has a body of its own

// Where the text lands that a data source is asked for, 0 when the request doesn't tell. Nothing for one that asks for
// lists: these are no text.
std::optional<uint32_t> AnswerOffset(std::string_view request);

// Takes messages out of the bytes that arrive.
class FramedParser {
public:
    explicit FramedParser(size_t most) : m_most(most) {}

    // kRtdDone for a whole message, kRtdWrongChecksum or kRtdTooLong for what calls for a reply all the same. Each byte
    // for which there is no room is too long.
    RtdResult AddFramedByte(char byte);

    std::string_view Message() const { return m_bytes; }  // without its ETB, until the next call
    int ReplyAddress() const;                             // 0 when no reply is asked for
    void DropMessage() { m_isInMessage = false; }         // the rest of it means nothing

private:
    size_t m_most;
    bool m_isInMessage = false;
    std::string m_bytes;
};
