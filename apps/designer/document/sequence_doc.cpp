#include "apps/designer/document/sequence_doc.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

#include "apps/designer/document/random_transition.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/file_names.h"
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

void Warn(std::string text, std::string caption = "") {
    platform::Ask({std::move(text), std::move(caption), platform::PromptIcon::Warning});
}

void ReportAddFrameError(int result) {
    if (result == -1) Warn("Error inserting frame.");
    if (result == -2) Warn("Cannot add a frame because the frame limit has been reached.");
}

bool CanShow(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    return CalcBulbDIBSize(rows, columns, color).bytes > 0;
}

// What edits draw on.
std::byte* DrawingOf(const CLxFrame* frame) {
    if (const auto* text = dynamic_cast<const CLxTextFrame*>(frame)) return text->CombinedBulbData();
    const auto* graphic = dynamic_cast<const CLxGphFrame*>(frame);
    return graphic ? graphic->BulbData() : nullptr;
}

}  // namespace

// --- Opening and saving

bool CLxeditDoc::Open(const std::string& path) {
    m_isPalette = CLxFiles(path).IsPaletteType();
    return platform::Exists(path) ? Load(path) : Create(path);
}

bool CLxeditDoc::Create(const std::string& path) {
    const CLxFiles sign(path);
    const auto rows = static_cast<uint16_t>(sign.GetRows()), columns = static_cast<uint16_t>(sign.GetCols());
    auto file = std::make_unique<CLxSequenceFile>();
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
    Take(std::move(file));
    BeginFrame(1);
    return true;
}

bool CLxeditDoc::Load(const std::string& path) {
    auto opened = platform::RunWithProgress(nullptr, "Open", [path](platform::Progress& progress) {
        auto file = std::make_unique<CLxSequenceFile>();
        file->SetProgress([&](uint64_t done, uint64_t total) {
            return progress.Report(static_cast<int64_t>(done), static_cast<int64_t>(total), path);
        });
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
    if (start->rows != sign.GetRows() || start->columns != sign.GetCols() || start->color != sign.GetColorTech())
        Warn("The file's color technology or sign size does not match the specified sign directory type.");
    Take(std::move(file));
    return true;
}

void CLxeditDoc::Take(std::unique_ptr<CLxSequenceFile> file) {
    m_file = std::move(file);
    const tag_LX_SOS_FRM& start = *m_file->SosData();
    m_layout = SLxBulbLayout(start.rows, start.columns, ToSignColor(start.color));
    m_pixelTech = ToPixelTech(start.pixelTech);
    m_texts = {};
    m_texts.SetSign(m_layout);
    m_edits.clear();
    m_edits.resize(static_cast<size_t>(m_file->FrameCount()) + 1);
}

// Other windows live on meanwhile, but cannot be used. False when the work did not come to its end.
bool CLxeditDoc::RunOnFile(const char* title, const std::function<bool(platform::Progress&)>& work) {
    auto progress = std::make_shared<platform::Progress>();
    progress->KeepWaiting();
    if (m_preview) m_preview->SetFileInUse(true);
    bool isDone = false;
    platform::WaitWithProgress(nullptr, title, progress, [&] { isDone = work(*progress); });
    if (m_preview) m_preview->SetFileInUse(false);
    ForgetWritten();
    return isDone;
}

bool CLxeditDoc::Save(const std::string& path) {
    if (takeTyped && !takeTyped()) return false;
    UpdateAllViews(nullptr, kPauseEdits);
    bool isCancelled = false;
    const bool isSaved = RunOnFile("Save", [&](platform::Progress& progress) {
        isCancelled = !WriteEdits(1, FrameCount(), progress);
        if (isCancelled) return false;
        m_file->SetProgress([&](uint64_t done, uint64_t total) {
            return progress.Report(static_cast<int64_t>(done), static_cast<int64_t>(total), path);
        });
        const bool isWritten = m_file->UpdateAs(path);
        m_file->SetProgress({});
        return isWritten;
    });
    if (!isSaved && !isCancelled && m_file->GetLastFileError() != platform::kErrorOperationAborted)
        Warn(m_file->GetPtrToErrorString(), "Update Error");
    reminder.since = platform::Ticks();
    if (isSaved && m_isPalette && m_usePalette &&
        platform::Ask({"Load into Custom Palette Buttons?", "", platform::PromptIcon::Question,
                       platform::PromptButtons::YesNo, platform::PromptAnswer::Yes}) == platform::PromptAnswer::Yes)
        m_usePalette(path);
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
    if (!ApplyAllEdits("Preview")) return false;
    m_file->CalcRunTime();
    using enum CLxPreviewEngine::Passes;
    preview.Begin(*m_file, Path(), part ? Endless : One, part);
    m_preview = &preview;
    ShowTitle();
    return true;
}

void CLxeditDoc::EndPreview() {
    std::exchange(m_preview, nullptr)->End();
    ShowTitle();
}

void CLxeditDoc::EditProperties(QWidget* parent) {
    const auto properties = GetSeqFileInfo(*m_file, Path());
    if (!properties) return;
    FinishEdits();
    CLxCmnPSProperties sheet(parent);
    sheet.ShowFileProperties(*m_file, *properties, [this](int frame) { return Bulbs(frame); });
    if (sheet.exec() != QDialog::Accepted || !sheet.GetModifiedFlag()) return;
    if (const std::string reason = SetSeqFileInfo(*m_file, sheet.GetFileProperties()); !reason.empty()) Warn(reason);
    SetModified();
}

uint32_t CLxeditDoc::RunTime() const {
    m_file->CalcRunTime();
    const SignSize sign{m_layout.rows, m_layout.columns, m_layout.color};
    std::vector<std::byte> memory(MaxChunkBytes(sign));
    const auto open = [&](std::string_view path) {
        return platform::EqualNoCase(path, Path()) ? FrameSource::Of(*m_file, memory)
                                                   : FrameSource::Open(path, sign, memory);
    };
    return RunTimes(open).Of(Path());
}

// --- Frames

int CLxeditDoc::NumberOf(const CLxFrame* frame) const {
    int number = FrameCount();
    while (number > 0 && Frame(number) != frame) --number;
    return number;
}

FrameEdits* CLxeditDoc::Edits(int number) {
    const CLxFrame* frame = Frame(number);
    if (number < 1 || m_preview || !DrawingOf(frame)) return nullptr;
    std::unique_ptr<FrameEdits>& edits = m_edits[static_cast<size_t>(number)];
    if (!edits) edits = std::make_unique<FrameEdits>(m_layout, [frame] { return DrawingOf(frame); });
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
    std::ranges::sort(idle, [](const FrameEdits* a, const FrameEdits* b) { return a->WasLeftAfter(*b); });
    for (size_t bytes = 0; FrameEdits * edits : idle)
        if ((bytes += edits->Bytes()) > kRoom && edits != left) edits->Close();
}

const std::byte* CLxeditDoc::Drawing(int number) const {
    return DrawingOf(Frame(number));
}

std::vector<std::byte> CLxeditDoc::Bulbs(int number) const {
    const auto* frame = dynamic_cast<const CLxGphFrame*>(Frame(number));
    if (!frame) return {};
    const auto copy = [this](const std::byte* bulbs) { return std::vector(bulbs, bulbs + m_layout.size); };
    const FrameEdits* edits = m_edits[static_cast<size_t>(number)].get();
    const bool isDrawnOn = edits && !edits->IsEmpty();
    const auto* text = dynamic_cast<const CLxTextFrame*>(frame);
    if (!isDrawnOn && !(text && m_texts.IsChanged(*text))) return copy(frame->BulbData());

    std::vector<std::byte> bulbs = copy(DrawingOf(frame));
    FramePicture room(m_layout);
    if (isDrawnOn) edits->Write(bulbs.data(), room);
    if (text) m_texts.Draw(*text, bulbs.data(), room);
    return bulbs;
}

void CLxeditDoc::AddEdits(int first, int last, const std::function<std::unique_ptr<CLxEditObj>()>& make) {
    if (m_preview) return;
    FinishEdits();
    for (int number = first; number <= last; ++number)
        if (FrameEdits* edits = Edits(number)) edits->Commit(make());
    Changed(first);
}

bool CLxeditDoc::ApplyAllEdits(const char* title) {
    UpdateAllViews(nullptr, kPauseEdits);
    return RunOnFile(title, [&](platform::Progress& progress) { return WriteEdits(1, FrameCount(), progress); });
}

// The file takes the pictures of these frames, in whatever thread. Windows may go on showing the frames; their edits
// stay until ForgetWritten.
bool CLxeditDoc::WriteEdits(int first, int last, platform::Progress& progress) {
    std::unique_ptr<FramePicture> room;
    for (int number = first; number <= last; ++number) {
        FrameEdits* edits = m_edits[static_cast<size_t>(number)].get();
        const bool isDrawnOn = edits && !edits->IsEmpty();
        CLxFrame* frame = m_file->Frame(number);
        auto* text = dynamic_cast<CLxTextFrame*>(frame);
        if (!isDrawnOn && !(text && m_texts.IsChanged(*text))) continue;
        if (!progress.Report(number - first, last - first + 1, Format("Frame %d", number))) return false;
        if (!room) room = std::make_unique<FramePicture>(m_layout);
        if (text) {
            std::vector<std::byte> ground(DrawingOf(frame), DrawingOf(frame) + m_layout.size);
            if (isDrawnOn) edits->Write(ground.data(), *room);
            m_texts.Store(*text, ground, *room);
        } else {
            edits->Write(DrawingOf(frame), *room);
        }
        if (isDrawnOn) m_written.push_back(edits);
    }
    return true;
}

// Nothing is left to undo there. Views that show such a frame make its picture again; all others would only keep the
// memory.
void CLxeditDoc::ForgetWritten() {
    for (FrameEdits* edits : std::exchange(m_written, {})) {
        edits->Merged();
        edits->Close();
    }
}

void CLxeditDoc::MergeEdits(int number) {
    platform::Progress unseen;
    WriteEdits(number, number, unseen);
    ForgetWritten();
}

void CLxeditDoc::BeginFrame(int number) {
    auto* frame = dynamic_cast<CLxGphFrame*>(Frame(number));
    if (!frame) return;
    tag_LX_GRP_HDR header = m_settings.defaultHeader;
    header.frame = frame->GphHdr()->frame;
    header.bulbMethod = LX_BULB_RAW;
    *frame->GphHdr() = header;
}

// Every view of the frame shows the changed bulbs; then they are nobody's news.
void CLxeditDoc::Drawn(int number) {
    SetModified();
    UpdateAllViews(nullptr, -number);
    if (FrameEdits* edits = Edits(number)) edits->WasShown();
}

void CLxeditDoc::Changed(int number) {
    SetModified();
    UpdateAllViews(nullptr, number);
}

int CLxeditDoc::InsertFrame(uint32_t kind, int number) {
    FinishEdits();
    const int added = m_file->AddFrame(kind, number);
    if (added < 0) return ReportAddFrameError(added), added;
    m_edits.emplace(m_edits.begin() + added);
    BeginFrame(added);
    if (auto* frame = dynamic_cast<CLxGphFrame*>(Frame(added));
        frame && kind != FourCC("dat ") && m_settings.hasAutoTransitions)
        frame->GphHdr()->entryEffect = RandomTransition(m_pixelTech);
    if (auto* data = dynamic_cast<CLxDataFrame*>(Frame(added))) {
        data->GphHdr()->holdTime = std::max(data->GphHdr()->holdTime, kShortestDataHold);
        data->SetFrameDefaults();
    }
    Changed(added);
    return added;
}

int CLxeditDoc::InsertFrameCopy(int source, int number) {
    FinishEdits();
    MergeEdits(source);
    const int added = m_file->AddFrame(*Frame(source), number);
    if (added < 0) return ReportAddFrameError(added), added;
    m_edits.emplace(m_edits.begin() + added);
    Changed(added);
    return added;
}

void CLxeditDoc::DuplicateFrames(const Duplication& wanted) {
    FinishEdits();
    std::vector<const CLxFrame*> sources;  // they stay where they are in memory
    const auto [first, last] = std::minmax(wanted.first, wanted.last);
    for (int number = first; number <= last; ++number) sources.push_back(Frame(number));
    if (wanted.last < wanted.first) std::ranges::reverse(sources);

    int added = 0, result = 0;
    const int total = wanted.times * static_cast<int>(sources.size());
    m_isDuplicating = true;
    RunOnFile("Duplicating Frames", [&](platform::Progress& progress) {
        if (!WriteEdits(first, last, progress)) return false;
        for (; added < total && progress.Report(added, total); ++added) {
            const auto source = static_cast<size_t>(added) % sources.size();
            result = m_file->AddFrame(*sources[source], wanted.insertAt + added);
            if (result < 0) return false;
        }
        return true;
    });
    m_isDuplicating = false;
    std::vector<std::unique_ptr<FrameEdits>> edits(static_cast<size_t>(added));
    m_edits.insert(m_edits.begin() + wanted.insertAt, std::make_move_iterator(edits.begin()),
                   std::make_move_iterator(edits.end()));
    ReportAddFrameError(result);
    if (added > 0) Changed(wanted.insertAt);
}

bool CLxeditDoc::RemoveFrames(int first, int last) {
    FinishEdits();
    const int former = FrameCount();
    for (int number = last; number >= first; --number) {
        if (FrameCount() == 1) {
            Warn("Warning: You cannot delete all the frames.  At least one frame must be left.");
            break;
        }
        const CLxFrame* frame = Frame(number);
        if (!m_file->RemoveFrame(number)) {
            Warn(Format("Error removing frame %d.", number));
            break;
        }
        m_texts.Forget(frame);
        m_edits.erase(m_edits.begin() + number);
    }
    if (FrameCount() < former) Changed(first);
    return FrameCount() < former;
}

}  // namespace designer
