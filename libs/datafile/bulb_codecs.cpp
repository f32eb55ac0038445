/*
 * Packs pictures into short codes and unpacks them, in two families. Run codes begin with the
 * picture's size and hold repeats and copied stretches, of bytes, of words, of the three colour
 * lanes one after the other, or of the difference to a previous picture. Their compressors give
 * false and an empty code when copied units don't fit. The top codes give a few kept values one to
 * three bits and others nine; they hold no size, so both sides must know it along with the kept
 * values. Decoders fill what a code doesn't reach with zeros.
 */
#include "libs/datafile/bulb_codecs.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "platform/base/bytes.h"

using platform::Load;
using platform::Load32;
using platform::Store;
using platform::Store32;

namespace {

constexpr size_t kSizeBytes = 4;  // the picture's size in front of run codes

// The highest bit of a control unit tells repeats from copies and the rest is the length less one.
// That makes 128 units for bytes and 32768 for words. With bytes, control 2 copies three units and
// 130 repeats one unit three times.
template <class Unit>
constexpr size_t kLongestRun = size_t{1} << (8 * sizeof(Unit) - 1);

// Appends run codes to memory that has room for twice the picture.
template <class Unit>
class RunWriter {
public:
    explicit RunWriter(std::byte* at) : m_at(at) {}

    // A longer stretch is cut into several codes. A count of 0 writes nothing.
    void Copy(const Unit* units, size_t count) {
        for (size_t length; count; units += length, count -= length) {
            length = std::min(count, kLongestRun<Unit>);
            Add(static_cast<Unit>(length - 1));
            std::memcpy(m_at, units, length * sizeof(Unit));
            m_at += length * sizeof(Unit);
        }
    }
    void Repeat(Unit unit, size_t count) {
        for (size_t length; count; count -= length) {
            length = std::min(count, kLongestRun<Unit>);
            Add(static_cast<Unit>(kLongestRun<Unit> + length - 1));
            Add(unit);
        }
    }
    std::byte* End() const { return m_at; }

private:
    void Add(Unit unit) {
        Store(m_at, unit);
        m_at += sizeof unit;
    }

    std::byte* m_at;
};

// Whether a repeat may begin with the unit before this one. In codes of words it must go on for two more.
template <class Unit>
bool StartsRun(std::span<const Unit> units, size_t at) {
    size_t last = std::min(units.size() - 1, at + (sizeof(Unit) == 1 ? 0 : 2));
    for (size_t i = at; i <= last; ++i) {
        if (units[i] != units[at - 1]) return false;
    }
    return true;
}

// Gives the address after the codes, or null when units to copy would lead beyond `limit`.
template <class Unit>
std::byte* EncodeRuns(std::span<const Unit> units, std::byte* to, const std::byte* limit) {
    RunWriter<Unit> out(to);
    // Given enough room, the bytes 1 2 3 3 3 3 become 2 1 2 3 130 3. The copy takes 1 2 3, as the
    // run's first unit stays with it, and the three that are left are repeated.
    for (size_t at = 0; at < units.size();) {
        size_t end = at + 1;
        if (end < units.size() && StartsRun(units, end)) {
            while (end < units.size() && units[end] == units[at]) ++end;
        }
        // A repeat of two saves nothing over copying and would cut a copy in two, so it is written
        // only when the picture ends with it.
        if (end - at >= 3 || (end - at == 2 && end == units.size())) {
            out.Repeat(units[at], end - at);
        } else {
            // Up to the next run, whose first unit stays with these.
            if (end < units.size()) ++end;
            while (end < units.size() && !StartsRun(units, end)) ++end;
            size_t count = end - at;
            // The limit lies as far from the start of the code as the picture is long. A single
            // unit isn't checked, so a picture of one byte gives six bytes of code and still
            // succeeds.
            if (count > 1 && limit - out.End() < static_cast<ptrdiff_t>(count * sizeof(Unit))) return nullptr;
            out.Copy(&units[at], count);
        }
        at = end;
    }
    return out.End();
}

// Puts the picture's size into the code and gives room for the rest.
std::byte* BeginCode(PictureBytes picture, CodeBuffer& code) {
    // At worst each unit costs a control unit and itself, hence twice the picture. The pointer
    // given back stays valid until EndCode, as nothing resizes the code in between.
    code.resize(kSizeBytes + 2 * picture.size() + 8);
    Store32(code.data(), static_cast<uint32_t>(picture.size()));
    return code.data() + kSizeBytes;
}

// Cuts the code to what was written. Null from EncodeRuns empties it and gives false.
bool EndCode(const std::byte* end, CodeBuffer& code) {
    code.resize(end ? end - code.data() : 0);
    return end != nullptr;
}

// Takes the size off the code and leaves that much of the picture to be decoded.
void TakeSize(PictureBytes& code, std::span<std::byte>& picture) {
    // A code shorter than its size field counts as size 0, and a stored size beyond the picture is
    // cut to it, so decoding stays within the caller's memory.
    size_t size = code.size() < kSizeBytes ? 0 : std::min<size_t>(Load32(code.data()), picture.size());
    code = code.subspan(std::min(code.size(), kSizeBytes));
    std::ranges::fill(picture.subspan(size), std::byte{});
    picture = picture.first(size);
}

// Most runs are short. Up to this length they are written as a whole block; what follows is written over the excess.
constexpr ptrdiff_t kBlock = 16;

// Gives what follows the codes of the picture.
template <class Unit>
PictureBytes DecodeRuns(PictureBytes code, std::span<std::byte> picture) {
    const std::byte* in = code.data();
    const std::byte* const inEnd = in + code.size();
    std::byte* out = picture.data();
    std::byte* const outEnd = out + picture.size();

    // Each code needs at least its control and one unit. A code that breaks off ends the loop, and
    // the rest of the picture becomes zero below.
    while (out != outEnd && inEnd - in >= ptrdiff_t{2 * sizeof(Unit)}) {
        Unit control = Load<Unit>(in);
        in += sizeof control;
        const bool repeats = control >= kLongestRun<Unit>;
        ptrdiff_t size = (control % kLongestRun<Unit> + 1) * sizeof(Unit);
        // Spreads the unit over 8 bytes. For bytes the factor is 0x0101010101010101, so 0x2A
        // becomes 0x2A2A2A2A2A2A2A2A; for words it is 0x0001000100010001.
        const uint64_t units = Load<Unit>(in) * (~uint64_t{0} / static_cast<Unit>(~Unit{0}));

        // Both sides need a whole block, also for repeats, because 16 bytes are read and written
        // whatever the size is. Only `size` counts as written afterwards.
        if (size <= kBlock && outEnd - out >= kBlock && inEnd - in >= kBlock) {
            auto first = Load<uint64_t>(in), second = Load<uint64_t>(in + 8);
            Store(out, repeats ? units : first);
            Store(out + 8, repeats ? units : second);
            in += repeats ? ptrdiff_t{sizeof(Unit)} : size;
        } else if (repeats) {
            // Near the end of the picture, or for long runs, the size is cut to the room that is
            // left, so a run that is too long can't write past it.
            size = std::min(size, outEnd - out);
            ptrdiff_t i = 0;
            for (; i + 8 <= size; i += 8) Store(out + i, units);
            std::memcpy(out + i, &units, size - i);
            in += sizeof(Unit);
        } else {
            size = std::min({size, outEnd - out, inEnd - in});
            std::memcpy(out, in, size);
            in += size;
        }
        out += size;
    }
    std::fill(out, outEnd, std::byte{});
    // DecompressRGB24 goes on from here with its next lane.
    return {in, inEnd};
}

// Serves both directions, since applying the same picture twice gives the first one back. Bytes
// beyond the shorter of the two stay unchanged.
void ApplyXor(std::span<std::byte> picture, PictureBytes previous) {
    size_t size = std::min(picture.size(), previous.size());
    size_t i = 0;
    for (; i + 8 <= size; i += 8) Store(&picture[i], Load<uint64_t>(&picture[i]) ^ Load<uint64_t>(&previous[i]));
    for (; i < size; ++i) picture[i] ^= previous[i];
}

template <int indexBits>
void EncodeTop(PictureBytes picture, const TopValues& kept, CodeBuffer& code) {
    // Nine bits for each byte is the worst case. The two bytes more are needed because put always
    // touches the byte after the current one.
    code.assign(picture.size() * 9 / 8 + 2, {});
    size_t bits = 0;
    auto put = [&](uint32_t value, int count) {
        // Moves the value to just behind the bits already used in a window of 16. Seven used bits
        // and a value of nine just fill it, so the shift never falls below 0.
        value <<= 16 - bits % 8 - count;
        code[bits / 8] |= static_cast<std::byte>(value >> 8);
        code[bits / 8 + 1] |= static_cast<std::byte>(value);
        bits += count;
    };
    for (std::byte value : picture) {
        auto end = kept.begin() + (1 << indexBits);
        // A kept value is a 0 bit and its index, another one a 1 bit and its eight bits. With two
        // kept values 7 and 9, the bytes 9 5 become 01 and 1 00000101, which is 0x60 0xA0. Of
        // equal kept values the first one is used.
        auto place = std::find(kept.begin(), end, value);
        if (place != end) {
            put(place - kept.begin(), 1 + indexBits);
        } else {
            put(0x100 | static_cast<uint32_t>(value), 9);
        }
    }
    // The unused bits of the last byte are zero. When the bits just fill their bytes, a zero byte
    // follows.
    code.resize(bits / 8 + 1);
}

// The bits from position `at` on, the first one highest: at least 57 of them, with zeros after the last.
uint64_t LoadBits(PictureBytes code, size_t at) {
    uint64_t bits = 0;
    if (at / 8 + 8 <= code.size()) {
        bits = Load<uint64_t>(&code[at / 8]);
    } else {
        std::memcpy(&bits, &code[at / 8], code.size() - at / 8);
    }
    return __builtin_bswap64(bits) << at % 8;
}

template <int indexBits>
void DecodeTop(PictureBytes code, const TopValues& kept, std::span<std::byte> picture) {
    constexpr int kKeptBits = 1 + indexBits;
    constexpr int kOtherBits = 9;
    // 57 / 9 is 6: six symbols take 54 bits at most, so the inner loop needs no new load.
    constexpr size_t kSymbols = 57 / kOtherBits;  // that one load holds, whatever they are
    constexpr int kLongRun = 48;

    std::byte* out = picture.data();
    size_t room = picture.size();
    const size_t end = code.size() * 8;
    for (size_t at = 0; room && at < end;) {
        uint64_t bits = LoadBits(code, at);
        // With one kept value each zero bit is one byte of it, so 48 zero bits are 48 such bytes,
        // written at once.
        if (indexBits == 0 && bits >> (64 - kLongRun) == 0 && room >= kLongRun) {
            std::memset(out, static_cast<int>(kept[0]), kLongRun);
            out += kLongRun;
            room -= kLongRun;
            at += kLongRun;
            continue;
        }
        size_t count = std::min(room, kSymbols);
        for (size_t i = 0; i < count; ++i) {
            bool isOther = bits >> 63;
            // Clears the flag bit and keeps the index: with two index bits, 0 10 gives 2. For
            // another value the result is in range too but isn't used, which spares a branch.
            std::byte value = kept[bits << 1 >> 1 >> (63 - indexBits)];
            out[i] = isOther ? static_cast<std::byte>(bits >> 55) : value;
            at += isOther ? kOtherBits : kKeptBits;
            bits = isOther ? bits << kOtherBits : bits << kKeptBits;
        }
        out += count;
        room -= count;
    }
    std::fill_n(out, room, std::byte{});
}

}  // namespace

bool CompressRLE(PictureBytes picture, CodeBuffer& code) {
    std::byte* to = BeginCode(picture, code);
    std::span units(reinterpret_cast<const uint8_t*>(picture.data()), picture.size());
    return EndCode(EncodeRuns(units, to, code.data() + picture.size()), code);
}

// The picture is copied into words because its bytes may lie at an address that doesn't suit them.
// The stored size still counts bytes.
bool CompressRLEWord(PictureBytes picture, CodeBuffer& code) {
    std::byte* to = BeginCode(picture, code);
    std::vector<uint16_t> words(picture.size() / 2);
    std::ranges::copy(picture.first(words.size() * 2), std::as_writable_bytes(std::span(words)).begin());
    return EndCode(EncodeRuns<uint16_t>(words, to, code.data() + picture.size()), code);
}

// Every third byte belongs to the same lane, so a plain colour gives three long repeats where the
// mixed bytes would give none. Each lane ends its own last run, which lets the decoder stop
// exactly at the lane's length.
bool CompressRGB24(PictureBytes picture, CodeBuffer& code) {
    std::byte* to = BeginCode(picture, code);
    std::vector<uint8_t> lane;
    for (size_t first = 0; first < 3 && to; ++first) {
        lane.clear();
        for (size_t i = first; i < picture.size(); i += 3) lane.push_back(static_cast<uint8_t>(picture[i]));
        to = EncodeRuns<uint8_t>(lane, to, code.data() + picture.size());
    }
    return EndCode(to, code);
}

// Where the two pictures agree the difference is zero, so small changes leave long repeats. The
// decoder must be given the same previous picture.
bool CompressXOR_RLE(PictureBytes picture, PictureBytes previous, CodeBuffer& code) {
    std::vector<std::byte> difference(picture.begin(), picture.end());
    ApplyXor(difference, previous);
    return CompressRLE(difference, code);
}

void CompressTop4(PictureBytes picture, const TopValues& kept, CodeBuffer& code) {
    EncodeTop<2>(picture, kept, code);
}
void CompressTop2(PictureBytes picture, const TopValues& kept, CodeBuffer& code) {
    EncodeTop<1>(picture, kept, code);
}
void CompressTop1(PictureBytes picture, const TopValues& kept, CodeBuffer& code) {
    EncodeTop<0>(picture, kept, code);
}

void DecompressRLE(PictureBytes code, std::span<std::byte> picture) {
    TakeSize(code, picture);
    DecodeRuns<uint8_t>(code, picture);
}

void DecompressRLEWord(PictureBytes code, std::span<std::byte> picture) {
    TakeSize(code, picture);
    DecodeRuns<uint16_t>(code, picture);
}

void DecompressRGB24(PictureBytes code, std::span<std::byte> picture) {
    TakeSize(code, picture);
    // Kept from call to call in each thread, so that not every picture allocates memory.
    thread_local std::vector<std::byte> lanes;
    // Lanes lie at equal distances, rounded up, though the later ones may be one byte shorter. For
    // 8 bytes the distance is 3 and the lengths are 3, 3 and 2.
    const size_t laneSize = (picture.size() + 2) / 3;
    lanes.resize(3 * laneSize);
    for (size_t lane = 0; lane < 3; ++lane) {
        code = DecodeRuns<uint8_t>(code, std::span(lanes).subspan(lane * laneSize, (picture.size() + 2 - lane) / 3));
    }

    std::byte* out = picture.data();
    const std::byte* in = lanes.data();
    // Writes four bytes for each pixel; the fourth is zero and is overwritten by the next pixel.
    // It therefore stops while fewer than four bytes are left, and the loop below writes these one
    // by one, stepping from lane to lane.
    for (; picture.data() + picture.size() - out >= 4; out += 3, ++in) {
        Store32(out, static_cast<uint32_t>(in[0]) | static_cast<uint32_t>(in[laneSize]) << 8 |
                         static_cast<uint32_t>(in[2 * laneSize]) << 16);
    }
    for (; out != picture.data() + picture.size(); in += laneSize) *out++ = *in;
}

void DecompressXOR_RLE(PictureBytes code, PictureBytes previous, std::span<std::byte> picture) {
    // Shortens only its own view of the picture, so the step after it covers all of it. Bytes that
    // the code didn't reach are zero and take the previous picture's value.
    DecompressRLE(code, picture);
    ApplyXor(picture, previous);
}

void DeCompressTop4(PictureBytes code, const TopValues& kept, std::span<std::byte> picture) {
    DecodeTop<2>(code, kept, picture);
}
void DeCompressTop2(PictureBytes code, const TopValues& kept, std::span<std::byte> picture) {
    DecodeTop<1>(code, kept, picture);
}
void DeCompressTop1(PictureBytes code, const TopValues& kept, std::span<std::byte> picture) {
    DecodeTop<0>(code, kept, picture);
}
