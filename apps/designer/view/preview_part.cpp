/*
 * Plays a view's sequence in place of its frame and answers the commands that start, limit, pause
 * and stop this. Start notes the frame on show, has the sequence begin and then sets the preview
 * going; its pictures reach the view through ShowPreview, and its end runs the same Stop as the
 * command does. IsOn is true from start to end, while m_isShown is false during a pause.
 */
#include "apps/designer/view/preview_part.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <utility>

#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/view/frame_view.h"
#include "apps/designer/view/preview_range_dialog.h"

namespace designer {

using namespace platform;

PreviewPart::PreviewPart(CLxeditView& view)
    : ViewPart(view),
      m_preview(
          m_liveData, [this] { m_view.ShowPreview(m_preview); }, [this] { Stop(); }) {
    const auto isFree = [this] { return m_view.IsFree(); };
    const auto canPause = [this](CommandState& state) {
        state.isEnabled = IsOn();
        state.isChecked = IsOn() && !m_isShown;
    };
    // Play stays enabled during a preview and begins it anew, whereas the range cannot be asked
    // for until it is over. Without a preview, Stop falls back to the move tool.
    view.Handle({
        {kPreview, [this] { Start(); }, EnabledIf(isFree)},
        {kPreviewRange, [this] { AskForRange(); }, EnabledIf([=, this] { return isFree() && !IsOn(); })},
        {kStopPreview, [this] { IsOn() ? Stop() : m_view.Bench().ChooseTool(kToolMove); }, EnabledIf(isFree)},
        {kPausePreview, [this] { Pause(); }, canPause},
    });
}

std::span<const CommandRow> PreviewPart::Rows() {
    static constexpr CommandRow kRows[] = {
        {kPreview, "Previe&w", "F5", "Play the sequence as a sign does", "Preview (F5)",
         "<path d='M4.5 2.5v11l8.5-5.5z'/>"},
        {kPreviewRange, "Preview Ran&ge...", "Ctrl+Alt+R", "Play some of the frames again and again",
         "Preview Range (Ctrl+Alt+R)", "<path d='M5.5 5v6l5-3zM1.5 3v10M14.5 3v10'/>"},
        {kPausePreview, "Pa&use Preview", "", "Halt the preview, or let it go on", "Pause",
         "<path d='M5.5 3v10M10.5 3v10' stroke-width='2'/>"},
        {kStopPreview, "S&top Preview", "Esc", "End the preview; without one, end what is being drawn", "Stop (Esc)",
         "<path d='M3.5 3.5h9v9h-9z'/>"},
    };
    return kRows;
}

PreviewPart::~PreviewPart() {
    // The sequence was given m_preview by BeginPreview, so it has to be told before that member is
    // destroyed.
    if (IsOn()) Stop();
}

void PreviewPart::Start(const std::optional<FrameRange>& part) {
    // A restart keeps the frame from before the first start: begun at 1, paused at 3 and started
    // again, it still returns to 1.
    const int frame = IsOn() ? m_frame : m_view.CurrentFrame();
    if (!m_view.Sequence().BeginPreview(m_preview, part)) return;
    m_frame = frame;
    m_isShown = true;
    WatchWindows();
    m_preview.Go(m_view.Bench().settings.skipsFrames);
}

// Nothing plays behind a window that the person has turned to.
void PreviewPart::WatchWindows() {
    // Replacing the object drops its old connection, so a restart does not leave two of them.
    m_watcher = std::make_unique<QObject>();
    const auto* window = qobject_cast<QMdiSubWindow*>(m_view.parentWidget());
    if (!window) return;
    QObject::connect(window->mdiArea(), &QMdiArea::subWindowActivated, m_watcher.get(), [this, window] {
        // The signal also comes with null when no window is active any more, so the area is asked
        // which one is current.
        if (IsOn() && window->mdiArea()->currentSubWindow() != window) Stop();
    });
}

void PreviewPart::AskForRange() {
    CDlgPreviewRange dialog(&m_view, m_view.CurrentFrame(), m_view.Sequence().FrameCount());
    if (dialog.exec() == QDialog::Accepted) Start(dialog.Range());
}

void PreviewPart::Pause() {
    m_isShown = !m_isShown;
    if (m_isShown) return m_preview.Go(m_view.Bench().settings.skipsFrames);
    m_preview.Pause();
    // The view goes to the frame of this sequence that was playing, even if the picture came from
    // an included one.
    m_view.EndPreview(static_cast<int>(m_preview.Shown().ownFrame));
}

void PreviewPart::Stop() {
    // Cleared first, because MayLeave refuses any other frame while it is set.
    m_isShown = false;
    m_view.EndPreview(m_frame);
    m_view.Sequence().EndPreview();
}

}  // namespace designer
