/*
 * Opens sequences to fetch from and asks the person for their paths. The extension decides between
 * two ways: a current sequence is opened to be read, while an older one is loaded and converted in
 * full into a temporary sequence. Both give the same type of file, so the fetch dialog can treat
 * them alike, with isOlder left to tell them apart. Failure shows as a null file in the result,
 * which callers must test.
 */
#include "apps/designer/fetch/fetch_source.h"

#include "apps/designer/arrivals/arriving_frames.h"
#include "apps/designer/document/frame_text.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/olderfile/lw_converter.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/program.h"
#include "platform/window/progress.h"

namespace designer {

using namespace platform;

namespace {

constexpr char kCaption[] = "Fetch Error";

// Goes by the name alone, in capitals or not; the contents are not looked at.
bool IsOlder(const std::string& path) {
    const std::string_view extension = ExtensionOf(path);
    return EqualNoCase(extension, ".seq") || EqualNoCase(extension, ".msg");
}

std::unique_ptr<CLxSequenceFile> OpenCurrent(const std::string& path, QWidget* parent) {
    auto file = OpenToRead(path, parent);
    if (!file) return nullptr;
    // A sequence without frames or with an empty sign is refused here, as the dialog counts frames
    // from 1 and scales by the size of the sign.
    if (!file->IsOpen() || file->FrameCount() == 0 || file->Sign().FrameBytes() == 0) {
        Ask({"An error has occured. The Orvid Sequence could not be opened.", kCaption, PromptIcon::Error});
        return nullptr;
    }
    if (file->IsPreviewOnly()) {
        Ask({"Sorry, but you cannot fetch from a preview-only sequence.", kCaption, PromptIcon::Error});
        return nullptr;
    }
    return file;
}

// The whole sequence in frames of this generation, for its own sign.
std::unique_ptr<CLxSequenceFile> OpenOlder(const std::string& path, QWidget* parent) {
    // The job owns its copy of the path and shares the sequence, so it holds no reference to this
    // function's locals if it is left behind.
    const auto opened = RunWithProgress(parent, "Open", [path](Progress& progress) {
        progress.Report(0, 0, path);
        auto sequence = std::make_shared<CLwSeq>();
        std::ignore = sequence->Open(path);  // or it has no frames
        return sequence;
    });
    // No result means that the job did not finish; that ends quietly, unlike a file without
    // frames.
    if (!opened) return nullptr;
    CLwSeq& older = **opened;
    if (older.GetNFrames() == 0) {
        Ask({"Orvan Sequence could not be opened!"});
        return nullptr;
    }
    auto made = CreateTempSequence(older.GetSeqStats(), LX_INCANDESCENT, LX_COMPRESS_LOSSLESS);
    if (!made) return nullptr;
    CLwSeqConverter converter(older, *made);
    const int count = older.GetNFrames();
    // Frames count from 1, so the range takes in all of them. If none is added the temporary
    // sequence is given up.
    if (made->AddFrames(parent, "Reading Frames", count, converter.ConvertLwFrames(1, count)) == 0) return nullptr;
    // Asked for after the frames were added, when the converter has done its work.
    if (const std::string warning = converter.Warning(); !warning.empty()) Ask({warning});
    return made;
}

}  // namespace

FetchSource OpenFetchSource(const std::string& path, QWidget* parent) {
    const bool isOlder = IsOlder(path);
    return {path, isOlder ? OpenOlder(path, parent) : OpenCurrent(path, parent), isOlder};
}

std::string AskForFetchSource(const std::string& former, QWidget* parent) {
    // Browsing again from an older sequence leads back to the question for older files; an empty
    // path leads to the general one.
    if (IsOlder(former)) return AskForOlderSequence(FileQuestion::Open, parent);
    CLxCmnDlgFileSel dialog(parent);
    dialog.SetType(LX_FILE_SEQUENCE_OR_PALETTE);
    dialog.SetMustExist();
    return dialog.DoFileSelection();
}

std::string AskForOlderSequence(FileQuestion::Kind kind, QWidget* parent) {
    // Opening and saving share one remembered folder. It is stored after a file was chosen, so a
    // cancelled question, which gives an empty path, leaves it alone.
    constexpr char kSection[] = "Dialogs\\Import Control", kFolder[] = "Last Path";
    FileQuestion question{.kind = kind, .path = Profile().GetText(kSection, kFolder)};
    if (kind == FileQuestion::Save) {
        question.extension = "seq";
        question.filters = {{"*.seq  (Orvan Sequence Files) ", "*.seq"}};
    } else {
        question.filters = {{"Orvan Sequence", "*.seq"}, {"Orvan Message", "*.msg"}};
    }
    const std::string path = AskForFile(question, parent).value_or("");
    if (!path.empty()) Profile().SetText(kSection, kFolder, FolderOf(path));
    return path;
}

// From an older source any frame that exists will do. From a current one it needs a picture, or
// must be a transmit data frame, which can be fetched although the preview may show text for it.
bool CanFetch(const FetchSource& source, const CLxFrame* frame) {
    return frame && (source.isOlder || HasPicture(frame) || frame->Type() == FourCC("txd "));
}

}  // namespace designer
