// The pointer over a frame: a cross that leaves its bulb free, and beside it the tool's icon.
#pragma once

#include <QCursor>
#include <QIcon>

namespace designer {

QCursor ToolCursor(const QIcon& tool, double pixelRatio);

}  // namespace designer
