/*
 * Gets the raw bulbs of one frame, cut to the size that the start record asks for.
 */
#include "libs/commondlg/sequences/frame_bulbs.h"

#include "common/bulb_layout.h"

std::vector<std::byte> FrameBulbs(CLxSequenceFile& file, int number) {
    const tag_LX_SOS_FRM* start = file.SosData();
    if (!start) return {};
    std::vector<std::byte> picture = file.Picture(number);
    const size_t size = BulbBytesOfSign(start->rows, start->columns, ToSignColor(start->color));
    // Too few bytes count as no picture; extra ones are cut off below.
    if (picture.size() < size) return {};
    picture.resize(size);
    return picture;
}
