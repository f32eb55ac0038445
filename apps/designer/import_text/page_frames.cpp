/*
 * Draws pages of text over a ground and stores them as frames. The constructor prepares the ground
 * once; Draw and Write then start from it with a text of their own. Preview and stored frame both
 * pass through SetPage and the inner Draw, so they look alike.
 */
#include "apps/designer/import_text/page_frames.h"

#include <algorithm>
#include <cstring>

#include "apps/designer/text/stored_text.h"
#include "libs/bulbdraw/copy_bulbs.h"
#include "platform/picture/raster.h"

namespace designer {

PageFrames::PageFrames(const SLxBulbLayout& sign, const PageLook& look)
    : m_sign(sign), m_look(look), m_ground(sign.size) {
    // Without a ground the bytes stay zero, as the vector made them.
    if (!look.ground) return;
    const MutableBulbView ground{sign, m_ground.data()};
    for (uint32_t i = 0; i < ground.Layers(); ++i)
        Fill(ground.Layer(i), WholeOf(sign), platform::rop::P,
             platform::Brush::Pattern(ConstBulbView(*look.ground).Layer(i)));
}

void PageFrames::SetPage(CLxTextEdit& text, std::string_view page) const {
    text.SetStyle(m_look.style);
    text.SetForegroundColor(m_look.foreground);
    text.SetDrawMode(m_look.ground || m_look.outline ? kDrawOutline : kDrawCopy);
    text.SetOutlineSize(m_look.outline.value_or(0));
    text.SetTextArea(static_cast<int>(m_sign.rows), static_cast<int>(m_sign.columns));
    std::string coded = text.GetText();
    // The page goes behind what GetText gives after the setters above, so they have to come first.
    // Each slash is doubled: "a/b" goes in as "a//b".
    for (const char character : page) coded.append(character == '/' ? 2 : 1, character);
    text.SetText(std::move(coded));
    text.StartAt({0, m_look.isText ? 0 : m_look.top});
}

void PageFrames::Draw(const CLxTextEdit& text, FramePicture& picture) const {
    picture.Load(m_ground.data());
    if (!text.IsEmpty()) text.Draw(picture);
}

void PageFrames::Draw(std::string_view page, FramePicture& picture) const {
    CLxTextEdit text(m_sign.color);
    SetPage(text, page);
    Draw(text, picture);
}

void PageFrames::Write(const std::string& page, LooseFrame& loose) const {
    CLxTextEdit text(m_sign.color);
    SetPage(text, page);
    FramePicture picture(m_sign);
    Draw(text, picture);
    CLxGphFrame* frame = nullptr;
    if (m_look.isText) {
        auto& written = loose.Begin<CLxTextFrame>();
        if (!WriteText(text, written))
            return loose.Fail("The text of a frame is too long. Choose a larger font, or graphic frames.");
        // A text frame keeps the ground apart from the finished picture, so that its text can be
        // drawn anew over it.
        std::ranges::copy(m_ground, written.CombinedBulbData());
        frame = &written;
    } else {
        frame = &loose.Begin<CLxGphFrame>();
    }
    std::memcpy(frame->BulbData(), picture.Shown().bulbs, m_sign.size);
}

}  // namespace designer
