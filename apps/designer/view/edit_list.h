// Shows what can be undone on a frame, and what can be done again.
#pragma once

#include <QWidget>

#include "apps/designer/drawing/frame_edits.h"

namespace designer {

void ShowEditList(const FrameEdits& frame, const RedoList& undone, QWidget* parent);

}  // namespace designer
