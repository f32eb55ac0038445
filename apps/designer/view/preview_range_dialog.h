// Asks which frames are to play again and again.
#pragma once

#include "libs/commondlg/cmn_dialog.h"
#include "libs/playback/frame_order.h"

namespace designer {

class CDlgPreviewRange : public CLxCmnDialog {
public:
    CDlgPreviewRange(QWidget* parent, int currentFrame, int frameCount);

    FrameRange Range() const { return {static_cast<uint32_t>(m_first), static_cast<uint32_t>(m_last)}; }

private:
    int m_first, m_last;
};

}  // namespace designer
