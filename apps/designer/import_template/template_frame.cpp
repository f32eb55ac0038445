/*
 * Draws the pictures of a template one after the other onto a bitmap as large as the sign, then
 * mixes its colors for the sign and turns it into bulbs. Each entry is completed with the size of
 * its picture before it is placed, as scaling depends on it.
 */
#include "apps/designer/import_template/template_frame.h"

#include <algorithm>

#include "libs/bulbconv/mix_colors.h"
#include "libs/import/frame_maker.h"
#include "libs/import/import_source.h"
#include "platform/picture/raster.h"
#include "platform/picture/transform.h"

namespace designer {

using platform::Bitmap;

namespace {

// Numbers out of files may be any.
int Within(int32_t value, uint32_t most) {
    // Keeps the sums and the doubled offsets below from overflowing.
    return std::clamp(value, -static_cast<int>(most), static_cast<int>(most));
}
int Columns(int32_t value) {
    return Within(value, kMaxColumns);
}
int Rows(int32_t value) {
    return Within(value, kMaxRows);
}

void Place(const Bitmap& picture, const CLxTemplateEntry& entry, Bitmap& frame) {
    // Offsets count pixels of the picture, not rows of the sign, so both have the bound for
    // columns.
    const int left = Columns(entry.columnOffset), top = Columns(entry.rowOffset);
    const platform::Rect area{Columns(entry.column), Rows(entry.row), Columns(entry.width), Rows(entry.height)};
    if (area.width <= 0 || area.height <= 0) return;
    if (entry.isUnscaled) return Blit(frame, area, picture, {left, top}, platform::rop::S);
    // The offset goes from both sides: of 40 columns with an offset of 10, the middle 20 are
    // stretched over the area.
    const platform::Rect part{left, top, Columns(entry.sourceWidth) - 2 * left, Columns(entry.sourceHeight) - 2 * top};
    if (part.width <= 0 || part.height <= 0) return;
    Blit(frame, area, ResizePart(picture, part, area.width, area.height), {0, 0}, platform::rop::S);
}

}  // namespace

std::vector<std::byte> MakeTemplateFrame(std::vector<CLxTemplateEntry>& entries, const SignSize& sign,
                                         const std::function<bool(int done)>& goesOn, std::string& problem) {
    Bitmap frame(static_cast<int>(sign.columns), static_cast<int>(sign.rows), 24);
    std::string unseen;
    bool hasPictures = false;
    for (int done = 0; CLxTemplateEntry & entry : entries) {
        // Asked before each picture with the number already done, from 0 on, so cancelling waits
        // for one picture at most.
        if (!goesOn(done++)) return {};
        const auto source = ImportSource::Open(entry.path, problem);
        if (!source) return {};
        const auto picture = source->Picture(source->First());
        if (!picture) continue;  // a film may lack it
        // Only a 0 is replaced; a size that came with the template stays and decides which part is
        // scaled.
        if (entry.sourceWidth == 0) entry.sourceWidth = picture->Width();
        if (entry.sourceHeight == 0) entry.sourceHeight = picture->Height();
        Place(*picture, entry, frame);
        if (entry.width > 0 && entry.height > 0)
            hasPictures = true;
        else
            unseen += "\n" + entry.path;
    }
    if (!unseen.empty()) problem = "Their height or width on the frame is 0, so these cannot be seen:" + unseen;
    // Entries without a height or width have drawn nothing, so the frame would be black.
    if (!hasPictures) return {};
    return BulbsOf(MixColors(frame, sign.color), sign);
}

}  // namespace designer
