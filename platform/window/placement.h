// Where a window stood when it was closed, kept in the program's settings as ten numbers: flags, show command, place
// when minimised (x, y), place when maximised (x, y), and the normal left, top, right and bottom.
#pragma once

#include <QWidget>
#include <string>
#include <string_view>

namespace platform {

enum class Restore { Place, PlaceAndSize };

// Moves a window that reaches over the edge of its screen back onto it, as far as there is room.
void BringOnScreen(QWidget& window);

void Center(QWidget& window);  // on its screen

// For a window that comes up by itself while the person works: it takes no keys, and opens over the right end of
// something that nobody clicks, unless it remembers a place. Where that is hidden, it opens at the window's lower edge.
void ShowAside(QWidget& window, const QWidget& over);

std::string PlacementText(const QWidget& window);

// Before the window is shown: a place counts with the frame, which the desktop adds later.
bool ApplyPlacement(QWidget& window, std::string_view text, Restore what);  // false for a text that isn't one

void SavePlacement(const QWidget& window, std::string_view section, std::string_view entry = "WindowPos");
bool RestorePlacement(QWidget& window, std::string_view section, Restore what, std::string_view entry = "WindowPos");

}  // namespace platform
