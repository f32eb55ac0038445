/*
 * Offers the two combine commands of a view and takes in what the dialog made. The frames gather
 * in a temporary sequence and reach the document only after the dialog was accepted; if they were
 * saved to a file of their own, that file is opened instead.
 */
#include "apps/designer/combine/combine_part.h"

#include "apps/designer/combine/combine_dialog.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/view/frame_view.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "platform/base/prompt.h"
#include "platform/window/document_window.h"

namespace designer {

using namespace platform;

CombinePart::CombinePart(CLxeditView& view) : m_view(view) {
    const auto isFree = EnabledIf([&view] { return view.IsFree(); });
    view.Handle(
        kCombineFromOther, [this] { Combine(); }, isFree);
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
    // Before the snapshot, so that an edit still under way is part of it. Without a snapshot the
    // dialog does not open.
    m_view.FinishEdit();
    if (auto snapshot = CreateSnapshot(m_view.Sequence())) Combine(std::move(snapshot));
}

void CombinePart::Combine(std::shared_ptr<CLxSequenceFile> snapshot) {
    m_view.FinishEdit();
    const auto made = CreateTempSequence(m_view.Sequence());
    if (!made) return;
    CDlgCombineFrames dialog(&m_view, m_view.Sequence(), *made, std::move(snapshot));
    if (dialog.exec() != QDialog::Accepted) return;
    if (dialog.NewSequence().empty()) {
        // The added frames follow the current one, so the view moves on to the first of them, and
        // stays put if none was added.
        if (AddFramesFromSequence(m_view, *made, ArrivingHeaders::Own) > 0) m_view.GoTo(m_view.CurrentFrame() + 1);
        return;
    }
    made->Close();  // or nobody else could edit it
    static_cast<DocumentWindow*>(m_view.window())->OpenDocument(dialog.NewSequence());
}

}  // namespace designer
