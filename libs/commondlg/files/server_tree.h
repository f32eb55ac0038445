// The tree of servers, sign folders and libraries.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "libs/commondlg/branch_tree.h"
#include "libs/commondlg/files/file_branches.h"
#include "libs/commondlg/files/file_place.h"

class ServerTree : public BranchTree {
public:
    explicit ServerTree(int number);

    struct View {
        bool onlyServers = false;
        SignFilter filter = {};
    };

    // Builds the tree anew and selects the place, or as much of it as there is.
    void Show(const View& view, const FilePlace& place);

    FilePlace Selected() const;  // its server, sign type and library
    void SelectParent();         // a server stays selected

protected:
    // Where there is one library alone, nobody has to look for it.
    void GoOn(QTreeWidgetItem& only) override;

private:
    std::vector<Branch> Servers() const;

    std::optional<std::vector<std::string>> m_dialled;  // servers; nothing until the remote service has answered
};
