// The messages that outside equipment sends to an input, taken out of the bytes that arrive. Numbers in them are
// decimal digits, offsets count from the first byte.
//
//   The legacy protocol: a text for the input, with a frame number ABC.
//     0   CR              starts a message and ends the one before
//     2   B, C            tens and units of the frame
//     4   '3' dims, anything else is bright
//     5   A               hundreds
//     8   the text
//         EOT             what came so far is a message, and more of it may follow; so does a pause on some lines
//
//   The framed protocol: one of many requests, with a reply.
//     0   SYN             starts a message, also in the middle of another
//     1   '1' to '9' asks for a reply with that address
//     9   SOH
//    10   type, three digits
//    13   body, as the type has it
//         EOT
//         checksum        of all from 1 to the EOT, two hexadecimal digits
//         ETB             ends the message
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace signservice {

// What a reply tells of a request.
enum RtdResult : int32_t {
    kNoReply = -1,
    kDone = 0,
    kTooLong = 2,
    kWrongChecksum = 3,
    kUnknownMessage = 4,
    kNoSign = 5,
    kDimmingRefused = 6,
    kWrongPlayMode = 7,
    kWrongTarget = 12,
    kWriteFailed = 13,
    kSelectFailed = 14,
    kPlayFailed = 15,
    kScheduleFailed = 16,
    // 18 to 27 are StoreResults.
    kStarted = 99,  // unasked for, when a line is opened
};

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

class FramedParser {
public:
    explicit FramedParser(size_t most) : m_most(most) {}

    // kDone for a whole message, kWrongChecksum or kTooLong for what calls for a reply all the same.
    RtdResult AddFramedByte(char byte);

    std::string_view Message() const { return m_bytes; }  // without its ETB, until the next call
    int ReplyAddress() const;                             // 0 when no reply is asked for

private:
    size_t m_most;
    bool m_isInMessage = false;
    std::string m_bytes;
};

// A place in the folders of a drive of this computer: "D", "Scores", "Intro".
struct RtdFile {
    char drive = ' ';
    std::string_view library;
    std::string_view name;
};

// The fields of a framed message. Those beyond the end of its body are blank.
class FramedFields {
public:
    explicit FramedFields(std::string_view message);

    std::optional<uint32_t> Type() const;  // nothing when the message ends before it

    std::string_view Text(size_t position, size_t length) const;  // without blanks at its end
    uint32_t Number(size_t position, size_t length) const;        // 0 without digits
    char Character(size_t position) const;
    RtdFile SplitFileSpec(size_t position, size_t width) const;  // width of each of the two names

    std::optional<std::string_view> Data(size_t position) const;  // the rest; nothing when the body ends before it

private:
    std::string_view m_body;  // up to the EOT
};

std::string BuildRtdReply(int32_t result, int address);

}  // namespace signservice
