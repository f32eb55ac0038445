/*
 * Lists the scalable fonts that Fontconfig knows by family name, and finds the file to use for a
 * style. The table is built at the first question and kept as long as the process runs, so
 * pointers into it stay good. Each font competes for the four styles of its families; the nearest
 * wins, with marks for boldness or slant that must be imitated.
 */
#include "platform/picture/installed_fonts.h"

#include <array>
#include <cstdlib>
#include <limits>
#include <map>
#include <memory>

#include <fontconfig/fontconfig.h>

#include "platform/base/text.h"

namespace platform {
namespace {

constexpr size_t kLongestName = sizeof FontRecord{}.face;

// By style: regular, bold, italic, bold and italic.
struct Family {
    std::array<OutlineFile, 4> files;
    std::array<int, 4> distances;  // from the style wanted

    // Any real distance is smaller, so the first font of a family fills all four styles and none
    // is left without a file.
    Family() { distances.fill(std::numeric_limits<int>::max()); }
};
using Families = std::map<std::string, Family, LessNoCase>;

int Number(const FcPattern* font, const char* property, int otherwise) {
    int number = otherwise;
    return FcPatternGetInteger(font, property, 0, &number) == FcResultMatch ? number : otherwise;
}

// The text belongs to the pattern, which is freed after reading, hence the copy. An index past the
// last name gives an empty string, which ends the loop in Add.
std::string Text(const FcPattern* font, const char* property, int index = 0) {
    FcChar8* text = nullptr;
    if (FcPatternGetString(font, property, index, &text) != FcResultMatch) return {};
    return reinterpret_cast<const char*>(text);
}

// Those of symbols alone, and of formats that cannot be measured, are none to write with.
bool HasLetters(const FcPattern* font) {
    const std::string format = Text(font, FC_FONTFORMAT);
    FcCharSet* characters = nullptr;
    return (format == "TrueType" || format == "CFF") &&
           FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, 'A') && FcCharSetHasChar(characters, 'a');
}

// What records can hold, and people can type.
bool IsName(const std::string& name, const std::string& utf8) {
    // A name with characters that the program's own encoding lacks comes back changed and is
    // dropped.
    return !name.empty() && name.size() <= kLongestName && name[0] >= '!' && name[0] <= 'z' && ToUtf8(name) == utf8;
}

void Add(Families& families, const FcPattern* font) {
    const OutlineFile file{Text(font, FC_FILE), Number(font, FC_INDEX, 0)};
    const int weight = Number(font, FC_WEIGHT, FC_WEIGHT_REGULAR), width = Number(font, FC_WIDTH, FC_WIDTH_NORMAL);
    const bool isSlanted = Number(font, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
    for (int i = 0;; ++i) {
        const std::string utf8 = Text(font, FC_FAMILY, i);
        if (utf8.empty()) return;
        const std::string name = FromUtf8(utf8);
        if (!IsName(name, utf8)) continue;
        Family& family = families[name];
        for (size_t style = 0; style < family.files.size(); ++style) {
            const bool isBold = style & 1, isItalic = style & 2;
            // A bold upright font of weight 200 and normal width is 0 from bold, 120 from regular
            // and 1000 from bold italic. The 1000 outweighs usual differences in weight and width.
            // Of equals, the first one listed stays.
            const int distance = std::abs(weight - (isBold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR)) +
                                 2 * std::abs(width - FC_WIDTH_NORMAL) + (isSlanted != isItalic ? 1000 : 0);
            if (distance >= family.distances[style]) continue;
            family.distances[style] = distance;
            family.files[style] = file;
            // A regular font that stands in for bold gets thickened; from semibold on it counts as
            // dark enough.
            family.files[style].isBoldened = isBold && weight < FC_WEIGHT_DEMIBOLD;
            family.files[style].isSlanted = isItalic && !isSlanted;
        }
    }
}

// Read once: what is installed later is there when the program starts anew.
const Families& AllFamilies() {
    static const Families* all = [] {
        auto* families = new Families;  // strikes may outlive static objects
        FcConfig* config = FcInitLoadConfigAndFonts();
        FcPattern* any = FcPatternBuild(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, nullptr);
        // The list carries these properties alone. Without one of them Number would quietly give
        // its fallback, and Text nothing.
        FcObjectSet* wanted = FcObjectSetBuild(FC_FAMILY, FC_FILE, FC_INDEX, FC_WEIGHT, FC_WIDTH, FC_SLANT,
                                               FC_FONTFORMAT, FC_CHARSET, nullptr);
        if (FcFontSet* fonts = FcFontList(config, any, wanted)) {
            for (int i = 0; i < fonts->nfont; ++i)
                if (HasLetters(fonts->fonts[i])) Add(*families, fonts->fonts[i]);
            FcFontSetDestroy(fonts);
        }
        FcObjectSetDestroy(wanted);
        FcPatternDestroy(any);
        FcConfigDestroy(config);
        return families;
    }();
    return *all;
}

}  // namespace

std::vector<std::string> InstalledFonts() {
    std::vector<std::string> names;
    for (const auto& [name, family] : AllFamilies()) names.push_back(name);
    return names;
}

const OutlineFile* FindInstalledFont(std::string_view face, bool isBold, bool isItalic) {
    const auto family = AllFamilies().find(face);
    // The sum gives the same index as the style bits in Add.
    return family == AllFamilies().end() ? nullptr : &family->second.files[isBold + 2 * isItalic];
}

}  // namespace platform
