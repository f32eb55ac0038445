// Measures the lamps of a sign in a photograph that fills a frame: a person marks some of them, and files tell the
// average colour of each lamp (drawing/bulb_divisions.h).
#pragma once

#include <QGroupBox>
#include <functional>

#include "apps/designer/drawing/bulb_divisions.h"

namespace designer {

class CLxeditView;

// Collects the marks, row by row, and stores them when all are there.
class CalibrationBox : public QGroupBox {
public:
    explicit CalibrationBox(std::function<void()> divide);

    void AddTiePoint(Point bulb);

private:
    TiePoints m_marks;
};

// Asks how the marked lamps lie, writes the files, and shows in the frame what was taken for a lamp.
void DivideImage(CLxeditView& view);

}  // namespace designer
