#include "apps/designer/import/import_part.h"

#include <algorithm>

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/import/import_dialog.h"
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
    view.Handle(
        kImportImage, [this] { ImportImage(); }, EnabledIf([&view] { return view.IsFree(); }));
}

void ImportPart::AddCommands(Commands& commands) {
    commands.Add({{kImportImage, "&Image / AVI...", "Ctrl+Shift+F9", "Make frames of a picture or a film"}});
}

void ImportPart::FillMenu(QMenu& menu, Commands& commands) {
    commands.AddTo(menu, {kImportImage});
}

void ImportPart::ImportImage() {
    CLxeditDoc& document = m_view.Sequence();
    m_view.FinishEdit();
    if (!HasRoomFor(document, "import from other images")) return;
    const std::string path = AskForPicture(&m_view);
    const auto made = path.empty() ? nullptr : CreateTempSequence(document);
    if (!made) return;
    CDlgImportControl dialog(&m_view, *made, FreeFrames(document), m_view.Bench().settings.monoColor);
    if (!dialog.Open(path) || dialog.DoModal() != QDialog::Accepted) return;

    const std::string& sound = dialog.SavedSound();
    if (!sound.empty()) AddTxdFrame(m_view, sound);
    const auto headers = dialog.IsFilm() ? ArrivingHeaders::OwnTimes : ArrivingHeaders::Default;
    if (AddFramesFromSequence(m_view, *made, headers) > 0 && sound.empty()) m_view.GoTo(m_view.CurrentFrame() + 1);
}

}  // namespace designer
