/*
 * Reads, draws and stores one sequence for the pages, one job at a time. A job works on copies of
 * the path and other values, and returns a function that takes the result into the members and
 * reports it. Continue() picks what is due next. Results for a path that has been replaced
 * meanwhile are dropped. For a program's open sequence m_bulbsOf supplies the pictures, and
 * nothing is read or stored by path.
 */
#include "libs/commondlg/sequences/shown_sequence.h"

#include <utility>

#include "libs/asking/question.h"
#include "libs/commondlg/sequences/frame_bulbs.h"
#include "libs/commondlg/warn.h"
#include "libs/playback/run_times.h"
#include "platform/base/prompt.h"
#include "platform/files/file.h"

namespace {

constexpr char kFiles[] = "files";  // one line for all that is asked of them

struct ReadResult {
    std::optional<CLxCmnSeqFileProperties> properties;
    bool isReadOnly = false;
    uint64_t playTime = 0;
    std::vector<std::byte> picture = {};
    std::shared_ptr<const FileTrack> track = {};
};

ReadResult ReadSequence(const std::string& path) {
    CLxSequenceFile file;
    if (!file.Open(path, LxOpenRead)) return {};
    // The track is made while the file is open, before others get a chance to put another in its
    // place.
    ReadResult read{.properties = GetSeqFileInfo(file, path), .track = std::make_shared<FileTrack>(path)};
    if (!read.properties) return {};
    read.picture = FrameBulbs(file, read.properties->thumbnailFrame);
    // Closed first, as this opening could stand in the way of the trial for write access below.
    file.Close();
    read.playTime = RunTimeOf(path);
    read.isReadOnly = platform::File().Open(path, platform::Access::ReadWrite, platform::Share::Read) != 0;
    return read;
}

}  // namespace

void ShownSequence::Show(std::string_view path) {
    // Must come before m_bulbsOf is cleared: Save() tells by it that a program's sequence is not
    // to be stored here. An empty path still stores changes.
    Save();
    if (path.empty()) return;
    m_bulbsOf = {};
    m_path = path;
    m_isRead = false;
    Continue();
}

void ShownSequence::Show(CLxSequenceFile& file, const CLxCmnSeqFileProperties& shown, BulbsOf bulbsOf) {
    m_bulbsOf = std::move(bulbsOf);
    m_path = shown.path;
    properties = m_stored = shown;
    m_isRead = m_isThere = true;
    m_isReadOnly = false;
    m_playTime.reset();
    m_drawn = 0;
    // RunTimeLater() gets the open file now; only the function it returns runs within the job.
    asking::Ask(this, kFiles, [this, later = RunTimeLater(file, shown.path), path = m_path]() -> asking::Hearing {
        return [this, path, playTime = later()] {
            if (path != m_path) return;
            m_playTime = playTime;
            m_sequenceCame();
        };
    });
    ShowPicture(properties.thumbnailFrame);
}

// Does what is still to be done, unless something is under way: that leads here again.
void ShownSequence::Continue() {
    if (m_bulbsOf || asking::Awaits(this, kFiles)) return;
    if (!m_isRead) return Read();
    // While frame 2 is being drawn, requests for 3, 4 and 5 only move m_frame. Afterwards just 5
    // is drawn.
    if (m_isThere && m_frame != m_drawn) Draw();
}

void ShownSequence::Read() {
    asking::Ask(this, kFiles, [this, path = m_path]() -> asking::Hearing {
        return [this, path, read = ReadSequence(path)]() mutable {
            if (path != m_path) return Continue();
            m_isRead = true;
            m_isThere = read.properties.has_value();
            m_stored = read.properties.value_or(CLxCmnSeqFileProperties{.path = path});
            properties = m_stored;
            m_track = std::move(read.track);
            m_isReadOnly = read.isReadOnly;
            m_playTime = read.playTime;
            m_picture = std::move(read.picture);
            // The thumbnail came with the reading, so Continue() has nothing left to draw.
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
    if (!m_bulbsOf) return Continue();
    m_picture = m_bulbsOf(frame);
    m_pictureCame();
}

void ShownSequence::Draw() {
    asking::Ask(this, kFiles, [this, path = m_path, frame = m_frame]() -> asking::Hearing {
        CLxSequenceFile file;
        std::vector<std::byte> picture;
        if (file.Open(path, LxOpenRead)) picture = FrameBulbs(file, frame);
        return [this, path, frame, picture = std::move(picture)]() mutable {
            if (path == m_path && frame == m_frame) {
                // Set for an empty picture too, or Continue() would ask for the same frame
                // forever.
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
    // Done before the return below, so that a program also gets its keywords formatted.
    properties.FormatKeyWords();
    if (m_bulbsOf) return;
    // Counts as stored from now on, so another Save() during the job does not store the same
    // again. A failure puts the former record back.
    const CLxCmnSeqFileProperties former = std::exchange(m_stored, properties);
    asking::Ask(this, kFiles, [this, former, changed = properties, track = m_track]() mutable -> asking::Hearing {
        // Looked up within the job, right before storing, because the file may have been renamed
        // since it was read.
        changed.path = track->Path();
        const std::string failure = SaveSeqFileInfo(changed);
        if (!failure.empty()) Warn(changed.path + "\n" + failure);
        // Storing may put a new file in place of the old one, so a fresh track is needed.
        return [this, former, failure, path = changed.path, next = std::make_shared<FileTrack>(changed.path)] {
            // If another path was chosen meanwhile, the members belong to that one and stay as
            // they are.
            if (former.path == m_path) {
                if (!failure.empty()) m_stored = former;  // may be tried again
                m_path = m_stored.path = properties.path = path;
                m_track = next;
            }
            m_saved();
            Continue();
        };
    });
}
