/*
 * Builds small pictures and files in memory, reads them through ReadPicture and ReadPictureSize,
 * and compares sizes and single colours, or whole pictures through Difference, with what was put
 * in. The files come from WritePicture, from the library through Encoded and Samples, or from
 * bytes set by hand where a writer would not give the form that is wanted. Tests that call the
 * library themselves hold a magick::Session while they do so. Later tests change bytes at fixed
 * offsets, cut files off, limit the time or read on several threads, to hold the reader to its
 * refusals and its limits.
 */
#include "platform/picture/picture_file.h"

#include <atomic>
#include <thread>

#include <gtest/gtest.h>
#include <lcms2.h>

#include "platform/base/bytes.h"
#include "platform/picture/magick.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/raster.h"
#include "platform/picture/reduce_colors.h"
#include "platform/picture/transform.h"

namespace platform {
namespace {

// A file and the label that failure messages print. For files from Encoded the label is also the
// library's name of the kind; for those made otherwise, such as "own", it is free text.
struct Sample {
    const char* kind;
    std::string file;
};

// Changes the name of the kind in the image it is given, so callers make a new image for each
// file. When the library can't write the kind, the result is an empty string, which the tests then
// fail to read.
std::string Encoded(Image* image, const char* kind) {
    const magick::Owned<ImageInfo> info(CloneImageInfo(nullptr));
    std::snprintf(info->magick, sizeof info->magick, "%s", kind);
    std::snprintf(image->magick, sizeof image->magick, "%s", kind);
    magick::Complaint complaint;
    size_t size = 0;
    void* blob = ImageToBlob(info.get(), image, &size, complaint);
    // The bytes are copied before the library's block is freed. Without a block the size counts as
    // 0, whatever the library left in it.
    std::string file(static_cast<const char*>(blob), blob ? size : 0);
    MagickFree(blob);
    return file;
}

// A small picture in every kind of file that is common enough to write.
std::vector<Sample> Samples(const Bitmap& picture, std::vector<const char*> kinds = {"BMP", "GIF", "JPEG", "PCX",
                                                                                     "PICT", "PNG", "TGA", "TIFF"}) {
    std::vector<Sample> samples;
    const magick::Session session;
    for (const char* kind : kinds) {
        const magick::Owned<Image> image = magick::ToImage(picture);
        samples.push_back({kind, Encoded(image.get(), kind)});
    }
    return samples;
}

TEST(PictureFile, WhatIsWrittenIsReadAgain) {
    // A width of 41 makes rows of 6, 21, 41, 82 and 123 bytes at these depths. None is a multiple
    // of four, so each BMP needs filling at the end of its rows, and a mistake there would shift
    // the colours.
    for (int bits : {1, 4, 8, 16, 24}) {
        Bitmap picture = Gradient(41, 13, bits);
        for (const std::string& file : {WriteBmp(picture), WritePng(picture)}) {
            auto size = ReadPictureSize(file);
            ASSERT_TRUE(size);
            EXPECT_EQ(size->width, 41);
            EXPECT_EQ(size->height, 13);
            auto back = ReadPicture(file);
            ASSERT_TRUE(back);
            // ReadPicture gives 24 bits unless asked otherwise, even for a file with 1 bit for a
            // pixel.
            EXPECT_EQ(back->Bits(), 24);
            EXPECT_EQ(Difference(*back, picture), 0) << bits << " bits";
        }
    }
}

TEST(PictureFile, WritesEveryFormatWithEveryDepth) {
    const Bitmap picture = Gradient(41, 13);
    struct Case {
        PictureFormat format;
        std::vector<int> bits;
        int difference;  // that the most colours may have
    };
    // Only the last depth of each case is held to its difference; the others get 256 and rest on
    // the comparison of brightness below. For Bmp, 32 bits must give back each colour exactly,
    // while 4 bits may change them.
    const Case cases[] = {
        {PictureFormat::Bmp, {1, 4, 8, 16, 24, 32}, 0},
        {PictureFormat::Png, {1, 4, 8, 24}, 0},
        {PictureFormat::Jpeg, {8, 24}, 80},
        {PictureFormat::Pcx, {1, 4, 8, 24}, 0},
        {PictureFormat::MacPicture, {1, 4, 8, 24}, 0},
        {PictureFormat::MacPaint, {1}, 256},
        {PictureFormat::Photoshop, {1, 8, 24}, 0},
        {PictureFormat::PostScript, {8}, 256},
        {PictureFormat::Targa, {24, 32}, 0},
        {PictureFormat::WordPerfect, {1, 4, 8}, 80},
    };
    for (const Case& test : cases) {
        for (int bits : test.bits) {
            const auto back = ReadPicture(WritePicture(picture, test.format, {.bits = bits}));
            ASSERT_TRUE(back) << static_cast<int>(test.format) << ", " << bits;
            EXPECT_LE(Difference(*back, picture), bits == test.bits.back() ? test.difference : 256)
                << static_cast<int>(test.format) << ", " << bits;
            // Bright where the picture is, whatever became of its colours.
            EXPECT_GT(Brightness(back->ColorAt(40, 11)), Brightness(back->ColorAt(0, 0)) + 50)
                << static_cast<int>(test.format) << ", " << bits;
        }
    }
    // Four colours fit a palette, so Pcx and WordPerfect must keep them exactly, though
    // WordPerfect was allowed 80 for the full gradient. JPEG gets more room than before, as it
    // blurs the hard edges between flat colours.
    const Bitmap few = ReduceColors(picture, ColorsFor(picture, 4, Palette::Optimized), Dither::None);
    for (PictureFormat format : {PictureFormat::Jpeg, PictureFormat::Pcx, PictureFormat::WordPerfect})
        EXPECT_LE(Difference(*ReadPicture(WritePicture(few, format)), few), format == PictureFormat::Jpeg ? 100 : 0);
    // To fit 576 columns the picture shrinks by 0.288, and its 100 rows become about 29. The pixel
    // at 570, 27 then stands for about 1979, 94 of the original, near the bright corner. A page
    // that merely cut the picture off would show a darker place there.
    const Bitmap wide = Gradient(2000, 100);  // no page is as wide
    EXPECT_GT(Brightness(ReadPicture(WritePicture(wide, PictureFormat::MacPaint))->ColorAt(570, 27)), 200);
}

TEST(PictureFile, FewColorsStayWhateverTheDepth) {
    // Color takes blue first, then green, then red: the first of these is a dark red and the
    // fourth is blue.
    const Color colors[] = {{0, 0, 200}, {0, 255, 0}, {10, 20, 30}, {255, 0, 0}, kWhite};
    for (const PictureFormat format :
         {PictureFormat::Bmp, PictureFormat::Png, PictureFormat::Pcx, PictureFormat::MacPicture,
          PictureFormat::Photoshop, PictureFormat::WordPerfect}) {
        // One and two colours would fit 1 bit, three to five need at least 4. A depth of 1 is
        // therefore not among those asked for below.
        for (int count = 1; count <= 5; ++count) {
            Bitmap picture(37, 5, 24);
            for (int x = 0; x < 37; ++x) Fill(picture, {x, 0, 1, 5}, picture.PixelFor(colors[x % count]));
            // The palette holds just the colours that are in the picture, so reducing loses
            // nothing, and both sources must give the same result as the original.
            Bitmap reduced = ReduceColors(picture, std::span(colors).first(static_cast<size_t>(count)), Dither::None);
            for (const Bitmap* source : {&picture, &reduced}) {
                // With 0 the writer chooses the depth. Photoshop has no 4 bits, so there the
                // request has to end at a depth that still keeps the colours.
                for (const int bits : {0, 4, 8}) {
                    const auto back = ReadPicture(WritePicture(*source, format, {.bits = bits}));
                    ASSERT_TRUE(back);
                    EXPECT_EQ(Difference(*back, picture), 0)
                        << "format " << static_cast<int>(format) << ", " << count << " colours, " << bits << " of "
                        << source->Bits() << " bits";
                }
            }
        }
    }
}

TEST(PictureFile, TargaHasTransparency) {
    // Only the second pixel gets a transparency of its own. The first relies on a new bitmap being
    // 0, which means fully transparent.
    Bitmap picture(2, 1, 24), alpha(2, 1, 8);
    Fill(picture, {0, 0, 2, 1}, 0xFFFFFF);
    Fill(alpha, {1, 0, 1, 1}, 128);
    const auto back = ReadPicture(WritePicture(picture, PictureFormat::Targa, {.alpha = &alpha}));
    ASSERT_TRUE(back);
    // Both pixels are white in the file. Laid over black, 255 x 0 / 255 gives 0 for the first and
    // 255 x 128 / 255 gives 128 for the second.
    EXPECT_EQ(back->ColorAt(0, 0), kBlack);
    EXPECT_EQ(back->ColorAt(1, 0), (Color{128, 128, 128}));
}

TEST(PictureFile, PartOfAGifStaysInItsPlace) {
    using namespace std::string_literals;
    const std::string white = "\x80\0\0\0\0\0\xFF\xFF\xFF"s;          // the second of two colours
    const std::string part = ",\1\0\1\0\1\0\1\0\0\2\2\x4C\1\0;"s;     // a pixel of that at 1, 1
    const auto read = ReadPicture("GIF89a\3\0\2\0"s + white + part);  // in a picture of 3 x 2
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Width(), 3);
    EXPECT_EQ(read->Height(), 2);
    // Each of the six pixels is compared: a part that was taken for the whole picture would fail
    // by its size above, and one drawn at 0, 0 would fail here.
    for (int x = 0; x < 3; ++x)
        for (int y = 0; y < 2; ++y) EXPECT_EQ(read->ColorAt(x, y), x == 1 && y == 1 ? kWhite : kBlack) << x << y;
}

// Of one row: a mode, a depth and the packed channels.
std::string Photoshop(uint8_t channels, uint8_t width, uint8_t depth, uint8_t mode, std::vector<std::string> rows,
                      const std::string& layers = {}) {
    // The length is given because the text holds zeros, at which a plain literal would end. These
    // 13 bytes and the 13 numbers that follow make the header of 26.
    std::string file("8BPS\0\1\0\0\0\0\0\0\0", 13);
    // Numbers stand with their high byte first, so the height of one row is 0, 0, 0, 1. Width,
    // depth and mode have only their lowest byte set, which limits the width to 255.
    for (int number : {int{channels}, 0, 0, 0, 1, 0, 0, 0, int{width}, 0, int{depth}, 0, int{mode}})
        file += static_cast<char>(number);
    // Three lengths of four bytes each: the first two sections are empty, the third is that of the
    // layers. One byte holds its size, so `layers` may have at most 255 bytes.
    file.append(11, '\0') += static_cast<char>(layers.size());
    file.append(layers).append("\0\1", 2);
    // The sizes of all rows come before the first row, hence two loops. As the picture is one row
    // high, there must be exactly one string for each channel.
    for (const std::string& row : rows) file.append({'\0', static_cast<char>(row.size())});
    for (const std::string& row : rows) file += row;
    return file;
}

TEST(PictureFile, PhotoshopPicturesOfAllModes) {
    using namespace std::string_literals;
    const Color red{0, 0, 255};
    struct Case {
        std::string file;
        Color first, last;
    };
    // Each case gives the colours at both ends of its row. They differ in mode, in depth, in
    // having a fourth channel and in having layers, since each of these can change what the
    // channels mean.
    const Case cases[] = {
        {Photoshop(3, 4, 8, 3, {"\xFD\xFF"s, "\xFD\0"s, "\xFD\0"s}), red, red},
        {Photoshop(4, 4, 8, 3, {"\1\xFF\xFF\xFF\0"s, "\xFD\0"s, "\xFD\0"s, "\xFD\x80"s}), red, kBlack},
        {Photoshop(4, 4, 8, 3, {"\xFD\xFF"s, "\3\0\0\xFF\xFF"s, "\3\0\0\xFF\xFF"s, "\3\xFF\xFF\0\0"s},
                   "\0\0\0\2\xFF\xFF"s),
         red, kBlack},
        {Photoshop(3, 2, 16, 3, {"\3\xFF\1\0\0"s, "\xFD\0"s, "\xFD\0"s}), red, kBlack},
        {Photoshop(4, 4, 8, 4, {"\xFD\xFF"s, "\xFD\0"s, "\xFD\0"s, "\2\xFF\xFF\xFF\0\0"s}), red, kBlack},
        {Photoshop(1, 4, 8, 1, {"\xFE\x80\0\0"s}), {128, 128, 128}, kBlack},
        {Photoshop(1, 4, 1, 0, {"\0\x10"s}), kWhite, kBlack},
    };
    for (const Case& test : cases) {
        const auto read = ReadPicture(test.file);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->ColorAt(0, 0), test.first);
        // The cases are 2 or 4 pixels wide, so the last column is taken from the result.
        EXPECT_EQ(read->ColorAt(read->Width() - 1, 0), test.last);
    }
}

TEST(PictureFile, PostScriptShowsItsPreview) {
    // Four pixels of one bit take a byte, so each row has two digits, and the space between 8 and
    // 0 must be skipped. The digit 8 is 1000, and a set bit is black: only the first pixel of the
    // upper row. Below, 1 is 0001, black at the end; the f lies beyond the width.
    const std::string digits =
        "%!PS-Adobe-3.0 EPSF-3.0\r\n%%BeginPreview: 4 2 1 2\r\n% 8 0\r\n% 1f\r\n%%EndPreview\r\n";
    auto read = ReadPicture(digits);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ColorAt(0, 0), kBlack);
    EXPECT_EQ(read->ColorAt(1, 0), kWhite);
    EXPECT_EQ(read->ColorAt(3, 1), kBlack);

    const std::string tiff = Samples(Gradient(48, 32), {"TIFF"})[0].file;
    // A binary header of 30 bytes may stand before the program. It tells at 20 where a TIFF
    // preview begins, here right behind the header, and at 24 how long it is.
    std::string file(30, '\0');
    Store32(&file[0], 0xC6D3D0C5);
    Store32(&file[20], 30);
    Store32(&file[24], static_cast<uint32_t>(tiff.size()));
    read = ReadPicture(file + tiff);
    ASSERT_TRUE(read);
    EXPECT_EQ(Difference(*read, Gradient(48, 32)), 0);
    // The header still promises a TIFF of the former size at 30, but only 14 bytes of text follow.
    EXPECT_FALSE(ReadPicture(file + "%!PS-Adobe-3.0"));
}

TEST(PictureFile, TheContentDecidesTheKind) {
    const Bitmap picture = Gradient(48, 32);
    for (const Sample& sample : Samples(picture)) {
        auto size = ReadPictureSize(sample.file);
        ASSERT_TRUE(size) << sample.kind;
        EXPECT_EQ(size->width, 48) << sample.kind;
        auto read = ReadPicture(sample.file);
        ASSERT_TRUE(read) << sample.kind;
        // The room is for JPEG, which loses detail, and for GIF, which has at most 256 colours.
        EXPECT_LE(Difference(*read, picture), 80) << sample.kind;
    }
    EXPECT_FALSE(ReadPicture(""));
    // No mark fits this text, and as a TGA it fails too: its second byte is a space, 32, where
    // LooksLikeTga wants 0 or 1.
    EXPECT_FALSE(ReadPicture("A text is no picture, whatever it calls itself."));
    EXPECT_FALSE(ReadPicture("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 9 9\nshowpage\n"));
}

// As cameras write it, which say how they were held.
std::string Photo(const Bitmap& picture, OrientationType orientation) {
    std::string file = WritePicture(picture, PictureFormat::Jpeg);
    // A segment of 36 bytes: two for its mark and 34, or 0x22, for the rest, in which the length
    // counts itself. The size is passed because of the zeros inside.
    std::string tag(
        "\xFF\xE1\0\x22"
        "Exif\0\0"
        "II*\0\x08\0\0\0"
        "\1\0\x12\1\3\0\1\0\0\0\0\0\0\0"
        "\0\0\0\0",
        36);
    // Byte 28 is the low byte of the orientation, the only value in the segment's one entry. Text
    // added or removed before it would move this place.
    tag[28] = static_cast<char>(orientation);
    // The segment goes right behind the two bytes with which every JPEG begins.
    return file.insert(2, tag);
}

TEST(PictureFile, PicturesStandAsTheyWereTaken) {
    // Two squares of different colours at one side make the picture unlike itself in all eight
    // positions, so no wrong turn or mirroring can pass for the right one.
    Bitmap taken(40, 24, 24);
    Fill(taken, {0, 0, 12, 12}, 0xFF0000);
    Fill(taken, {0, 12, 12, 12}, 0x0000FF);
    // How a camera that was held otherwise stores the same.
    const auto turned = [&](double degrees) { return Rotate(taken, degrees); };
    // Each picture is what the file stores, and reading must undo the turn that its orientation
    // names. The last four are stored as 24 x 40, so their size has to be swapped as well.
    const std::pair<OrientationType, Bitmap> cases[] = {{TopLeftOrientation, taken},
                                                        {TopRightOrientation, FlipHorizontal(taken)},
                                                        {BottomRightOrientation, turned(180)},
                                                        {BottomLeftOrientation, FlipVertical(taken)},
                                                        {LeftTopOrientation, FlipHorizontal(turned(90))},
                                                        {RightTopOrientation, turned(270)},
                                                        {RightBottomOrientation, FlipVertical(turned(90))},
                                                        {LeftBottomOrientation, turned(90)}};
    for (const auto& [orientation, stored] : cases) {
        SCOPED_TRACE(orientation);
        const std::string file = Photo(stored, orientation);
        const auto size = ReadPictureSize(file);
        const auto read = ReadPicture(file);
        ASSERT_TRUE(size && read);
        EXPECT_EQ(size->width, 40);
        EXPECT_LE(Difference(*read, taken), 80);
        // Greys take another way through the conversion, which must turn the picture too.
        EXPECT_EQ(ReadPicture(file, 8)->Width(), 40);
    }
}

TEST(PictureFile, TellsWhyThereIsNone) {
    const std::string photo = WritePicture(Gradient(400, 300), PictureFormat::Jpeg);
    std::string large = WriteBmp(Gradient(8, 8));
    // Width and height of a BMP lie at 18 and 22. 30,000 x 30,000 are 900,000,000 pixels, far
    // above the limit of 67,108,864.
    Store32(&large[18], 30000);
    Store32(&large[22], 30000);
    PictureProblem problem{};
    const std::string half = photo.substr(0, photo.size() / 2);
    for (const std::string& part : {half, half + std::string(half.size(), '\0')}) {  // a copy may have its whole size
        // Cleared, so that the second file can't pass with the answer left by the first.
        problem = {};
        EXPECT_FALSE(ReadPicture(part, 24, &problem));
        EXPECT_EQ(problem, PictureProblem::CutOff);
    }
    // magick::Read puts the end mark behind the last byte that isn't 0, so such a file is complete
    // again. In the halves above pixels are lacking, which the mark doesn't hide.
    EXPECT_TRUE(ReadPicture(photo.substr(0, photo.size() - 2))) << "only the mark at the end is missing";
    EXPECT_FALSE(ReadPicture(large, 24, &problem));
    EXPECT_EQ(problem, PictureProblem::TooLarge);
    std::string wide = WritePng(Gradient(8, 8));
    // Only the side is too long: 32,769 x 8 pixels are few. The chunk's checksum no longer fits
    // either, yet the answer must be TooLarge and not Damaged, which is why IsGiantPng looks at
    // the bytes themselves.
    wide.replace(16, 4, std::string("\0\0\x80\1", 4));  // 32,769 columns
    EXPECT_FALSE(ReadPicture(wide, 24, &problem));
    EXPECT_EQ(problem, PictureProblem::TooLarge);
    EXPECT_FALSE(ReadPicture("no picture", 24, &problem));
    EXPECT_EQ(problem, PictureProblem::Damaged);
}

// As telephones write them, whose green is stronger.
TEST(PictureFile, ColoursAreMeantByTheirProfile) {
    const cmsCIExyY white{0.3127, 0.329, 1};
    // Places of red, green and blue as x, y and brightness. Green at 0.265, 0.69 lies farther out
    // than the 0.3, 0.6 of an ordinary screen.
    const cmsCIExyYTRIPLE lights{{0.68, 0.32, 1}, {0.265, 0.69, 1}, {0.15, 0.06, 1}};
    cmsToneCurve* curve = cmsBuildGamma(nullptr, 2.2);
    // One curve serves all three channels, so it is freed once, after the profile has been made
    // and saved.
    cmsToneCurve* curves[] = {curve, curve, curve};
    cmsHPROFILE profile = cmsCreateRGBProfile(&white, &lights, curves);
    std::array<uint8_t, 4096> bytes;
    cmsUInt32Number size = bytes.size();
    ASSERT_TRUE(cmsSaveProfileToMem(profile, bytes.data(), &size));
    cmsCloseProfile(profile);
    cmsFreeToneCurve(curve);

    Bitmap stored(3, 1, 24);
    Fill(stored, {0, 0, 1, 1}, 0x75FB4C);  // green of a screen
    Fill(stored, {1, 0, 1, 1}, 0xFFFFFF);
    const magick::Session session;
    const magick::Owned<Image> image = magick::ToImage(stored);
    SetImageProfile(image.get(), "ICM", bytes.data(), size);
    const auto read = ReadPicture(Encoded(image.get(), "TIFF"));
    ASSERT_TRUE(read);
    // Red is the telling value: unconverted it would stay at 0x75, or 117, while green is 251 even
    // before. White and black below must not move at all.
    EXPECT_LT(read->ColorAt(0, 0).red, 20);
    EXPECT_GT(read->ColorAt(0, 0).green, 250);
    EXPECT_EQ(read->ColorAt(1, 0), kWhite);
    EXPECT_EQ(read->ColorAt(2, 0), kBlack);
}

// For printers: a lightness and two differences of colours, which are not red, green and blue.
TEST(PictureFile, ColoursThatNobodyConvertsAreRefused) {
    // The two files differ in this one value. That the first is read shows that the second is
    // refused for its colours and not for a slip in the bytes written here.
    for (const uint16_t colors : {2, 8}) {
        ByteWriter file;
        file.Bytes(std::string_view("II*\0\x08\0\0\0", 8));
        // Tag, type, count and value. The offsets are counted by hand: 8 bytes of header, 2 for
        // the number of fields, 10 x 12 for the fields and 4 for the end make 134, where the three
        // depths lie. These take 6 bytes, so the pixels begin at 140. One more field would move
        // both by 12.
        const std::array<uint16_t, 4> fields[] = {
            {256, 3, 1, 1},   {257, 3, 1, 1}, {258, 3, 3, 134}, {259, 3, 1, 1}, {262, 3, 1, colors},
            {273, 4, 1, 140}, {277, 3, 1, 3}, {278, 3, 1, 1},   {279, 4, 1, 3}, {284, 3, 1, 1}};
        file.Write(static_cast<uint16_t>(std::size(fields)));
        for (const auto& [tag, type, count, value] : fields) {
            file.Write(tag);
            file.Write(type);
            file.Write(uint32_t{count});
            file.Write(uint32_t{value});
        }
        file.Write(uint32_t{0});
        for (const uint16_t bits : {8, 8, 8}) file.Write(bits);
        file.Bytes("abc");
        EXPECT_EQ(ReadPicture(file.Data()).has_value(), colors == 2);
    }
}

TEST(PictureFile, OldKindsAreReadToo) {
    std::string paint("\0\0\0\2", 4);  // 720 rows of 72 packed bytes
    // The rows begin only after a header of 512 bytes; the rest of it is zeros.
    paint.resize(512);
    for (int y = 0; y < 720; ++y) paint += "\xB9\x0F";
    auto read = ReadPicture(paint);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Width(), 576);
    EXPECT_EQ(read->ColorAt(0, 0), kWhite);
    // The last row is checked because an error in unpacking any earlier row would have shifted it.
    // A row of 72 bytes has 576 pixels.
    EXPECT_EQ(read->ColorAt(4, 719), kBlack);

    // Such a file holds several sizes, of which magick::Read picks 768 x 512. The sample has that
    // size from the start, so the width can be compared.
    const std::string photo = Samples(Gradient(768, 512), {"PCD"})[0].file;
    auto size = ReadPictureSize(photo);
    ASSERT_TRUE(size);
    EXPECT_EQ(size->width, 768);
    read = ReadPicture(photo);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Width(), 768);

    const char graphic[] = "\xFFWPC\x10\0\0\0\1\x16\1\0\0\0\0\0\x0B\x0E\4\0\2\0\1\0\x4B\0\x4B\0\x81\xA0\x81\x50\x10";
    // The size of the array includes the zero that ends the literal, which is passed on as the
    // last byte of the file.
    read = ReadPicture(std::string_view(graphic, sizeof graphic));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Width(), 4);
    EXPECT_EQ(read->ColorAt(0, 0), kWhite);
    EXPECT_EQ(read->ColorAt(0, 1), kBlack);
}

// Other ways of storing colours take the library through other code.
std::vector<Sample> UnusualColors(const Bitmap& picture) {
    std::vector<Sample> samples;
    const magick::Session session;
    for (auto [kind, type] : {std::pair{"PNG", GrayscaleType}, {"PNG", PaletteType}, {"JPEG", ColorSeparationType}}) {
        const magick::Owned<Image> image = magick::ToImage(picture);
        // Reduced to 16 colours before the type is set. GetQuantizeInfo fills in the library's
        // defaults first, so only the number of colours departs from them.
        if (type == PaletteType) {
            QuantizeInfo few;
            GetQuantizeInfo(&few);
            few.number_colors = 16;
            QuantizeImage(&few, image.get());
        }
        SetImageType(image.get(), type);
        samples.push_back({kind, Encoded(image.get(), kind)});
    }
    return samples;
}

TEST(PictureFile, ReadsOnManyThreadsAtOnce) {
    const Bitmap picture = Gradient(500, 300);
    const std::vector<Sample> samples = UnusualColors(picture);
    // The threads only count, and the result is compared once they have ended: 6 threads with 3
    // samples each give 18.
    std::atomic<int> read = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 6; ++i) {
        threads.emplace_back([&] {
            for (const Sample& sample : samples) {
                const auto result = ReadPicture(sample.file);
                read += result && result->Width() == 500;
            }
        });
    }
    // Destroying a jthread waits for its end. Without this the count would be compared while
    // threads still add to it.
    threads.clear();
    EXPECT_EQ(read, 18);
}

TEST(PictureFile, GreysRunFromBlackToWhite) {
    Bitmap picture(3, 1, 24);
    Fill(picture, {1, 0, 1, 1}, picture.PixelFor({0, 0, 255}));
    Fill(picture, {2, 0, 1, 1}, picture.PixelFor(kWhite));
    auto grey = ReadPicture(WriteBmp(picture), 8);
    ASSERT_TRUE(grey);
    EXPECT_EQ(GetPixel(*grey, 0, 0), 0u);
    // Pure red weighs 0.299 in a grey: 255 x 0.299 is about 76. Were red and blue confused, it
    // would be about 29.
    EXPECT_NEAR(GetPixel(*grey, 1, 0), 76, 2);
    EXPECT_EQ(GetPixel(*grey, 2, 0), 255u);
    EXPECT_EQ(grey->ColorAt(2, 0), kWhite);
}

TEST(PictureFile, TransparentPartsAreDark) {
    const char file[] =
        "\0\0\2\0\0\0\0\0\0\0\0\0\3\0\1\0\x20\x28\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x80\xFF\xFF\xFF";  // and a zero
    // The zero at the end of the array is the transparency of the third pixel, so the view has to
    // include it.
    auto read = ReadPicture(std::string_view(file, sizeof file));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ColorAt(0, 0), kWhite);
    EXPECT_EQ(read->ColorAt(1, 0), (Color{128, 128, 128}));
    EXPECT_EQ(read->ColorAt(2, 0), kBlack);
}

TEST(PictureFile, AColourOfAPngMayBeTransparent) {
    using namespace std::string_literals;
    Bitmap picture = Gradient(41, 13);
    Fill(picture, {5, 5, 1, 1}, picture.PixelFor(kWhite));
    std::string file = WritePng(picture);
    // The chunk goes before the length of IDAT, which takes the four bytes ahead of its name.
    // Behind IDAT it would not count, as ClearTransparentColor stops there. Its 6 bytes of data
    // are three levels of two bytes, each 255, for the white pixel at 5, 5.
    file.insert(file.find("IDAT") - 4, "\0\0\0\6tRNS\0\xFF\0\xFF\0\xFF\x37\x58\x1B\x7D"s);
    const auto read = ReadPicture(file);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ColorAt(5, 5), kBlack);
    EXPECT_EQ(read->ColorAt(40, 12), picture.ColorAt(40, 12));
}

TEST(PictureFile, PixelsWithoutTransparencyAreOpaqueWhateverTheHeaderSays) {
    const Bitmap picture = Gradient(60, 40);
    // The plain headers take 14 + 40 = 54 bytes. Inserting 68 there lengthens the second to 108,
    // so its own size at 14 and the start of the pixels at 10, now 122, must be changed with it.
    // The mask at 12 of the new part names a place for transparency.
    std::string file = WriteBmp(picture), masks(68, '\0');  // of the longer header
    Store32(&masks[12], 0xFF000000);
    file.insert(54, masks);
    Store32(&file[10], 14 + 108);
    Store32(&file[14], 108);
    std::vector<std::optional<Bitmap>> read;  // each in memory of its own, with whatever is there
    for (int i = 0; i < 10; ++i) {
        read.push_back(ReadPicture(file));
        ASSERT_TRUE(read.back());
        EXPECT_EQ(Difference(*read.back(), picture), 0) << i;
    }
}

TEST(PictureFile, ABitmapMayBeginAtItsTop) {
    const Bitmap picture = Gradient(60, 40);
    // A BMP normally begins with its lowest row. Writing the flipped picture puts the true upper
    // row first, as the negative height set below will say.
    std::string file = WritePicture(FlipVertical(picture), PictureFormat::Bmp, {.bits = 32});
    std::string masks(12, '\0');
    // One mask each for red, green and blue: 0xFF0000, 0x00FF00 and 0x0000FF. They stand between
    // header and pixels, which therefore begin 12 bytes later.
    for (const size_t i : {0, 1, 2}) Store32(&masks[i * 4], 0xFF0000u >> i * 8);
    file.insert(54, masks);
    Store32(&file[10], 54 + 12);
    Store32(&file[22], static_cast<uint32_t>(-40));
    // Together with the negative height this is the form that IsRefusedBmp looks for. magick::Read
    // then makes the height positive and flips the result.
    Store32(&file[30], 3);
    const auto read = ReadPicture(file);
    ASSERT_TRUE(read);
    EXPECT_EQ(Difference(*read, picture), 0);
}

TEST(PictureFile, DamagedFilesAreHarmless) {
    std::vector<Sample> samples = Samples(Gradient(48, 32));
    for (PictureFormat own : {PictureFormat::Photoshop, PictureFormat::PostScript, PictureFormat::WordPerfect})
        samples.push_back({"own", WritePicture(Gradient(48, 32), own)});
    samples.push_back({"packed", Photoshop(1, 4, 8, 1, {"\x80\x81\xFE\x7F\x7F\x40"})});
    for (const Sample& sample : samples) {
        // Results are ignored, since a damaged file may still give some picture; the test is that
        // every call returns. The last call skips the 14 bytes before the block of a BMP, or fewer
        // when the file is shorter, as substr throws beyond the end.
        Damage(sample.file, 150, [](const std::string& bad) {
            ReadPictureSize(bad);
            ReadPicture(bad);
            FromDib(std::string_view(bad).substr(std::min<size_t>(bad.size(), 14)));
        });
    }
}

TEST(PictureFile, ReadingEndsInTime) {
    for (const Sample& sample : UnusualColors(Gradient(500, 300))) {
        EXPECT_TRUE(magick::Read(sample.file, BlobToImage, 5)) << sample.kind;
        // About twenty limits up to 2 milliseconds stop the library at different moments of its
        // work. Whether a picture comes out is left open; only the limit of 0 must always fail.
        for (double seconds = 0; seconds < 0.002; seconds += 0.0001) magick::Read(sample.file, BlobToImage, seconds);
        EXPECT_FALSE(magick::Read(sample.file, BlobToImage, 0)) << sample.kind;
    }
}

TEST(PictureFile, LargePicturesAreRead) {
    Bitmap picture(8000, 5000, 1);
    Fill(picture, {7990, 4990, 10, 10}, 1);
    std::vector<std::jthread> threads;
    const std::string file = WriteBmp(picture);
    std::atomic<int> read = 0;
    // Each picture has 40,000,000 pixels and Room gives out 134,217,728. Three fit at once with
    // 120,000,000, so a fourth has to wait until one of them is done.
    for (int i = 0; i < 4; ++i) {  // more than may be in memory at once
        threads.emplace_back([&] {
            const auto back = ReadPicture(file);
            read += back && back->ColorAt(7999, 4999) == kWhite;
        });
    }
    threads.clear();
    EXPECT_EQ(read, 4);
}

TEST(PictureFile, GiantPicturesAreRefused) {
    // The sizes pass different limits: the longest side, or the number of pixels. The last pair is
    // exactly 67,108,864 pixels, which ReadPicture's limit allows, but the file still has only the
    // pixels of an 8 x 8 picture.
    for (auto [width, height] :
         {std::pair{0x7FFFFFFF, 0x7FFFFFFF}, {kMaxPictureSide + 1, 1}, {32768, 32768}, {8192, 8192}}) {
        std::string file = WriteBmp(Gradient(8, 8));
        Store32(&file[18], static_cast<uint32_t>(width));
        Store32(&file[22], static_cast<uint32_t>(height));
        EXPECT_FALSE(ReadPicture(file)) << width;
        EXPECT_FALSE(FromDib(std::string_view(file).substr(14))) << width;
    }
}

TEST(Dib, ABlockHoldsThePicture) {
    // Unlike ReadPicture, FromDib keeps the depth of the block, so each one is compared.
    for (int bits : {1, 4, 8, 16, 24}) {
        const Bitmap picture = Gradient(21, 6, bits);
        auto back = FromDib(ToDib(picture));
        ASSERT_TRUE(back);
        EXPECT_EQ(back->Bits(), bits);
        EXPECT_EQ(Difference(*back, picture), 0);
    }
}

TEST(Dib, OtherFormsAreUnderstood) {
    ByteWriter topDown;  // one column, blue above red, in pixels of 32 bits
    DibInfo info;
    info.width = 1;
    // A negative height means that the first row is the upper one. Taken as 2 rows from below, the
    // colours would change places.
    info.height = -2;
    info.bits = 32;
    topDown.Bytes({reinterpret_cast<const char*>(&info), 40});
    topDown.Write(uint32_t{0x0000FF});
    topDown.Write(uint32_t{0xFF0000});
    auto read = FromDib(topDown.Data());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ColorAt(0, 0), (Color{255, 0, 0}));
    EXPECT_EQ(read->ColorAt(0, 1), (Color{0, 0, 255}));
    // The whole block is 40 bytes of header and 2 x 4 of pixels, 48 in all. One byte less must be
    // refused.
    EXPECT_FALSE(FromDib(std::string_view(topDown.Data()).substr(0, 47)));
}

}  // namespace
}  // namespace platform
