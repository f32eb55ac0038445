// Fills the bulbs of one colour around a place, or all bulbs of a colour, with a pattern.
#pragma once

#include <optional>

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbdraw/draw_bulb_rect.h"

namespace designer {

// Starts at the bulb that was pressed. With a draw mode other than 0, and in quad formats, it compares and fills
// squares of four bulbs.
class CLxFillEdit : public CLxEditObj {
public:
    CLxFillEdit() : CLxEditObj(kToolFill) {}
    const char* ClassName() const override { return "CLxFillEdit"; }
    bool HoldsPicture() const override { return true; }

    void SetForegroundColor(const BulbPattern& color) override { m_color = color; }
    void SetReplaceAll(uint32_t isOn) { m_replacesAll = isOn != 0; }  // wherever the colour is
    void SetColorRange(const BulbRange& range) { m_range = range; }   // every bulb whose levels lie in it

    void Draw(FramePicture& picture) const override;

private:
    BulbPattern m_color;
    bool m_replacesAll = false;
    std::optional<BulbRange> m_range;
};

}  // namespace designer
