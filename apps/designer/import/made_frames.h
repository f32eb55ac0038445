// The frames that an import dialog has made so far. They lie in a sequence of their own until the person takes them
// all.
#pragma once

#include <QWidget>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "libs/datafile/frame_batch.h"

namespace designer {

class MadeFrames {
public:
    // `most` is what the document still has room for.
    MadeFrames(CLxSequenceFile& file, int most) : m_file(file), m_most(most) {}

    int Count() const { return m_file.FrameCount(); }
    int Room() const { return m_most - Count(); }

    // One raw picture, in ticks, behind the others unless a number is given. False when it is not there; the person has
    // been told why.
    bool Add(std::span<const std::byte> bulbs, uint32_t holdTime, int number = -1);

    // `total` frames, side by side, with progress and Cancel. `make` gets the number, from 0 on. False after Cancel,
    // and there are none of them. When there are fewer for another reason, `problem` is what to tell.
    using MakeFrame = std::function<void(uint32_t index, LooseFrame& frame)>;
    bool AddMany(uint32_t total, const MakeFrame& make, QWidget* parent, std::string& problem);

    static void Fill(LooseFrame& frame, std::span<const std::byte> bulbs, uint32_t holdTime);

private:
    CLxSequenceFile& m_file;
    const int m_most;
};

}  // namespace designer
