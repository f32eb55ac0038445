#include "apps/designer/export/export_part.h"

#include "apps/designer/command_numbers.h"
#include "apps/designer/export/rate_dialog.h"
#include "apps/designer/export/still_images_dialog.h"
#include "apps/designer/view/frame_view.h"
#include "apps/designer/view/preview_part.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/window/prompts.h"

namespace designer {

using namespace platform;

// The service has time to answer while the person chooses.
ServiceData& ExportPart::LiveData() {
    ServiceData& live = m_view.Part<PreviewPart>()->LiveData();
    live.Refresh();
    return live;
}

ExportPart::ExportPart(CLxeditView& view) : m_view(view) {
    const auto isFree = EnabledIf([&view] { return view.IsFree(); });
    view.Handle(
        kExportAvi, [this] { ExportFilm(); }, isFree);
    view.Handle(
        kExportStillImages,
        [&view, this] {
            view.FinishEdit();
            CDlgExportStillImages(&view, view.Sequence(), view.CurrentFrame(), LiveData()).exec();
        },
        isFree);
}

void ExportPart::AddCommands(Commands& commands) {
    commands.Add({
        {kExportAvi, "Export as &AVI...", "", "Write the sequence as a film"},
        {kExportStillImages, "Export as &Still Images...", "", "Write frames as picture files"},
    });
}

void ExportPart::FillMenu(QMenu& menu, Commands& commands) {
    commands.AddTo(menu, {kExportAvi, kExportStillImages});
}

// Whatever ends it early leaves what was there before, except the person: then the film ends there, and can be seen.
void ExportPart::ExportFilm() {
    m_view.FinishEdit();
    CLxeditDoc& document = m_view.Sequence();
    const ServiceData& data = LiveData();
    CDlgExportRate rate(&m_view);
    if (rate.exec() != QDialog::Accepted) return;
    const std::string& own = document.Path();
    const auto path = AskForFile({.kind = FileQuestion::Save,
                                  .title = "Export as AVI",
                                  .path = own.substr(0, own.size() - ExtensionOf(own).size()) + ".avi",
                                  .extension = ".avi",
                                  .filters = {{".AVI (Windows Audio Video)", "*.avi"}}},
                                 &m_view);
    if (!path) return;

    Error error = 0;
    StillServiceData live = data.AsItIs();
    document.Read("Export as AVI", [&](CLxSequenceFile& file, Progress& progress) {
        const auto goesOn = [&](int frame) {
            return progress.Report(frame, file.FrameCount(), Format("Frame %d", frame));
        };
        error = WriteWhole(
            *path, [&](File& film) { return WriteFilm(file, own, live, rate.Kind(), film.Descriptor(), goesOn); });
    });
    if (error) TellFailure(*path, error);
}

}  // namespace designer
