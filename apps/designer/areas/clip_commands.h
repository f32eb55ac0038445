// Cut, Copy, Paste and Duplicate for the bulbs of a frame.
#pragma once

#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/view/view_part.h"

namespace designer {

struct BulbClip;

// The block lies at the caret, to be moved on with the Block tool.
void PasteBlock(CLxeditView& view, const BulbClip& clip);

enum ClipCommand {
    kDuplicateArea = 6001,
};

class ClipCommands : public ViewPart {
public:
    explicit ClipCommands(CLxeditView& view);

    static std::span<const CommandRow> Rows();

private:
    void Copy();
    void Cut();
    void Paste();
    void Duplicate();
    bool PutOnClipboard();  // false when it did not take the area
};

}  // namespace designer
