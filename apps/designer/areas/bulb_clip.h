// Bulbs on their way from one window to another, by clipboard or by dragging: a whole frame with an area in it. Other
// programs get a picture of the area.
#pragma once

#include <QImage>
#include <QMimeData>
#include <memory>
#include <optional>

#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

struct BulbClip {
    BulbPicture frame;
    BulbRect area;  // within the frame, and not empty
};

// `shown` is the frame as windows show it, a pixel for each bulb.
std::unique_ptr<QMimeData> MakeClip(const ConstBulbView& frame, const BulbRect& area, const QImage& shown);

bool HasClip(const QMimeData* data);
std::optional<BulbClip> ReadClip(const QMimeData* data);  // none when it is not what it says

bool CanPaste();  // whether there is one on the clipboard; never waits for the program that put it there

}  // namespace designer
