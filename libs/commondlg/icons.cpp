/*
 * Draws the file dialogs' icons from short pieces of SVG, which platform::LineIcon turns into a
 * QIcon. IconOf picks a piece by a fixed name, IconOfKind by the extension of a data file. A new
 * icon needs just its shapes here, plus an enumerator or an entry in the map.
 */
#include "libs/commondlg/icons.h"

#include <map>

#include "platform/window/icons.h"

namespace {

// A sheet of paper, on which the kinds of files have their marks.
#define SHEET "<path d='M3.5 1.5h6l3 3v10h-9zM9.5 1.5v3h3'/>"

// The shapes keep between 1.5 and 14.5 in both directions. Most edges lie on halves, where a line
// one unit wide covers whole units and stays sharp. A stroke like "h.01" has hardly any length and
// stands for a dot. The switch has no default, so that a compiler can warn when an enumerator has
// no shape.
constexpr const char* Shapes(FileIcon icon) {
    switch (icon) {
        case FileIcon::Server:
            return "<rect x='1.5' y='2.5' width='13' height='5' rx='1'/><rect x='1.5' y='8.5' width='13' height='5' "
                   "rx='1'/><path d='M4 5h.01M4 11h.01M9 5h3M9 11h3'/>";
        case FileIcon::SignFolder:
            return "<rect x='1.5' y='3.5' width='13' height='8' rx='1'/><path d='M5.5 14.5v-3M10.5 14.5v-3'/>"
                   "<path stroke-width='1.4' d='M4.5 6h.01M7 6h.01M9.5 6h.01M12 6h.01M4.5 9h.01M7 9h.01M9.5 9h.01M12 "
                   "9h.01'/>";
        case FileIcon::Library:
            return "<path d='M1.5 12.5v-9a1 1 0 0 1 1-1h3.5l1.5 2h6a1 1 0 0 1 1 1v7a1 1 0 0 1-1 1h-11a1 1 0 0 "
                   "1-1-1z'/>";
        case FileIcon::Nothing:
            return "";
        case FileIcon::Up:
            return "<path d='M8 13V3.5M3.5 8L8 3.5 12.5 8'/>";
        case FileIcon::List:
            return "<path d='M2.5 3.5h1M6 3.5h7.5M2.5 8h1M6 8h7.5M2.5 12.5h1M6 12.5h7.5'/>";
        case FileIcon::Details:
            return "<rect x='1.5' y='2.5' width='13' height='11' rx='1'/><path d='M1.5 6h13M1.5 9.5h13M6.5 2.5v11'/>";
        case FileIcon::OneSign:
            return "<path d='M2 2.5h12l-4.5 5.5v5.5l-3-1.5V8z'/>";
        case FileIcon::Properties:
            return "<circle cx='8' cy='8' r='6.5'/><path d='M8 7.5v4M8 4.8h.01'/>";
        case FileIcon::Menu:
            return "<path d='M2.5 4h11M2.5 8h11M2.5 12h11'/>";
    }
    // Reached only by a value that is none of the enumerators; it gets an empty drawing, like
    // Nothing.
    return "";
}

}  // namespace

QIcon IconOf(FileIcon icon) {
    return platform::LineIcon(Shapes(icon));
}

QIcon IconOfKind(std::string_view extension) {
    // Built at the first call and kept. SHEET is a macro because only literals join with the marks
    // that follow it. The sheet reaches from 3.5 to 12.5 across and its folded corner ends at 4.5
    // down, so marks belong below that. The keys are in capitals without a dot, and the search is
    // exact: "sqx" is not found.
    static const std::map<std::string_view, const char*> kShapes = {
        {"SQX",
         "<rect x='1.5' y='2.5' width='13' height='11' rx='1'/><path d='M4.5 2.5v11M11.5 2.5v11M1.5 6h3M1.5 "
         "10h3M11.5 6h3M11.5 10h3'/>"},
        {"SEQ", "<rect x='1.5' y='4.5' width='13' height='7' rx='1'/><path d='M5.5 4.5v7M10.5 4.5v7'/>"},
        {"SDX",
         "<rect x='1.5' y='3.5' width='13' height='11' rx='1'/><path d='M1.5 6.5h13M5 1.5v3M11 1.5v3M8 "
         "8.5v2.5h2'/>"},
        {"SCX", SHEET "<path d='M5.5 7.5L7 9l-1.5 1.5M8.5 11.5h2'/>"},
        {"DLX", SHEET "<path d='M8 6.5v5M6 9.5l2 2 2-2'/>"},
        {"SPX",
         "<path d='M8 1.5a6.5 6.5 0 1 0 0 13c1.5 0 1.5-1 1-2s0-2 1.5-2h2c1.5 0 2-1 2-2.5A6.5 6.5 0 0 0 8 "
         "1.5z'/><path stroke-width='1.8' d='M5 5.5h.01M9 4.5h.01M4 9h.01'/>"},
        {"AVI", "<rect x='1.5' y='2.5' width='13' height='11' rx='1'/><path d='M6.5 5.5v5l4-2.5z'/>"},
    };
    const auto found = kShapes.find(extension);
    // An extension that is not in the map gets the blank sheet.
    return platform::LineIcon(found == kShapes.end() ? SHEET : found->second);
}
