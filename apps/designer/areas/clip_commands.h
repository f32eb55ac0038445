// Cut, Copy, Paste and Duplicate for the bulbs of a frame.
#pragma once

#include "apps/designer/view/view_part.h"

namespace designer {

struct BulbClip;

// The block lies at the caret, to be moved on with the Block tool.
void PasteBlock(CLxeditView& view, const BulbClip& clip);

class ClipCommands : public ViewPart {
public:
    explicit ClipCommands(CLxeditView& view);

private:
    bool Copy();  // false when the clipboard did not take it
    void Cut();
    void Paste();

    CLxeditView& m_view;
};

}  // namespace designer
