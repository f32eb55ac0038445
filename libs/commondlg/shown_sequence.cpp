/*
 * Reads, draws and stores a sequence through a single line of background requests. Each request
 * works on copies and returns a function that puts the result into the members, mostly after
 * checking that the path is still the wanted one. Calls that come meanwhile only note what is
 * wanted, and Continue() then picks the next step: a pending read before a pending picture. For a
 * sequence the program has open itself, pictures are made directly and only the play time is
 * worked out aside.
 */
#include "libs/commondlg/shown_sequence.h"

#include <utility>

#include "libs/asking/question.h"
#include "libs/commondlg/frame_picture.h"
#include "libs/commondlg/play_time.h"
#include "platform/base/prompt.h"
#include "platform/files/file.h"

namespace {

constexpr char kFiles[] = "files";  // one line for all that is asked of them

// Without properties the file could not be read, and the other fields keep their defaults.
struct ReadResult {
    std::optional<CLxCmnSeqFileProperties> properties;
    bool isReadOnly = false;
    uint64_t playTime = 0;
    platform::Bitmap picture = {};
};

ReadResult ReadSequence(const std::string& path) {
    CLxSequenceFile file;
    if (!file.Open(path, LxOpenRead)) return {};
    ReadResult read{.properties = GetSeqFileInfo(file, path)};
    if (!read.properties) return {};
    read.picture = FramePicture(file, read.properties->thumbnailFrame);
    const SequenceTime time = TimeOf(file, path);
    file.Close();
    read.playTime = PlayTime(time);
    // Tried out by opening: whatever prevents writing makes the sequence read-only, whether
    // permissions or another program that holds the file.
    read.isReadOnly = platform::File().Open(path, platform::Access::ReadWrite, platform::Share::Read) != 0;
    return read;
}

}  // namespace

void ShownSequence::Show(std::string_view path) {
    // Comes before the path changes and puts the storing in line ahead of the next read. With an
    // empty path, storing is all that happens.
    Save();
    if (path.empty()) return;
    m_file = nullptr;
    m_path = path;
    m_isRead = false;
    // Show(a), Show(b), Show(c) in quick succession: while a is being read only m_path changes,
    // a's answer no longer fits, and c is read next. b is never opened.
    Continue();
}

void ShownSequence::Show(CLxSequenceFile& file, const CLxCmnSeqFileProperties& shown) {
    m_file = &file;
    m_path = shown.path;
    properties = m_stored = shown;
    m_isRead = m_isThere = true;
    m_isReadOnly = false;
    m_playTime.reset();
    m_drawn = 0;
    // TimeOf() runs here, with the open file; only the calculation from its result goes to the
    // background.
    auto add = [time = TimeOf(file, shown.path)] { return ::PlayTime(time); };
    asking::Ask(this, kFiles, [this, add, path = m_path]() -> asking::Hearing {
        return [this, path, playTime = add()] {
            if (path != m_path) return;
            m_playTime = playTime;
            m_sequenceCame();
        };
    });
    ShowPicture(properties.thumbnailFrame);
}

// Does what is still to be done, unless something is under way: that leads here again.
void ShownSequence::Continue() {
    if (m_file || asking::Awaits(this, kFiles)) return;
    if (!m_isRead) return Read();
    if (m_isThere && m_frame != m_drawn) Draw();
}

void ShownSequence::Read() {
    asking::Ask(this, kFiles, [this, path = m_path]() -> asking::Hearing {
        // The capture calls ReadSequence() while this function is being made, which is still in
        // the background. The body runs later and may touch the members.
        return [this, path, read = ReadSequence(path)]() mutable {
            if (path != m_path) return Continue();
            m_isRead = true;
            m_isThere = read.properties.has_value();
            // After a failure the path remains, with default properties.
            m_stored = read.properties.value_or(CLxCmnSeqFileProperties{.path = path});
            properties = m_stored;
            m_isReadOnly = read.isReadOnly;
            m_playTime = read.playTime;
            m_picture = std::move(read.picture);
            // The picture of this frame came with the read, so equal numbers keep Continue() from
            // drawing it again.
            m_frame = m_drawn = properties.thumbnailFrame;
            m_sequenceCame();
            if (m_isThere) return;
            platform::Ask({"Error opening Sequence: " + path + "\n", "", platform::PromptIcon::Error});
            m_failed();
        };
    });
}

void ShownSequence::ShowPicture(int frame) {
    m_frame = frame;
    if (!m_file) return Continue();
    m_picture = FramePicture(*m_file, frame);
    m_pictureCame();
}

void ShownSequence::Draw() {
    asking::Ask(this, kFiles, [this, path = m_path, frame = m_frame]() -> asking::Hearing {
        CLxSequenceFile file;
        platform::Bitmap picture = file.Open(path, LxOpenRead) ? FramePicture(file, frame) : platform::Bitmap();
        return [this, path, frame, picture = std::move(picture)]() mutable {
            // A picture for a frame no longer wanted is dropped and m_drawn stays, so Continue()
            // draws the latest one. If the file could not be opened, the empty picture still
            // counts as drawn, which prevents endless tries.
            if (path == m_path && frame == m_frame) {
                m_drawn = frame;
                m_picture = std::move(picture);
                m_pictureCame();
            }
            Continue();
        };
    });
}

void ShownSequence::Save() {
    if (!IsChanged()) return;
    properties.FormatKeyWords();
    if (m_file) return;
    // Taken as stored at once, so that a second Save() does not send the same change again. The
    // former state is kept in case storing fails.
    const CLxCmnSeqFileProperties former = std::exchange(m_stored, properties);
    asking::Ask(this, kFiles, [this, former, changed = properties]() -> asking::Hearing {
        const std::string failure = SaveSeqFileInfo(changed);
        if (!failure.empty()) platform::Ask({changed.path + "\n" + failure, "", platform::PromptIcon::Warning});
        return [this, former, failure] {
            // If another sequence has been read meanwhile, its own stored state must not be
            // overwritten.
            if (!failure.empty() && former.path == m_stored.path) m_stored = former;  // may be tried again
            m_saved();
            Continue();
        };
    });
}
