// For tests: pictures that differ everywhere, and edits of every kind with settings and movements of all sorts.
#pragma once

#include <memory>
#include <random>

#include "apps/designer/drawing/area_edits.h"
#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/fill_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

// One seeded engine feeds the choices, so a test that makes the same calls in the same order meets
// the same pictures and edits again. A draw added or left out shifts those after it.
class RandomEdits {
public:
    RandomEdits(const SLxBulbLayout& layout, uint32_t seed) : m_layout(layout), m_random(seed) {}

    // Both ends can come up, and from must not be greater than to.
    int Number(int from, int to) { return std::uniform_int_distribution(from, to)(m_random); }

    SLxBulbValue Color() {
        const auto level = [&] { return static_cast<uint8_t>(Number(0, static_cast<int>(MaxLevel(m_layout.color)))); };
        return {level(), level(), level(), level()};
    }

    BulbPattern Pattern() {
        BulbPattern pattern(m_layout.color, Color());
        if (Number(0, 1)) return pattern;
        // Every third of the 16 by 16 places gets a colour of its own. As 3 does not divide 16,
        // the places shift from row to row: row 0 has columns 0, 3 and so on up to 15, row 1 goes
        // on with i = 18 at column 2.
        for (uint32_t i = 0; i < 256; i += 3) pattern.Set(i / 16, i % 16, Color());
        return pattern;
    }

    BulbPicture Picture() {
        BulbPicture picture(m_layout.rows, m_layout.columns, m_layout.color);
        const SLxBulbValue colors[] = {{}, Color(), Color()};
        // The index is worked out from left to right in whole numbers. Rows 0 to 4 take the first
        // colour throughout, rows 5 to 9 change every 7 columns, and at row 10, column 10, 2 * 10
        // / 7 = 2 gives the third colour.
        for (uint32_t row = 0; row < m_layout.rows; ++row)
            for (uint32_t column = 0; column < m_layout.columns; ++column)
                picture.layout.SetBulbPixel(row, column, picture.bulbs.data(), colors[row / 5 * column / 7 % 3]);
        return picture;
    }

    Point Bulb() {
        return {Number(0, static_cast<int>(m_layout.columns) - 1), Number(0, static_cast<int>(m_layout.rows) - 1)};
    }
    // The corners are bulbs of the frame, and the 1 added makes right and bottom exclusive. Two
    // equal corners still give one bulb: (4, 4) twice becomes {4, 4, 5, 5}.
    BulbRect Area() {
        const Point a = Bulb(), b = Bulb();
        const BulbRect area = BulbRect{a.x, a.y, b.x, b.y}.Normalized();
        return {area.left, area.top, area.right + 1, area.bottom + 1};
    }

    // Tests pick from 0 to kKinds - 1, so a new case in Create is reached only when this grows
    // with it.
    static constexpr int kKinds = 17;

    // Ready to be moved on.
    std::unique_ptr<CLxEditObj> Edit(int kind) {
        std::unique_ptr<CLxEditObj> edit = Create(kind);
        edit->SetColorSide(static_cast<uint32_t>(Number(0, 1)));
        edit->SetConstrain(static_cast<uint32_t>(Number(0, 2) == 0));
        edit->SetFromCentre(static_cast<uint32_t>(Number(0, 2) == 0));
        edit->SetForegroundPattern(Pattern());
        edit->SetBackgroundPattern(Pattern());
        edit->SetForegroundColor(Pattern());
        edit->SetBackgroundColor(Pattern());
        edit->SetShadowColor(Pattern());
        edit->SetDrawMode(DrawMode(edit->Number()));
        edit->SetQuadMode(static_cast<uint32_t>(Number(0, 1)));
        // These begin and extend at one bulb, as when the pointer was pressed and has not moved
        // yet. The other kinds got their place in Create, whose cases must therefore stay on their
        // side of kFirstArea.
        if (kind < kFirstArea) {
            const Point start = Bulb();
            edit->StartAt(start);
            edit->ExtendTo(start);
        }
        if (auto* text = dynamic_cast<CLxTextEdit*>(edit.get())) {
            // New colours come before the fifth of nine characters, so that one text is typed with
            // different colours. The index ends at 8, the last character before the closing null.
            for (int i = 0; i < 9; ++i) {
                if (i == 4) text->SetForegroundColor(Pattern()), text->SetBackgroundColor(Pattern());
                text->InsertChar("AWy/ 8\n\tg"[Number(0, 8)]);
            }
        }
        return edit;
    }

private:
    static constexpr int kFirstArea = 9;  // edits that are complete when they are made

    uint32_t DrawMode(uint32_t tool) {
        const auto number = [&](int to) { return static_cast<uint32_t>(Number(0, to)); };
        switch (tool) {
            case kToolBrush:
                return number(11);
            case kToolErase:
                // The upper half gets 1, 2, 4 or 8 and the lower half 12: number(3) = 2 gives 4 <<
                // 16 | 12, which is 0x4000C.
                return 1u << number(3) << 16 | 12;
            case kToolRectangle:
            case kToolEllipse:
                return number(5) << 16 | number(3);
            default:
                return number(5);
        }
    }

    std::unique_ptr<CLxEditObj> Create(int kind) {
        const auto at = [&](auto edit) {
            const BulbRect area = Area();
            edit->StartAt({area.left, area.top});
            edit->ExtendTo({area.right, area.bottom});
            return edit;
        };
        switch (kind) {
            case 0:
                return std::make_unique<CLxPointEdit>();
            case 1:
                return std::make_unique<CLxBrushEdit>(kToolBrush);
            case 2: {
                auto eraser = std::make_unique<CLxBrushEdit>(kToolErase);
                eraser->SetChannelMode(static_cast<uint32_t>(Number(0, 1)));
                return eraser;
            }
            case 3:
                return std::make_unique<CLxLineEdit>();
            case 4:
                return std::make_unique<CLxBezierEdit>();
            case 5:
                return std::make_unique<CLxEllipseEdit>();
            case 6:
                return std::make_unique<CLxFillRect>();
            case 7: {
                auto fill = std::make_unique<CLxFillEdit>();
                fill->SetReplaceAll(static_cast<uint32_t>(Number(0, 1)));
                return fill;
            }
            case 8: {
                auto text = std::make_unique<CLxTextEdit>(m_layout.color);
                text->SetFont({.height = -Number(5, 14), .face = "Arial"});
                text->SetJustification(Number(1, 3));
                return text;
            }
            case 9:
                return at(std::make_unique<CLxInvertRect>());
            case 10:
                return at(std::make_unique<CLxMirrorRect>());
            case 11:
                return at(std::make_unique<CLxUpsideDownRect>());
            case 12: {
                auto turned = std::make_unique<CLxRotateRect>();
                // About half of the angles are picked as multiples of 90, such as -3 * 90 = -270.
                // Only 9 of the 721 whole numbers from -360 to 360 are, so the free choice alone
                // would seldom meet one.
                turned->SetAngle(Number(0, 1) ? Number(-360, 360) : Number(-4, 4) * 90);
                turned->SetRect(Area());
                return turned;
            }
            case 13:
                return at(std::make_unique<CLxClearColorRect>(
                    BulbRange{{}, Color()},
                    BulbChange{Number(-3, 3), Number(-3, 3), 1, 2, static_cast<uint32_t>(Number(0, 3))}));
            case 14: {
                auto block = std::make_unique<CLxMoveRect>();
                const BulbRect from = Area();
                block->LiftBlock(from);
                // Either the block keeps its size and shifts by a few bulbs, or it goes to an
                // unrelated area that may differ in size. Both can reach beyond the frame.
                block->MoveBlock(Number(0, 1) ? from.Moved(Number(1, 9), Number(-9, 9)) : Area().Moved(1, 2));
                return block;
            }
            case 15: {
                // The pasted picture is 20 by 40 whatever the frame's size, and can have another
                // colour format than the frame.
                RandomEdits other({20, 40, Number(0, 1) ? m_layout.color : LX_RGB64}, 9);
                auto block = std::make_unique<CLxClipboardEdit>(other.Picture(), other.Area(), m_layout.color);
                block->StartAt(Bulb());
                return block;
            }
            default: {
                auto shadow = std::make_unique<CLxShadowRect>();
                shadow->SetArea(Area());
                shadow->SetOutlineSize(Number(0, 4));
                shadow->SetDirection(static_cast<uint32_t>(Number(0, 5)));
                return shadow;
            }
        }
    }

    const SLxBulbLayout m_layout;
    std::mt19937 m_random;
};

}  // namespace designer
