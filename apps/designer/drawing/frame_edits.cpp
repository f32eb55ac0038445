/*
 * Keeps a frame as stored bulbs plus records, with a picture that is built when asked for. Commit
 * and Add append a record; settling it gives a patch that Exchange can turn back and forth, so
 * TakeLast can hand it over ready for redo. Where a patch was dropped, Rebuild draws from the
 * stored bulbs again. RedoList compares state numbers to tell whether an undone record returns as
 * the same step or becomes a new one.
 */
#include "apps/designer/drawing/frame_edits.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <utility>

namespace designer {
namespace {

// Frame numbers, states and the order of leaving share this counter. It starts at 1, so that 0 can
// stand for a frame that somebody looks at.
uint64_t NewNumber() {
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

// Copies as many bytes as the target's layout has, so both pictures must have the same layout.
void PutWhole(FramePicture& picture, const ConstBulbView& bulbs) {
    const MutableBulbView to = picture.Change(WholeOf(picture.Layout()));
    std::memcpy(to.bulbs, bulbs.bulbs, picture.Layout().size);
}

// What is written to in a mapped file goes to the disk, a page at a time.
void CopyChanged(void* to, const void* from, size_t size) {
    constexpr size_t kPage = 4096;
    // Comparing first leaves equal pages unwritten. The last piece may be shorter: 10000 bytes go
    // as 4096, 4096 and 1808.
    for (size_t at = 0; at < size; at += kPage) {
        const size_t bytes = std::min(kPage, size - at);
        auto* target = static_cast<uint8_t*>(to) + at;
        const auto* source = static_cast<const uint8_t*>(from) + at;
        if (std::memcmp(target, source, bytes) != 0) std::memcpy(target, source, bytes);
    }
}

}  // namespace

void EditRecord::Draw(FramePicture& picture) const {
    picture.Revert();
    if (whole)
        PutWhole(picture, *whole);
    else
        edit->Draw(picture);
}

FrameEdits::FrameEdits(const SLxBulbLayout& layout, std::function<const void*()> stored, size_t mostPatchBytes)
    : m_number(NewNumber()),
      m_layout(layout),
      m_stored(std::move(stored)),
      m_mostPatchBytes(mostPatchBytes),
      m_storedState(NewNumber()) {}

FramePicture& FrameEdits::Picture() {
    m_leftAs = 0;
    if (!m_picture) {
        m_picture = std::make_unique<FramePicture>(m_layout);
        Rebuild();
    }
    return *m_picture;
}

void FrameEdits::Leave() {
    if (m_records.empty()) return Close();  // the file has it
    m_leftAs = NewNumber();
}

void FrameEdits::Close() {
    m_picture.reset();
    for (EditRecord& record : m_records) record.hasPatch = false, record.patch = {};
    m_patchBytes = 0;
    m_firstPatch = m_records.size();
}

bool FrameEdits::Commit(std::unique_ptr<CLxEditObj> edit) {
    edit->Finish();
    if (edit->IsEmpty()) {
        if (m_picture) m_picture->Revert();
        return false;
    }
    EditRecord record;
    record.edit = std::move(edit);
    record.before = State();
    record.after = NewNumber();
    if (m_picture) {
        record.edit->Render(*m_picture);
        Settle(record);
    }
    m_records.push_back(std::move(record));
    DropOldPatches();
    return true;
}

void FrameEdits::Write(void* bulbs, FramePicture& room) const {
    if (m_picture) return CopyChanged(bulbs, m_picture->Before().bulbs, m_layout.size);
    room.Load(bulbs);
    // Each Draw begins with Revert, so the record before it must be settled or it would be taken
    // back. The last one stays unsettled, which is why Shown() is copied below.
    for (const EditRecord& record : m_records) {
        room.Settle();
        record.Draw(room);
    }
    CopyChanged(bulbs, room.Shown().bulbs, m_layout.size);
}

void FrameEdits::Merged() {
    // Read before the records go, so that an edit undone from this very state can still return as
    // the same step.
    m_storedState = State();
    m_records.clear();
    m_patchBytes = m_firstPatch = 0;
}

void FrameEdits::Settle(EditRecord& record) {
    record.patch = m_picture->Settle();
    record.hasPatch = true;
    m_patchBytes += record.patch.Bytes();
}

void FrameEdits::Draw(EditRecord& record) {
    record.Draw(*m_picture);
    Settle(record);
}

void FrameEdits::DropOldPatches() {
    // With 3000 bytes allowed, patches of 1200, 1100 and 1000 make 3300: the oldest goes and 2100
    // stay. A single patch above the limit is dropped as well.
    for (; m_patchBytes > m_mostPatchBytes && m_firstPatch < m_records.size(); ++m_firstPatch) {
        EditRecord& record = m_records[m_firstPatch];
        if (record.hasPatch) m_patchBytes -= record.patch.Bytes();
        record.hasPatch = false;
        record.patch = {};
    }
}

void FrameEdits::Rebuild() {
    m_picture->Load(m_stored());
    m_patchBytes = m_firstPatch = 0;
    for (EditRecord& record : m_records) {
        Draw(record);
        DropOldPatches();
    }
}

void FrameEdits::Add(EditRecord record) {
    m_records.push_back(std::move(record));
    // A record that still has its patch was already put into the picture by Redo.
    if (m_picture && !m_records.back().hasPatch) Draw(m_records.back());
    DropOldPatches();
}

EditRecord FrameEdits::TakeLast() {
    EditRecord record = std::move(m_records.back());
    m_records.pop_back();
    m_firstPatch = std::min(m_firstPatch, m_records.size());
    if (!m_picture) return record;
    if (record.hasPatch) {
        m_patchBytes -= record.patch.Bytes();
        // From here on the patch leads forward again, for Redo to exchange back.
        m_picture->Exchange(record.patch);
    } else {
        Rebuild();
    }
    return record;
}

void RedoList::Undo(FrameEdits& frame) {
    if (frame.IsEmpty()) return;
    m_records.push_back({frame.TakeLast(), frame.m_number, nullptr});
}

void RedoList::Redo(FrameEdits& frame) {
    if (m_records.empty()) return;
    Undone undone = std::move(m_records.back());
    m_records.pop_back();
    EditRecord& record = undone.record;

    if (record.before == frame.State()) {
        // Back where it was. What was undone before it is again one step away from this frame.
        for (Undone& other : m_records)
            if (undone.origin && other.origin == undone.origin) other.origin = nullptr;
        if (record.hasPatch && frame.m_picture) {
            frame.m_picture->Exchange(record.patch);
            frame.m_patchBytes += record.patch.Bytes();
        } else {
            record.hasPatch = false;
            record.patch = {};
        }
        return frame.Add(std::move(record));
    }

    // The origin takes the edit too, so that the next one undone from there finds the picture it
    // was made on.
    if (undone.origin) {
        if (record.hasPatch) {
            undone.origin->Exchange(record.patch);
        } else {
            record.Draw(*undone.origin);
            undone.origin->Settle();
        }
        if (record.edit->HoldsPicture()) {
            BulbPicture whole(undone.origin->Layout().rows, undone.origin->Layout().columns,
                              undone.origin->Layout().color);
            std::memcpy(whole.bulbs.data(), undone.origin->Shown().bulbs, whole.bulbs.size());
            record.whole = std::make_shared<const BulbPicture>(std::move(whole));
        }
    }
    // The patch fits the origin's bulbs, not this frame's, and the outcome here is a state of its
    // own.
    record.hasPatch = false;
    record.patch = {};
    record.before = frame.State();
    record.after = NewNumber();
    frame.Add(std::move(record));
}

std::vector<const CLxEditObj*> RedoList::Edits() const {
    std::vector<const CLxEditObj*> edits;
    for (const Undone& undone : m_records) edits.push_back(undone.record.edit.get());
    return edits;
}

void RedoList::Leave(FrameEdits& frame) {
    std::shared_ptr<FramePicture> origin;
    for (Undone& undone : m_records) {
        if (undone.from != frame.m_number || undone.origin) continue;
        if (!origin) {
            // An edit under the pointer must not get into the copy, which the records undone from
            // this frame share.
            frame.Picture().Revert();
            origin = std::make_shared<FramePicture>(frame.Picture());
        }
        undone.origin = origin;
    }
}

}  // namespace designer
