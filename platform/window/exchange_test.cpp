// What goes between the suite's forms and Qt's: texts, fonts, pictures, named formats.
#include <QClipboard>
#include <QFontInfo>
#include <QFontMetricsF>
#include <QGuiApplication>

#include <gtest/gtest.h>

#include "platform/window/fonts.h"
#include "platform/window/formats.h"
#include "platform/window/pictures.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

TEST(Exchange, EveryTextSurvivesTheWayToQtAndBack) {
    std::string all;
    // Every byte but 0, so each must become a character of its own to find its way back.
    for (int c = 1; c < 256; ++c) all += static_cast<char>(c);
    EXPECT_EQ(FromQt(ToQt(all)), all);
    EXPECT_EQ(ToQt("21\xB0"), QStringLiteral(u"21\u00B0"));
}

TEST(Exchange, FontsKeepTheirSizeAndStyle) {
    FontRecord record;
    // A height below 0 is that of the letters: 13 pixels become 9.75 points, and these 13 pixels
    // again.
    record.height = -13;
    record.weight = 700;
    record.italic = 1;
    std::string("Liberation Sans").copy(record.face, sizeof record.face);
    EXPECT_EQ(FromQt(ToQt(record)), record);
    record.height = 40;
    const QFont font = ToQt(record);
    // FromQt gives the height of the letters, and the ratio of cell to letters turns it into that
    // of the cell. If the ratio is 1.15, the letters get 35 pixels and the cell 40.25; the
    // tolerance is for this rounding.
    const double cell = QFontMetricsF(font).height() / QFontInfo(font).pixelSize() * -FromQt(font).height;
    EXPECT_NEAR(cell, 40, 1) << "a height above 0 is that of the cell";
}

TEST(Exchange, PicturesKeepTheirPixelsInEveryDepth) {
    for (int bits : {1, 4, 8, 16, 24}) {
        // Five pixels leave the last byte of a row partly used at 1 and at 4 bits, where a wrong
        // order of bits would show.
        Bitmap bitmap(5, 3, bits);
        // Cut to a byte, the products run 0, 37, 74 and so on, with 259 becoming 3, so
        // neighbouring bytes differ.
        for (size_t i = 0; i < bitmap.Size(); ++i) bitmap.Data()[i] = static_cast<uint8_t>(i * 37);
        const QImage image = ToQt(bitmap);
        for (int y = 0; y < 3; ++y) {
            for (int x = 0; x < 5; ++x) {
                const Color expected = bitmap.ColorAt(x, y);
                EXPECT_EQ(image.pixel(x, y), qRgb(expected.red, expected.green, expected.blue))
                    << bits << " bits, " << x;
            }
        }
    }
    EXPECT_TRUE(ToQt(Bitmap()).isNull());
}

TEST(Exchange, FormatsHaveNames) {
    // The length is given because the text starts with a zero, which would otherwise end it.
    const std::string bytes("\0\1\xFF", 3);
    auto* data = new QMimeData;
    AddFormat(*data, "CF_LXGROUPINFO", bytes);
    data->setText(ToQt("beside it"));
    QClipboard* clipboard = QGuiApplication::clipboard();
    // The clipboard owns `data` from here on.
    clipboard->setMimeData(data);
    // Found in small letters too, since the case of a name does not count.
    EXPECT_EQ(ReadFormat(clipboard->mimeData(), "cf_lxgroupinfo"), bytes);
    EXPECT_FALSE(ReadFormat(clipboard->mimeData(), "LxScript"));
}

}  // namespace
}  // namespace platform
