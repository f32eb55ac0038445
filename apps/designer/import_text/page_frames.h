// Pages of text as frames: with letters that stay text, or as pictures.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "apps/designer/drawing/text_edit.h"
#include "libs/datafile/frame_batch.h"

namespace designer {

struct PageLook {
    TextStyle style;
    BulbPattern foreground;
    std::optional<BulbPattern> ground = {};  // all of the frame, in place of darkness
    std::optional<int> outline = {};         // in bulbs
    int top = 0;                             // row at which the text begins; text frames begin at the first
    bool isText = true;
};

// From whatever thread.
class PageFrames {
public:
    PageFrames(const SLxBulbLayout& sign, const PageLook& look);

    void Draw(std::string_view page, FramePicture& picture) const;
    void Write(const std::string& page, LooseFrame& frame) const;

private:
    void Draw(const CLxTextEdit& text, FramePicture& picture) const;
    void SetPage(CLxTextEdit& text, std::string_view page) const;

    const SLxBulbLayout m_sign;
    const PageLook m_look;
    std::vector<std::byte> m_ground;
};

}  // namespace designer
