// A sequence while it is edited: its file, and for every frame what was drawn on it since the file took its picture.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "apps/designer/document/unpacked_pictures.h"
#include "apps/designer/drawing/frame_edits.h"
#include "apps/designer/settings.h"
#include "apps/designer/text/stored_text.h"
#include "libs/datafile/frame_batch.h"
#include "libs/preview/sequence_preview.h"
#include "platform/time/clock.h"
#include "platform/window/document.h"
#include "platform/window/progress.h"

namespace designer {

// Copies of the frames from `first` to `last`, backwards when that is the lower one, so many times one after another.
struct Duplication {
    int first = 1;
    int last = 1;
    int times = 1;
    int insertAt = 1;
};

// Since when there is something to save that the person wasn't asked about.
struct SaveReminder {
    int64_t since = platform::Ticks();
    uint32_t postponement = 0;  // minutes that the person has chosen instead, until the next question

    bool IsDue(int64_t now, uint32_t minutes) const {
        return now - since >= (postponement ? postponement : minutes) * 60 * platform::kTicksPerSecond;
    }
};

class CLxeditDoc : public platform::Document {
public:
    SaveReminder reminder;

    // Before the file is saved: brings into the frames what was typed about them in an open properties sheet. False
    // when some of it won't do; then nothing is saved. Saved in another folder, frames name their files anew, and the
    // sheet begins anew with them once views are updated.
    std::function<bool(bool isElsewhere)> takeTyped = {};

    // The hints that tell views to end what they have under the pointer; after the second one people go on with it.
    // Others are the number of a frame that has changed, and below 0 that of one whose drawing has.
    static constexpr intptr_t kFinishEdits = INTPTR_MIN;
    static constexpr intptr_t kPauseEdits = INTPTR_MIN + 1;

    // A saved palette is offered for drawing: `usePalette` gets its path.
    explicit CLxeditDoc(const EditorSettings& settings, std::function<void(const std::string&)> usePalette = {})
        : m_settings(settings), m_usePalette(std::move(usePalette)) {}

    bool Open(const std::string& path) override;
    bool Create(const std::string& path) override;  // one frame, for the sign that the folder is for
    bool Save(const std::string& path) override;
    bool IsHeld() const override { return true; }
    std::string TitleOf(const std::string& path) const override;

    const SLxBulbLayout& Layout() const { return m_layout; }
    tag_LX_PIXEL_TECH PixelTech() const { return m_pixelTech; }
    std::string SignName() const;  // "16x80.Mono1.I"
    bool IsPaletteFile() const { return m_isPalette; }

    // Frames count from 1. Null outside.
    int FrameCount() const { return static_cast<int>(m_edits.size()) - 1; }
    CLxFrame* Frame(int number) const { return m_file->Frame(number); }  // to look at, and to change its header
    CLxFrame* FrameToEdit(int number) const;                             // with room for all that it may hold
    int NumberOf(const CLxFrame* frame) const;                           // 0 when it was deleted
    CLxSequenceFile& File() const { return *m_file; }                    // to read what else it tells
    FrameEdits* Edits(int number);  // null for a frame that cannot be drawn on, and for all while they play

    // To call when no window shows a frame any more. Its picture is kept for who comes back, as long as there is room.
    void Left(int number);

    // Of a frame, with all that was drawn and written on it; none for one without a picture.
    std::vector<std::byte> Bulbs(int number) const;

    // The bulbs that the file holds for a frame, until others are asked for; null for one without a picture, or with
    // one that is too damaged to be unpacked. Both are the same but for text frames: people draw behind the text.
    const std::byte* Drawing(int number) const;
    const std::byte* Played(int number) const;  // what signs show

    StoredTexts& Texts() { return m_texts; }

    // Gives every frame of a range an edit of its own, wherever one can draw. Frames that no window shows are drawn
    // when somebody looks at them, or when the file takes their pictures: thousands of them cost a moment.
    void AddEdits(int first, int last, const std::function<std::unique_ptr<CLxEditObj>()>& make);

    // The file takes the pictures of all frames, and there is nothing left to undo. False when it did not get all.
    bool ApplyAllEdits(const char* title) { return ApplyEdits(1, FrameCount(), title); }

    void Drawn(int number);    // to call after a change of a frame's edits, one under the pointer included
    void Changed(int number);  // and after one of what else the frame holds

    // The sequence as it is goes to a preview: once, or a part of it again and again. Until EndPreview nobody can
    // change it. It can be saved, and the preview waits for that. False when the person has cancelled it.
    bool BeginPreview(SequencePreview& preview, const std::optional<FrameRange>& part);
    void EndPreview();
    bool IsPlaying() const { return m_preview; }
    void ShowTitle();  // after the preview came to another file

    // Gives that of one pass in milliseconds, to any thread: what the sequence includes may take long to read.
    std::function<uint32_t()> RunTimeLater() const;

    // Long work on the sequence as it is, with progress and Cancel. Nobody can change it meanwhile. False when it did
    // not begin.
    using Reading = std::function<void(CLxSequenceFile& file, platform::Progress& progress)>;
    bool Read(const char* title, const Reading& work);

    // Shows what the file tells of itself, with pictures of its frames, and takes over what the person changes.
    void EditProperties(QWidget* parent);

    // Another thread has the frames while the sequence is saved or gets new ones. Then whatever would change it is
    // refused.
    bool IsInUse() const { return m_isInUse; }

    // They show every view what has changed, and say themselves what went wrong. The first two give the new frame's
    // number, or one below 0.
    int InsertFrame(uint32_t kind, int number);
    int InsertFrameCopy(int source, int number);
    void DuplicateFrames(const Duplication& wanted);
    bool RemoveFrames(int first, int last);  // one always remains

    // Frames that come from elsewhere, `total` of them, with progress and Cancel. Gives how many there are now.
    int AddFrames(int number, int total, const char* title, const FrameBatch::Source& next);

private:
    void Take(std::unique_ptr<CLxSequenceFile> file);
    bool Write(const std::string& path, bool isElsewhere);
    void MoveIncludes(const std::string& newPath, const std::string& formerPath);
    bool IsDrawnOn(int number) const;
    bool ApplyEdits(int first, int last, const char* title);
    void Draw(int number, LooseFrame& frame) const;
    void BeginFrame(int number);
    void RunOnFile(const char* title, const std::function<void(platform::Progress&)>& work);
    void FinishEdits() { UpdateAllViews(nullptr, kFinishEdits); }

    const EditorSettings& m_settings;
    const std::function<void(const std::string&)> m_usePalette;
    std::unique_ptr<CLxSequenceFile> m_file;
    SLxBulbLayout m_layout;
    tag_LX_PIXEL_TECH m_pixelTech = LX_INCANDESCENT;
    bool m_isPalette = false;
    bool m_isInUse = false;
    SequencePreview* m_preview = nullptr;              // that plays it
    std::vector<std::unique_ptr<FrameEdits>> m_edits;  // by frame number; null where nobody has looked yet
    StoredTexts m_texts;
    mutable UnpackedPictures m_unpacked;
};

}  // namespace designer
