// Puts the contents of data fields into a picture of bulbs: on black, or over the picture with an outline around them.
#pragma once

#include <cstddef>
#include <span>

#include "common/bulb_layout.h"
#include "libs/playback/field_place.h"
#include "platform/picture/bitmap.h"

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
