#include "apps/designer/import/made_frames.h"

#include <algorithm>
#include <memory>

#include "libs/datafile/graphic_frame.h"
#include "platform/base/prompt.h"
#include "platform/window/progress.h"

namespace designer {

static constexpr char kIsFull[] = "Cannot add a frame because the frame limit has been reached.";

static void Warn(const std::string& text) {
    platform::Ask({text, "", platform::PromptIcon::Warning});
}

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
        if (std::exchange(isMade, true)) return {};
        return [&](LooseFrame& frame) { Fill(frame, bulbs, holdTime); };
    });
    if (batch.Count()) return batch.Insert(number), true;
    return Warn(batch.Reason()), false;
}

bool MadeFrames::AddMany(uint32_t total, const MakeFrame& make, QWidget* parent, std::string& problem) {
    const auto room = static_cast<uint32_t>(std::max(Room(), 0));
    uint32_t next = 0;
    const auto ask = [&]() -> FrameBatch::Work {
        if (next == total || next > room) return {};
        const uint32_t index = next++;
        if (index == room) return [](LooseFrame& frame) { frame.Fail(kIsFull); };
        return [&make, index](LooseFrame& frame) { make(index, frame); };
    };
    FrameBatch batch(m_file);
    const auto progress = std::make_shared<platform::Progress>();
    progress->KeepWaiting();
    platform::WaitWithProgress(parent, "Conversion Progress", progress,
                               [&] { batch.Make(ask, [&](int made) { return progress->Report(made, total); }); });
    if (batch.IsCancelled()) return false;
    if (batch.Count()) batch.Insert(-1);
    problem = batch.Reason();
    return true;
}

}  // namespace designer
