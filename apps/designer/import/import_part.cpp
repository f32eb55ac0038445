#include "apps/designer/import/import_part.h"

#include <algorithm>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/import/acquire_dialog.h"
#include "apps/designer/import/import_dialog.h"
#include "apps/designer/import/scan_dialogs.h"
#include "apps/designer/view/frame_view.h"
#include "common/record_text.h"

namespace designer {

using namespace platform;

namespace {

constexpr int32_t kChimewave = 1;  // a protocol

// Behind the frame on show, and on show itself then: it names the sound that another computer plays.
void AddTxdFrame(CLxeditView& view, std::string_view sound) {
    CLxeditDoc& document = view.Sequence();
    const int number = document.InsertFrame(FourCC("txd "), view.CurrentFrame() + 1);
    if (number < 1) return;
    tag_LX_TXD_FRM& record = *static_cast<CLxTxdFrame*>(document.FrameToEdit(number))->TxdFrame();
    sound = sound.substr(0, sizeof record.data - 1);
    SetFieldText(record.description, sound);
    record.protocol = kChimewave;
    record.byteCount = static_cast<uint16_t>(sound.size());
    std::ranges::copy(sound, reinterpret_cast<char*>(record.data));
    document.Changed(number);
    view.GoTo(number);
}

}  // namespace

ImportPart::ImportPart(CLxeditView& view) : m_view(view) {
    const auto isFree = EnabledIf([&view] { return view.IsFree(); });
    view.Handle(
        kImportImage, [this] { ImportImage(); }, isFree);
    view.Handle(kSelectScanner, [&view] { SelectScanner(&view); });
    view.Handle(
        kScan, [this] { ImportScan(); }, isFree);
    view.Handle(
        kVideoImageReader, [this] { ImportVideo(); }, isFree);
}

void ImportPart::AddCommands(Commands& commands) {
    commands.Add({
        {kImportImage, "&Image / AVI...", "Ctrl+Shift+F9; Ctrl+Alt+F9", "Make frames of a picture or a film"},
        {kSelectScanner, "&Select Source...", "", "Choose a scanner"},
        {kScan, "&Twain...", "", "Make frames of what lies on the scanner"},
        {kVideoImageReader, "&Video Image Reader...", "", "Make frames of what a camera sees"},
    });
}

void ImportPart::ImportImage() {
    m_view.FinishEdit();
    if (!HasRoomFor(m_view.Sequence(), "import from other images")) return;
    const std::string path = AskForPicture(&m_view);
    if (!path.empty()) Import([&](CDlgImportControl& dialog) { return dialog.Open(path); });
}

void ImportPart::ImportScan() {
    m_view.FinishEdit();
    if (!HasRoomFor(m_view.Sequence(), "acquire from the TWAIN source")) return;
    std::optional<Bitmap> picture = Scan(&m_view);
    if (picture) Import([&](CDlgImportControl& dialog) { return dialog.Open(std::move(*picture)), true; });
}

void ImportPart::ImportVideo() {
    CLxeditDoc& document = m_view.Sequence();
    m_view.FinishEdit();
    if (!HasRoomFor(document, "acquire from the VIR")) return;
    const auto made = CreateTempSequence(document);
    if (!made) return;
    const SLxBulbLayout& sign = document.Layout();
    const auto video = OpenVideo({sign.rows, sign.columns, sign.color}, &m_view);
    if (!video) return;
    const bool isTaken =
        CDlgAcquireVideo(&m_view, *made, FreeFrames(document), *video, m_view.Bench().settings.monoColor).exec() ==
        QDialog::Accepted;
    CloseVideo(&m_view);
    if (isTaken && AddFramesFromSequence(m_view, *made, ArrivingHeaders::Own) > 0)
        m_view.GoTo(m_view.CurrentFrame() + 1);
}

void ImportPart::Import(const std::function<bool(CDlgImportControl&)>& open) {
    CLxeditDoc& document = m_view.Sequence();
    const auto made = CreateTempSequence(document);
    if (!made) return;
    CDlgImportControl dialog(&m_view, *made, FreeFrames(document), m_view.Bench().settings);
    if (!open(dialog) || dialog.DoModal() != QDialog::Accepted) return;

    const std::string& sound = dialog.SavedSound();
    if (!sound.empty() && made->FrameCount() > 0) AddTxdFrame(m_view, sound);
    const auto headers = dialog.IsFilm() ? ArrivingHeaders::OwnTimes : ArrivingHeaders::Default;
    if (AddFramesFromSequence(m_view, *made, headers) > 0 && sound.empty()) m_view.GoTo(m_view.CurrentFrame() + 1);
}

}  // namespace designer
