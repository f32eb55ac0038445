/*
 * Builds and takes apart the messages of two protocols by which outside equipment drives signs.
 * The parsers gather single bytes into a message, and the read functions split it into fields
 * whose texts are views into the same bytes, so they last no longer than those. For the framed
 * protocol one template lists the fields of each type, and either a reader or a writer goes
 * through it, which keeps both directions in step. Building wraps the body in start, address,
 * type, checksum and end. Reading does not look at the checksum: that is done in the parser, when
 * the ETB arrives.
 */
#include "libs/equipment/rtd_protocol.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "platform/base/text.h"

using platform::Format;

namespace {

constexpr char kSoh = 1, kStx = 2, kEot = 4, kCr = 13, kSyn = 22, kEtb = 23;
constexpr size_t kTypeAt = 10, kBodyAt = 13;
constexpr size_t kLastPlaceWithoutEnd = 10;  // up to there an ETB is a byte as any other
constexpr size_t kTail = 3;                  // the EOT and the checksum

// The sum modulo 256. For a reply with result 0 to address 1, the bytes from the address to the
// EOT add up to 639, which leaves 127, sent as "7F".
uint8_t Checksum(std::string_view bytes) {
    return static_cast<uint8_t>(std::accumulate(bytes.begin(), bytes.end(), 0u));
}

// Two hexadecimal digits, of which the one or the other may be missing; -1 when both are.
int HexNumber(std::string_view text) {
    // Both " 7" and "7 " give 7, and "7c" gives 124. The -1 equals no checksum, so a message
    // without digits there is refused.
    if (text.starts_with(' ')) text.remove_prefix(1);
    int number = -1;
    for (char c : text) {
        const size_t digit = std::string_view("0123456789ABCDEF").find(platform::UpperChar(c));
        if (digit == std::string_view::npos) break;
        number = (number < 0 ? 0 : number * 16) + static_cast<int>(digit);
    }
    return number;
}

// Takes the fields of a body one after another.
class FieldReader {
public:
    explicit FieldReader(std::string_view body) : m_body(body) {}

    void Number(uint32_t& number, size_t digits) {
        number = static_cast<uint32_t>(platform::LeadingInt(Take(digits)));  // 0 without digits
    }
    void Digit(uint32_t& digit) {
        const std::string_view text = Take(1);
        // A missing digit reads as a blank: 32 - 48 is -16, which as a byte is 240 and not 0.
        digit = static_cast<uint8_t>((text.empty() ? ' ' : text[0]) - '0');
    }
    void Text(std::string_view& text, size_t width) {
        text = Take(width);
        // Blanks in front stay. For a text of nothing but blanks the search gives npos, and npos +
        // 1 is 0, so the result is empty.
        text = text.substr(0, text.find_last_not_of(' ') + 1);
    }
    void File(RtdFile& file, size_t width) {
        const std::string_view drive = Take(1);
        file.drive = drive.empty() ? ' ' : drive[0];
        Text(file.library, width);
        Text(file.name, width);
    }
    void Filler(std::string_view text) { Take(text.size()); }
    // Gives what is left without taking it, so it has to be the last field. A body that ends right
    // behind the STX has empty data, one that ends before it has none.
    void Data(std::optional<std::string_view>& data) {
        if (!m_isBeyondEnd) data = m_body;
    }

private:
    std::string_view Take(size_t size) {
        // Once set, this stays set: a single field that was cut short rules out data.
        m_isBeyondEnd |= size > m_body.size();
        const std::string_view text = m_body.substr(0, size);
        m_body.remove_prefix(text.size());
        return text;
    }

    std::string_view m_body;  // what is left of it
    bool m_isBeyondEnd = false;
};

// Puts them there.
class FieldWriter {
public:
    void Number(uint32_t number, size_t digits) { body += Format("%0*u", static_cast<int>(digits), number); }
    void Digit(uint32_t digit) { body += static_cast<char>('0' + digit % 10); }
    void Text(std::string_view text, size_t width) {
        // The text fills exactly its width, cut or padded: in 8 places "A name that is long"
        // becomes "A name t".
        const size_t end = body.size() + width;
        body.append(text.substr(0, width)).resize(end, ' ');
    }
    void File(const RtdFile& file, size_t width) {
        body += file.drive;
        Text(file.library, width);
        Text(file.name, width);
    }
    void Filler(std::string_view text) { body += text; }
    void Data(const std::optional<std::string_view>& data) { body += data.value_or(""); }

    std::string body;
};

// The body of each type, for reading and for building it.
template <class Fields, class Request>
void GoThroughBody(Fields& fields, Request& request) {
    // The order of the calls is the layout of the body. Fields is a FieldReader or a FieldWriter,
    // which therefore need methods of the same names, and a change here alters reading and
    // building at once. A type without a case touches no field.
    constexpr size_t kShortName = 8, kLongName = 32;
    // Of the types that use the width, 2, 5 and 6 have short names and 9, 10 and 11 long ones, so
    // one comparison tells them apart.
    const bool isLong = request.type >= kRtdPlaySequenceLong;
    const size_t width = isLong ? kLongName : kShortName;
    switch (request.type) {
        case kRtdBlankSign:
        case kRtdEndSchedule:
            fields.Number(request.sign, 2);
            break;
        case kRtdDimSign:
            fields.Number(request.sign, 2);
            fields.Number(request.dimming, 2);
            break;
        case kRtdPlaySequence:
        case kRtdPlaySequenceLong:
            fields.Number(request.sign, 2);
            fields.Digit(request.playMode);
            fields.Number(request.count, 5);
            fields.File(request.file, width);
            break;
        case kRtdSelectFrame:
            fields.Number(request.sign, 2);
            fields.Number(request.frame, 4);
            break;
        case kRtdRunSchedule:
        case kRtdRunScheduleLong:
            fields.Number(request.sign, 2);
            fields.File(request.file, width);
            break;
        case kRtdCaptureFrame:
        case kRtdCaptureFrameLong:
            fields.Number(request.sign, 2);
            fields.File(request.file, width);
            fields.Number(request.frame, 4);
            fields.File(request.targetFile, width);
            fields.Number(request.targetFrame, 4);
            fields.Digit(request.isAlone);
            break;
        case kRtdWriteData:
        case kRtdWriteWideData:
        case kRtdWriteFields:
            fields.Digit(request.target);
            fields.Digit(request.signals);
            fields.Number(request.offset, 5);
            // The writer puts the STX, while the reader skips one byte without comparing it.
            fields.Filler({&kStx, 1});
            fields.Data(request.data);
            break;
        case kRtdBlankRanges:
            fields.Digit(request.target);
            fields.Digit(request.signals);
            // All ten pairs are written, used or not: 2 + 10 * 10 = 102 characters as long as the
            // numbers fit five digits. Pairs that are missing when read become 0.
            for (auto& range : request.ranges) {
                fields.Number(range.offset, 5);
                fields.Number(range.length, 5);
            }
            break;
        case kRtdStoreInterface:
        case kRtdStoreList:
            fields.Text(request.interface, kLongName);
            if (request.type == kRtdStoreList) fields.Text(request.list, kLongName);
            fields.Filler("        \x02");
            fields.Data(request.data);
            break;
    }
}

uint32_t DigitAt(std::string_view message, size_t at) {
    return message[at] >= '0' && message[at] <= '9' ? static_cast<uint32_t>(message[at] - '0') : 0;
}

}  // namespace

std::string BuildLegacyMessage(const LegacyMessage& message, uint32_t count) {
    // Frame 123 as message 14 gives "42321" behind the CR: 4 counts, 23 are tens and units, 2 is
    // bright and 1 the hundreds.
    return Format("%c%u%02u%c%u  ", kCr, count % 10, message.frame % 100, message.isDim ? '3' : '2',
                  message.frame / 100 % 10)
        .append(message.text);
}

std::optional<LegacyMessage> ReadLegacyMessage(std::string_view message) {
    // Eight bytes reach through the two blanks, so the places read below exist, and substr(8) is
    // at worst empty.
    if (message.size() < 8) return {};
    const uint32_t frame = 100 * DigitAt(message, 5) + 10 * DigitAt(message, 2) + DigitAt(message, 3);
    return LegacyMessage{frame, message[4] == '3', message.substr(8)};
}

std::string_view LegacyParser::AddLegacyByte(char byte) {
    // The message stays open, so bytes behind the EOT lengthen it, and the next return gives the
    // old part again with the new.
    if (byte == kEot) return m_isInMessage ? m_bytes : std::string_view();
    if (byte == kCr) {
        // The finished message moves to m_ended, where the caller can read it while m_bytes
        // already holds the start of the next. At the first CR no message was open, so nothing is
        // returned.
        std::swap(m_bytes, m_ended);
        m_bytes = kCr;
        return std::exchange(m_isInMessage, true) ? m_ended : std::string_view();
    }
    if (m_isInMessage && m_bytes.size() < m_most) m_bytes += byte;
    return {};
}

std::string_view LegacyParser::EndMessage() {
    // The message is closed, so bytes are ignored until the next CR.
    return std::exchange(m_isInMessage, false) ? m_bytes : std::string_view();
}

RtdResult FramedParser::AddFramedByte(char byte) {
    // The SYN goes on to the end of the method and is stored as place 0, on which the other places
    // rest.
    if (byte == kSyn) {
        m_bytes.clear();
        m_isInMessage = true;
    }
    if (!m_isInMessage) return kRtdNoReply;
    if (byte == kEtb && m_bytes.size() > kLastPlaceWithoutEnd) {
        m_isInMessage = false;
        const std::string_view message = m_bytes;
        // At least 11 bytes are stored here, so this cannot wrap around. The two last are the
        // checksum, and the sum leaves out these and the SYN.
        const size_t checksumAt = message.size() - 2;
        const bool isRight = HexNumber(message.substr(checksumAt)) == Checksum(message.substr(1, checksumAt - 1));
        return isRight ? kRtdDone : kRtdWrongChecksum;
    }
    // The message stays open, so each further byte gives this result again until an ETB or a SYN
    // arrives or DropMessage is called.
    if (m_bytes.size() >= m_most) return kRtdTooLong;
    m_bytes += byte;
    return kRtdNoReply;
}

int FramedParser::ReplyAddress() const {
    return m_bytes.size() > 1 && m_bytes[1] >= '1' && m_bytes[1] <= '9' ? m_bytes[1] - '0' : 0;
}

RtdRequest ReadRtdRequest(std::string_view message) {
    // The minimum keeps a message of less than three bytes from wrapping the size around.
    message = message.substr(0, message.size() - std::min(message.size(), kTail));
    RtdRequest request;
    if (message.size() < kBodyAt) return request;
    request.type = static_cast<uint32_t>(platform::LeadingInt(message.substr(kTypeAt, kBodyAt - kTypeAt)));
    FieldReader fields(message.substr(kBodyAt));
    GoThroughBody(fields, request);
    return request;
}

std::string BuildRtdRequest(const RtdRequest& request, int address) {
    FieldWriter fields;
    GoThroughBody(fields, request);
    return BuildRtdMessage(request.type, fields.body, address);
}

std::string BuildRtdReply(int32_t result, int address) {
    return BuildRtdMessage(kRtdReply, Format("%02d", result), address);
}

std::string BuildRtdMessage(uint32_t type, std::string_view body, int address) {
    // The address has one place, so a number of another width would shift the type and the body.
    if (address < 0 || address > 9) address = 0;
    std::string message = Format("%c%d0000000%c%03u", kSyn, address, kSoh, type);
    message.append(body) += kEot;
    // The sum runs from the address through the EOT, and is taken before the checksum and the ETB
    // are appended.
    return message += Format("%02X%c", Checksum(std::string_view(message).substr(1)), kEtb);
}

// The number stands behind the sequence that is to show the text. One type of request has short names there.
std::optional<uint32_t> AnswerOffset(std::string_view request) {
    constexpr uint32_t kShortType = 1;
    constexpr size_t kSequence = 77, kShortSequence = 29;
    if (!request.starts_with(kSyn)) return 0;
    const uint32_t type = ReadRtdRequest(request).type;
    // The number starts at 13 + 29 = 42 for the short type and at 13 + 77 = 90 for the others.
    const size_t at = kBodyAt + (type == kShortType ? kShortSequence : kSequence);
    if (request.size() <= at) return type == kRtdRequestLists ? std::nullopt : std::optional(0u);
    // Up to five characters are read, and a negative number counts as 0.
    return static_cast<uint32_t>(std::max(0, platform::LeadingInt(request.substr(at, 5))));
}
