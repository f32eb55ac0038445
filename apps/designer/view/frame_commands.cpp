#include "apps/designer/view/frame_commands.h"

#include "apps/designer/command_numbers.h"
#include "apps/designer/document/frame_text.h"
#include "apps/designer/view/frame_view.h"
#include "libs/datafile/graphic_frame.h"
#include "platform/base/prompt.h"

namespace designer {

using namespace platform;

FrameCommands::FrameCommands(CLxeditView& view) : m_view(view), m_doc(view.Sequence()) {
    const auto current = [this] { return m_view.CurrentFrame(); };
    const auto hasFormer = EnabledIf([=] { return current() > 1; });
    const auto hasNext = EnabledIf([=, this] { return current() < m_doc.FrameCount(); });
    const auto isFree = EnabledIf([this] { return m_view.IsFree(); });
    const auto go = [&](int command, auto target, const CommandUpdate& update) {
        view.Handle(
            command, [=, this] { m_view.GoTo(target()); }, update);
    };
    go(
        kFirstFrame, [] { return 1; }, hasFormer);
    go(
        kPreviousFrame, [=] { return current() - 1; }, hasFormer);
    go(
        kNextFrame, [=] { return current() + 1; }, hasNext);
    go(
        kLastFrame, [this] { return m_doc.FrameCount(); }, hasNext);
    view.Handle(
        kGoToFrame, [this] { AskForFrame(); }, isFree);

    const auto show = [this](int added) {
        if (added > 0) m_view.GoTo(added);
    };
    for (int command : {kAddFrame, kAddGraphicFrame}) {
        view.Handle(
            command, [=, this] { show(m_doc.InsertFrame(FourCC("grp "), current() + 1)); }, isFree);
    }
    view.Handle(
        kCopyFrame, [=, this] { show(m_doc.InsertFrameCopy(current(), current() + 1)); }, isFree);
    view.Handle(
        kDuplicateFrame, [this] { Duplicate(); }, isFree);
    view.Handle(
        kDeleteFrame, [this] { Delete(); }, EnabledIf([this] { return m_view.IsFree() && m_doc.FrameCount() > 1; }));

    const auto setDefault = [=, this] {
        const tag_LX_GRP_HDR& header = *static_cast<CLxGphFrame*>(m_doc.Frame(current()))->GphHdr();
        m_view.Bench().settings.Change([&](EditorSettings& settings) { settings.defaultHeader = header; });
    };
    view.Handle(kSetDefaultTransitions, setDefault,
                EnabledIf([=, this] { return HasPicture(m_doc.Frame(current())); }));
}

void FrameCommands::FrameShown() {
    if (m_deleteDialog) m_deleteDialog->SetRange(m_view.CurrentFrame(), m_doc.FrameCount());
}

void FrameCommands::AskForFrame() {
    CDlgGoToFrame dialog(&m_view, m_view.CurrentFrame(), m_doc.FrameCount());
    if (dialog.exec() == QDialog::Accepted && dialog.Frame() != m_view.CurrentFrame()) m_view.CarryTo(dialog.Frame());
}

void FrameCommands::Duplicate() {
    if (m_doc.FrameCount() >= CLxSequenceFile::kMaxFrames) {
        Ask({"Cannot duplicate any frames because the frame\nlimit will be exceeded. Delete some frames and try again.",
             "", PromptIcon::Warning});
        return;
    }
    CDlgDuplicateFrame dialog(&m_view, m_view.CurrentFrame(), m_doc.FrameCount());
    if (dialog.exec() == QDialog::Accepted) m_doc.DuplicateFrames(dialog.Wanted());
}

void FrameCommands::Delete() {
    if (!m_deleteDialog) {
        m_deleteDialog = new CDlgDeleteFrame(
            &m_view, [this](int first, int last) { m_doc.IsPlaying() || m_doc.RemoveFrames(first, last); },
            [this] { m_view.GoTo(m_view.CurrentFrame() + 1); });
        m_deleteDialog->setAttribute(Qt::WA_DeleteOnClose);
        FrameShown();
    }
    m_deleteDialog->show();
    m_deleteDialog->activateWindow();
}

}  // namespace designer
