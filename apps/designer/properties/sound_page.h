// The page "Sound Frame Parameters": the sound file that the frame plays, or that it stops.
#pragma once

#include "apps/designer/properties/frame_page.h"

namespace designer {

class CLxPPSndFrameParams : public FramePage {
public:
    CLxPPSndFrameParams(CLxeditView& view, CLxSndFrame& frame);

    void Accept() override;

private:
    void Browse();

    CLxSndFrame& m_frame;
    int m_mode, m_delay;
    std::string m_path, m_holdTime;
};

}  // namespace designer
