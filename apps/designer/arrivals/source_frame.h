// A frame with a picture out of a sequence for any sign. Threads make frames for another sign of it, while the sequence
// gives out the next one.
#pragma once

#include <vector>

#include "libs/bulbdraw/bulb_picture.h"
#include "libs/datafile/frame_batch.h"
#include "libs/datafile/graphic_frame.h"

namespace designer {

class SourceFrame {
public:
    SourceFrame(CLxSequenceFile& sequence, const CLxGphFrame& frame, int number);

    ConstBulbView Picture() const { return {m_layout, m_picture.data()}; }
    bool HasFields() const { return !m_dataFrame.empty(); }

    // A dark frame that comes, stays and goes like this one, and has its fields. They lie where they belong when the
    // picture fills that area.
    CLxGphFrame& Begin(LooseFrame& loose, const SignSize& sign, const BulbRect& area);

    void CopyTimes(CLxGphFrame& to) const;  // and the effects

private:
    SLxBulbLayout m_layout;
    tag_LX_GRP_HDR m_header;
    std::vector<std::byte> m_picture;
    std::vector<std::byte> m_dataFrame;  // as it is stored; empty for others
};

}  // namespace designer
