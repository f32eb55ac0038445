/*
 * Turns a list of texts into the cells of one tree row.
 */
#include "platform/window/trees.h"

#include "platform/window/qt_text.h"

namespace platform {

void SetTexts(QTreeWidgetItem& row, const std::vector<std::string_view>& texts) {
    for (int column = 0; std::string_view text : texts) row.setText(column++, ToQt(text));
}

}  // namespace platform
