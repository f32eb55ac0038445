// Puts the contents of data fields into a picture of bulbs: on black, or over the picture with an outline around them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "common/bulb_layout.h"
#include "libs/playback/field_picture.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/font.h"

// Where a field stands and how.
struct FieldPlace {
    platform::Rect area;
    int outline = 0;  // 0 on black; else over the picture, with a black outline that wide

    platform::Rect Covered() const;  // with the outline
};

struct TextLook {
    std::string_view text;
    int x = 0;
    platform::Color levels;  // as bulbs of the sign have them
    bool isSmooth = false;   // on signs of packed pixels
};

class FieldCanvas {
public:
    explicit FieldCanvas(const SignSize& sign);

    // What the next calls draw on. `background` may be empty.
    void Begin(std::span<std::byte> picture, std::span<const std::byte> background);

    // Makes room again where a field stood.
    void Restore(const platform::Rect& area, bool isOverlay);

    void Draw(const FieldPlace& place, const platform::Font& font, const TextLook& text);
    void Draw(const FieldPlace& place, const FieldPicture& picture);
    void DrawNothing(const FieldPlace& place);

private:
    template <class Visitor>
    void ForEachLayer(Visitor visit) const;
    void CutOut(const FieldPlace& place);  // the shape and its outline

    const SignSize m_sign;
    std::span<std::byte> m_picture;
    std::span<const std::byte> m_background;
    platform::Bitmap m_shape;    // of what is being drawn
    platform::Bitmap m_outline;  // with what lies around it
};
