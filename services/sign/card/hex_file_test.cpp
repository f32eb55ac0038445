/*
 * Tests the reader of card programs with small files written under a test root. A table pairs
 * texts with the result, length and checksum they must give, from padding and skipped records to
 * damage and the largest size. A last test compares the bytes of a whole program.
 */
#include "services/sign/card/hex_file.h"

#include <memory>
#include <string>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "driver/card/virtual_cards.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace signservice {

namespace {

constexpr const char* kFile = "C:\\Program.mav";

// A record of 32 zeros.
std::string ZerosAt(int address) {
    // The last byte brings the sum to 0. For address 0x7FE0 it is 0x20 + 0x7F + 0xE0 = 0x17F, so
    // 0x81 is written.
    return platform::Format(":20%04X00%s%02X\n", address, std::string(64, '0').c_str(),
                            -(0x20 + (address >> 8) + address) & 0xFF);
}

struct Case {
    const char* name;
    std::string text;
    HexResult result;
    // Failures leave both at 0, as a failed read must give no length.
    uint32_t length = 0;
    uint32_t checksum = 0;
};

TEST(HexFile, GivesImagesOfIntactProgramsOnly) {
    const platform::TestRoot root;
    std::string full;
    // With the lead these are 4 + 1023 * 32 = 32740 bytes. One more record would make 32772, which
    // is too long.
    for (int i = 0; i < 1023; ++i) full += ZerosAt(i * 32);
    const std::string end = ":00000001FF\n";
    const Case cases[] = {
        {"padded to four bytes", ":03000000010203F7\r\n:00000001FF\r\n", HexResult::Read, 8, 6},
        {"other records are not looked at", ":020000040000XX\n:0100000005FA\n" + end, HexResult::Read, 8, 5},
        {"what follows the end is not, either", end + "more", HexResult::Read, 4, 0},
        {"empty line", ":03000000010203F7\n\n" + end, HexResult::NoRecord},
        {"wrong sum", ":03000000010203F8\n" + end, HexResult::Damaged},
        {"line ends before its data", ":10000000010203F7\n" + end, HexResult::Damaged},
        {"no digits", ":0100000 05FA\n" + end, HexResult::Damaged},
        {"as much as a card takes", full + end, HexResult::Read, 32740, 0},
        {"more than that", full + ZerosAt(32736) + end, HexResult::TooLong},
    };
    // One image serves all cases, so anything left from the case before would show.
    const auto image = std::make_unique<EPLD_IMAGE>();
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        ASSERT_EQ(platform::WriteWhole(kFile, c.text), 0u);
        EXPECT_EQ(ReadHexImage(kFile, *image), c.result);
        EXPECT_EQ(image->Length, c.length);
        // Compared only after a good read, since a record that fails may already have added to the
        // checksum.
        EXPECT_EQ(c.length ? image->Checksum : 0, c.checksum);
    }
    EXPECT_EQ(ReadHexImage("C:\\None.mav", *image), HexResult::NotOpened);
}

TEST(HexFile, DataFollowsTheLead) {
    const platform::TestRoot root;
    ASSERT_EQ(platform::WriteWhole(kFile, kVirtualCardProgram), 0u);
    const auto image = std::make_unique<EPLD_IMAGE>();
    EXPECT_EQ(ReadHexImage(kFile, *image), HexResult::Read);
    const std::string_view bytes(reinterpret_cast<const char*>(image->Image), image->Length);
    // Four bytes of lead, 15 of text and one zero to reach a multiple of four. The length is given
    // because the text would otherwise end at that zero.
    EXPECT_EQ(bytes, std::string_view("\x11\x22\x33\x44Shows pictures.\0", 20));
}

}  // namespace

}  // namespace signservice
