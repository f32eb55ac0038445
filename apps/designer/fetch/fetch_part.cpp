#include "apps/designer/fetch/fetch_part.h"

#include "apps/designer/command_numbers.h"
#include "apps/designer/fetch/export_dialog.h"
#include "apps/designer/fetch/fetch_dialog.h"
#include "apps/designer/view/frame_view.h"
#include "platform/window/prompts.h"

namespace designer {

using namespace platform;

FetchPart::FetchPart(CLxeditView& view) : m_view(view) {
    const auto isFree = EnabledIf([&view] { return view.IsFree() && !view.Sequence().IsPlaying(); });
    view.Handle(
        kFetchFromOther, [this] { Fetch(AskForFetchSource("", &m_view)); }, isFree);
    view.Handle(
        kFetchFromThis, [this] { FetchFromThis(); }, isFree);
    view.Handle(
        kImportOlderSequence, [this] { ImportOlder(); }, isFree);
    view.Handle(
        kExportOlder, [this] { ExportOlder(); }, isFree);
}

void FetchPart::AddCommands(Commands& commands) {
    commands.Add({
        {kFetchFromOther, "From &Other...", "", "Insert frames of another sequence"},
        {kFetchFromThis, "From &This...", "", "Insert frames of this sequence, placed and stretched anew"},
        {kImportOlderSequence, "&ORVAN Sequence...", "", "Insert frames of a sequence of the older generation"},
        {kExportOlder, "&Export as Orvan Sequence...", "", "Write frames for signs of the older generation"},
    });
}

void FetchPart::FillMenu(QMenu& menu, Commands& commands) {
    commands.AddTo(menu, {kFetchFromOther, kFetchFromThis});
}

void FetchPart::ImportOlder() {
    if (!HasRoomFor(m_view.Sequence(), "import from a ORVAN sequence")) return;
    Fetch(AskForOlderSequence(&m_view));
}

void FetchPart::FetchFromThis() {
    m_view.FinishEdit();
    if (auto snapshot = CreateSnapshot(m_view.Sequence())) Fetch({m_view.Sequence().Path(), std::move(snapshot)});
}

void FetchPart::Fetch(const std::string& path) {
    if (path.empty()) return;
    if (FetchSource source = OpenFetchSource(path, &m_view); source.file) Fetch(std::move(source));
}

void FetchPart::Fetch(FetchSource source) {
    m_view.FinishEdit();
    const auto made = CreateTempSequence(m_view.Sequence());
    if (!made) return;
    CDlgFetchControl dialog(&m_view, *made, std::move(source));
    if (dialog.exec() == QDialog::Accepted && AddFramesFromSequence(m_view, *made, ArrivingHeaders::Own) > 0)
        m_view.GoTo(m_view.CurrentFrame() + 1);
}

void FetchPart::ExportOlder() {
    const FileQuestion question{
        .kind = FileQuestion::Save, .extension = "seq", .filters = {{"*.seq  (Orvan Sequence Files) ", "*.seq"}}};
    const std::string path = AskForFile(question, &m_view).value_or("");
    if (path.empty()) return;
    m_view.FinishEdit();
    if (const auto snapshot = CreateSnapshot(m_view.Sequence())) CDlgExportControl(&m_view, *snapshot, path).exec();
}

}  // namespace designer
