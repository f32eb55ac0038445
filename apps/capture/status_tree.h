// The active capture files, and what the capture service tells of the ports of each.
#pragma once

#include <QTreeWidget>
#include <optional>
#include <string>

namespace captureeditor {

class CLxCRtdStatusTree : public QTreeWidget {
public:
    static constexpr int kNumber = 1047;

    CLxCRtdStatusTree();

    void Refresh();

    bool IsFileSelected() const;
    std::string SelectedFile() const;

private:
    void Ask(int index, const std::string& file);

    int m_refreshes = 0;  // answers for an earlier one are late
};

}  // namespace captureeditor
