/*
 * Cuts messages out of a stream of bytes, reads their fields and builds replies. A parser keeps
 * its state between calls and takes one byte at a time; once it has a whole framed message,
 * FramedFields reads that by offset, and BuildRtdReply puts a result into the same framing.
 * Messages and fields are views into the buffer they came from, so they must be used before the
 * parser gets its next byte.
 */
#include "services/sign/data/rtd_protocol.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "platform/base/text.h"

namespace signservice {

namespace {

constexpr char kSoh = 1, kEot = 4, kCr = 13, kSyn = 22, kEtb = 23;
constexpr size_t kLastPlaceWithoutEnd = 10;  // up to there an ETB is a byte as any other
constexpr size_t kTail = 3;                  // the EOT and the checksum

// Bytes above 127 may be negative as char, but the unsigned sum wraps and its low eight bits still
// come out right.
uint8_t Checksum(std::string_view bytes) {
    return static_cast<uint8_t>(std::accumulate(bytes.begin(), bytes.end(), 0u));
}

// Two hexadecimal digits, of which the one or the other may be missing; -1 when both are.
int HexNumber(std::string_view text) {
    if (text.starts_with(' ')) text.remove_prefix(1);
    int number = -1;
    for (char c : text) {
        const size_t digit = std::string_view("0123456789ABCDEF").find(platform::UpperChar(c));
        if (digit == std::string_view::npos) break;
        number = (number < 0 ? 0 : number * 16) + static_cast<int>(digit);
    }
    return number;
}

}  // namespace

std::string_view LegacyParser::AddLegacyByte(char byte) {
    if (byte == kEot) return m_isInMessage ? m_bytes : std::string_view();
    if (byte == kCr) {
        // The ended message moves aside, because m_bytes starts anew with this CR while the caller
        // still reads the old text.
        std::swap(m_bytes, m_ended);
        m_bytes = kCr;
        return std::exchange(m_isInMessage, true) ? m_ended : std::string_view();
    }
    if (m_isInMessage && m_bytes.size() < m_most) m_bytes += byte;
    return {};
}

std::string_view LegacyParser::EndMessage() {
    return std::exchange(m_isInMessage, false) ? m_bytes : std::string_view();
}

RtdResult FramedParser::AddFramedByte(char byte) {
    if (byte == kSyn) {
        m_bytes.clear();
        m_isInMessage = true;
    }
    if (!m_isInMessage) return kNoReply;
    if (byte == kEtb && m_bytes.size() > kLastPlaceWithoutEnd) {
        m_isInMessage = false;
        const std::string_view message = m_bytes;
        // At least 11 bytes are there, so both cuts stay in range. The sum leaves out the SYN and
        // takes in the EOT.
        const size_t checksumAt = message.size() - 2;
        const bool isRight = HexNumber(message.substr(checksumAt)) == Checksum(message.substr(1, checksumAt - 1));
        return isRight ? kDone : kWrongChecksum;
    }
    // The message stays open, so each byte too many gives its own kTooLong until an ETB or a new
    // SYN.
    if (m_bytes.size() >= m_most) return kTooLong;
    m_bytes += byte;
    return kNoReply;
}

int FramedParser::ReplyAddress() const {
    return m_bytes.size() > 1 && m_bytes[1] >= '1' && m_bytes[1] <= '9' ? m_bytes[1] - '0' : 0;
}

FramedFields::FramedFields(std::string_view message)
    : m_body(message.substr(0, message.size() - std::min(message.size(), kTail))) {}

std::optional<uint32_t> FramedFields::Type() const {
    if (m_body.size() < 13) return {};
    return Number(10, 3);
}

std::string_view FramedFields::Text(size_t position, size_t length) const {
    const std::string_view text = m_body.substr(std::min(position, m_body.size()), length);
    // For a field of blanks the search gives npos, and npos + 1 is 0, so the text comes out empty.
    return text.substr(0, text.find_last_not_of(' ') + 1);
}

uint32_t FramedFields::Number(size_t position, size_t length) const {
    return static_cast<uint32_t>(platform::LeadingInt(Text(position, length)));
}

char FramedFields::Character(size_t position) const {
    return position < m_body.size() ? m_body[position] : ' ';
}

RtdFile FramedFields::SplitFileSpec(size_t position, size_t width) const {
    return {Character(position), Text(position + 1, width), Text(position + 1 + width, width)};
}

std::optional<std::string_view> FramedFields::Data(size_t position) const {
    // A position right at the end still gives data, though empty.
    if (position > m_body.size()) return {};
    return m_body.substr(position);
}

std::string BuildRtdReply(int32_t result, int address) {
    std::string reply = platform::Format("%c%d0000000%c900%02d%c", kSyn, address, kSoh, result, kEot);
    reply += platform::Format("%02X%c", Checksum(std::string_view(reply).substr(1)), kEtb);
    return reply;
}

}  // namespace signservice
