/*
 * Holds one open sequence together with the edits that are not in its file yet. m_edits has an
 * entry for each frame number, with entry 0 unused, and must grow and shrink in step with the
 * frames; m_texts keeps changes of text, m_unpacked the unpacked pictures. Edits lie beside the
 * file until ApplyEdits merges them, so saving, previewing, reading and copying apply them first
 * and stop if that fails. Long work goes through RunOnFile, and while it sets m_isInUse, methods
 * such as InsertFrame and RemoveFrames refuse to start.
 */
#include "apps/designer/document/sequence_doc.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

#include "apps/designer/document/new_headers.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/text_frame.h"
#include "libs/playback/run_times.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

namespace designer {
namespace {

using platform::Format;

constexpr uint32_t kShortestDataHold = 5 * kFrameTicksPerSecond;
constexpr int kRefused = -1;

void ReportAddFrameError(int result, const std::string& reason) {
    if (result == -1) Warn("Error inserting frame.\n" + reason);
    if (result == -2) Warn("Cannot add a frame because the frame limit has been reached.");
}

// For a file that is read or written.
auto ReportTo(platform::Progress& progress, const std::string& path) {
    // Holds the path by value but the progress by reference, so Open and Write take it out of the
    // file with SetProgress({}) before the progress goes.
    return [&progress, path](uint64_t done, uint64_t total) {
        return progress.Report(static_cast<int64_t>(done), static_cast<int64_t>(total), path);
    };
}

bool CanShow(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    return CalcBulbDIBSize(rows, columns, color).bytes > 0;
}

// What edits draw on.
const CLxBulbData* DrawingOf(const CLxFrame* frame) {
    // Text frames are asked first: edits go onto their Combined() picture, while Played() unpacks
    // the one from GetBulbObj().
    if (const auto* text = dynamic_cast<const CLxTextFrame*>(frame)) return &text->Combined();
    const auto* graphic = dynamic_cast<const CLxGphFrame*>(frame);
    return graphic ? graphic->GetBulbObj() : nullptr;
}

}  // namespace

// --- Opening and saving

bool CLxeditDoc::Create(const std::string& path) {
    const CLxFiles sign(path);
    const auto rows = static_cast<uint16_t>(sign.GetRows()), columns = static_cast<uint16_t>(sign.GetCols());
    auto file = std::make_unique<CLxSequenceFile>();
    m_isPalette = sign.IsPaletteType();
    const bool isSign = CanShow(rows, columns, sign.GetColorTech());
    if (!isSign || !file->OpenCreate(path, rows, columns, sign.GetColorTech(), sign.GetPixelTech())) {
        const std::string reason =
            isSign ? file->GetPtrToErrorString() : platform::ErrorText(platform::kErrorInvalidParameter);
        Warn(Format("Error creating sequence:\n%s\n%s", path.c_str(), reason.c_str()));
        return false;
    }
    file->RiffHdr()->compression = m_settings.compression;
    file->SosData()->thumbnailFrame = 1;
    if (file->AddFrame(FourCC("grp "), 1) != 1) {
        Warn(Format("Error creating default frame:\n%s", path.c_str()));
        return false;
    }
    // BeginFrame reaches the frame through the document, so the new file has to be in place first.
    Take(std::move(file));
    BeginFrame(1);
    return true;
}

bool CLxeditDoc::Open(const std::string& path) {
    // The file is read apart from m_file and taken over only after the checks, so a failed or
    // cancelled opening leaves the present sequence as it is.
    auto opened = platform::RunWithProgress(nullptr, "Open", [path](platform::Progress& progress) {
        auto file = std::make_unique<CLxSequenceFile>();
        file->SetProgress(ReportTo(progress, path));
        file->Open(path, LxOpenEdit);
        file->SetProgress({});
        return file;
    });
    if (!opened) return false;
    std::unique_ptr<CLxSequenceFile> file = std::move(*opened);
    const auto fail = [&](const std::string& reason) {
        Warn(Format("Error opening sequence:\n%s\n%s", path.c_str(), reason.c_str()));
        return false;
    };
    // A cancelled read is no error. This has to come before the IsOpen() test, which would bring
    // up a warning.
    if (file->GetLastFileError() == platform::kErrorOperationAborted) return false;
    if (!file->IsOpen()) return fail(file->GetPtrToErrorString());
    const tag_LX_SOS_FRM* start = file->SosData();
    if (!start || !CanShow(start->rows, start->columns, ToSignColor(start->color)))
        return fail(platform::ErrorText(platform::kErrorInvalidData));
    if (file->IsPreviewOnly()) {
        Warn("Cannot open a preview only file.");
        return false;
    }
    const CLxFiles sign(path);
    m_isPalette = sign.IsPaletteType();
    // A mismatch is only told: Take() uses the size and colour of the file's own start record, not
    // those of the folder.
    if (start->rows != sign.GetRows() || start->columns != sign.GetCols() || start->color != sign.GetColorTech())
        Warn("The file's color technology or sign size does not match the specified sign directory type.");
    if (file->LacksChunks())
        Warn(path + "\nis damaged: some of its frames are missing here.\nIt can only be saved under another name.");
    Take(std::move(file));
    return true;
}

void CLxeditDoc::Take(std::unique_ptr<CLxSequenceFile> file) {
    m_file = std::move(file);
    const tag_LX_SOS_FRM& start = *m_file->SosData();
    m_layout = SLxBulbLayout(start.rows, start.columns, ToSignColor(start.color));
    m_pixelTech = CLxFiles::PixelTechFor(m_layout.color, ToPixelTech(start.pixelTech));
    m_texts = {};
    m_texts.SetSign(m_layout);
    // resize() alone would keep edits of the former sequence. Three frames need four entries, as
    // numbers start at 1.
    m_edits.clear();
    m_edits.resize(static_cast<size_t>(m_file->FrameCount()) + 1);
}

// Other windows live on meanwhile, but cannot be used.
void CLxeditDoc::RunOnFile(const char* title, const std::function<void(platform::Progress&)>& work) {
    auto progress = std::make_shared<platform::Progress>();
    progress->KeepWaiting();
    if (m_preview) m_preview->SetFileInUse(true);
    // Set before the wait begins, because windows can call the document meanwhile; Save,
    // FrameToEdit, InsertFrame and others turn back on it.
    m_isInUse = true;
    platform::WaitWithProgress(nullptr, title, progress, [&] { work(*progress); });
    m_isInUse = false;
    if (m_preview) m_preview->SetFileInUse(false);
}

void CLxeditDoc::MoveIncludes(const std::string& newPath, const std::string& formerPath) {
    for (int number = 1; number <= FrameCount(); ++number) {
        if (Frame(number)->Type() != FourCC("inc ")) continue;
        auto* frame = dynamic_cast<CLxIncFrame*>(FrameToEdit(number));
        if (!frame || !frame->MoveTo(newPath, formerPath))
            Warn(Format("Not all sequences that frame %d includes can be named in\n%s", number, newPath.c_str()));
    }
}

bool CLxeditDoc::Save(const std::string& path) {
    // Another name in the same folder is not elsewhere; only another folder makes Write() rewrite
    // the include paths.
    const bool isElsewhere = !platform::EqualNoCase(platform::FolderOf(path), platform::FolderOf(Path()));
    platform::FinishClicks();
    // takeTyped may be unset; if it is set and says no, nothing is applied or written.
    if (m_isInUse || (takeTyped && !takeTyped(isElsewhere))) return false;
    const bool isSaved = ApplyAllEdits("Save") && Write(path, isElsewhere);
    if (isElsewhere) UpdateAllViews();
    if (isSaved && m_isPalette && m_usePalette && platform::SaysYes("Load into Custom Palette Buttons?"))
        m_usePalette(path);
    return isSaved;
}

bool CLxeditDoc::Write(const std::string& path, bool isElsewhere) {
    // The new paths have to be in the frames before the file is written; when writing fails, the
    // call below with swapped arguments turns them back.
    if (isElsewhere) MoveIncludes(path, Path());
    bool isSaved = false;
    RunOnFile("Save", [&](platform::Progress& progress) {
        m_file->SetProgress(ReportTo(progress, path));
        m_file->KeepPacked();
        isSaved = m_file->UpdateAs(path);
        m_file->SetProgress({});
    });
    if (!isSaved && m_file->GetLastFileError() != platform::kErrorOperationAborted)
        Warn(m_file->GetPtrToErrorString(), "Update Error");
    if (isSaved) m_file->TakePacked();
    m_unpacked.Clear();  // frames may lie where others did
    if (isElsewhere && !isSaved) MoveIncludes(Path(), path);
    reminder = {};
    return isSaved;
}

std::string CLxeditDoc::SignName() const {
    return CLxFiles().BuildSign(m_layout.rows, m_layout.columns, m_layout.color, m_pixelTech);
}

std::string CLxeditDoc::TitleOf(const std::string& path) const {
    return std::string(platform::FileName(path)) + (m_preview ? m_preview->Title() : "") + "   " + SignName();
}

void CLxeditDoc::ShowTitle() {
    if (const std::string title = TitleOf(Path()); title != Title()) SetTitle(title);
}

bool CLxeditDoc::BeginPreview(SequencePreview& preview, const std::optional<FrameRange>& part) {
    if (m_isInUse || !ApplyAllEdits("Preview")) return false;
    using enum CLxPreviewEngine::Passes;
    // A part is repeated without end, a whole sequence runs once. The preview is given the file
    // itself, so the edits had to be merged before.
    preview.Begin(*m_file, Path(), part ? Endless : One, part);
    // While this is set, Edits() returns null and AddEdits() does nothing.
    m_preview = &preview;
    ShowTitle();
    return true;
}

void CLxeditDoc::EndPreview() {
    // Call this only while a preview is on. The pointer is cleared before End() runs, so code
    // called from there finds no preview.
    std::exchange(m_preview, nullptr)->End();
    ShowTitle();
}

// True says that the work has run, not that it succeeded; its own outcome has to come back through
// the callback.
bool CLxeditDoc::Read(const char* title, const Reading& work) {
    platform::FinishClicks();
    if (m_isInUse || !ApplyAllEdits(title)) return false;
    m_file->CalcRunTime();
    RunOnFile(title, [&](platform::Progress& progress) { work(*m_file, progress); });
    return true;
}

void CLxeditDoc::EditProperties(QWidget* parent) {
    if (m_isInUse) return;
    const auto properties = GetSeqFileInfo(*m_file, Path());
    if (!properties) return;
    FinishEdits();
    CLxCmnPSProperties sheet(parent);
    // Bulbs() adds edits that are not in the file yet, so the sheet's pictures match what is
    // drawn.
    sheet.ShowFileProperties(*m_file, *properties, [this](int frame) { return Bulbs(frame); });
    if (sheet.exec() != QDialog::Accepted || !sheet.GetModifiedFlag()) return;
    if (const std::string reason = SetSeqFileInfo(*m_file, sheet.GetFileProperties()); !reason.empty()) Warn(reason);
    SetModified();
}

std::function<uint32_t()> CLxeditDoc::RunTimeLater() const {
    // The colons pick the free function, which the member of the same name would hide.
    return ::RunTimeLater(*m_file, Path());
}

// --- Frames

int CLxeditDoc::NumberOf(const CLxFrame* frame) const {
    // Counting down leaves 0, which is no frame's number, when the frame is not found.
    int number = FrameCount();
    while (number > 0 && Frame(number) != frame) --number;
    return number;
}

CLxFrame* CLxeditDoc::FrameToEdit(int number) const {
    if (m_isInUse) return nullptr;
    // The caller may change the frame, and cached bulbs would then be out of date.
    m_unpacked.Clear();
    return m_file->FrameToEdit(number);
}

FrameEdits* CLxeditDoc::Edits(int number) {
    const auto* frame = dynamic_cast<const CLxGphFrame*>(Frame(number));
    if (number < 1 || m_preview || !frame) return nullptr;
    // A reference into m_edits: the entry is made on first use and stays empty if the frame cannot
    // be unpacked. The function given fetches the bulbs when it is called, not now.
    std::unique_ptr<FrameEdits>& edits = m_edits[static_cast<size_t>(number)];
    if (!edits && frame->CanUnpack())
        edits = std::make_unique<FrameEdits>(m_layout, [this, frame] { return m_unpacked.Of(*DrawingOf(frame)); });
    return edits.get();
}

void CLxeditDoc::Left(int number) {
    constexpr size_t kRoom = 128 << 20;
    FrameEdits* left = Edits(number);
    if (!left) return;
    left->Leave();
    std::vector<FrameEdits*> idle;
    for (const auto& edits : m_edits)
        if (edits && edits->IsIdle()) idle.push_back(edits.get());
    // Most recently left first. With three idle frames of 60 MiB the sums are 60, 120 and 180, so
    // the third, left longest ago, passes the 128 MiB and is closed; the frame just left stays
    // even if it is too large alone.
    std::ranges::sort(idle, [](const FrameEdits* a, const FrameEdits* b) { return a->WasLeftAfter(*b); });
    for (size_t bytes = 0; FrameEdits * edits : idle)
        if ((bytes += edits->Bytes()) > kRoom && edits != left) edits->Close();
}

const std::byte* CLxeditDoc::Drawing(int number) const {
    const CLxBulbData* drawing = DrawingOf(Frame(number));
    // Also asks for the played picture, so a text frame gives null unless both of its pictures are
    // there.
    return drawing && Played(number) ? m_unpacked.Of(*drawing) : nullptr;
}

const std::byte* CLxeditDoc::Played(int number) const {
    const auto* frame = dynamic_cast<const CLxGphFrame*>(Frame(number));
    return frame ? m_unpacked.Of(*frame->GetBulbObj()) : nullptr;
}

std::vector<std::byte> CLxeditDoc::Bulbs(int number) const {
    const auto* frame = dynamic_cast<const CLxGphFrame*>(Frame(number));
    if (!frame) return {};
    if (!IsDrawnOn(number)) return frame->GetBulbObj()->Picture();

    std::vector<std::byte> bulbs = DrawingOf(frame)->Picture();
    FramePicture room(m_layout);
    // Edits first and text over them, the order that Draw() also keeps; otherwise pictures could
    // change on merging.
    if (const FrameEdits* edits = m_edits[static_cast<size_t>(number)].get()) edits->Write(bulbs.data(), room);
    if (const auto* text = dynamic_cast<const CLxTextFrame*>(frame)) m_texts.Draw(*text, bulbs.data(), room);
    return bulbs;
}

void CLxeditDoc::AddEdits(int first, int last, const std::function<std::unique_ptr<CLxEditObj>()>& make) {
    if (m_preview || m_isInUse) return;
    FinishEdits();
    // make() runs once for each frame that can be edited, as each Commit() takes an object of its
    // own; other frames are passed over.
    for (int number = first; number <= last; ++number)
        if (FrameEdits* edits = Edits(number)) edits->Commit(make());
    Changed(first);
}

// Whether the file lacks something of its picture.
bool CLxeditDoc::IsDrawnOn(int number) const {
    const FrameEdits* edits = m_edits[static_cast<size_t>(number)].get();
    const auto* text = dynamic_cast<const CLxTextFrame*>(Frame(number));
    return (edits && !edits->IsEmpty()) || (text && m_texts.IsChanged(*text));
}

// Threads draw copies of the frames, which then take their places: windows can go on showing what is there. They make
// the pictures of frames on show again; all others would only keep the memory.
bool CLxeditDoc::ApplyEdits(int first, int last, const char* title) {
    UpdateAllViews(nullptr, kPauseEdits);
    std::vector<int> numbers;
    for (int number = first; number <= last; ++number)
        if (IsDrawnOn(number)) numbers.push_back(number);
    if (numbers.empty()) return true;

    FrameBatch batch(*m_file, FrameBatch::Changing);
    RunOnFile(title, [&](platform::Progress& progress) {
        // Hands out one frame at a time; an empty Work ends the batch. The number is copied into
        // each work, as the iterator may have moved on by the time it runs.
        const auto next = [&, at = numbers.begin()]() mutable -> FrameBatch::Work {
            if (at == numbers.end()) return {};
            return [this, number = *at++](LooseFrame& frame) { Draw(number, frame); };
        };
        batch.Make(next, [&](int made) {
            const int number = numbers[static_cast<size_t>(made) - 1];
            return progress.Report(made, std::ssize(numbers), Format("Frame %d", number));
        });
    });
    // After a cancel or an error fewer may be done than asked: of frames 2, 5 and 9 with a count
    // of 2, the first two are replaced and their edits closed, 9 keeps its own and the result is
    // false.
    const auto count = static_cast<size_t>(batch.Count());
    batch.Replace(numbers);
    m_unpacked.Clear();
    for (const int number : std::span(numbers).first(count)) {
        FrameEdits* edits = m_edits[static_cast<size_t>(number)].get();
        if (!edits) continue;
        edits->Merged();
        edits->Close();
    }
    if (!batch.IsCancelled() && !batch.Reason().empty()) Warn(batch.Reason());
    return count == numbers.size();
}

void CLxeditDoc::Draw(int number, LooseFrame& frame) const {
    const CLxFrame* source = Frame(number);
    auto* copy = dynamic_cast<CLxGphFrame*>(frame.Open(*source));
    if (!copy || !copy->CanUnpack()) return;
    // Made for each call, so works that run at the same time share no scratch space.
    FramePicture room(m_layout);
    const FrameEdits* edits = m_edits[static_cast<size_t>(number)].get();
    std::vector<std::byte> drawing = DrawingOf(copy)->Picture();
    if (edits && !edits->IsEmpty()) edits->Write(drawing.data(), room);
    if (auto* text = dynamic_cast<CLxTextFrame*>(copy))
        m_texts.Store(static_cast<const CLxTextFrame&>(*source), *text, drawing, room);
    else
        std::ranges::copy(drawing, copy->BulbData());
}

void CLxeditDoc::BeginFrame(int number) {
    if (auto* frame = dynamic_cast<CLxGphFrame*>(Frame(number))) SetHeader(*frame, m_settings.defaultHeader);
}

// Every view of the frame shows the changed bulbs; then they are nobody's news.
void CLxeditDoc::Drawn(int number) {
    SetModified();
    // A negative number tells views that bulbs were drawn; Changed() sends the plain number.
    UpdateAllViews(nullptr, -number);
    if (FrameEdits* edits = Edits(number)) edits->WasShown();
}

void CLxeditDoc::Changed(int number) {
    SetModified();
    UpdateAllViews(nullptr, number);
}

int CLxeditDoc::InsertFrame(uint32_t kind, int number) {
    if (m_isInUse) return kRefused;
    FinishEdits();
    const int added = m_file->AddFrame(kind, number);
    if (added < 0) return ReportAddFrameError(added, m_file->GetPtrToErrorString()), added;
    // Entries from here on move up with their frames: with a new frame 2, the edits of the former
    // frame 2 belong to 3.
    m_edits.emplace(m_edits.begin() + added);
    // Before the changes below, since the default header overwrites entry effect and hold time.
    BeginFrame(added);
    if (auto* frame = dynamic_cast<CLxGphFrame*>(Frame(added));
        frame && kind != FourCC("dat ") && m_settings.hasAutoTransitions)
        frame->GphHdr()->entryEffect = RandomTransition(m_pixelTech);
    if (auto* data = dynamic_cast<CLxDataFrame*>(Frame(added))) {
        // A default hold of 2 seconds becomes 5, one of 8 stays.
        data->GphHdr()->holdTime = std::max(data->GphHdr()->holdTime, kShortestDataHold);
        data->SetFrameDefaults();
    }
    Changed(added);
    return added;
}

int CLxeditDoc::AddFrames(int number, int total, const char* title, const FrameBatch::Source& next) {
    if (m_isInUse) return 0;
    FinishEdits();
    FrameBatch batch(*m_file);
    RunOnFile(title, [&](platform::Progress& progress) {
        batch.Make(next, [&](int made) { return progress.Report(made, total); });
    });
    // Also after a cancel or an error the finished frames are inserted, and the reason is shown
    // afterwards.
    const int count = batch.Count();
    const std::string reason = batch.Reason(total);
    if (count > 0) {
        const int added = batch.Insert(number);
        std::vector<std::unique_ptr<FrameEdits>> edits(static_cast<size_t>(count));
        m_edits.insert(m_edits.begin() + added, std::make_move_iterator(edits.begin()),
                       std::make_move_iterator(edits.end()));
        Changed(added);
    }
    if (!reason.empty()) Warn(reason);
    return count;
}

int CLxeditDoc::InsertFrameCopy(int source, int number) {
    if (m_isInUse) return kRefused;
    FinishEdits();
    // The copy is made from the file, so pending edits have to be in it.
    if (!ApplyEdits(source, source, "Copy")) return kRefused;
    // A number past the end is answered with the last one: asked for 9 with four frames before,
    // the result is 5.
    return AddFrames(number, 1, "Copy", CopiesOf(*m_file, {source})) ? std::min(number, FrameCount()) : kRefused;
}

void CLxeditDoc::DuplicateFrames(const Duplication& wanted) {
    constexpr char kTitle[] = "Duplicating Frames";
    const auto [first, last] = std::minmax(wanted.first, wanted.last);
    if (m_isInUse) return;
    FinishEdits();
    if (!ApplyEdits(first, last, kTitle)) return;
    std::vector<int> numbers;
    // A first above the last asks for reverse order: 5 to 3, twice, gives first = 3, last = 5 and
    // 8 - number, so 5 4 3 5 4 3.
    for (int i = 0; i < wanted.times; ++i)
        for (int number = first; number <= last; ++number)
            numbers.push_back(wanted.first <= wanted.last ? number : first + last - number);
    AddFrames(wanted.insertAt, static_cast<int>(numbers.size()), kTitle, CopiesOf(*m_file, numbers));
}

bool CLxeditDoc::RemoveFrames(int first, int last) {
    if (m_isInUse) return false;
    FinishEdits();
    const int former = FrameCount();
    // Downwards, so that the numbers of the frames still to go stay valid.
    for (int number = last; number >= first; --number) {
        if (FrameCount() == 1) {
            Warn("Warning: You cannot delete all the frames.  At least one frame must be left.");
            break;
        }
        // Taken before the removal, after which the number means the next frame.
        const CLxFrame* frame = Frame(number);
        if (!m_file->RemoveFrame(number)) {
            Warn(Format("Error removing frame %d.", number));
            break;
        }
        m_texts.Forget(frame);
        m_edits.erase(m_edits.begin() + number);
    }
    m_unpacked.Clear();
    if (FrameCount() < former) Changed(first);
    return FrameCount() < former;
}

}  // namespace designer
