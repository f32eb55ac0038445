/*
 * Puts raw pictures into the temporary sequence without exceeding the limit. Add makes one frame
 * and AddMany a series; both warn or report when room runs out.
 */
#include "apps/designer/import/made_frames.h"

#include <algorithm>
#include <utility>

#include "libs/commondlg/warn.h"
#include "libs/datafile/graphic_frame.h"

namespace designer {

static constexpr char kIsFull[] = "Cannot add a frame because the frame limit has been reached.";

// The copy is not bounded here: `bulbs` must be no longer than the frame's own data.
void MadeFrames::Fill(LooseFrame& frame, std::span<const std::byte> bulbs, uint32_t holdTime) {
    auto& graphic = frame.Begin<CLxGphFrame>();
    std::ranges::copy(bulbs, graphic.BulbData());
    graphic.GphHdr()->holdTime = holdTime;
}

bool MadeFrames::Add(std::span<const std::byte> bulbs, uint32_t holdTime, int number) {
    if (Room() < 1) return Warn(kIsFull), false;
    bool isMade = false;
    FrameBatch batch(m_file);
    batch.Make([&]() -> FrameBatch::Work {
        // The first call hands out the one job, the second an empty one, which ends the batch.
        if (std::exchange(isMade, true)) return {};
        return [&](LooseFrame& frame) { Fill(frame, bulbs, holdTime); };
    });
    if (batch.Count()) return batch.Insert(number), true;
    return Warn(batch.Reason()), false;
}

int MadeFrames::AddMany(int total, const MakeFrame& make, QWidget* parent, std::function<void()> stop) {
    int next = 0;
    // Room is measured once, before frames arrive and change Count.
    const auto ask = [&, room = Room()]() -> FrameBatch::Work {
        if (next == total) return {};
        return [&make, room, index = next++](LooseFrame& frame) {
            // Frames beyond the room fail instead of shortening the total, so the message can say
            // "2 of 100".
            index < room ? make(static_cast<uint32_t>(index), frame) : frame.Fail(kIsFull);
        };
    };
    return m_file.AddFrames(parent, "Conversion Progress", total, ask, CLxTempSequence::Cancelled::KeepsNone,
                            std::move(stop));
}

}  // namespace designer
