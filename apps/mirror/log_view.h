// What mirrors did, the newest at the end.
#pragma once

#include <QListWidget>
#include <vector>

#include "apps/mirror/runner.h"
#include "platform/window/window_timer.h"

namespace mirror {

class CLxMirrorLogView : public QListWidget {
public:
    CLxMirrorLogView();

    void AppendLog(std::span<const LogLine> lines);
    void ClearLog();

private:
    void ShowLines();

    std::vector<LogLine> m_lines;  // not shown yet
    platform::WindowTimer m_next;
};

}  // namespace mirror
