/*
 * Reads a card's program from Intel HEX text into the image that the driver takes. ReadHexImage
 * cuts the text into lines, and AddRecord checks each data record and appends its bytes behind a
 * fixed lead. The length is set last, so an image whose reading failed has length 0.
 */
#include "services/sign/card/hex_file.h"

#include <charconv>
#include <cstring>
#include <optional>
#include <string>

#include "platform/files/file.h"

namespace signservice {

namespace {

constexpr size_t kMaxLine = 147;
constexpr uint8_t kLead[] = {0x11, 0x22, 0x33, 0x44};

// Two digits of a record:
//
//     0  ":"
//     1  bytes of data
//     3  address, 2 bytes
//     7  kind; 0 is data
//     9  data
//        what makes the sum of all bytes 0
std::optional<uint8_t> ByteAt(std::string_view line, size_t at) {
    uint8_t byte = 0;
    if (line.size() < at + 2) return std::nullopt;
    const auto [end, error] = std::from_chars(&line[at], &line[at] + 2, byte, 16);
    // Both characters must be digits: for "0 " the conversion stops after the first one.
    if (error != std::errc() || end != &line[at] + 2) return std::nullopt;
    return byte;
}

std::string_view TakeLine(std::string_view& text) {
    // The line feed is removed but not returned. A longer line is cut at kMaxLine, and its rest is
    // then read as a line of its own.
    const size_t end = text.substr(0, kMaxLine).find('\n');
    const std::string_view line = text.substr(0, std::min(end, kMaxLine));
    text.remove_prefix(line.size() + (end != text.npos));
    return line;
}

// Appends the data of a record to the image.
HexResult AddRecord(std::string_view line, uint8_t count, EPLD_IMAGE& image, uint32_t& size) {
    uint8_t sum = 0;
    // Four bytes before the data and one after it. For ":03000000010203F7" the sum is 3 + 1 + 2 +
    // 3 + 0xF7 = 0x100, which leaves 0.
    for (size_t i = 0; i < count + 5u; ++i) {
        const auto byte = ByteAt(line, 1 + 2 * i);
        if (!byte) return HexResult::Damaged;
        sum = static_cast<uint8_t>(sum + *byte);
        if (i < 4 || i == count + 4u) continue;
        if (size == sizeof image.Image) return HexResult::TooLong;
        image.Image[size++] = *byte;
        // Covers the data alone, without the lead or the record's other bytes.
        image.Checksum = (image.Checksum + *byte) & 0xFF;
    }
    return sum ? HexResult::Damaged : HexResult::Read;
}

}  // namespace

HexResult ReadHexImage(std::string_view path, EPLD_IMAGE& image) {
    image = {};
    std::string text;
    if (platform::ReadWhole(path, text)) return HexResult::NotOpened;
    std::memcpy(image.Image, kLead, sizeof kLead);
    uint32_t size = sizeof kLead;
    for (std::string_view left = text; !left.empty();) {
        const std::string_view line = TakeLine(left);
        if (!line.starts_with(':')) return HexResult::NoRecord;
        const auto count = ByteAt(line, 1), kind = ByteAt(line, 7);
        // An unreadable count is not equal to 0, so it goes on to the next line and counts as
        // damage.
        if (count == 0) break;
        if (!count || !kind) return HexResult::Damaged;
        // Skipped without a look at the sum. Addresses are not used either: data is joined in the
        // order of the file.
        if (*kind != 0) continue;
        if (const HexResult result = AddRecord(line, *count, image, size); result != HexResult::Read) return result;
    }
    // Rounded up to a multiple of four: 4 + 3 bytes give 8. The added bytes are zeros, as the
    // image was cleared.
    image.Length = (size + 3) & ~3u;
    return HexResult::Read;
}

}  // namespace signservice
