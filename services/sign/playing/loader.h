// Carries out what a sign is asked to show: begins sequences and videos and keeps their frames coming, puts pictures
// that operators hand over into the ring, and tells the frame generator.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "platform/files/file_inquiry.h"
#include "platform/time/thread.h"
#include "services/sign/play_state.h"
#include "services/sign/playing/sequence_loader.h"

namespace signservice {

class FrameRing;
class Scheduler;
class SignBase;

class Loader {
public:
    // `tellQueued` learns of what comes out of the queue when it begins.
    using TellQueued = std::function<void(const PlayRequest& request)>;
    Loader(SignBase& sign, PlayState& state, FrameRing& ring, Scheduler& scheduler, TellQueued tellQueued)
        : m_sign(sign), m_state(state), m_ring(ring), m_scheduler(scheduler), m_tellQueued(std::move(tellQueued)) {}

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume() { m_thread.Resume(); }
    bool Wait(int milliseconds) { return m_thread.Join(milliseconds); }

private:
    void LoaderThread();
    bool TakeMemory();
    void LoadUntilStopped();
    void ShowSequence() const;  // on the console

    void TakeRequest();
    void CarryOut(const PlayRequest& request, std::span<const std::byte> supplied);
    bool LoaderTakePlayRequest(const PlayRequest& request);
    bool LoaderTakeQueued();
    void LoaderTakeDefault();
    void LoaderTakeStop(const PlayRequest& dark = {.code = LX_PLAY_BLANK});
    void GoOn();

    // What cannot be read now is tried again until something else plays than the default sequence.
    void Await(const PlayRequest& request);
    void GiveWay(PlayRequest lost);
    std::function<bool()> HasNews() const;
    void TellLeftOut(const std::string& file);
    void TellUnread();
    void TellDamaged();
    int TryAgain();
    void PlayAwaited(PlayRequest awaited);
    int ReadAnew(PlayRequest playing);
    PlayRequest Current() const;

    void LoaderBuildShowFrame(std::span<const std::byte> bulbs);
    void BeginAnew(SLoaderState& state, const PlayRequest& next);

    SignBase& m_sign;
    PlayState& m_state;
    FrameRing& m_ring;
    Scheduler& m_scheduler;
    const TellQueued m_tellQueued;
    std::unique_ptr<SequenceLoader> m_frames;
    std::optional<PlayRequest> m_awaited;
    SequenceLoader::Unplayed m_awaitedFile;
    std::optional<SequenceLoader::Unplayed> m_toldUnread;  // as a fault of the sign
    std::optional<FrameOrder::DamagedFile> m_toldDamaged;  // so is this
    std::optional<uint32_t> m_passToFinish;                // before the sequence is read anew, as it is now
    platform::FileInquiry m_inquiry;                       // whether another attempt would succeed
    platform::Thread m_thread;
};

}  // namespace signservice
