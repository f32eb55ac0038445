// The way of many frames into a sequence: pictures of a film, pages of a text, frames of other sequences. They are made
// side by side on all processors and packed as they will be stored, with few of them in memory; then the sequence gets
// them in one step. No window is needed, and many batches may be at work: they share the processors.
//
//     FrameBatch batch(file);
//     const auto next = [&]() -> FrameBatch::Work {  // in order, one at a time: reads what can only be read so
//         auto picture = film.Next();
//         if (!picture) return {};  // there are no more
//         return [picture](LooseFrame& frame) { Convert(*picture, frame.Begin<CLxGphFrame>()); };  // side by side
//     };
//     batch.Make(next, [&](int made) { return progress.Report(made, total); });
//     batch.Insert(number);
//     if (!batch.Reason().empty()) Warn(batch.Reason());
#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "libs/datafile/sequence_file.h"

// A frame that is being made, in memory of its own.
class LooseFrame {
public:
    explicit LooseFrame(CLxSequenceFile& file) : m_file(file) {}

    // One of these, once. An empty frame, with all the room that it may need;
    template <class Frame>
    Frame& Begin() {
        return static_cast<Frame&>(*Begin(Frame().Type()));
    }
    CLxFrame* Begin(uint32_t kind);  // null when no frame is of that kind

    // or a copy of one from a file that is edited, with raw pictures and all room. Null when it is for another sign.
    CLxFrame* Open(const CLxFrame& source);

    // or nothing: the batch ends before this frame, and this is what the person reads.
    void Fail(std::string reason) { m_failure = std::move(reason); }

private:
    friend class FrameBatch;
    friend class FrameCopies;
    friend class CLxSequenceFile;

    CLxFrame* Take(std::vector<std::byte> chunk, size_t pictureSize = 0);
    std::vector<std::byte> Packed(bool staysOpen, int level) const;

    CLxSequenceFile& m_file;
    std::vector<std::byte> m_chunk;
    std::unique_ptr<CLxRiffChunk> m_frame;
    std::string m_failure;
};

class FrameBatch {
public:
    using Work = std::function<void(LooseFrame& frame)>;
    using Source = std::function<Work()>;
    using Progress = std::function<bool(int made)>;  // from any thread; false ends it

    enum Purpose {
        Adding,
        Changing,  // frames that are there: they keep their room and, until they are saved, every detail
    };
    explicit FrameBatch(CLxSequenceFile& file, Purpose purpose = Adding) : m_file(file), m_purpose(purpose) {}

    // Until there are no more, the person has cancelled it, the sequence is full or the disk is. What was made by then
    // counts. Others may look at the frames of the file meanwhile, but not change them.
    void Make(const Source& next, const Progress& goesOn = {});
    int Count() const { return static_cast<int>(m_frames.size()); }

    // Why there are not all of them; otherwise empty. With the total it also tells how many there are, until Insert.
    const std::string& Reason() const { return m_reason; }
    std::string Reason(int total) const;
    bool IsCancelled() const { return m_isCancelled; }

    // Once. The first gets that number, or the others follow the last frame when there is no such place; gives it.
    int Insert(int number);
    void Replace(std::span<const int> numbers);  // one after another

private:
    class Run;

    CLxSequenceFile& m_file;
    const Purpose m_purpose;
    std::vector<std::span<std::byte>> m_frames;  // in the working copy
    std::string m_reason;
    bool m_isCancelled = false;
};

// Copies of all frames of a sequence for the same sign, or of some; it may be the one that they go into. They stay
// packed as they are when both have the same compression. `change` may set what the header of a copy says, side by
// side.
FrameBatch::Source CopiesOf(CLxSequenceFile& source, std::function<void(CLxFrame& copy)> change = {});
FrameBatch::Source CopiesOf(CLxSequenceFile& source, const std::vector<int>& numbers,
                            std::function<void(CLxFrame& copy)> change = {});
