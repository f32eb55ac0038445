/*
 * Checks the picture codes in three ways: against code bytes written out in the test, by packing
 * random pictures and unpacking them again, and by unpacking codes that were cut short or altered.
 * A table of methods gives the run codes and the top codes one signature, so the same loops go
 * through them; the XOR code, which needs a second picture, is tried apart. The random generators
 * have fixed seeds, so a failure comes back with the same picture number.
 */
#include "libs/datafile/bulb_codecs.h"

#include <cstring>
#include <random>
#include <string>

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<std::byte>;

// "07 00 AB" as bytes.
Bytes Hex(const std::string& text) {
    Bytes bytes;
    // Steps of three pass over the blank after each pair of digits. A text without a pair gives no
    // bytes, which stands for a refused code in the cases below.
    for (size_t i = 0; i + 1 < text.size(); i += 3) {
        bytes.push_back(static_cast<std::byte>(std::stoi(text.substr(i, 2), nullptr, 16)));
    }
    return bytes;
}

// A picture between even and noisy: runs of any length, of few or many different bytes.
Bytes Picture(size_t size, std::mt19937& random) {
    // The longest run is 1, 2, 4 and so on up to 256 bytes, past the 128 that one control byte can
    // repeat, so splitting is tried too.
    const size_t longest = size_t{1} << random() % 9;
    const unsigned kinds = 1 + random() % 200;
    Bytes picture;
    while (picture.size() < size) {
        // As 37 is odd, up to 256 multiples of it differ in their low eight bits, so the cast does
        // not make two kinds equal.
        auto value = static_cast<std::byte>(random() % kinds * 37);
        picture.insert(picture.end(), std::min(1 + random() % longest, size - picture.size()), value);
    }
    return picture;
}

struct Method {
    const char* name;
    bool (*compress)(PictureBytes, CodeBuffer&);
    void (*decompress)(PictureBytes, std::span<std::byte>);
};

constexpr TopValues kKept{std::byte{0}, std::byte{0x11}, std::byte{0x22}, std::byte{0x33}};

// The top codes cannot refuse and need the kept bytes besides; these two wrappers give them the
// signatures of Method.
template <auto compress>
bool Top(PictureBytes picture, CodeBuffer& code) {
    compress(picture, kKept, code);
    return true;
}
template <auto decompress>
void Top(PictureBytes code, std::span<std::byte> picture) {
    decompress(code, kKept, picture);
}

const Method kMethods[] = {{"RLE", CompressRLE, DecompressRLE},
                           {"RLEWord", CompressRLEWord, DecompressRLEWord},
                           {"RGB24", CompressRGB24, DecompressRGB24},
                           {"Top4", Top<CompressTop4>, Top<DeCompressTop4>},
                           {"Top2", Top<CompressTop2>, Top<DeCompressTop2>},
                           {"Top1", Top<CompressTop1>, Top<DeCompressTop1>}};
// Must keep the order of kMethods, which the cases index with these.
enum { kRLE, kRLEWord, kRGB24, kTop4, kTop2, kTop1 };

// In the first case 07 00 00 00 is the size, 02 copies 0A 0B 0C, 82 repeats 0C three times and 00
// copies 0D: the first 0C of the four goes with the copy before it.
TEST(BulbCodecs, CodesAreWrittenAsOthersReadThem) {
    struct {
        int method;
        const char* picture;
        const char* code;  // empty when it would not pay
    } cases[] = {
        {kRLE, "0A 0B 0C 0C 0C 0C 0D", "07 00 00 00 02 0A 0B 0C 82 0C 00 0D"},
        {kRLE, "0A 0A 0A 0B 0B", "05 00 00 00 82 0A 81 0B"},
        {kRLE, "0A 0A 0B 0B 0B 0B 0B 0B 0B 0B", "0A 00 00 00 02 0A 0A 0B 86 0B"},
        {kRLE, "01 02 03 04 05 06", ""},
        {kRLEWord, "01 02 01 02 01 02 01 02", "08 00 00 00 03 80 01 02"},
        {kRLEWord, "07 07 01 02 01 02 01 02 01 02 01 02 01 02 01 02", "10 00 00 00 01 00 07 07 01 02 05 80 01 02"},
        // Three equal words are a run only at the end.
        {kRLEWord, "01 02 01 02 01 02 05 06 05 06 05 06", "0C 00 00 00 03 00 01 02 01 02 01 02 05 06 01 80 05 06"},
        {kRGB24, "10 20 30", "03 00 00 00 00 10 00 20 00 30"},
        {kRGB24, "10 20 30 10 20 31 10 20 32 10 20 33 10 20 34", "0F 00 00 00 84 10 84 20 04 30 31 32 33 34"},
        {kTop4, "22 44", "54 40"},        // 0 10, 1 01000100
        {kTop2, "11 44 00", "68 80"},     // 0 1, 1 01000100, 0 0
        {kTop1, "00 00 FF 00", "3F E0"},  // 0, 0, 1 11111111, 0
        {kTop1, "00 00 00 00 00 00 00 00", "00 00"},
    };
    for (auto& c : cases) {
        const Method& method = kMethods[c.method];
        CodeBuffer code;
        EXPECT_EQ(method.compress(Hex(c.picture), code), *c.code != 0) << method.name << ' ' << c.picture;
        // A refusal must leave the buffer empty as well.
        EXPECT_EQ(code, Hex(c.code)) << method.name << ' ' << c.picture;
        if (*c.code) {
            // The filling is neither zero nor a byte of these pictures, so a place that was not
            // written shows.
            Bytes back(Hex(c.picture).size(), std::byte{0xEE});
            method.decompress(code, back);
            EXPECT_EQ(back, Hex(c.picture)) << method.name;
        }
    }
}

// 129 bytes are one more than a control byte can repeat: FF stands for 128 and 80 for the last
// one. With words the limit is 32768, so 32769 of them become FF FF and 00 80. The buffer is used
// twice, so a code must replace what was in it.
TEST(BulbCodecs, LongRunsAreSplit) {
    CodeBuffer code;
    ASSERT_TRUE(CompressRLE(Bytes(129, std::byte{7}), code));
    EXPECT_EQ(code, Hex("81 00 00 00 FF 07 80 07"));
    ASSERT_TRUE(CompressRLEWord(Bytes(2 * 32769, std::byte{7}), code));
    EXPECT_EQ(code, Hex("02 00 01 00 FF FF 07 07 00 80 07 07"));
}

TEST(BulbCodecs, EveryPictureComesBack) {
    std::mt19937 random(1);
    for (int i = 0; i < 3000; ++i) {
        // The size is even because the word codes take two bytes at a time; it may be 0.
        Bytes picture = Picture(2 * (random() % 700), random);
        for (const Method& method : kMethods) {
            CodeBuffer code;
            if (!method.compress(picture, code)) continue;
            Bytes back(picture.size(), std::byte{0xEE});
            method.decompress(code, back);
            ASSERT_EQ(back, picture) << method.name << ", picture " << i;
        }
        Bytes next = picture, code, back(picture.size());
        // So few changes leave long runs of equal bytes for the XOR code. A place may be hit twice
        // or hold 1 already.
        for (int change = 0; change < 3 && !next.empty(); ++change) next[random() % next.size()] = std::byte{1};
        if (!CompressXOR_RLE(next, picture, code)) continue;
        DecompressXOR_RLE(code, picture, back);
        ASSERT_EQ(back, next) << "XOR, picture " << i;
    }
}

// Each buffer is exactly as large as it must be, for the address sanitizer to watch.
TEST(BulbCodecs, DamagedCodesStayInTheirBounds) {
    std::mt19937 random(2);
    for (int i = 0; i < 3000; ++i) {
        Bytes picture = Picture(2 * (random() % 300), random);
        for (const Method& method : kMethods) {
            CodeBuffer code;
            if (!method.compress(picture, code)) continue;
            code.resize(random() % (code.size() + 1));
            for (size_t change = random() % 4; change > 0 && !code.empty(); --change) {
                // The first 40 bytes hold the size and the first control values, where a wrong
                // value shifts the meaning of what follows.
                code[random() % std::min<size_t>(code.size(), 40)] = static_cast<std::byte>(random());
            }
            // A shortened vector keeps its old capacity, hence the copy. The size of the picture
            // is drawn anew and need not agree with the one in the code.
            Bytes exact(code), back(random() % 700, std::byte{0xEE});
            method.decompress(exact, back);
        }
    }
    for (const Method& method : kMethods) {
        Bytes back(100, std::byte{0xEE});
        method.decompress({}, back);
        EXPECT_EQ(back, Bytes(100)) << method.name;
    }
}

}  // namespace
