// The commands that go through the frames of a sequence and change their list.
#pragma once

#include <QPointer>

#include "apps/designer/view/frame_dialogs.h"
#include "apps/designer/view/view_part.h"

namespace designer {

class CLxeditDoc;

class FrameCommands : public ViewPart {
public:
    explicit FrameCommands(CLxeditView& view);

    void FrameShown() override;

private:
    void AskForFrame();
    void Duplicate();
    void Delete();

    CLxeditView& m_view;
    CLxeditDoc& m_doc;
    QPointer<CDlgDeleteFrame> m_deleteDialog;
};

}  // namespace designer
