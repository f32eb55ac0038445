/*
 * Reads and writes picture formats byte by byte, without the picture library: Photoshop and the
 * previews of PostScript are read, and Photoshop, PostScript, MacPaint, WordPerfect and Targa are
 * written. Readers check the sizes in a header against the limits and the bytes at hand before
 * they make a bitmap, and give nothing when these don't fit. Writers build the whole file in
 * memory and return it. The formats share the helpers for byte order, runs and rows at the top.
 */
#include "platform/picture/own_formats.h"

#include <algorithm>
#include <array>
#include <bit>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/reduce_colors.h"
#include "platform/picture/transform.h"

namespace platform {
namespace {

using namespace std::string_view_literals;

// --- Numbers with the high byte first

template <class T>
T ReadHighFirst(ByteReader& reader) {
    // The bytes 00 18 are read as 0x1800 and swapped to 0x0018, which is 24. Types have 2 or 4
    // bytes; any other size would be swapped as 4.
    const T value = reader.Read<T>();
    return sizeof(T) == 2 ? static_cast<T>(__builtin_bswap16(static_cast<uint16_t>(value)))
                          : static_cast<T>(__builtin_bswap32(static_cast<uint32_t>(value)));
}
// The type of the value decides between two and four bytes, which is why callers cast.
void WriteHighFirst(ByteWriter& writer, uint16_t value) {
    writer.Write(__builtin_bswap16(value));
}
void WriteHighFirst(ByteWriter& writer, uint32_t value) {
    writer.Write(__builtin_bswap32(value));
}

// --- Packed rows: a count n of 0 to 127 and n + 1 bytes as they are, or -n and a byte that stands n + 1 times

void Unpack(std::string_view packed, std::vector<uint8_t>& row) {
    // The row keeps its size: what would go past its end is dropped, and what the packed bytes
    // leave open becomes 0.
    auto to = row.begin();
    const auto take = [&](size_t count) { return std::min(count, static_cast<size_t>(row.end() - to)); };
    while (!packed.empty() && to != row.end()) {
        // 02 41 42 43 gives these three bytes as they are, and FE 41, a count of -2, gives 41
        // three times. -128 stands for nothing and is passed over.
        const int count = static_cast<int8_t>(packed.front());
        packed.remove_prefix(1);
        if (count >= 0) {
            const size_t size = std::min(static_cast<size_t>(count) + 1, packed.size());
            to = std::copy_n(packed.begin(), take(size), to);
            packed.remove_prefix(size);
        } else if (count != -128 && !packed.empty()) {
            to = std::fill_n(to, take(static_cast<size_t>(1 - count)), static_cast<uint8_t>(packed.front()));
            packed.remove_prefix(1);
        }
    }
    std::fill(to, row.end(), uint8_t{0});
}

// Of a run of equal bytes, at most `most`.
size_t RunLength(std::string_view bytes, size_t most) {
    // The bytes must not be empty. When all are equal the search gives npos, and the size is the
    // smallest of the three.
    const size_t different = bytes.find_first_not_of(bytes.front());
    return std::min({different, bytes.size(), most});
}

std::string Pack(std::string_view row) {
    std::string packed;
    while (!row.empty()) {
        const size_t run = RunLength(row, 128);
        // A lone byte is a run of 1 with count 0, which readers take for one byte as it is. So AA
        // AA AA BB becomes FE AA 00 BB. Runs end at 128, since a longer one would need the count
        // -128. Rows without runs grow to twice their size.
        packed += static_cast<char>(1 - static_cast<int>(run));
        packed += row.front();
        row.remove_prefix(run);
    }
    return packed;
}

std::string_view RowOf(const Bitmap& bitmap, int y) {
    const ConstPixels pixels = bitmap;
    // Leaves out the filling at the end of a row: 10 pixels of 1 bit take 2 bytes. The view points
    // into the bitmap, which must outlive it.
    return {reinterpret_cast<const char*>(pixels.Row(y)),
            (static_cast<size_t>(pixels.width) * static_cast<size_t>(pixels.bits) + 7) / 8};
}

// A colour table as all of these files have it.
std::string RedGreenBlue(std::span<const Color> colors) {
    std::string bytes;
    for (Color color : colors)
        for (uint8_t level : {color.red, color.green, color.blue}) bytes += static_cast<char>(level);
    return bytes;
}

Bitmap BlackAndWhite(const Bitmap& bitmap) {
    // Black stays first: WriteMacPaint takes pixel 0 for black.
    constexpr Color kColors[] = {kBlack, kWhite};
    return ReduceColors(bitmap, kColors, Dither::None);
}

}  // namespace

// --- Photoshop
//
//     "8BPS", 16-bit version 1, 6 bytes 0, 16-bit channels, 32-bit height, width, 16-bit depth, mode
//     three blocks, each after its 32-bit length: colours, resources, layers
//     16-bit compression: 0 none, 1 packed rows, whose 16-bit lengths come first
//     the picture, one channel after another
//
// The layers begin with a 32-bit length and their 16-bit number. Where that is negative, parts of the picture are
// transparent: the channel behind the colours says which, and they lie on white.

namespace {

enum PhotoshopMode { kBits = 0, kGreys = 1, kIndexed = 2, kRgb = 3, kCmyk = 4, kDuotone = 8 };

// The header of a file, and how its channels become pixels. IsKnown has to be true before rows are
// placed, because Place looks up colours without checking the size of the table.
struct PhotoshopPicture {
    int channels = 0;
    int width = 0;
    int height = 0;
    int depth = 0;
    int mode = 0;
    // Points into the file that is being read.
    std::string_view colors = {};  // all reds, greens, blues
    bool isTransparent = false;

    int Colors() const { return mode == kRgb ? 3 : mode == kCmyk ? 4 : 1; }
    // Channels beyond these, such as stored selections, are not read.
    int Used() const { return Colors() + isTransparent; }
    bool IsKnown() const {
        const bool hasDepth = mode == kBits ? depth == 1 : depth == 8 || (depth == 16 && mode != kIndexed);
        // The sides are checked before the product, which is taken in 64 bits so that it can't
        // overflow. Duotone is let in because Place shows its one channel as greys.
        return hasDepth && (mode <= kCmyk || mode == kDuotone) && channels >= Used() && channels <= 56 && width > 0 &&
               height > 0 && width <= kMaxPictureSide && height <= kMaxPictureSide &&
               int64_t{width} * height <= kMaxPicturePixels && (mode != kIndexed || colors.size() >= 768);
    }
    size_t RowBytes() const { return (static_cast<size_t>(width) * static_cast<size_t>(depth) + 7) / 8; }

    // Puts a row of one channel into pixels of 24 bits.
    void Place(const std::vector<uint8_t>& row, int channel, uint8_t* pixel) const {
        // Channels must come in the order of the file: black ink and transparency change what the
        // colours before them have left in the pixel.
        for (int x = 0; x < width; ++x, pixel += 3) {
            const size_t at = static_cast<size_t>(x);
            // Of 16 bits the first byte is the high one, and it is enough. Single bits start with
            // the highest.
            const uint8_t level = depth == 16 ? row[at * 2] : depth == 8 ? row[at] : row[at / 8] >> (7 - at % 8) & 1;
            // This comes first: as a colour of an RGB picture, channel 3 would be written in front
            // of its pixel.
            if (channel == Colors()) {
                // Takes away the share of white, which leaves the colour as it lies on black. A
                // stored 200 with level 155 holds 100 of white, and 200 + 155 - 255 = 100 remains.
                // The limit at 0 catches pixels darker than their share allows.
                for (int i = 0; i < 3; ++i) pixel[i] = static_cast<uint8_t>(std::max(pixel[i] + level - 255, 0));
            } else if (mode == kRgb) {
                pixel[2 - channel] = level;
            } else if (mode == kCmyk && channel == 3) {
                // Inks are stored the other way round, 255 for none. So cyan, magenta and yellow
                // serve as red, green and blue, and black darkens them: 200 at level 128 becomes
                // 100.
                for (int i = 0; i < 3; ++i) pixel[i] = static_cast<uint8_t>(pixel[i] * level / 255);
            } else if (mode == kCmyk) {
                pixel[2 - channel] = level;
            } else if (mode == kIndexed) {
                // The table holds 256 reds, then the greens, then the blues: colour 5 is at 5, 261
                // and 517.
                for (size_t i = 0; i < 3; ++i) pixel[2 - i] = static_cast<uint8_t>(colors[level + i * 256]);
            } else {
                // A clear bit gives -1, which is 255 as a byte.
                std::fill_n(pixel, 3, mode == kBits ? level - 1 : level);  // a set bit is black
            }
        }
    }
};

}  // namespace

bool IsPhotoshop(std::string_view file) {
    // With sv the zero byte counts as part of the text; a plain literal would end there.
    return file.starts_with("8BPS\0\1"sv);
}

std::optional<Bitmap> ReadPhotoshop(std::string_view file) {
    ByteReader reader(file);
    // Signature, version and the zeros go by unread, so IsPhotoshop should have said yes before.
    reader.Skip(12);
    PhotoshopPicture picture;
    picture.channels = ReadHighFirst<uint16_t>(reader);
    picture.height = ReadHighFirst<int32_t>(reader);
    picture.width = ReadHighFirst<int32_t>(reader);
    picture.depth = ReadHighFirst<uint16_t>(reader);
    picture.mode = ReadHighFirst<uint16_t>(reader);
    picture.colors = reader.Bytes(ReadHighFirst<uint32_t>(reader));
    reader.Skip(ReadHighFirst<uint32_t>(reader));
    const std::string_view layers = reader.Bytes(ReadHighFirst<uint32_t>(reader));
    // Byte 4 is the high byte of the layers' number and carries its sign: FF FF is -1. Without a
    // channel behind the colours there is nothing to take transparency from.
    picture.isTransparent =
        picture.channels > picture.Colors() && layers.size() > 4 && static_cast<int8_t>(layers[4]) < 0;
    const int compression = ReadHighFirst<uint16_t>(reader);
    // One test covers all the reads above, whose values are not used for the picture until it has
    // passed.
    if (!reader.Ok() || !picture.IsKnown() || compression > 1) return {};

    const size_t height = static_cast<size_t>(picture.height);
    // The table has lengths for the unused channels too, and has to be taken whole to reach the
    // rows: 3 channels of 100 rows take 600 bytes.
    ByteReader lengths(compression ? reader.Bytes(height * static_cast<size_t>(picture.channels) * 2) : ""sv);
    // A packed row has at least a count and a byte. This turns away a short file that claims large
    // sides before memory is taken for them.
    if (!reader.Ok() || reader.Left() < (compression ? 2 * height : height * picture.RowBytes())) return {};
    Bitmap bitmap(picture.width, picture.height, 24);
    const Pixels pixels = bitmap;
    std::vector<uint8_t> row(picture.RowBytes());
    for (int channel = 0; channel < picture.Used(); ++channel) {
        for (int y = 0; y < pixels.height; ++y) {
            // The lengths lie in the order of these loops, one for each row, so none may be
            // skipped.
            const std::string_view bytes = reader.Bytes(compression ? ReadHighFirst<uint16_t>(lengths) : row.size());
            if (!reader.Ok()) return {};
            compression ? Unpack(bytes, row) : void(std::copy(bytes.begin(), bytes.end(), row.begin()));
            picture.Place(row, channel, pixels.Row(y));
        }
    }
    return bitmap;
}

// For bitmaps of 1, 8 or 24 bits; others are not converted here.
std::string WritePhotoshop(const Bitmap& bitmap) {
    const int bits = bitmap.Bits(), channels = bits == 24 ? 3 : 1;
    ByteWriter file;
    file.Bytes("8BPS\0\1\0\0\0\0\0\0"sv);
    WriteHighFirst(file, static_cast<uint16_t>(channels));
    WriteHighFirst(file, static_cast<uint32_t>(bitmap.Height()));
    WriteHighFirst(file, static_cast<uint32_t>(bitmap.Width()));
    WriteHighFirst(file, static_cast<uint16_t>(bits == 1 ? 1 : 8));
    WriteHighFirst(file, static_cast<uint16_t>(bits == 1 ? kBits : bits == 8 ? kIndexed : kRgb));
    WriteHighFirst(file, bits == 8 ? 768u : 0u);
    for (uint8_t Color::*level : {&Color::red, &Color::green, &Color::blue})
        for (size_t i = 0; bits == 8 && i < 256; ++i) file.Write(bitmap.Info().colors[i].*level);
    file.Bytes("\0\0\0\0\0\0\0\0\0\0"sv);  // no resources, no layers, not packed
    for (int channel = 0; channel < channels; ++channel) {
        for (int y = 0; y < bitmap.Height(); ++y) {
            std::string row(RowOf(bitmap, y));
            if (bits == 1) {
                // A set bit is black in the file, so all are turned over. This relies on colour 1
                // of the bitmap being white.
                for (char& byte : row) byte = static_cast<char>(~byte);
            } else if (bits == 24) {
                // Gathers one channel at the front of the row, red first, which is the third byte
                // of a pixel. It reads at or ahead of the place it writes to, so nothing is lost
                // before its turn.
                for (size_t x = 0; x < row.size() / 3; ++x) row[x] = row[x * 3 + 2 - static_cast<size_t>(channel)];
                row.resize(row.size() / 3);
            }
            file.Bytes(row);
        }
    }
    return file.Take();
}

// --- PostScript
//
// The picture is either a file of its own after a header of C5 D0 D3 C6, or hexadecimal digits in comments:
//
//     %%BeginPreview: width height bits lines
//     % 00FF …
//     %%EndPreview
//
// The highest level is black.

bool IsPostScript(std::string_view file) {
    return file.starts_with("%!PS") || file.starts_with("\xC5\xD0\xD3\xC6"sv);
}

std::optional<Bitmap> ReadPreview(std::string_view postScript) {
    if (postScript.starts_with('\xC5')) {
        if (postScript.size() < 30) return {};
        const size_t at = Load32(&postScript[20]), size = Load32(&postScript[24]);
        // A preview that is PostScript again is refused, so that reading can't go down from one
        // into the next.
        if (at >= postScript.size() || IsPostScript(postScript.substr(at))) return {};
        return ReadPicture(postScript.substr(at, size));
    }
    constexpr std::string_view kBegin = "%%BeginPreview:";
    const size_t begin = postScript.find(kBegin);
    if (begin == postScript.npos) return {};
    std::string_view left = postScript.substr(begin + kBegin.size());
    const size_t end = left.find('\n');
    const std::vector<std::string_view> numbers = Split(left.substr(0, end), " \r\t");
    // Three numbers are enough; the count of lines is not needed, as digits are read until the
    // rows are full.
    if (numbers.size() < 3 || end == left.npos) return {};
    const int64_t width = LeadingInt(numbers[0]), height = LeadingInt(numbers[1]), bits = LeadingInt(numbers[2]);
    // With 1, 2, 4 or 8 bits the levels divide a byte evenly, and none is spread over two.
    if (width < 1 || height < 1 || width > kMaxPictureSide || height > kMaxPictureSide ||
        !std::has_single_bit(uint64_t(bits)) || bits > 8)
        return {};
    left.remove_prefix(end);
    const size_t rowBytes = static_cast<size_t>((width * bits + 7) / 8);
    // Each byte takes two digits. Too little text is refused before the bitmap is made.
    if (left.size() / 2 / rowBytes < static_cast<size_t>(height)) return {};

    Bitmap bitmap(static_cast<int>(width), static_cast<int>(height), 24);
    const Pixels pixels = bitmap;
    std::vector<uint8_t> row(rowBytes);
    // Passes over whatever is no digit, such as percent signs, blanks and line ends. When the text
    // runs out it gives 0, which is white here.
    const auto nextByte = [&] {
        constexpr std::string_view kDigits = "0123456789ABCDEFabcdef";
        size_t byte = 0;
        for (int digits = 0; digits < 2 && !left.empty(); left.remove_prefix(1)) {
            const size_t digit = kDigits.find(left.front());
            if (digit == kDigits.npos) continue;
            // Small letters stand behind the 16 capital digits: "a" is found at 16 and gives 10.
            byte = byte << 4 | (digit < 16 ? digit : digit - 6);
            ++digits;
        }
        return static_cast<uint8_t>(byte);
    };
    const int most = (1 << bits) - 1;
    for (int y = 0; y < pixels.height; ++y) {
        std::generate(row.begin(), row.end(), nextByte);
        for (int x = 0; x < pixels.width; ++x) {
            const size_t bit = static_cast<size_t>(x) * static_cast<size_t>(bits);
            // With 2 bits, pixel 5 starts at bit 10: byte 1, moved right by 8 - 2 - 2 = 4. Its
            // level 2 of 3 becomes 255 - 170 = 85.
            const int level = row[bit / 8] >> (8 - static_cast<int>(bits) - static_cast<int>(bit % 8)) & most;
            std::fill_n(pixels.Row(y) + x * 3, 3, static_cast<uint8_t>(255 - level * 255 / most));
        }
    }
    return bitmap;
}

// Expects 8 bits to the pixel, 0 for black. The picture goes out twice: turned over for the
// preview, and as it is for the printer, for whom 255 is white.
std::string WritePostScript(const Bitmap& greys) {
    const std::string width = std::to_string(greys.Width()), height = std::to_string(greys.Height());
    constexpr size_t kBytesInLine = 36;
    const size_t all = static_cast<size_t>(greys.Width()) * static_cast<size_t>(greys.Height());
    const auto digits = [&](uint8_t invert, std::string_view lineStart) {
        constexpr char kDigits[] = "0123456789ABCDEF";
        std::string text;
        size_t written = 0;
        for (int y = 0; y < greys.Height(); ++y) {
            for (char byte : RowOf(greys, y)) {
                // The count has already gone up when the line end is chosen, so just the very
                // first byte gets none before it. Byte 37 starts the second line.
                if (written++ % kBytesInLine == 0) text.append(written > 1 ? "\n" : "").append(lineStart);
                const auto level = static_cast<uint8_t>(byte ^ static_cast<char>(invert));
                text += kDigits[level >> 4];
                text += kDigits[level & 15];
            }
        }
        return text + "\n";
    };
    // The count of lines is rounded up: 100 pixels make 3. The matrix has a negative height
    // because rows come from the top, while PostScript counts upwards. One pixel becomes one
    // point.
    return "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 " + width + " " + height +
           "\n%%EndComments\n%%BeginPreview: " + width + " " + height + " 8 " +
           std::to_string((all + kBytesInLine - 1) / kBytesInLine) + "\n" + digits(0xFF, "% ") +
           "%%EndPreview\ngsave\n/row " + width + " string def\n" + width + " " + height + " scale\n" + width + " " +
           height + " 8 [" + width + " 0 0 -" + height + " 0 " + height +
           "]\n{currentfile row readhexstring pop} image\n" + digits(0, "") + "grestore\nshowpage\n%%EOF\n";
}

// --- MacPaint: a header of 512 bytes, then packed rows in which a set bit is black

std::string WriteMacPaint(const Bitmap& bitmap) {
    constexpr int kWidth = 576, kHeight = 720;
    // Pictures are made smaller but not larger: 1152 by 720 is halved to 576 by 360. The least
    // side of 1 keeps a very flat picture from vanishing.
    const double scale = std::min({1.0, double(kWidth) / bitmap.Width(), double(kHeight) / bitmap.Height()});
    const auto fitted = [=](int size) { return std::max(static_cast<int>(size * scale), 1); };
    const Bitmap page = BlackAndWhite(Resize(bitmap, fitted(bitmap.Width()), fitted(bitmap.Height()), Scaling::Smooth));
    std::string file("\0\0\0\2"sv);
    file.resize(512);
    for (int y = 0; y < kHeight; ++y) {
        std::string row(kWidth / 8, '\0');
        // The row starts as zeros, so the page stays white beside and below a smaller picture.
        for (int x = 0; x < page.Width() && y < page.Height(); ++x)
            if (!GetPixel(page, x, y)) row[static_cast<size_t>(x / 8)] |= static_cast<char>(0x80 >> x % 8);
        file += Pack(row);
    }
    return file;
}

// --- WordPerfect
//
//     FF "WPC", 32-bit offset of the records, 8 bytes with the version
//     records: a byte for the type, the length (one byte, or FF and a word, or FF and two words), the data
//     types: 0F begin, 0E colours, 0B picture, 10 end

std::string WriteWordPerfect(const Bitmap& bitmap) {
    ByteWriter file;
    const auto record = [&](uint8_t type, const std::string& data) {
        file.Write(type);
        const auto size = static_cast<uint32_t>(data.size());
        // Up to 254 the length is one byte, and up to 0x7FFF a word after FF. Above that the
        // highest bit marks a first word with the upper half: 100000, or 0x186A0, is written as
        // FF, 8001, 86A0.
        if (size < 0xFF) {
            file.Write(static_cast<uint8_t>(size));
        } else {
            file.Write(uint8_t{0xFF});
            if (size >= 0x8000) file.Write(static_cast<uint16_t>(0x8000 | size >> 16));
            file.Write(static_cast<uint16_t>(size));
        }
        file.Bytes(data);
    };
    const auto words = [](std::initializer_list<int> numbers) {
        std::string bytes;
        // Low byte first, and 16 bits of each number: 75 becomes 4B 00.
        for (int number : numbers) bytes.append({static_cast<char>(number), static_cast<char>(number >> 8)});
        return bytes;
    };
    // These are 16 bytes, and the offset in them says 16: the records follow at once.
    file.Bytes("\xFFWPC\x10\0\0\0\1\x16\1\0\0\0\0\0"sv);
    record(0x0F, std::string("\1\0"sv) + words({bitmap.Width(), bitmap.Height()}));
    // The bitmap needs a colour table, so it has 8 bits at most; 24 would ask for 16777216
    // entries.
    const size_t colors = size_t{1} << bitmap.Bits();
    record(0x0E, words({0, static_cast<int>(colors)}) + RedGreenBlue(std::span(bitmap.Info().colors, colors)));

    // A count with its highest bit set and a byte that stands so often. Rows are packed by themselves.
    std::string picture = words({bitmap.Width(), bitmap.Height(), bitmap.Bits(), 75, 75});
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (std::string_view row = RowOf(bitmap, y); !row.empty();) {
            const size_t run = RunLength(row, 127);
            // The highest bit is taken, which leaves 127 as the longest run. Five equal bytes
            // start with 85.
            picture += static_cast<char>(0x80 | run);
            picture += row.front();
            row.remove_prefix(run);
        }
    }
    record(0x0B, picture);
    record(0x10, "");
    return file.Take();
}

// --- Targa: 18 bytes of header, then pixels of 24 or 32 bits from the top

std::string WriteTarga(const Bitmap& bitmap, const Bitmap* alpha) {
    const Bitmap colors = ToDepth(bitmap, 24);
    ByteWriter file;
    file.Bytes("\0\0\2\0\0\0\0\0\0\0\0\0"sv);
    file.Write(static_cast<uint16_t>(colors.Width()));
    file.Write(static_cast<uint16_t>(colors.Height()));
    // The depth, 24 or 32, then 0x20 for rows from the top, with 8 added for the bits of alpha.
    file.Bytes(alpha ? "\x20\x28"sv : "\x18\x20"sv);
    for (int y = 0; y < colors.Height(); ++y) {
        const std::string_view row = RowOf(colors, y);
        if (!alpha) file.Bytes(row);
        // Alpha is asked for at each place of the picture, so it must be at least as large. Its
        // level goes behind the three colours of the pixel.
        for (int x = 0; alpha && x < colors.Width(); ++x) {
            file.Bytes(row.substr(static_cast<size_t>(x) * 3, 3));
            file.Write(static_cast<uint8_t>(GetPixel(*alpha, x, y)));
        }
    }
    return file.Take();
}

}  // namespace platform
