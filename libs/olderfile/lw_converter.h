// Frames between sequences of the older generation and those of this one.
//
//     CLwSeqConverter converter(older, sequence);
//     FrameBatch batch(sequence);
//     batch.Make(converter.ConvertLwFrames(1, older.GetNFrames()), progress);
//     batch.Insert(-1);
//     Tell(batch.Reason());
//     Tell(converter.Warning());
#pragma once

#include <atomic>
#include <string>

#include "libs/bulbdraw/copy_bulbs.h"
#include "libs/datafile/frame_batch.h"
#include "libs/olderfile/lw_sequence.h"

// Which part of a picture goes where. With an empty area the picture is copied as it is, for a sign of the same kind.
struct LwPlacement {
    BulbRect from;
    BulbRect to;
    BulbCopy how;
};

class CLwSeqConverter {
public:
    CLwSeqConverter(CLwSeq& older, CLxSequenceFile& current) : m_older(older), m_current(current) {}

    // Older frames for a batch of the current sequence, backwards when `first` is behind `last`. All that it takes must
    // stay until the batch is made.
    FrameBatch::Source ConvertLwFrames(int first, int last, const LwPlacement& where = {});

    // Writes frames of the current sequence as an older one, in the place of any file at the path. 995 when `goesOn`
    // gave false; then, and after any failure, that file is as it was.
    platform::Error ConvertLxFrames(std::string_view path, int first, int last,
                                    const FrameBatch::Progress& goesOn = {});

    // What the other generation cannot hold of the frames that were converted, for the person; empty when nothing was
    // lost.
    std::string Warning() const;

private:
    CLwSeq& m_older;
    CLxSequenceFile& m_current;
    std::atomic<int> m_repeats = 0;
    int m_leftOut = 0;
    int m_changed = 0;
};
