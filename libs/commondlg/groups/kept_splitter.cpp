/*
 * Takes the first pane's size from a setting, applies it at the first show and writes it back on
 * destruction.
 */
#include "libs/commondlg/groups/kept_splitter.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "libs/commondlg/groups/group_settings.h"

KeptSplitter::KeptSplitter(Qt::Orientation orientation, const char* setting, int edge)
    : QSplitter(orientation), m_setting(setting), m_edge(GetGroupSetting(setting, edge)) {
    setChildrenCollapsible(false);
}

KeptSplitter::~KeptSplitter() {
    // Without a show there are no real sizes, and the setting stays as it was.
    if (m_isPlaced) SetGroupSetting(m_setting, sizes().constFirst());
}

// Only now there is room to share.
void KeptSplitter::showEvent(QShowEvent* event) {
    QSplitter::showEvent(event);
    if (std::exchange(m_isPlaced, true)) return;
    const QList<int> now = sizes();
    // With 700 to share and an edge of 200 the panes get 200 and 500.
    setSizes({m_edge, std::max(0, std::accumulate(now.begin(), now.end(), 0) - m_edge)});
    setStretchFactor(1, 1);
}
