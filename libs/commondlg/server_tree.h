// The tree of servers, sign folders and libraries. A server may take long to answer or never do so: folders are read
// aside, and anew each time a branch is opened.
#pragma once

#include <QTreeWidget>
#include <vector>

#include "libs/commondlg/file_branches.h"
#include "libs/commondlg/file_place.h"

class ServerTree : public QTreeWidget {
public:
    explicit ServerTree(int number);

    struct View {
        bool onlyServers = false;
        SignFilter filter = {};
    };

    // Builds the tree anew and goes to the place, or as far down as there is a way, unless the person goes elsewhere
    // meanwhile.
    void Show(const View& view, const FilePlace& place);

    FilePlace Selected() const;  // its server, sign type and library
    void SelectParent();         // a server stays selected

private:
    void AddServers(const std::vector<std::string>& servers);
    void Read(QTreeWidgetItem& row);
    void Fill(QTreeWidgetItem& row, const std::vector<Branch>& branches);
    void GoOn();
    bool IsSelectedIn(const QTreeWidgetItem& row) const;
    void Select(QTreeWidgetItem& row);

    View m_view;
    std::vector<std::string> m_dialled;  // servers; none until the remote service has answered
    std::vector<std::string> m_way;      // names still to be followed from the root; empty after the arrival
    int m_round = 0;                     // what was read for a former tree is of no use
};
