/*
 * Fills a temporary sequence in a dialog and adds its frames to the document after acceptance.
 */
#include "apps/designer/import_template/template_import.h"

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/import_template/template_dialog.h"
#include "apps/designer/view/frame_view.h"

namespace designer {

TemplateImport::TemplateImport(CLxeditView& view) : m_view(view) {
    view.Handle(
        kImportTemplate, [this] { Import(); }, platform::EnabledIf([this] { return m_view.IsFree(); }));
}

void TemplateImport::AddCommands(platform::Commands& commands) {
    commands.Add({{kImportTemplate, "Te&mplate", "Ctrl+Shift+F11", "Make frames of several pictures each"}});
}

void TemplateImport::Import() {
    m_view.FinishEdit();
    const CLxeditDoc& document = m_view.Sequence();
    // Asked before the temporary sequence exists, so that a full document ends the command without
    // a dialog.
    if (!HasRoomFor(document, "import from other images")) return;
    const auto made = CreateTempSequence(document);
    if (!made) return;
    CDlgImportTemplate dialog(*made, FreeFrames(document), m_view.window());
    // Nothing is added after Cancel. The view moves on by one if at least one frame came in;
    // otherwise it stays where it was.
    if (dialog.exec() == QDialog::Accepted && AddFramesFromSequence(m_view, *made, ArrivingHeaders::Default) > 0)
        m_view.GoTo(m_view.CurrentFrame() + 1);
}

}  // namespace designer
