/*
 * Turns the stored picture of a chunk into a raw one and back, and picks a method when a copy is
 * to be packed. Reading goes through Unpack to Expand, which calls the decoder for the chunk's
 * method; copying goes through WritePicture, which expands, packs by way of Compress, or passes
 * the bytes on unchanged. The settings that chunks share carry the picture's size and the last
 * picture expanded, so one that holds only differences must be expanded after the one it builds
 * on. Settings and method must be set before a chunk is attached, because AttachParts measures the
 * content by them.
 */
#include "libs/datafile/bulb_data.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>

#include "common/bulb_layout.h"
#include "libs/datafile/bulb_codecs.h"
#include "libs/datafile/chunk_writer.h"
#include "platform/base/bytes.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/cinepak.h"

namespace {

std::string_view Text(PictureBytes bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// ---- Top codes

int KeptValues(int32_t method) {
    return method == LX_BULB_TOP4 ? 4 : method == LX_BULB_TOP2 ? 2 : 1;
}

// The size in the head is cut to the room in the picture. A head that is too short makes it 0, and
// the whole picture stays dark.
void ExpandTop(PictureBytes stored, int32_t method, std::span<std::byte> picture) {
    platform::ByteReader head(stored);
    size_t size = std::min<size_t>(head.Read<uint32_t>(), picture.size());
    TopValues kept{};
    for (int i = 0; i < KeptValues(method); ++i) kept[i] = head.Read<std::byte>();
    if (!head.Ok()) size = 0;

    // The decoder gets only the first size bytes to fill, so the rest is cleared here.
    std::ranges::fill(picture.subspan(size), std::byte{});
    auto expand = method == LX_BULB_TOP4 ? DeCompressTop4 : method == LX_BULB_TOP2 ? DeCompressTop2 : DeCompressTop1;
    expand(stored.last(head.Left()), kept, picture.first(size));
}

void CompressTop(PictureBytes picture, int32_t method, const TopValues& kept, CodeBuffer& code) {
    CodeBuffer stream;
    auto compress = method == LX_BULB_TOP4 ? CompressTop4 : method == LX_BULB_TOP2 ? CompressTop2 : CompressTop1;
    compress(picture, kept, stream);

    // The buffer may still hold the run code that Compress tried first. Only four bytes of it
    // stay, and the size overwrites them before the rest is appended.
    code.resize(4);
    platform::Store32(code.data(), static_cast<uint32_t>(picture.size()));
    code.insert(code.end(), kept.begin(), kept.begin() + KeptValues(method));
    code.insert(code.end(), stream.begin(), stream.end());
}

// The method that stores the picture in fewer than `size` bytes, or LX_BULB_RAW when none does.
int32_t ChooseTop(PictureBytes picture, size_t size, TopValues& kept) {
    std::array<size_t, 256> counts{};
    for (std::byte value : picture) ++counts[static_cast<size_t>(value)];
    std::array<size_t, 4> top{};  // their counts
    kept = {};
    for (size_t value = 0; value < counts.size(); ++value) {
        // Among equal counts the smaller value comes first.
        size_t place = std::ranges::find_if(top, [&](size_t count) { return counts[value] > count; }) - top.begin();
        // A count of 0 is not greater than any other, so bytes that do not occur take no place,
        // and unused slots of kept remain 0.
        if (place == top.size()) continue;
        // Both arrays shift alike, so each count in top stays with its byte in kept; the fourth
        // entry drops out.
        std::shift_right(top.begin() + place, top.end(), 1);
        std::shift_right(kept.begin() + place, kept.end(), 1);
        top[place] = counts[value];
        kept[place] = static_cast<std::byte>(value);
    }

    // A byte that is not kept takes 9 bits. A kept one takes 3, 2 or 1 with its mark, which saves
    // 6, 7 or 8; the 8, 6 and 5 added are the size and the kept bytes. For 100 bytes, 90 zeros and
    // 10 others that all differ, this gives 43 + 8 = 51, 33 + 6 = 39 and 23 + 5 = 28, so
    // LX_BULB_TOP1 is chosen if size is above 28.
    auto bytes = [&](size_t savedBits) { return (9 * picture.size() - savedBits + 7) / 8; };
    size_t top4 = bytes(6 * (top[0] + top[1] + top[2] + top[3])) + 8;
    size_t top2 = bytes(7 * (top[0] + top[1])) + 6;
    size_t top1 = bytes(8 * top[0]) + 5;
    // The comparisons are strict: at equal lengths the method with fewer kept bytes wins, and raw
    // wins over all of them.
    if (top4 < std::min({top1, top2, size})) return LX_BULB_TOP4;
    if (top2 < std::min(top1, size)) return LX_BULB_TOP2;
    return top1 < size ? LX_BULB_TOP1 : LX_BULB_RAW;
}

// ---- Cinepak

constexpr size_t kHeaderSize = offsetof(platform::DibInfo, colors);
// Also the least length of a stored picture, so that the 32 bits that tell the two heads apart can
// be read.
constexpr size_t kOldHeadSize = 16;
constexpr int32_t kKeyFrame = 0x10;  // a mark in the place of the vertical resolution

// The codec takes bitmaps, whose first row in memory is the lowest.
template <class Pixels, class Bytes>
Pixels UpsideDown(Bytes picture, const SLxBulbCompInfo& settings) {
    // The view lies on the caller's bytes, which must cover all rows; both callers compare their
    // size with pictureSize first.
    int bits = static_cast<int>(PlanesOf(settings.color));
    return Pixels(picture.data(), PackedRowBytes(settings.columns, bits), settings.columns, settings.rows, bits)
        .UpsideDown();
}

bool CompressCinepak(PictureBytes picture, const SLxBulbCompInfo& settings, CodeBuffer& code) {
    if (picture.empty() || picture.size() < settings.pictureSize) return false;
    std::string frame = platform::EncodeCinepak(UpsideDown<platform::ConstPixels>(picture, settings));
    // Without a frame Compress goes on to a lossless code.
    if (frame.empty()) return false;

    const platform::DibInfo header{.width = static_cast<int32_t>(settings.columns),
                                   .height = static_cast<int32_t>(settings.rows),
                                   .bits = 24,
                                   .compression = FourCC("cvid"),
                                   .imageSize = static_cast<uint32_t>(frame.size()),
                                   .yPixelsPerMeter = kKeyFrame};
    // Only the part of DibInfo before its colors is stored, and the frame follows at once.
    code.resize(kHeaderSize + frame.size());
    std::memcpy(code.data(), &header, kHeaderSize);
    std::memcpy(&code[kHeaderSize], frame.data(), frame.size());
    return true;
}

bool ExpandCinepak(PictureBytes stored, const SLxBulbCompInfo& settings, std::span<std::byte> picture) {
    std::ranges::fill(picture, std::byte{});
    // A picture of 12288 bytes needs 12288 / 512 = 24 stored ones; one below 8192 still needs the
    // 16 of the old head. A refusal leaves the picture dark, as it was cleared above.
    const bool isWhole = stored.size() >= std::max(kOldHeadSize, settings.pictureSize / 512);
    if (!isWhole || !IsPacked(settings.color) || picture.size() < settings.pictureSize) return false;
    // The newer head begins with its own size; anything else is taken for an old one.
    size_t head = platform::Load32(stored.data()) == kHeaderSize ? kHeaderSize : kOldHeadSize;
    return stored.size() > head &&
           platform::DecodeCinepak(Text(stored.subspan(head)), UpsideDown<platform::Pixels>(picture, settings));
}

// ---- All methods

// False when there is no picture to be had.
bool Expand(PictureBytes stored, int32_t method, SLxBulbCompInfo& settings, std::span<std::byte> picture) {
    switch (method) {
        case LX_BULB_RLE:
            DecompressRLE(stored, picture);
            break;
        case LX_BULB_RLE_WORD:
            DecompressRLEWord(stored, picture);
            break;
        case LX_BULB_RGB24:
            DecompressRGB24(stored, picture);
            break;
        case LX_BULB_XOR_RLE:
            // Reads the previous picture, which is replaced below only after this one has been
            // expanded.
            DecompressXOR_RLE(stored, settings.previousPicture, picture);
            break;
        case LX_BULB_TOP4:
        case LX_BULB_TOP2:
        case LX_BULB_TOP1:
            ExpandTop(stored, method, picture);
            break;
        case LX_BULB_CINEPAK:
            return ExpandCinepak(stored, settings, picture);  // no later picture builds on it
        default:
            CopyAndClear(stored, picture);
    }
    // Raw pictures are remembered too, since one of differences may follow. The place lets
    // IsPrevious tell which chunk the picture came from.
    if (settings.buildOnEachOther) {
        settings.previousPicture.assign(picture.begin(), picture.end());
        settings.previousPlace = stored.data();
    }
    return true;
}

// The fewest bytes in which a picture can be stored. Few bytes must not pass for thousands of large pictures.
size_t LeastSize(int32_t method, size_t pictureSize) {
    switch (method) {
        case LX_BULB_RLE:
        case LX_BULB_RGB24:
        case LX_BULB_XOR_RLE:
            // Two bytes give a run of 128 at most, so 12800 bytes need at least 200.
            return pictureSize / 64;
        case LX_BULB_RLE_WORD:
            // A control word and the word to be repeated, four bytes, give at most 32768 words,
            // which are 65536 bytes.
            return pictureSize / 16384;
        case LX_BULB_TOP4:
        case LX_BULB_TOP2:
        case LX_BULB_TOP1:
            // No byte takes less than one bit.
            return pictureSize / 8;
        case LX_BULB_CINEPAK:
            return 0;  // shorter ones are not unpacked
        default:
            return pictureSize;
    }
}

// Gives LX_BULB_RAW when nothing is shorter than the picture.
int32_t Compress(PictureBytes picture, const SLxBulbCompInfo& settings, bool lossy, CodeBuffer& code) {
    int32_t method = LX_BULB_RLE;
    bool pays = true;
    if (!IsPacked(settings.color)) {
        pays = CompressRLE(picture, code);
    } else if (lossy && CompressCinepak(picture, settings, code)) {
        method = LX_BULB_CINEPAK;
    } else {  // also where the sides of the picture are no multiples of four, which the codec refuses
        method = settings.color == LX_RGB16MB ? LX_BULB_RGB24 : LX_BULB_RLE_WORD;
        pays = (settings.color == LX_RGB16MB ? CompressRGB24 : CompressRLEWord)(picture, code);
    }
    // A code exactly as long as the picture is still taken. With LX_BULB_RAW the caller must
    // ignore what the buffer holds.
    if (!pays || code.size() > picture.size()) method = LX_BULB_RAW;

    // Top codes lose nothing but are tried at the lossy level only. They have to beat the run
    // code, or the picture itself where that did not pay.
    if (lossy && !IsPacked(settings.color)) {
        TopValues kept;
        int32_t top = ChooseTop(picture, method == LX_BULB_RAW ? picture.size() : code.size(), kept);
        if (top != LX_BULB_RAW) {
            CompressTop(picture, top, kept, code);
            method = top;
        }
    }
    return method;
}

}  // namespace

// To be called before pictures are attached: until then AttachParts measures them by the large
// default, which a raw one would have to fill.
void SLxBulbCompInfo::SetSizeAndColor(uint32_t signRows, uint32_t signColumns, tag_LX_SIGN_COLOR signColor) {
    rows = signRows;
    columns = signColumns;
    color = signColor;
    pictureSize = BulbBytes(rows, columns, color);
}

bool CLxBulbData::AttachParts() {
    return !m_settings || Content().size() >= LeastSize(m_method, m_settings->pictureSize);
}

// Without settings this is the default of 25165824 bytes, and Unpack allocates as much.
size_t CLxBulbData::CalcSize() const {
    return m_settings ? m_settings->pictureSize : SLxBulbCompInfo().pictureSize;
}

// Drops the method of the copy; whoever has to note it in a header needs WritePicture.
void CLxBulbData::Write(ChunkWriter& out, int sizeMode, int compression) const {
    WritePicture(out, sizeMode, compression);
}

std::vector<std::byte> CLxBulbData::Picture() const {
    std::vector<std::byte> picture;
    Unpack(picture);
    return picture;
}

// Expand can fail for Cinepak alone, so pictures of other methods are not unpacked for the answer.
bool CLxBulbData::CanUnpack() const {
    std::vector<std::byte> picture;
    return m_method != LX_BULB_CINEPAK || Unpack(picture);
}

// Const for the chunk but not for the shared settings: Expand may put this picture in the place of
// the previous one.
bool CLxBulbData::Unpack(std::vector<std::byte>& picture) const {
    picture.resize(CalcSize());
    if (m_settings) return Expand(Content(), m_method, *m_settings, picture);
    CopyAndClear(Content(), picture);
    return true;
}

// What the lower level packs may be smaller at the higher one. Colour pictures that were drawn on are kept without loss
// until they are saved.
bool CLxBulbData::IsPackedAt(int32_t level) const {
    // The run codes without differences are packed anew at the lossy level, Cinepak at the
    // lossless one; top codes and XOR codes stay as they are at both.
    const bool isLow = m_method == LX_BULB_RLE || m_method == LX_BULB_RLE_WORD || m_method == LX_BULB_RGB24;
    return m_method != LX_BULB_RAW && (level >= LX_COMPRESS_LOSSY ? !isLow : m_method != LX_BULB_CINEPAK);
}

int32_t CLxBulbData::WritePicture(ChunkWriter& out, int sizeMode, int compression) const {
    // Levels to pack at come as negative numbers, so the larger value is the weaker level, and 0
    // and 1 pass unchanged.
    if (m_settings && m_settings->IsOfColors() && IsPacked(m_settings->color))
        compression = std::max<int>(compression, -LX_COMPRESS_LOSSLESS);
    if (!IsAttached()) {
        if (sizeMode > 0) out.Put(Kind(), {}, CalcSize());
        return LX_BULB_RAW;
    }
    if (m_settings && compression == 1) {
        // Opening the chunk changes the writer. Should Expand fail, this copy puts it back, and
        // the stored bytes are written at the end instead.
        const ChunkWriter before = out;
        std::span<std::byte> picture = out.Open(Kind(), RoundUpToEven(CalcSize()));
        if (picture.empty() || Expand(Content(), m_method, *m_settings, picture)) return LX_BULB_RAW;
        out = before;
    }
    if (m_settings && compression < 0 && !IsPackedAt(-compression)) {
        std::vector<std::byte> unpacked;
        // A raw picture is read in place. If unpacking fails, the stored bytes are copied further
        // down.
        if (m_method == LX_BULB_RAW || Unpack(unpacked)) {
            PictureBytes picture = m_method != LX_BULB_RAW ? PictureBytes(unpacked) : Content();
            // The content may be longer than the picture, for instance by the byte that makes an
            // odd size even, and that must not be packed with it.
            picture = picture.first(std::min(picture.size(), m_settings->pictureSize));
            CodeBuffer code;
            int32_t method = Compress(picture, *m_settings, compression <= -LX_COMPRESS_LOSSY, code);
            // The view now lies on the code buffer, which must last until Put. When nothing pays,
            // the raw picture is written, even if it was packed before.
            if (method != LX_BULB_RAW) picture = code;
            out.Put(Kind(), picture, RoundUpToEven(picture.size()));
            // The header of the copy has to name this method, which may differ from m_method.
            return method;
        }
    }
    CLxRiffChunk::Write(out, sizeMode, compression);
    return m_method;
}
