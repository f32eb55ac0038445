/*
 * Shows two columns of text, one row per entry, where the row number is the entry's number.
 */
#include "apps/designer/properties/line_list.h"

#include <QHeaderView>
#include <algorithm>

#include "platform/window/controls.h"

namespace designer {

LineList::LineList(int number) {
    platform::SetNumber(*this, number);
    setColumnCount(2);
    setHeaderHidden(true);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(ExtendedSelection);
    header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    header()->setStretchLastSection(false);  // a long text is reached with the bar below
}

// Rows are cut and added at the end and the others just get new texts, because the selection
// sticks to the row items: replacing them would lose it.
void LineList::SetLines(const std::vector<std::pair<std::string, std::string>>& lines) {
    while (LineCount() > static_cast<int>(lines.size())) delete topLevelItem(LineCount() - 1);
    while (LineCount() < static_cast<int>(lines.size())) addTopLevelItem(new QTreeWidgetItem);
    for (int i = 0; i < LineCount(); ++i) {
        topLevelItem(i)->setText(0, platform::ToQt(lines[static_cast<size_t>(i)].first));
        topLevelItem(i)->setText(1, platform::ToQt(lines[static_cast<size_t>(i)].second));
    }
}

std::vector<int> LineList::SelectedLines() const {
    std::vector<int> lines;
    for (int i = 0; i < LineCount(); ++i)
        if (topLevelItem(i)->isSelected()) lines.push_back(i);
    return lines;
}

int LineList::CurrentLine() const {
    return indexOfTopLevelItem(currentItem());
}

void LineList::SelectLine(int line) {
    // Past the end it takes the last line: with 3 lines left, 5 gives 2. In an empty list the
    // index is -1, the item is null and no line becomes current.
    setCurrentItem(topLevelItem(std::min(line, LineCount() - 1)));
}

QSize LineList::sizeHint() const {
    constexpr int kLetters = 70, kLines = 12;
    return {kLetters * fontMetrics().averageCharWidth(), kLines * fontMetrics().lineSpacing()};
}

}  // namespace designer
