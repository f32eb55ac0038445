/*
 * Binds the frame commands of one view to its document: moving through the frames, adding,
 * copying, duplicating and deleting them, and setting the transitions for new ones. Each command
 * is registered with a test that tells whether it can be used or is checked. Changes to the list
 * go through the document; after an insertion the view goes to the new frame, and FrameShown()
 * keeps an open delete dialog in step.
 */
#include "apps/designer/view/frame_commands.h"

#include "apps/designer/document/frame_text.h"
#include "apps/designer/view/frame_view.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/graphic_frame.h"

namespace designer {

using namespace platform;

FrameCommands::FrameCommands(CLxeditView& view) : ViewPart(view), m_doc(view.Sequence()) {
    const auto hasFormer = EnabledIf([this] { return m_view.CurrentFrame() > 1; });
    const auto hasNext = EnabledIf([this] { return m_view.CurrentFrame() < m_doc.FrameCount(); });
    const auto isFree = EnabledIf([this] { return m_view.IsFree(); });
    const auto mayDelete = EnabledIf([this] { return m_view.IsFree() && m_doc.FrameCount() > 1; });
    const auto hasHeader = EnabledIf([this] { return HasPicture(m_doc.Frame(m_view.CurrentFrame())); });
    const auto isAutomatic = CheckedIf([this] { return m_view.Bench().settings.hasAutoTransitions; });
    view.Handle({
        {kFirstFrame, [this] { m_view.GoTo(1); }, hasFormer},
        {kPreviousFrame, [this] { m_view.GoTo(m_view.CurrentFrame() - 1); }, hasFormer},
        {kNextFrame, [this] { m_view.GoTo(m_view.CurrentFrame() + 1); }, hasNext},
        {kLastFrame, [this] { m_view.GoTo(m_doc.FrameCount()); }, hasNext},
        {kGoToFrame, [this] { AskForFrame(); }, isFree},
        {kAddFrame, [this] { Add(); }, isFree},
        {kAddGraphicFrame, [this] { Add(); }, isFree},
        {kCopyFrame, [this] { Copy(); }, isFree},
        {kDuplicateFrame, [this] { Duplicate(); }, isFree},
        {kDeleteFrame, [this] { Delete(); }, mayDelete},
        {kSetDefaultTransitions, [this] { SetDefaultTransitions(); }, hasHeader},
        {kAutoTransitions, [this] { ToggleAutoTransitions(); }, isAutomatic},
    });
}

std::span<const CommandRow> FrameCommands::Rows() {
    // Static, so that the returned span stays valid after the call.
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
    // The cast isn't checked: the command is enabled only while HasPicture() holds for this frame.
    const tag_LX_GRP_HDR& header = *static_cast<CLxGphFrame*>(m_doc.Frame(m_view.CurrentFrame()))->GphHdr();
    m_view.Bench().settings.Change([&](EditorSettings& settings) { settings.defaultHeader = header; });
}

void FrameCommands::ToggleAutoTransitions() {
    m_view.Bench().settings.Change([](EditorSettings& settings) { settings.hasAutoTransitions ^= true; });
}

void FrameCommands::AskForFrame() {
    CDlgGoToFrame dialog(&m_view, m_view.CurrentFrame(), m_doc.FrameCount());
    // The same number is no move, so edits at hand are left alone. CarryTo() doesn't clamp its
    // argument; the dialog has already refused numbers outside 1 to the frame count.
    if (dialog.exec() == QDialog::Accepted && dialog.Frame() != m_view.CurrentFrame()) m_view.CarryTo(dialog.Frame());
}

void FrameCommands::Add() {
    // Frames count from 1, and the new one goes behind the current: from frame 3 it becomes frame
    // 4.
    Show(m_doc.InsertFrame(FourCC("grp "), m_view.CurrentFrame() + 1));
}

void FrameCommands::Copy() {
    Show(m_doc.InsertFrameCopy(m_view.CurrentFrame(), m_view.CurrentFrame() + 1));
}

void FrameCommands::Show(int added) {
    // Zero or less means that nothing was put in, and the view stays where it is.
    if (added > 0) m_view.GoTo(added);
}

void FrameCommands::Duplicate() {
    // Asked before the dialog opens, as a full sequence can't take even one more copy.
    if (m_doc.FrameCount() >= CLxSequenceFile::kMaxFrames)
        return Warn(
            "Cannot duplicate any frames because the frame\nlimit will be exceeded. Delete some frames and try again.");
    CDlgDuplicateFrame dialog(&m_view, m_view.CurrentFrame(), m_doc.FrameCount());
    if (dialog.exec() == QDialog::Accepted) m_doc.DuplicateFrames(dialog.Wanted());
}

void FrameCommands::Delete() {
    if (!m_deleteDialog) {
        // The dialog doesn't block the window, so a sequence may be playing when its button is
        // pressed; the `||` then skips the removal. Skipping on the last frame stays there, as
        // GoTo() clamps.
        m_deleteDialog = new CDlgDeleteFrame(
            &m_view, [this](int first, int last) { m_doc.IsPlaying() || m_doc.RemoveFrames(first, last); },
            [this] { m_view.GoTo(m_view.CurrentFrame() + 1); });
        // The dialog deletes itself on closing, which sets the QPointer to null; the next Delete()
        // makes a new one.
        m_deleteDialog->setAttribute(Qt::WA_DeleteOnClose);
        // Gives the new dialog the current frame and count at once, as it starts with a range of 1
        // to 1.
        FrameShown();
    }
    m_deleteDialog->show();
    m_deleteDialog->activateWindow();
}

}  // namespace designer
