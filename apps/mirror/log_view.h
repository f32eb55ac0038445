// What mirrors did, the newest at the end.
#pragma once

#include <QListWidget>

#include "apps/mirror/runner.h"

namespace mirror {

class CLxMirrorLogView : public QListWidget {
public:
    CLxMirrorLogView();

    void AppendLog(std::span<const LogLine> lines);
    void ClearLog() { clear(); }
};

}  // namespace mirror
