/*
 * Expands the stored bulbs of one frame and converts them to a bitmap. Frames may hold just their
 * differences from the picture before, so FirstNeeded walks back to a complete one and
 * FramePicture replays from there into a single buffer. Any failure gives an empty bitmap.
 */
#include "libs/commondlg/frame_picture.h"

#include <vector>

#include "common/bulb_layout.h"
#include "libs/bulbconv/bulbconv.h"
#include "libs/datafile/graphic_frame.h"

namespace {

CLxGphFrame* PictureFrame(CLxSequenceFile& file, int number) {
    return dynamic_cast<CLxGphFrame*>(file.Frame(number));
}

// Where to begin expanding: some pictures are stored as what differs from the one before.
int FirstNeeded(CLxSequenceFile& file, int number) {
    // If frame 5 holds differences, 4 has no picture and 3 is complete, the result is 3. Without a
    // complete one it is the earliest picture found.
    int first = number;
    for (; number >= 1; --number) {
        CLxGphFrame* frame = PictureFrame(file, number);
        if (!frame) continue;
        first = number;
        if (frame->GetBulbObj()->GetCompressMethod() != LX_BULB_XOR_RLE) break;
    }
    return first;
}

}  // namespace

platform::Bitmap FramePicture(CLxSequenceFile& file, int number) {
    const tag_LX_SOS_FRM* start = file.SosData();
    if (!start || !PictureFrame(file, number)) return {};
    const uint32_t rows = start->rows, columns = start->columns;
    const tag_LX_SIGN_COLOR color = ToSignColor(start->color);
    platform::Bitmap picture(start->columns, start->rows, static_cast<int>(CalcBulbDIBSize(rows, columns, color).bits));
    if (picture.IsEmpty()) return {};

    const size_t size = BulbBytes(rows, columns, color);
    // Shared by all frames of the loop, because differences apply to what the frames before left
    // in it.
    std::vector<std::byte> bulbs;
    for (int at = FirstNeeded(file, number); at <= number; ++at) {
        CLxGphFrame* frame = PictureFrame(file, at);
        if (!frame) continue;
        // A picture smaller than the sign's bulbs need would make the conversion below read past
        // its data.
        if (frame->GetBulbObj()->CalcSize() < size) return {};
        bulbs.resize(frame->GetBulbObj()->CalcSize() + 10);
        frame->GetBulbObj()->CopyEx(bulbs, 0, 1);
    }
    // The bulbs begin 8 bytes into the buffer. The 10 bytes added above leave room for that, and
    // the buffer can't be empty, as the frame asked for was found to have a picture.
    const auto result = Bulb2DIB(&bulbs[8], size, rows, columns, color, picture.Info(), picture.Data(), picture.Size());
    return result == kBulbsConverted ? picture : platform::Bitmap();
}
