// The commands that go through the frames of a sequence and change their list.
#pragma once

#include <QPointer>
#include <span>

#include "apps/designer/command_rows.h"
#include "apps/designer/view/frame_dialogs.h"
#include "apps/designer/view/view_part.h"

namespace designer {

class CLxeditDoc;

// The numbers tie a row of Rows() to its handler, so each must be unique.
enum FrameCommand {
    kFirstFrame = 32785,
    kPreviousFrame = 32777,
    kNextFrame = 32778,
    kLastFrame = 32786,
    kGoToFrame = 6207,
    kAddFrame = 32826,
    kAddGraphicFrame = 6208,
    kCopyFrame = 32824,
    kDuplicateFrame = 6204,
    kDeleteFrame = 6203,
    kSetDefaultTransitions = 6215,
    kAutoTransitions = 6200,
};

// Keeps no frame number of its own; it asks the view for the current one each time.
class FrameCommands : public ViewPart {
public:
    explicit FrameCommands(CLxeditView& view);

    static std::span<const CommandRow> Rows();

    // Passes the new frame and count on to the delete dialog, if one is open.
    void FrameShown() override;

private:
    void AskForFrame();
    void Add();
    void Copy();
    void Show(int added);  // unless it is none
    void Duplicate();
    void Delete();

    void SetDefaultTransitions();
    void ToggleAutoTransitions();

    CLxeditDoc& m_doc;
    // Null until Delete() makes the dialog, and again once it is closed.
    QPointer<CDlgDeleteFrame> m_deleteDialog;
};

}  // namespace designer
