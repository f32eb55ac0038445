/*
 * Offers three ways to export a sequence and runs them as commands, which are enabled while the
 * view is free. They finish the edit in progress before they hand the sequence on, so that it is
 * part of what is written. Still images go to a dialog with the document itself; the film and the
 * older format work from a snapshot.
 */
#include "apps/designer/export/export_part.h"

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/export/rate_dialog.h"
#include "apps/designer/export/still_images_dialog.h"
#include "apps/designer/fetch/export_dialog.h"
#include "apps/designer/fetch/fetch_source.h"
#include "apps/designer/view/frame_view.h"
#include "apps/designer/view/preview_part.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"

namespace designer {

using namespace platform;

// The service has time to answer while the person chooses.
ServiceData& ExportPart::LiveData() {
    ServiceData& live = m_view.Part<PreviewPart>()->LiveData();
    live.Refresh();
    return live;
}

ExportPart::ExportPart(CLxeditView& view) : ViewPart(view) {
    const auto isFree = EnabledIf([&view] { return view.IsFree(); });
    // The handlers hold this part and the view without owning them, so both must live as long as
    // commands can arrive.
    view.Handle({
        {kExportAvi, [this] { ExportFilm(); }, isFree},
        {kExportStillImages, [this] { ExportStillImages(); }, isFree},
        {kExportOlder, [this] { ExportOlder(); }, isFree},
    });
}

std::span<const CommandRow> ExportPart::Rows() {
    // The span that is returned points at these rows, so they must be static.
    static constexpr CommandRow kRows[] = {
        {kExportAvi, "Export as &AVI...", "", "Write the sequence as a film"},
        {kExportStillImages, "Export as &Still Images...", "", "Write frames as picture files"},
        {kExportOlder, "&Export as Orvan Sequence...", "", "Write frames for signs of the older generation",
         "Export as Orvan Sequence",
         "<path d='M13.5 8.5v-6h-12v11h6M1.500 5.500h12M4.500 2.500v3M7.500 2.500v3M10.500 2.500v3'/>"
         "<path d='M10 13h4.500M12.500 11l2 2-2 2'/>"},
    };
    return kRows;
}

void ExportPart::ExportStillImages() {
    m_view.FinishEdit();
    CDlgExportStillImages(&m_view, m_view.Sequence(), m_view.CurrentFrame(), LiveData()).exec();
}

void ExportPart::ExportOlder() {
    // The path is asked for first: a person who cancels here keeps the edit unfinished.
    const std::string path = AskForOlderSequence(FileQuestion::Save, &m_view);
    if (path.empty()) return;
    m_view.FinishEdit();
    if (auto snapshot = CreateSnapshot(m_view.Sequence())) CDlgExportControl(&m_view, std::move(snapshot), path).exec();
}

// Whatever ends it early leaves what was there before, except the person: then the film ends there, and can be seen.
void ExportPart::ExportFilm() {
    m_view.FinishEdit();
    CLxeditDoc& document = m_view.Sequence();
    // Fetched before the two questions, to give the refresh their time. It is a reference; the
    // values are copied when the writer is made, after both answers.
    const ServiceData& data = LiveData();
    CDlgExportRate rate(&m_view);
    if (rate.exec() != QDialog::Accepted) return;
    const std::string own = document.Path();
    const auto path = AskForFile({.kind = FileQuestion::Save,
                                  .title = "Export as AVI",
                                  .path = own.substr(0, own.size() - ExtensionOf(own).size()) + ".avi",
                                  .extension = ".avi",
                                  .filters = {{".AVI (Windows Audio Video)", "*.avi"}}},
                                 &m_view);
    if (!path) return;

    // The writer below captures by value, and a shared pointer lets its copies hold one snapshot.
    const std::shared_ptr<CLxSequenceFile> snapshot = CreateSnapshot(document);
    if (!snapshot) return;
    // It is mutable because WriteFilm moves the clock in its copy of the live data; the data of
    // the preview stays as it is.
    const auto write = [=, file = *path, kind = rate.Kind(), live = data.AsItIs()](Progress& progress) mutable {
        // Reports the frame for the progress window, and its answer tells WriteFilm whether to go
        // on.
        const auto goesOn = [&](int frame) {
            return progress.Report(frame, snapshot->FrameCount(), Format("Frame %d", frame));
        };
        return WriteWhole(file,
                          [&](File& film) { return WriteFilm(*snapshot, own, live, kind, film.Descriptor(), goesOn); });
    };
    // Where the run gives no result, 0 stands for it and no failure is told.
    const Error error = RunWithProgress(&m_view, "Export as AVI", write).value_or(0);
    if (error) TellFailure(*path, error);
}

}  // namespace designer
