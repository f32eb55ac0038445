/*
 * Asks for a text file, lets the dialog make frames of it in a temporary sequence, and adds these
 * to the document after acceptance.
 */
#include "apps/designer/import_text/text_import.h"

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/import_text/text_import_dialog.h"
#include "apps/designer/view/frame_view.h"

namespace designer {

TextImport::TextImport(CLxeditView& view) : m_view(view) {
    view.Handle(
        kImportText, [this] { Import(); }, platform::EnabledIf([this] { return m_view.IsFree(); }));
}

void TextImport::AddCommands(platform::Commands& commands) {
    commands.Add({{kImportText, "&Text...", "Ctrl+Shift+F10", "Make frames of a text file"}});
}

void TextImport::Import() {
    m_view.FinishEdit();
    const CLxeditDoc& document = m_view.Sequence();
    // Comes before the question for a file, so that nobody chooses one for a document that is
    // full.
    if (!HasRoomFor(document, "import from a text file")) return;
    const auto source = AskForText(m_view.window());
    if (!source) return;
    const auto captured = CreateTempSequence(document);
    if (!captured) return;
    CDlgTextImportControl dialog(*source, m_view.Bench(), document, *captured, m_view.window());
    // Captured frames reach the document here and not in the dialog, so closing it without OK
    // leaves the document as it was.
    if (dialog.exec() == QDialog::Accepted && AddFramesFromSequence(m_view, *captured, ArrivingHeaders::Default) > 0)
        m_view.GoTo(m_view.CurrentFrame() + 1);
}

}  // namespace designer
