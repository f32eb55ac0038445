/*
 * Turns commands and their payloads into the bytes of messages and back, and names commands for
 * logs. Write and Read are counterparts for whole messages, while CommandOf needs only the
 * beginning of one. WriteTexts and ReadTexts do the same for the texts that end a payload, after
 * its numbers.
 */
#include "services/group/wire/frame.h"

#include <array>

#include "platform/base/text.h"

namespace groupservice {

namespace {

// The position is the number of the command, so both lists must keep the order of their enums.
constexpr std::array<const char*, 8> kControlNames = {"JOIN GROUP",    "TERMINATE GROUP", "QUERY PORT",    "PORT LIST",
                                                      "QUERY MACHINE", "MACHINE INFO",    "RECOVER GROUP", "RESPONSE"};
constexpr std::array<const char*, 16> kGroupNames = {
    "BLANK SIGN",        "STOP SEQ",    "DIM SIGN",        "PLAY SEQ",  "SEL FRAME", "PLAY SCHED",
    "END SCHED",         "SET WINDOW",  "SEND RTD",        "SEND FILE", "FILE DATA", "SEND FILE CANCEL",
    "FILE STATUS QUERY", "FILE STATUS", "SET SYSTEM TIME", "RESPONSE"};

}  // namespace

const char* ControlCommandName(uint32_t command) {
    return command < kControlNames.size() ? kControlNames[command] : " ";
}

const char* GroupCommandName(uint32_t command) {
    return command < kGroupNames.size() ? kGroupNames[command] : " ";
}

std::string CGsFramePacket::Write() const {
    platform::ByteWriter message;
    message.Write(uint8_t{0x01});
    message.Write(command);
    // The types decide how many bytes are written, here two. A payload of 3 bytes makes a message
    // of 8 + 3 + 4 = 15.
    message.Write(uint16_t{0});
    message.Write(static_cast<uint32_t>(payload.size()));
    message.Bytes(payload);
    // The length is given because the text begins with zeros, at which it would otherwise end.
    message.Bytes(std::string_view("\0\0\0\x04", 4));
    return message.Take();
}

std::optional<CGsFramePacket> CGsFramePacket::Read(std::string_view message) {
    platform::ByteReader from(message);
    CGsFramePacket frame;
    from.Skip(1);
    frame.command = from.Read<uint8_t>();
    from.Skip(2);
    const auto length = from.Read<uint32_t>();
    // Points into the message, which must outlive the frame. What follows the payload is not
    // looked at.
    frame.payload = from.Bytes(length);
    if (!from.Ok()) return std::nullopt;
    return frame;
}

std::optional<uint8_t> CGsFramePacket::CommandOf(std::string_view messageBegin) {
    if (messageBegin.size() < 2) return std::nullopt;
    return static_cast<uint8_t>(messageBegin[1]);
}

// "a", "" and "c" become "a", tab, blank, tab, "c". Tabs stand only between the texts of one call,
// so a payload's texts belong in a single one.
void WriteTexts(platform::ByteWriter& payload, std::initializer_list<std::string_view> texts) {
    std::string_view separator;
    for (std::string_view text : texts) {
        payload.Bytes(separator);
        payload.Bytes(text.empty() ? " " : text);
        separator = "\t";
    }
}

// Takes all that is left, so numbers must be read before. Texts end at the first zero byte, if
// there is one; those beyond `count` are dropped.
std::vector<std::string> ReadTexts(platform::ByteReader& payload, size_t count) {
    std::string_view all = payload.Bytes(payload.Left());
    all = all.substr(0, all.find('\0'));
    std::vector<std::string> texts;
    for (std::string_view text : platform::Split(all, "\t")) texts.emplace_back(text);
    texts.resize(count);
    return texts;
}

}  // namespace groupservice
