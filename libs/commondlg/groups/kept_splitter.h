// Two panes of a dialog for groups, with an edge between them that comes back where a person left it.
#pragma once

#include <QSplitter>

class KeptSplitter : public QSplitter {
public:
    // The setting under which the edge is kept, and where it is at first.
    KeptSplitter(Qt::Orientation orientation, const char* setting, int edge);
    ~KeptSplitter() override;

protected:
    void showEvent(QShowEvent* event) override;

private:
    const char* m_setting;
    int m_edge;
    bool m_isPlaced = false;
};
