/*
 * Finds the strike, the glyphs of one face, size and style, for a font record, and measures and
 * draws text with it. FindStrike turns a face name into a design or an installed file and hands
 * out strikes from a cache behind a lock, so fonts that are alike share one. Width, DrawMask and
 * DrawSmooth go through Walk, which moves the pen by the same rules for each. Underline and
 * strike-out come last, as their length is where the pen ended.
 */
#include "platform/picture/font.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <map>
#include <set>
#include <string>
#include <tuple>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/picture/installed_fonts.h"
#include "platform/picture/raster.h"
#include "platform/picture/strike.h"

namespace platform {
namespace {

constexpr int kDefaultHeight = 16;
constexpr int kMostPixels = 1024;  // taller text fits no sign

struct Design {
    const char* file;  // without style and ending; null for dots
    int columns;       // outlines: for every 100 rows. Dots: of each character
    bool turns = false;
};
constexpr Design kSans{"LiberationSans", 100};
constexpr Design kNarrow{"LiberationSans", 82};  // the narrow files lose their shape in small sizes
constexpr Design kSerif{"LiberationSerif", 100};
constexpr Design kMono{"LiberationMono", 100};
constexpr Design kFiveWide{nullptr, 6};
constexpr Design kTerminal{nullptr, 8};
constexpr Design kOdometer{"LiberationSans", 100, true};

constexpr int kFiveWideHeights[] = {5, 8, 16};
constexpr int kTerminalHeights[] = {8, 16};
// What is offered for choosing. Each name must also be a key in DesignOf, or its text would be
// drawn like Arial.
constexpr FontFace kFaces[] = {
    {"Arial", {}},       {"Arial Narrow", {}},           {"Courier New", {}},    {"Lx Fixed  5 Wide", kFiveWideHeights},
    {"Lx Odometer", {}}, {"Terminal", kTerminalHeights}, {"Times New Roman", {}}};

// Null for a face that signs don't have.
const Design* DesignOf(std::string_view face) {
    // FindStrike uses the address of an entry as a cache key, so the map must stay as it is once
    // it is made.
    static const std::map<std::string_view, Design, LessNoCase> designs = {
        {"Arial", kSans},           {"Arial Narrow", kNarrow},   {"Courier", kMono},
        {"Courier New", kMono},     {"Fixedsys", kMono},         {"Lucida Console", kMono},
        {"Lx Odometer", kOdometer}, {"MS Serif", kSerif},        {"Terminal", kTerminal},
        {"Times", kSerif},          {"Times New Roman", kSerif}, {"Lx Fixed  5 Wide", kFiveWide}};
    auto found = designs.find(face);
    return found == designs.end() ? nullptr : &found->second;
}

// Null when its file cannot be read now.
std::shared_ptr<Strike> MakeStrike(const Design& design, int height, int width, bool bold, bool italic) {
    if (!design.file) return DotStrike(design.columns, std::abs(height));
    // The order must fit bold + 2 * italic: both together give 1 + 2 = 3, the last.
    const char* styles[] = {"Regular", "Bold", "Italic", "BoldItalic"};
    const std::string file =
        Format("/usr/share/fonts/truetype/liberation/%s-%s.ttf", design.file, styles[bold + 2 * italic]);
    std::shared_ptr<Strike> letters = OutlineStrike({file}, height, width, design.columns);
    return letters && design.turns ? OdometerStrike(letters) : letters;
}

// Strikes are kept while somebody uses them, and some longer: layouts make the same few fonts again and again.
std::shared_ptr<Strike> FindStrike(std::string_view face, Faces faces, int height, int width, bool bold, bool italic) {
    static std::mutex lock;
    static std::map<std::tuple<const void*, int, int, bool, bool>, std::shared_ptr<Strike>> strikes;
    constexpr size_t kKept = 64;

    const Design* design = DesignOf(face);
    // The table comes first, so an installed font called Arial does not replace the one of signs.
    const OutlineFile* file = design || faces == Faces::OfSigns ? nullptr : FindInstalledFont(face, bold, italic);
    if (!design) design = &kSans;
    const void* source = file ? static_cast<const void*>(file) : design;

    // Strikes are made under the lock, so two threads don't make the same one twice.
    std::lock_guard guard(lock);
    // A new key gets an empty entry here. It stays empty if the making fails, so the next call
    // tries again.
    std::shared_ptr<Strike>& kept = strikes[{source, height, width, bold, italic}];
    if (!kept)
        kept = file ? OutlineStrike(*file, height, width, 100) : MakeStrike(*design, height, width, bold, italic);
    std::shared_ptr<Strike> strike = kept;
    if (!strike) {  // only until the file can be read
        // Not put into the cache, where it would keep the real letters out later.
        strike = DotStrike(0, std::abs(height));
        if (design->turns) strike = OdometerStrike(strike);
    }
    // Drops empty entries and strikes that only the cache holds; those in use stay, so there can
    // be more than 64. The copy in `strike` raises the count of the one just found and so keeps
    // it.
    if (strikes.size() > kKept) std::erase_if(strikes, [](const auto& entry) { return entry.second.use_count() <= 1; });
    return strike;
}

// Mixes `color` into a pixel by its coverage.
void Blend(uint8_t* pixel, int bits, Color color, int coverage) {
    // Division cuts towards zero, so about half the divisor is added with the sign of the change
    // to round to the nearest. From 10 to 0 at coverage 20, (-200 - 127) / 255 = -1 gives 9, where
    // plain division would leave 10.
    auto mix = [&](int from, int to) { return from + ((to - from) * coverage + (to > from ? 127 : -127)) / 255; };
    if (bits == 24) {
        pixel[0] = static_cast<uint8_t>(mix(pixel[0], color.blue));
        pixel[1] = static_cast<uint8_t>(mix(pixel[1], color.green));
        pixel[2] = static_cast<uint8_t>(mix(pixel[2], color.red));
    } else {
        int old = Load16(pixel);
        int blue = mix(old & 31, color.blue >> 3), green = mix(old >> 5 & 31, color.green >> 3);
        int red = mix(old >> 10 & 31, color.red >> 3);
        Store16(pixel, static_cast<uint16_t>(red << 10 | green << 5 | blue));
    }
}

}  // namespace

Font::Font(const FontRecord& record, Faces faces) : m_underline(record.underline), m_strikeOut(record.strikeOut) {
    const std::string_view face(record.face, strnlen(record.face, sizeof record.face));
    // Clamping must come before std::abs, which cannot turn INT32_MIN positive.
    const int height = std::clamp(record.height, -kMostPixels, kMostPixels);
    const int width = std::clamp(record.width, -kMostPixels, kMostPixels);
    m_strike = FindStrike(face, faces, height ? height : kDefaultHeight, width, record.weight > 550, record.italic);
}

const FontMetrics& Font::Metrics() const {
    return m_strike->Metrics();
}

// Calls `draw` with each character's glyph and where the pen stands, and gives back where it ends.
template <class Draw>
int Font::Walk(std::string_view text, int spacing, Draw draw) const {
    const int tab = std::max(1, Metrics().averageWidth * 8);
    int pen = 0;
    for (char c : text) {
        if (c == '\t') {
            // Negative spacing can bring the pen left of 0; it then goes to the first stop. With
            // stops 48 apart, 47 leads to 48 and 48 to 96. Tabs get no spacing.
            pen = (std::max(pen, 0) / tab + 1) * tab;
        } else {
            pen += draw(c, pen) + spacing;
        }
    }
    return pen;
}

int Font::Width(std::string_view text, int spacing) const {
    return Walk(text, spacing, [&](char c, int) { return m_strike->Sharp(c).advance; });
}

void Font::DrawMask(const Pixels& mask, int x, int y, std::string_view text, int spacing) const {
    if (mask.bits != 1) return;
    const int width = Walk(text, spacing, [&](char c, int pen) {
        const Glyph& glyph = m_strike->Sharp(c);
        const Rect area{x + pen + glyph.x, y + glyph.y, glyph.width, glyph.height};
        // Or-ing keeps what is there, so the empty parts of a glyph's box don't erase a neighbour
        // that it overlaps.
        Blit(mask, area, glyph.Picture(1), {0, 0}, rop::S | rop::D);
        return glyph.advance;
    });
    for (const Rect& line : Lines(x, y, width)) Fill(mask, line, 1);
}

void Font::DrawSmooth(const Pixels& picture, int x, int y, std::string_view text, Color color, int spacing) const {
    if (picture.bits != 16 && picture.bits != 24) return;
    const int width = Walk(text, spacing, [&](char c, int pen) {
        const Glyph& glyph = m_strike->Smooth(c);
        const int left = x + pen + glyph.x, top = y + glyph.y;
        // Clips to the picture: with top at -3 drawing starts at the glyph's row 3, and rows below
        // the picture are left out.
        for (int row = std::max(0, -top); row < std::min(glyph.height, picture.height - top); ++row) {
            uint8_t* to = picture.Row(top + row);
            const uint8_t* coverage = glyph.rows.data() + row * glyph.stride;
            for (int i = std::max(0, -left); i < std::min(glyph.width, picture.width - left); ++i) {
                if (coverage[i]) Blend(to + (left + i) * (picture.bits / 8), picture.bits, color, coverage[i]);
            }
        }
        return glyph.advance;
    });
    for (const Rect& line : Lines(x, y, width)) Fill(picture, line, PixelOf(color, picture.bits));
}

std::vector<Rect> Font::Lines(int x, int y, int width) const {
    const FontMetrics& metrics = Metrics();
    // With 11 rows, ascent 9 and height 12, the line under the text is at row 10 and the one
    // through it at 9 - 22 / 7 = 6. A thick underline moves up to end within the cell.
    const int rows = metrics.height - metrics.internalLeading, thickness = std::max(1, rows / 14);
    std::vector<Rect> lines;
    if (m_underline)
        lines.push_back({x, y + std::min(metrics.ascent + 1, metrics.height - thickness), width, thickness});
    if (m_strikeOut) lines.push_back({x, y + metrics.ascent - rows * 2 / 7, width, thickness});
    return lines;
}

std::span<const FontFace> FontFaces() {
    return kFaces;
}

bool HasFace(std::string_view face, Faces faces) {
    return DesignOf(face) || (faces == Faces::Installed && FindInstalledFont(face, false, false));
}

std::vector<std::string> FaceNames(Faces faces) {
    std::set<std::string, LessNoCase> names;
    for (const FontFace& face : kFaces) names.insert(face.name);
    // Names already in the set stay, so where only the case differs the spelling in kFaces wins.
    if (faces == Faces::Installed) std::ranges::copy(InstalledFonts(), std::inserter(names, names.end()));
    return {names.begin(), names.end()};
}

}  // namespace platform
