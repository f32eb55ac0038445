// The frames that an import dialog has made so far. They lie in a sequence of their own until the person takes them
// all.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

#include "apps/designer/arrivals/arriving_frames.h"

namespace designer {

class MadeFrames {
public:
    // `most` is what the document still has room for.
    MadeFrames(CLxTempSequence& file, int most) : m_file(file), m_most(most) {}

    int Count() const { return m_file.FrameCount(); }
    int Room() const { return m_most - Count(); }

    // One raw picture, in ticks, behind the others unless a number is given. False when it is not there; the person has
    // been told why.
    bool Add(std::span<const std::byte> bulbs, uint32_t holdTime, int number = -1);

    // `total` frames, side by side, with progress and Cancel. `make` gets the number, from 0 on. Gives how many came:
    // none after Cancel, which also calls `stop`. When there are fewer for another reason, the person has been told.
    using MakeFrame = std::function<void(uint32_t index, LooseFrame& frame)>;
    int AddMany(int total, const MakeFrame& make, QWidget* parent, std::function<void()> stop = {});

    static void Fill(LooseFrame& frame, std::span<const std::byte> bulbs, uint32_t holdTime);

private:
    CLxTempSequence& m_file;
    const int m_most;
};

}  // namespace designer
