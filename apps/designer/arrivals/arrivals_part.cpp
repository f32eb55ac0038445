/*
 * Runs the commands that insert frames made from texts, pictures or sequences. Each one gets its
 * source, then calls BringFrames() with a function that shows a dialog over a temporary sequence.
 * The dialog fills that sequence, and its answer decides whether the frames go into the document
 * and with which headers. Frames of this same sequence are read from a snapshot, not from the
 * document that is to receive them.
 */
#include "apps/designer/arrivals/arrivals_part.h"

#include <utility>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/combine/combine_dialog.h"
#include "apps/designer/fetch/fetch_dialog.h"
#include "apps/designer/import_template/template_dialog.h"
#include "apps/designer/import_text/text_import_dialog.h"
#include "apps/designer/view/frame_view.h"
#include "platform/window/document_window.h"

namespace designer {

using namespace platform;

ArrivalsPart::ArrivalsPart(CLxeditView& view) : ViewPart(view) {
    const struct {
        int command;
        void (ArrivalsPart::*run)();
        const char* what;  // cannot be done without room for frames; null where the person may want them elsewhere
    } commands[] = {
        {kImportText, &ArrivalsPart::ImportText, "import from a text file"},
        {kImportTemplate, &ArrivalsPart::ImportTemplate, "import from other images"},
        {kImportOlderSequence, &ArrivalsPart::ImportOlderSequence, "import from a ORVAN sequence"},
        {kFetchFromOther, &ArrivalsPart::FetchFromOther, "fetch frames"},
        {kFetchFromThis, &ArrivalsPart::FetchFromThis, "fetch frames"},
        {kCombineFromOther, &ArrivalsPart::CombineFromOther, nullptr},
        {kCombineFromThis, &ArrivalsPart::CombineFromThis, nullptr},
    };
    for (const auto& [command, run, what] : commands) {
        // The command and its text are copied into the handler, because the table is gone when the
        // constructor returns.
        const auto runWithRoom = [this, run = run, what = what] {
            // The live edit ends before room is counted and before a dialog reads the sequence.
            m_view.FinishEdit();
            // HasRoomFor() warns by itself, so a full sequence needs no more handling here.
            if (!what || HasRoomFor(m_view.Sequence(), what)) (this->*run)();
        };
        view.Handle(command, runWithRoom, EnabledIf([this] { return m_view.IsFree(); }));
    }
}

std::span<const CommandRow> ArrivalsPart::Rows() {
    static constexpr CommandRow kRows[] = {
        {kImportText, "&Text...", "Ctrl+Shift+F10", "Make frames of a text file", "Import Text (Ctrl+Shift+F10)",
         "<path d='M13.5 8.5v-6h-12v11h6M4 5.500h7M4 8h5M4 10.500h3M15 13h-4.500M12.500 11l-2 2 2 2'/>"},
        {kImportTemplate, "Te&mplate", "Ctrl+Shift+F11", "Make frames of several pictures each"},
        {kImportOlderSequence, "&ORVAN Sequence...", "", "Insert frames of a sequence of the older generation"},
        {kFetchFromOther, "From &Other...", "", "Insert frames of another sequence"},
        {kFetchFromThis, "From &This...", "", "Insert frames of this sequence, placed and stretched anew"},
        {kCombineFromOther, "From &Other...", "", "Lay frames of other sequences over each other"},
        {kCombineFromThis, "From &This...", "", "Lay frames of this sequence over each other, or over those of others"},
    };
    return kRows;
}

// --- Out of texts and pictures

void ArrivalsPart::ImportText() {
    // The text is asked for before BringFrames(), so giving up here creates no temporary sequence.
    const auto source = AskForText(m_view.window());
    if (!source) return;
    BringFrames(m_view, [&](CLxTempSequence& made) {
        CDlgTextImportControl dialog(*source, m_view.Bench(), m_view.Sequence(), made, m_view.window());
        return TakenIn(dialog, ArrivingHeaders::Default);
    });
}

void ArrivalsPart::ImportTemplate() {
    BringFrames(m_view, [&](CLxTempSequence& made) {
        // The dialog is told how many frames still fit, since one import can make many.
        CDlgImportTemplate dialog(made, FreeFrames(m_view.Sequence()), m_view.window());
        return TakenIn(dialog, ArrivingHeaders::Default);
    });
}

// --- Out of sequences

void ArrivalsPart::ImportOlderSequence() {
    Fetch(AskForOlderSequence(FileQuestion::Open, &m_view));
}

void ArrivalsPart::FetchFromOther() {
    Fetch(AskForFetchSource("", &m_view));
}

// The path of the document goes along, because the snapshot itself lies in a temporary file.
// Without a snapshot nothing happens.
void ArrivalsPart::FetchFromThis() {
    if (auto snapshot = CreateSnapshot(m_view.Sequence())) Fetch({m_view.Sequence().Path(), std::move(snapshot)});
}

void ArrivalsPart::Fetch(const std::string& path) {
    if (path.empty()) return;
    // A source that could not be opened has no file, and the command ends there.
    if (FetchSource source = OpenFetchSource(path, &m_view); source.file) Fetch(std::move(source));
}

void ArrivalsPart::Fetch(FetchSource source) {
    BringFrames(m_view, [&](CLxTempSequence& made) {
        // The source is moved into the dialog, which is fine as BringFrames() calls this function
        // at most once.
        CDlgFetchControl dialog(&m_view, made, std::move(source));
        return TakenIn(dialog, ArrivingHeaders::Own);
    });
}

void ArrivalsPart::CombineFromThis() {
    if (auto snapshot = CreateSnapshot(m_view.Sequence())) Combine(std::move(snapshot));
}

// An empty snapshot means that the frames come from other sequences. The dialog can end in two
// ways: the frames go into this document, or they have been saved as a new sequence.
void ArrivalsPart::Combine(std::shared_ptr<CLxSequenceFile> snapshot) {
    // Declared out here because the dialog is gone by the time the path is used.
    std::string other;  // where they were saved
    BringFrames(m_view, [&](CLxTempSequence& made) {
        CDlgCombineFrames dialog(&m_view, m_view.Sequence(), made, std::move(snapshot));
        const TakenFrames taken = TakenIn(dialog, ArrivingHeaders::Own);
        other = dialog.NewSequence();
        // With a new sequence nothing is reported as taken, so BringFrames() adds no frames here
        // as well.
        return other.empty() ? taken : std::nullopt;
    });
    // The new sequence is opened only after BringFrames() is done with the view and its temporary
    // file. The cast relies on the view standing in a DocumentWindow.
    if (!other.empty()) static_cast<DocumentWindow*>(m_view.window())->OpenDocument(other);
}

}  // namespace designer
