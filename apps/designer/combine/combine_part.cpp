#include "apps/designer/combine/combine_part.h"

#include "apps/designer/combine/combine_dialog.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/view/frame_view.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "platform/base/prompt.h"
#include "platform/window/document_window.h"

namespace designer {

using namespace platform;

namespace {

// Gives its path. The person may choose another one where it cannot be written.
std::string SaveAsNew(CLxeditView& view, CLxTempSequence& made) {
    const CLxeditDoc& document = view.Sequence();
    const SLxBulbLayout& sign = document.Layout();
    for (;;) {
        CLxCmnDlgFileSel dialog(&view);
        dialog.SetMode(LX_FILE_SAVE_AS);
        dialog.SetType(LX_FILE_SEQUENCE);
        dialog.SetSignParams(sign.rows, sign.columns, sign.color, document.PixelTech());
        dialog.SetPath(document.Path());
        dialog.SetShowSignDirOnly(true);
        const std::string chosen = dialog.DoFileSelection();
        if (chosen.empty() || made.UpdateAs(chosen)) return chosen;
        Ask({made.GetPtrToErrorString(), "Update Error", PromptIcon::Warning});
    }
}

}  // namespace

CombinePart::CombinePart(CLxeditView& view) : m_view(view) {
    const auto isFree = EnabledIf([&view] { return view.IsFree(); });
    view.Handle(
        kCombineFromOther, [this] { Combine({}, {}); }, isFree);
    view.Handle(
        kCombineFromThis, [this] { CombineFromThis(); }, isFree);
}

void CombinePart::AddCommands(Commands& commands) {
    commands.Add({
        {kCombineFromOther, "From &Other...", "", "Lay frames of other sequences over each other"},
        {kCombineFromThis, "From &This...", "", "Lay frames of this sequence over each other, or over those of others"},
    });
}

void CombinePart::FillMenu(QMenu& menu, Commands& commands) {
    commands.AddTo(menu, {kCombineFromOther, kCombineFromThis});
}

void CombinePart::CombineFromThis() {
    m_view.FinishEdit();
    if (auto snapshot = CreateSnapshot(m_view.Sequence())) Combine(std::move(snapshot), m_view.Sequence().Path());
}

void CombinePart::Combine(std::shared_ptr<CLxSequenceFile> sequence, const std::string& path) {
    m_view.FinishEdit();
    const auto made = CreateTempSequence(m_view.Sequence());
    if (!made) return;
    CDlgCombineFrames dialog(&m_view, *made, std::move(sequence), path);
    if (dialog.exec() != QDialog::Accepted) return;
    if (!dialog.IsNewSequence()) {
        if (AddFramesFromSequence(m_view, *made, ArrivingHeaders::Own) > 0) m_view.GoTo(m_view.CurrentFrame() + 1);
        return;
    }
    const std::string chosen = SaveAsNew(m_view, *made);
    made->Close();  // or nobody else could edit it
    if (!chosen.empty()) static_cast<DocumentWindow*>(m_view.window())->OpenDocument(chosen);
}

}  // namespace designer
