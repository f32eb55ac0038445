// The active capture files, and what the capture service tells of the ports of each.
#pragma once

#include <QTreeWidget>
#include <string>

#include "platform/window/posted_calls.h"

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

    platform::Topic m_files{this};
};

}  // namespace captureeditor
