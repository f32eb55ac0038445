// The entries of a frame in their order, each with a mark before its text: "Enabled  Intro.SQX".
#pragma once

#include <QTreeWidget>
#include <string>
#include <utility>
#include <vector>

namespace designer {

class LineList : public QTreeWidget {
public:
    explicit LineList(int number);

    // What is selected stays so by its place.
    void SetLines(const std::vector<std::pair<std::string, std::string>>& lines);
    int LineCount() const { return topLevelItemCount(); }

    std::vector<int> SelectedLines() const;  // from the top
    int CurrentLine() const;                 // that the keyboard is at; -1 for none
    void SelectLine(int line);               // alone, and makes it the current one

    QSize sizeHint() const override;  // for paths
};

}  // namespace designer
