// The history of a frame: its edits in the order in which they were made, each its own record, and the picture with all
// of them. Undo and redo cost what the edit had changed, however many there are.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/frame_picture.h"
#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

// An edit in a history, with what it takes to undo and redo it at once.
struct EditRecord {
    std::unique_ptr<CLxEditObj> edit;

    uint64_t before = 0;  // the states of the frame between which the patch leads
    uint64_t after = 0;
    bool hasPatch = false;  // without one the edit draws itself again
    BulbPatch patch;

    // Set when the edit came from another frame and put that frame's picture here.
    std::shared_ptr<const BulbPicture> whole;

    void Draw(FramePicture& picture) const;
};

class FrameEdits {
public:
    // `stored` gives the bulbs that the file holds for the frame. It is asked each time they are needed. So much memory
    // goes into undoing at once; older edits are drawn again when their turn comes.
    FrameEdits(const SLxBulbLayout& layout, std::function<const void*()> stored, size_t mostPatchBytes = 64 << 20);

    // The frame with all its edits, made when first asked for. One edit at a time may be under the pointer.
    FramePicture& Picture();

    // To call when every window shows the picture as it is now.
    void WasShown() {
        if (m_picture) m_picture->ClearChanged();
    }

    // Nobody looks at the frame any more, until its picture is asked for again. What is drawn on it stays at hand.
    void Leave();
    bool IsIdle() const { return m_leftAs != 0 && m_picture; }
    bool WasLeftAfter(const FrameEdits& other) const { return m_leftAs > other.m_leftAs; }
    size_t Bytes() const { return m_picture ? 2 * m_layout.size + m_patchBytes : 0; }

    // Gives the memory of the picture back; it can be made again.
    void Close();

    // Ends an edit under the pointer. False when it was empty and left no record. On a frame without a picture nothing
    // is drawn yet, so that a command can go through thousands of frames.
    bool Commit(std::unique_ptr<CLxEditObj> edit);

    // Oldest first.
    const std::vector<EditRecord>& Records() const { return m_records; }
    bool IsEmpty() const { return m_records.empty(); }

    // Whether the frame looks as the file holds it, whichever window has an edit under the pointer.
    bool IsAsStored() const { return IsEmpty() && !(m_picture && m_picture->HasLiveEdit()); }

    // Draws all edits on the bulbs that the file holds for the frame. Nothing changes here: a window may show the frame
    // meanwhile. `room` is a picture to draw on, of whatever frame it was before.
    void Write(void* bulbs, FramePicture& room) const;

    // To call after the picture's bulbs went into the file: nothing is left to undo.
    void Merged();

private:
    friend class RedoList;

    uint64_t State() const { return m_records.empty() ? m_storedState : m_records.back().after; }
    void Add(EditRecord record);
    EditRecord TakeLast();
    void Settle(EditRecord& record);
    void Draw(EditRecord& record);
    void Rebuild();
    void DropOldPatches();

    const uint64_t m_number;  // no other frame ever has it
    const SLxBulbLayout m_layout;
    const std::function<const void*()> m_stored;
    const size_t m_mostPatchBytes;
    uint64_t m_storedState;
    std::vector<EditRecord> m_records;
    std::unique_ptr<FramePicture> m_picture;
    uint64_t m_leftAs = 0;  // a higher number than frames before it; 0 while somebody looks
    size_t m_patchBytes = 0;
    size_t m_firstPatch = 0;  // older records have none
};

// What was undone in one window, the newest last. Redo puts it on the frame that is shown, whichever that is.
class RedoList {
public:
    // Both do nothing where there is nothing to do. Whatever is under the pointer must have ended before.
    void Undo(FrameEdits& frame);
    void Redo(FrameEdits& frame);

    void Clear() { m_records.clear(); }
    bool IsEmpty() const { return m_records.empty(); }
    std::vector<const CLxEditObj*> Edits() const;

    // To call when the window goes from a frame to another one and keeps the list.
    void Leave(FrameEdits& frame);

private:
    struct Undone {
        EditRecord record;
        uint64_t from;  // the frame's number
        // The frame where the edit was made, kept up while its edits are redone elsewhere.
        std::shared_ptr<FramePicture> origin;
    };
    std::vector<Undone> m_records;
};

}  // namespace designer
