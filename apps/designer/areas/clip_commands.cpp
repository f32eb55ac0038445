/*
 * Moves areas of bulbs through the clipboard. Copy, Cut and Duplicate all start with
 * PutOnClipboard(), and the latter two go on only when it succeeds. Paste and Duplicate end in
 * PasteBlock(), which makes the clip a live block at the caret.
 */
#include "apps/designer/areas/clip_commands.h"

#include <QClipboard>
#include <QGuiApplication>

#include "apps/designer/areas/bulb_clip.h"
#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/view/frame_view.h"
#include "platform/base/prompt.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

ClipCommands::ClipCommands(CLxeditView& view) : ViewPart(view) {
    const auto canCopy = [this] {
        const uint32_t tool = m_view.Bench().tools.tool;
        return (tool == kToolMove || tool == kToolBlock) && !m_view.Area().IsEmpty() && m_view.Bulbs().bulbs;
    };
    // Cut and Duplicate change the frame, so they also need leave to draw. canCopy is captured by
    // value because the handlers outlive this constructor.
    const auto canCut = [=, this] { return canCopy() && m_view.CanDraw(); };
    const auto canPaste = [this] { return m_view.CanDraw() && CanPaste(); };
    view.Handle({
        {kEditCopy, [this] { Copy(); }, EnabledIf(canCopy)},
        {kEditCut, [this] { Cut(); }, EnabledIf(canCut)},
        {kEditPaste, [this] { Paste(); }, EnabledIf(canPaste)},
        {kDuplicateArea, [this] { Duplicate(); }, EnabledIf(canCut)},
    });
}

std::span<const CommandRow> ClipCommands::Rows() {
    static constexpr CommandRow kRows[] = {
        {kDuplicateArea, "&Duplicate", "Ctrl+U", "Make a copy of what is selected"},
    };
    return kRows;
}

// The clipboard becomes the owner of the data, hence release(). It is then asked for the formats
// again, as setting them reports no failure.
bool ClipCommands::PutOnClipboard() {
    QClipboard* clipboard = QGuiApplication::clipboard();
    clipboard->setMimeData(MakeClip(m_view.BulbsWithText(), m_view.Area(), m_view.Picture()).release());
    if (HasClip(clipboard->mimeData())) return true;
    Ask({"Unable to set CF_LXDATA data"});
    return false;
}

void ClipCommands::Copy() {
    PutOnClipboard();
}

// This goes by way of the clipboard, so whatever was there before is replaced.
void ClipCommands::Duplicate() {
    if (PutOnClipboard()) Paste();
}

void ClipCommands::Cut() {
    if (!PutOnClipboard()) return;
    // The fill is made before FinishEdit(), while Area() still tells what was selected.
    auto dark = FilledArea(m_view.Area(), m_view.Bench().palette.Slot(0));
    m_view.FinishEdit();  // nothing stays selected
    m_view.Apply(std::move(dark));
}

void ClipCommands::Paste() {
    if (const auto clip = ReadClip(QGuiApplication::clipboard()->mimeData())) PasteBlock(m_view, *clip);
}

// The block is given the colour format of the receiving sequence, which may differ from that of
// the clip.
void PasteBlock(CLxeditView& view, const BulbClip& clip) {
    if (view.Bench().tools.tool != kToolBlock) view.Bench().ChooseTool(kToolBlock);
    auto block = std::make_unique<CLxClipboardEdit>(clip.frame, clip.area, view.Sequence().Layout().color);
    block->StartAt(PointOf(view.Caret()));
    view.BeginBlock(std::move(block));
    view.ScrollTo({view.Caret(), QSize(1, 1)});
}

}  // namespace designer
