#include "apps/designer/view/frame_commands.h"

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

    view.Handle(
        kSetDefaultTransitions, [this] { SetDefaultTransitions(); },
        EnabledIf([=, this] { return HasPicture(m_doc.Frame(current())); }));
    view.Handle(
        kAutoTransitions,
        [this] {
            m_view.Bench().settings.Change([](EditorSettings& settings) { settings.hasAutoTransitions ^= true; });
        },
        CheckedIf([this] { return m_view.Bench().settings.hasAutoTransitions; }));
}

std::span<const CommandRow> FrameCommands::Rows() {
    static constexpr CommandRow kRows[] = {
        {kFirstFrame, "&First Frame", "Ctrl+Alt+Home", "Go to the first frame", "First Frame (Ctrl+Alt+Home)",
         "<path d='M3.5 3v10M12.5 3.5v9l-6-4.5z'/>"},
        {kPreviousFrame, "&Previous Frame", "F11", "Go to the frame before", "Previous Frame (F11)",
         "<path d='M11 3.5v9l-6-4.5z'/>"},
        {kNextFrame, "&Next Frame", "F12", "Go to the next frame", "Next Frame (F12)", "<path d='M5 3.5v9l6-4.5z'/>"},
        {kLastFrame, "&Last Frame", "Ctrl+Alt+End", "Go to the last frame", "Last Frame (Ctrl+Alt+End)",
         "<path d='M12.5 3v10M3.5 3.5v9l6-4.5z'/>"},
        {kGoToFrame, "G&o to Frame...", "Ctrl+Alt+F", "Go to a frame by its number"},
        {kAddFrame, "&Add", "Ctrl+A", "Insert a graphic frame after this one", "Insert Graphic Frame (Ctrl+A)",
         "<path d='M11.5 7.5v-5h-10v9h6M11.5 9.5v6M8.5 12.5h6'/>"},
        {kAddGraphicFrame, "&Graphic Frame", "", "Insert a frame to draw on"},
        {kCopyFrame, "&Copy", "Ctrl+Shift+D", "Insert a copy of this frame after it", "Copy Frame (Ctrl+Shift+D)",
         "<path d='M1.5 2.5h9v7h-9zM13.5 5.5v8h-9'/>"},
        {kDuplicateFrame, "Duplicat&e...", "Ctrl+D", "Insert copies of frames"},
        {kDeleteFrame, "&Delete...", "Ctrl+Del", "Delete frames", "Delete Frame (Ctrl+Del)",
         "<path d='M11.5 7.5v-5h-10v9h6M9.5 10.5l4 4M13.5 10.5l-4 4'/>"},
        {kSetDefaultTransitions, "&Set Transitions as Default", "", "New frames come, stay and go like this one"},
        {kAutoTransitions, "Auto &Transitions", "", "New frames enter with an effect chosen by chance"},
    };
    return kRows;
}

void FrameCommands::FrameShown() {
    if (m_deleteDialog) m_deleteDialog->SetRange(m_view.CurrentFrame(), m_doc.FrameCount());
}

void FrameCommands::SetDefaultTransitions() {
    const tag_LX_GRP_HDR& header = *static_cast<CLxGphFrame*>(m_doc.Frame(m_view.CurrentFrame()))->GphHdr();
    m_view.Bench().settings.Change([&](EditorSettings& settings) { settings.defaultHeader = header; });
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
