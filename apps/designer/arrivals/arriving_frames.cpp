/*
 * Collects new frames in a temporary sequence on disk and then copies them into the document in
 * one step. BringFrames() leads the way: it creates the sequence, lets a dialog fill it, and has
 * AddFramesFromSequence() insert the result after the current frame. If the person gives up or
 * something fails on the way, the document gets no frames. The temporary file lives as long as its
 * CLxTempSequence.
 */
#include "apps/designer/arrivals/arriving_frames.h"

#include <QDialog>
#include <vector>

#include "apps/designer/document/frame_text.h"
#include "apps/designer/document/new_headers.h"
#include "apps/designer/view/frame_view.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/graphic_frame.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/progress.h"

namespace designer {

using namespace platform;

// The file is closed here and not left to the base class, whose destructor runs only after this
// body: Windows may refuse to delete a file that is still open.
CLxTempSequence::~CLxTempSequence() {
    Close();
    std::ignore = Delete(m_path);
}

// Tells the person about a failure and returns null, so callers only have to test for it.
std::unique_ptr<CLxTempSequence> CreateTempSequence(const SignSize& sign, tag_LX_PIXEL_TECH pixelTech,
                                                    int32_t compression) {
    auto made = std::make_unique<CLxTempSequence>();
    if (!CLxRiffFile::GetTmpLxFile(made->m_path) ||
        !made->OpenCreate(made->m_path, static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns),
                          sign.color, pixelTech)) {
        Ask({"An error has occured. The temp sequence could not be created.", "Error", PromptIcon::Error});
        return nullptr;
    }
    // OpenCreate() takes no compression, so it is put into the header afterwards.
    made->RiffHdr()->compression = compression;
    return made;
}

std::unique_ptr<CLxTempSequence> CreateTempSequence(const CLxeditDoc& document) {
    return CreateTempSequence(document.Layout(), document.PixelTech(), document.File().RiffHdr()->compression);
}

// Returns how many frames were added, which can be fewer than `total`. If the person cancels after
// 4 of 10, the result is 0 with Cancelled::KeepsNone; otherwise the 4 are inserted and counted.
int CLxTempSequence::AddFrames(QWidget* parent, const char* title, int total, const FrameBatch::Source& next,
                               Cancelled cancelled, std::function<void()> stop) {
    FrameBatch batch(*this);
    const auto progress = std::make_shared<Progress>();
    progress->KeepWaiting();
    progress->OnCancel(std::move(stop));
    WaitWithProgress(parent, title, progress,
                     [&] { batch.Make(next, [&](int made) { return progress->Report(made, total); }); });
    if (batch.IsCancelled() && cancelled == Cancelled::KeepsNone) return 0;
    const int count = batch.Count();
    const std::string reason = batch.Reason(total);
    if (count > 0) batch.Insert(-1);
    if (!reason.empty()) Warn(reason);
    return count;
}

// Pending edits are applied first, so that the copies contain them. A snapshot is whole or null: 9
// frames out of 10 count as a failure.
std::unique_ptr<CLxTempSequence> CreateSnapshot(CLxeditDoc& document) {
    constexpr char kTitle[] = "Reading Frames";
    if (!document.ApplyAllEdits(kTitle)) return nullptr;
    auto made = CreateTempSequence(document);
    const int count = document.FrameCount();
    if (made && made->AddFrames(nullptr, kTitle, count, CopiesOf(document.File())) < count) return nullptr;
    return made;
}

// Works on a temporary copy where one can be made, and on the file itself otherwise. A file that
// does not open is still returned, unopened; null comes back only when the run gives no result.
std::unique_ptr<CLxSequenceFile> OpenToRead(const std::string& path, QWidget* parent) {
    const auto open = [path](Progress& progress) -> std::unique_ptr<CLxSequenceFile> {
        progress.Report(0, 0, path);
        auto file = std::make_unique<CLxTempSequence>();
        // Copy() and SetReadOnly() return an error, so ! means success. The copy is made writable,
        // as it is to be deleted later.
        const bool isCopied = CLxRiffFile::GetTmpLxFile(file->m_path) && !Copy(path, file->m_path, true) &&
                              !SetReadOnly(file->m_path, false);
        if (!file->Open(isCopied ? file->m_path : path, LxOpenRead)) return file;
        // Without a copy the person's own file stays open, so others must still be able to save
        // it.
        if (!isCopied) file->LetOthersSave();
        file->Frame(file->FrameCount());  // finds all before it, which takes longest
        return file;
    };
    return RunWithProgress(parent, "Open", open).value_or(nullptr);
}

int FreeFrames(const CLxeditDoc& document) {
    return CLxSequenceFile::kMaxFrames - document.FrameCount();
}

bool HasRoomFor(const CLxeditDoc& document, const char* what) {
    if (FreeFrames(document) > 0) return true;
    Warn(Format("Cannot %s because the frame\nlimit will be exceeded. Delete some frames and try again.", what));
    return false;
}

PromptAnswer AskWhetherToKeep(const char* session) {
    return Ask({Format("Do you wish to save the results of this %s session? \nYes, to close and save results. \nNo, to "
                       "close session and lose results. \nCancel, to continue session.",
                       session),
                "", PromptIcon::Question, PromptButtons::YesNoCancel, PromptAnswer::Yes});
}

TakenFrames TakenIn(QDialog& dialog, ArrivingHeaders headers) {
    return dialog.exec() == QDialog::Accepted ? TakenFrames(headers) : std::nullopt;
}

// Returns true only if frames were added. With frame 5 current and 3 new ones, they become 6 to 8
// and the view goes to 8, the last of them.
bool BringFrames(CLxeditView& view, const std::function<TakenFrames(CLxTempSequence& made)>& fill) {
    view.FinishEdit();
    const auto made = CreateTempSequence(view.Sequence());
    const TakenFrames taken = made ? fill(*made) : std::nullopt;
    const int count = taken ? AddFramesFromSequence(view, *made, *taken) : 0;
    if (count > 0) view.GoTo(view.CurrentFrame() + count);
    return count > 0;
}

int AddFramesFromSequence(CLxeditView& view, CLxSequenceFile& source, ArrivingHeaders headers) {
    CLxeditDoc& document = view.Sequence();
    const EditorSettings& settings = view.Bench().settings;
    std::vector<int> numbers;
    // A palette file takes only frames with a picture. If the second of three has none, the
    // numbers are 1 and 3, and two frames are added.
    for (int number = 1; number <= source.FrameCount(); ++number)
        if (!document.IsPaletteFile() || HasPicture(source.Frame(number))) numbers.push_back(number);

    // Runs on each copy, so the source keeps its headers. Frames that are not graphic, and those
    // with ArrivingHeaders::Own, stay as they are. The random transition is set after the default
    // header, which would otherwise overwrite it.
    const auto change = [&, technology = document.PixelTech()](CLxFrame& copy) {
        auto* graphic = dynamic_cast<CLxGphFrame*>(&copy);
        if (!graphic || headers == ArrivingHeaders::Own) return;
        if (headers == ArrivingHeaders::Default) SetHeader(*graphic, settings.defaultHeader);
        if (settings.hasAutoTransitions) graphic->GphHdr()->entryEffect = RandomTransition(technology);
    };
    return document.AddFrames(view.CurrentFrame() + 1, static_cast<int>(numbers.size()), "Adding Frames",
                              CopiesOf(source, numbers, change));
}

}  // namespace designer
