#include "libs/commondlg/sequences/frame_bulbs.h"

#include "common/bulb_layout.h"
#include "libs/datafile/graphic_frame.h"

namespace {

CLxGphFrame* PictureFrame(CLxSequenceFile& file, int number) {
    return dynamic_cast<CLxGphFrame*>(file.Frame(number));
}

// Where to begin expanding: some pictures are stored as what differs from the one before.
int FirstNeeded(CLxSequenceFile& file, int number) {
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

std::vector<std::byte> FrameBulbs(CLxSequenceFile& file, int number) {
    constexpr size_t kHead = 8, kTail = 2;  // of the chunk that a picture is copied as
    const tag_LX_SOS_FRM* start = file.SosData();
    if (!start || !PictureFrame(file, number)) return {};
    const size_t size = BulbBytesOfSign(start->rows, start->columns, ToSignColor(start->color));
    std::vector<std::byte> chunk;
    for (int at = FirstNeeded(file, number); at <= number; ++at) {
        CLxGphFrame* frame = PictureFrame(file, at);
        if (!frame) continue;
        if (frame->GetBulbObj()->CalcSize() < size) return {};
        chunk.resize(kHead + frame->GetBulbObj()->CalcSize() + kTail);
        frame->GetBulbObj()->CopyEx(chunk, 0, 1);
    }
    return {chunk.begin() + kHead, chunk.begin() + static_cast<ptrdiff_t>(kHead + size)};
}
