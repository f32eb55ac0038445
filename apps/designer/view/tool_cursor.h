// The pointer over a frame: a cross that leaves its bulb free, unless that is framed (footprint.h), and beside it the
// tool's icon.
#pragma once

#include <QCursor>
#include <QIcon>

namespace designer {

QCursor ToolCursor(const QIcon& tool, double pixelRatio, bool hasCross);

}  // namespace designer
