// Text in sign pictures. What signs draw themselves has the same pixels on every machine, whatever fonts it has: a
// fixed table leads from faces to the files of one package, and two faces are drawn here, dot by dot. Text that is
// stored as lamps may have any other face of the computer on which it is written, too.
//
// The figures of "Lx Odometer" turn: there 48 to 247 are 0 to 9 with twenty steps from each to the next.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/picture/font_record.h"
#include "platform/picture/pixels.h"

namespace platform {

struct FontMetrics {
    int height = 0;           // of a line: ascent and descent
    int ascent = 0;           // from the top of the cell to the baseline
    int internalLeading = 0;  // room for accents at the top of the cell
    int overhang = 0;         // columns that a style adds to the last character
    int averageWidth = 0;
};

class Strike;

enum class Faces { OfSigns, Installed };  // the second are more

// A font ready to measure and draw with; cheap to make again and to copy. Threads may share it.
class Font {
public:
    // A face that is not among those is drawn like Arial.
    explicit Font(const FontRecord& record = {}, Faces faces = Faces::OfSigns);

    const FontMetrics& Metrics() const;

    // `spacing` is added after every character. Tabs lead to the next multiple of eight average widths.
    int Width(std::string_view text, int spacing = 0) const;

    // Sets the text's pixels in a picture of 1 bit; the cell's left top corner lies at (x, y).
    void DrawMask(const Pixels& mask, int x, int y, std::string_view text, int spacing = 0) const;

    // Blends smooth text into a picture of 16 or 24 bits. It takes the same room.
    void DrawSmooth(const Pixels& picture, int x, int y, std::string_view text, Color color, int spacing = 0) const;

private:
    template <class Draw>
    int Walk(std::string_view text, int spacing, Draw draw) const;
    std::vector<Rect> Lines(int x, int y, int width) const;  // under and through the text

    std::shared_ptr<Strike> m_strike;
    bool m_underline;
    bool m_strikeOut;
};

bool HasFace(std::string_view face, Faces faces);
std::vector<std::string> FaceNames(Faces faces);  // to choose from, sorted

// Those of signs.
struct FontFace {
    const char* name;
    std::span<const int> heights;  // of the characters, in pixels; empty when every height is possible
};
std::span<const FontFace> FontFaces();

}  // namespace platform
