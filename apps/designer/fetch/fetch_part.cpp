/*
 * Connects the menu commands to the dialogs for fetching and exporting. The three ways to fetch
 * differ in how they get a source, then meet in Fetch(FetchSource), which runs the dialog on a
 * temporary sequence and adds the outcome to the document. Exporting works on a snapshot.
 */
#include "apps/designer/fetch/fetch_part.h"

#include "apps/designer/command_numbers.h"
#include "apps/designer/fetch/export_dialog.h"
#include "apps/designer/fetch/fetch_dialog.h"
#include "apps/designer/view/frame_view.h"

namespace designer {

using namespace platform;

// The commands are enabled while the view is free and its sequence is not playing. Those that
// insert frames also ask HasRoomFor() when they are run, before any file question; exporting adds
// nothing and skips that.
FetchPart::FetchPart(CLxeditView& view) : m_view(view) {
    const auto isFree = EnabledIf([&view] { return view.IsFree() && !view.Sequence().IsPlaying(); });
    const auto whereRoomIs = [&](int command, const char* what, auto run) {
        const auto check = [=, &view] {
            if (HasRoomFor(view.Sequence(), what)) run();
        };
        view.Handle(command, check, isFree);
    };
    whereRoomIs(kFetchFromOther, "fetch frames", [this] { Fetch(AskForFetchSource("", &m_view)); });
    whereRoomIs(kFetchFromThis, "fetch frames", [this] { FetchFromThis(); });
    whereRoomIs(kImportOlderSequence, "import from a ORVAN sequence",
                [this] { Fetch(AskForOlderSequence(FileQuestion::Open, &m_view)); });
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

void FetchPart::FetchFromThis() {
    // Open edits are finished before the snapshot is taken, so that it is made from the finished
    // state.
    m_view.FinishEdit();
    if (auto snapshot = CreateSnapshot(m_view.Sequence())) Fetch({m_view.Sequence().Path(), std::move(snapshot)});
}

void FetchPart::Fetch(const std::string& path) {
    if (path.empty()) return;
    if (FetchSource source = OpenFetchSource(path, &m_view); source.file) Fetch(std::move(source));
}

// `made` is declared before the dialog, which refers to it and must not outlive it. Frames gather
// there, so a rejected dialog leaves the document as it was.
void FetchPart::Fetch(FetchSource source) {
    m_view.FinishEdit();
    const auto made = CreateTempSequence(m_view.Sequence());
    if (!made) return;
    CDlgFetchControl dialog(&m_view, *made, std::move(source));
    // Frames are added just after acceptance, and the view moves on by one if at least one
    // arrived.
    if (dialog.exec() == QDialog::Accepted && AddFramesFromSequence(m_view, *made, ArrivingHeaders::Own) > 0)
        m_view.GoTo(m_view.CurrentFrame() + 1);
}

void FetchPart::ExportOlder() {
    const std::string path = AskForOlderSequence(FileQuestion::Save, &m_view);
    // A cancelled question ends the command before any edit is finished or snapshot made.
    if (path.empty()) return;
    m_view.FinishEdit();
    if (const auto snapshot = CreateSnapshot(m_view.Sequence())) CDlgExportControl(&m_view, *snapshot, path).exec();
}

}  // namespace designer
