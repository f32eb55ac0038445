// Prints the sequence, and shows beforehand how the pages will look.
#pragma once

#include "apps/designer/printing/frame_pages.h"
#include "apps/designer/view/view_part.h"
#include "platform/window/printing.h"

namespace designer {

class PrintPart : public ViewPart {
public:
    explicit PrintPart(CLxeditView& view);

private:
    void Print();
    platform::Printout Pages();
    void Draw(QPainter& painter, const PrintedItem& item, const Paper& paper);

    PrintOptions m_options;
    PrintRange m_range;
};

}  // namespace designer
