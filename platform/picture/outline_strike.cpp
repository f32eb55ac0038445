#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include FT_OUTLINE_H
#include FT_SIZES_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cstdlib>
#include <map>
#include <string>

#include "platform/base/text.h"
#include "platform/picture/strike.h"

namespace platform {
namespace {

constexpr int kLeastRows = 9;  // to the em; below that no outline can be read
constexpr int kMostColumns = 2048;

// The library and the open font files; one thread at a time.
class Outlines {
public:
    static Outlines& Get() {
        static Outlines* outlines = new Outlines;  // strikes may outlive static objects
        return *outlines;
    }

    std::mutex& Lock() { return m_lock; }

    FT_Face Open(const OutlineFile& file) {
        FT_Face& face = m_faces[{file.path, file.index}];
        if (!face && FT_New_Face(m_library, file.path.c_str(), file.index, &face)) face = nullptr;
        return face;
    }

private:
    Outlines() {
        if (FT_Init_FreeType(&m_library)) return;
        // The font's own instructions in full, whatever the environment says: they were made for single dots.
        FT_UInt version = 35;
        FT_Property_Set(m_library, "truetype", "interpreter-version", &version);
    }

    std::mutex m_lock;
    FT_Library m_library = nullptr;
    std::map<std::pair<std::string, long>, FT_Face> m_faces;
};

// Characters without a drawing are blanks.
FT_ULong CodePoint(uint8_t c) {
    if (c < 32 || c == 127) return ' ';
    const std::string utf8 = ToUtf8(std::string_view(reinterpret_cast<const char*>(&c), 1));
    auto at = [&](size_t i) { return static_cast<uint8_t>(utf8[i]) & 0x3Fu; };
    const FT_ULong code = utf8.size() == 1   ? c
                          : utf8.size() == 2 ? (at(0) & 0x1F) << 6 | at(1)
                                             : (at(0) & 0x0F) << 12 | at(1) << 6 | at(2);
    return code >= 0x80 && code < 0xA0 ? ' ' : code;
}

class Outline : public Strike {
public:
    Outline(const OutlineFile& file, FT_Face face, FT_Size size, const FontMetrics& metrics)
        : Strike(metrics), m_isBoldened(file.isBoldened), m_isSlanted(file.isSlanted), m_face(face), m_size(size) {}
    ~Outline() override {
        std::lock_guard lock(Outlines::Get().Lock());
        FT_Done_Size(m_size);
    }

private:
    Glyph Draw(uint8_t c, bool smooth) const override {
        std::lock_guard lock(Outlines::Get().Lock());
        Glyph glyph;
        // Smooth characters keep the shape that fits the dots: upright strokes stay sharp, and widths are the same.
        if (FT_Activate_Size(m_size) || FT_Load_Char(m_face, CodePoint(c), FT_LOAD_TARGET_MONO)) return glyph;
        const FT_GlyphSlot slot = m_face->glyph;
        glyph.advance = static_cast<int>(slot->advance.x >> 6);
        if (m_isBoldened) glyph.advance += Embolden(slot->outline);
        if (m_isSlanted) Slant(slot->outline);
        if (FT_Render_Glyph(slot, smooth ? FT_RENDER_MODE_NORMAL : FT_RENDER_MODE_MONO)) return glyph;
        const FT_Bitmap& bitmap = slot->bitmap;
        glyph.x = slot->bitmap_left;
        glyph.y = Metrics().ascent - slot->bitmap_top;
        glyph.width = static_cast<int>(bitmap.width);
        glyph.height = static_cast<int>(bitmap.rows);
        glyph.stride = bitmap.pitch;
        if (bitmap.buffer) glyph.rows.assign(bitmap.buffer, bitmap.buffer + glyph.stride * glyph.height);
        if (smooth) {
            // Slanted strokes of one dot's width spread over two; they would look half as bright.
            for (uint8_t& coverage : glyph.rows) coverage = static_cast<uint8_t>(coverage * (510 - coverage) / 255);
        }
        return glyph;
    }

    // Upright strokes get wider, by whole dots. Gives by how much.
    int Embolden(FT_Outline& outline) const {
        const int dots = std::max(1, Metrics().height / 24);
        FT_Outline_EmboldenXY(&outline, dots * 64, 0);
        return dots;
    }

    static void Slant(FT_Outline& outline) {
        constexpr FT_Matrix kSlant = {0x10000, 0x3333, 0, 0x10000};  // by a fifth
        FT_Outline_Transform(&outline, &kSlant);
    }

    const bool m_isBoldened;
    const bool m_isSlanted;
    const FT_Face m_face;
    const FT_Size m_size;
};

}  // namespace

std::shared_ptr<Strike> OutlineStrike(const OutlineFile& file, int height, int width, int stretch) {
    std::lock_guard lock(Outlines::Get().Lock());
    const FT_Face face = Outlines::Get().Open(file);
    const auto* table = face ? static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2)) : nullptr;
    const int cell = table ? table->usWinAscent + table->usWinDescent : 0;
    if (cell == 0 || !table->xAvgCharWidth) return {};

    // Pixels to the em, and how many of them some units of the font take.
    const int em = face->units_per_EM;
    const int rows = height < 0 ? -height : (height * em + cell / 2) / cell;
    if (rows < kLeastRows) return DotStrike(0, std::abs(height));
    int columns = width ? std::abs(width) * em / table->xAvgCharWidth : rows * stretch / 100;
    columns = std::clamp(columns, kLeastRows, kMostColumns);
    auto scaled = [&](int units, int pixels) { return (units * pixels + em / 2) / em; };

    FT_Size size = nullptr;
    if (FT_New_Size(face, &size)) return {};
    if (FT_Activate_Size(size) || FT_Set_Pixel_Sizes(face, static_cast<FT_UInt>(columns), static_cast<FT_UInt>(rows))) {
        FT_Done_Size(size);
        return {};
    }
    FontMetrics metrics;
    metrics.ascent = scaled(table->usWinAscent, rows);
    metrics.height = metrics.ascent + scaled(table->usWinDescent, rows);
    metrics.internalLeading = metrics.height - rows;
    metrics.averageWidth = scaled(table->xAvgCharWidth, columns);
    return std::make_shared<Outline>(file, face, size, metrics);
}

}  // namespace platform
