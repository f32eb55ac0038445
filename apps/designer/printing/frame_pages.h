// Lays out the frames of a sequence on paper: several on a page, lists of included sequences and of data fields on
// pages of their own. Lengths are twips, from the left top of what can be printed on.
#pragma once

#include <QFont>
#include <QRectF>
#include <string>
#include <vector>

#include "apps/designer/document/sequence_doc.h"
#include "apps/designer/printing/print_options.h"

namespace designer {

enum class PrintStyle { Text, TableLine, TableHeading };

// A text, or the picture of a frame with a black line of one bulb around it.
struct PrintedItem {
    QRectF place;
    int frame = 0;  // 0 for a text
    std::string text = {};
    PrintStyle style = PrintStyle::Text;
};
using PrintedPage = std::vector<PrintedItem>;

struct Paper {
    QSize size;
    double dot = 1;  // of the printer
};

QFont FontOf(PrintStyle style, const Paper& paper);

// Empty when the paper is too small for so many frames on a page.
std::vector<PrintedPage> LayOutFrames(CLxeditDoc& document, const PrintOptions& options, const PrintRange& range,
                                      const Paper& paper);

}  // namespace designer
