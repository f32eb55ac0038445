/*
 * Runs the import commands and brings their frames into the document. Each import first finishes a
 * pending edit and checks for room, then gets its source, and lets a dialog fill a temporary
 * sequence that BringFrames supplies. Files and scans share Import and CDlgImportControl; video
 * has a dialog of its own. What the callback returns tells BringFrames how to treat the frame
 * headers.
 */
#include "apps/designer/import/import_part.h"

#include <algorithm>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/import/acquire_dialog.h"
#include "apps/designer/import/import_dialog.h"
#include "apps/designer/import/scan_dialogs.h"
#include "apps/designer/view/frame_view.h"
#include "common/record_text.h"

namespace designer {

using namespace platform;

namespace {

constexpr int32_t kChimewave = 1;  // a protocol

// It names the sound that another computer plays. The frame on show stays there.
void AddTxdFrame(CLxeditDoc& document, int number, std::string_view sound) {
    // Any number other than the one asked for means that the frame did not go in there, and
    // nothing is written.
    if (document.InsertFrame(FourCC("txd "), number) != number) return;
    tag_LX_TXD_FRM& record = *static_cast<CLxTxdFrame*>(document.FrameToEdit(number))->TxdFrame();
    // Longer names are cut so that at least one byte of the field stays unused.
    sound = sound.substr(0, sizeof record.data - 1);
    SetFieldText(record.description, sound);
    record.protocol = kChimewave;
    // Counts the text alone: "Anthem" gives 6.
    record.byteCount = static_cast<uint16_t>(sound.size());
    std::ranges::copy(sound, reinterpret_cast<char*>(record.data));
    // Reported last, when the record is complete.
    document.Changed(number);
}

}  // namespace

ImportPart::ImportPart(CLxeditView& view) : ViewPart(view) {
    // Select Source goes without this condition, as it makes no frames.
    const auto isFree = EnabledIf([&view] { return view.IsFree(); });
    view.Handle({
        {kImportImage, [this] { ImportImage(); }, isFree},
        {kSelectScanner, [&view] { SelectScanner(&view); }},
        {kScan, [this] { ImportScan(); }, isFree},
        {kVideoImageReader, [this] { ImportVideo(); }, isFree},
    });
}

std::span<const CommandRow> ImportPart::Rows() {
    // Static, because the span that is returned points into this table.
    static constexpr CommandRow kRows[] = {
        {kImportImage, "&Image / AVI...", "Ctrl+Shift+F9; Ctrl+Alt+F9", "Make frames of a picture or a film",
         "Import Image / AVI (Ctrl+Shift+F9)",
         "<path d='M13.5 8.5v-6h-12v11h6M1.5 10.500l3.500-3.500 3 3'/><circle cx='10' cy='5.500' r='1'/>"
         "<path d='M15 13h-4.500M12.500 11l-2 2 2 2'/>"},
        {kSelectScanner, "&Select Source...", "", "Choose a scanner"},
        {kScan, "&Twain...", "", "Make frames of what lies on the scanner"},
        {kVideoImageReader, "&Video Image Reader...", "", "Make frames of what a camera sees"},
    };
    return kRows;
}

void ImportPart::ImportImage() {
    // Comes before the check for room, so that the check sees the document with the edit finished.
    // The person is asked for a file after both.
    m_view.FinishEdit();
    if (!HasRoomFor(m_view.Sequence(), "import from other images")) return;
    const std::string path = AskForPicture(&m_view);
    if (!path.empty()) Import([&](CDlgImportControl& dialog) { return dialog.Open(path); });
}

void ImportPart::ImportScan() {
    m_view.FinishEdit();
    if (!HasRoomFor(m_view.Sequence(), "acquire from the TWAIN source")) return;
    std::optional<Bitmap> picture = Scan(&m_view);
    // Opening a scan returns nothing, so the comma supplies the `true` that Import expects.
    if (picture) Import([&](CDlgImportControl& dialog) { return dialog.Open(std::move(*picture)), true; });
}

void ImportPart::ImportVideo() {
    CLxeditDoc& document = m_view.Sequence();
    m_view.FinishEdit();
    if (!HasRoomFor(document, "acquire from the VIR")) return;
    const SLxBulbLayout& sign = document.Layout();
    const auto video = OpenVideo(sign, &m_view);
    // Without a video there is nothing to close. Past this point CloseVideo runs whether or not
    // frames were taken.
    if (!video) return;
    BringFrames(m_view, [&](CLxTempSequence& made) {
        CDlgAcquireVideo dialog(&m_view, made, FreeFrames(document), *video, m_view.Bench().settings.monoColor);
        return TakenIn(dialog, ArrivingHeaders::Own);
    });
    CloseVideo(&m_view);
}

// `open` gives the dialog its source; if it returns false the dialog is not shown, and the empty
// result brings no frames.
void ImportPart::Import(const std::function<bool(CDlgImportControl&)>& open) {
    // Noted beforehand, because bringing frames in moves the current one: four film frames and a
    // transmit frame take it from 1 to 6.
    const int first = m_view.CurrentFrame() + 1;
    std::string sound;
    const bool hasFrames = BringFrames(m_view, [&](CLxTempSequence& made) -> TakenFrames {
        CDlgImportControl dialog(&m_view, made, FreeFrames(m_view.Sequence()), m_view.Bench().settings);
        if (!open(dialog) || dialog.DoModal() != QDialog::Accepted) return {};
        // Copied out, since the dialog is gone when the transmit frame is made.
        sound = dialog.SavedSound();
        return dialog.IsFilm() ? ArrivingHeaders::OwnTimes : ArrivingHeaders::Default;
    });
    // Inserted at the first new number, which pushes the film back by one: frames 2 to 5 become 3
    // to 6.
    if (hasFrames && !sound.empty()) AddTxdFrame(m_view.Sequence(), first, sound);
}

}  // namespace designer
