// One sign of the service: what it is, what it is asked to show, and the threads that see to it.
//
//     calls, commands, schedules, real-time data
//         |  note a request in SLoaderState and wake the
//     Loader           reads sequences and videos, puts their frames into the
//         |  FrameRing, from which the
//     CFrameGen        makes a picture for each moment and sends it to the card in good time
//
// Everything public may be called by any thread. What the threads share is given out with its lock only; whoever holds
// that of the state may take any other of the sign, but never that of another sign's state, and waits for no device.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/link/parameters.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "services/sign/card/card_dimming.h"
#include "services/sign/perf_counters.h"
#include "services/sign/play_state.h"
#include "services/sign/playing/frame_ring.h"
#include "services/sign/sign_base.h"
#include "services/sign/sign_holders.h"
#include "services/sign/stored_state.h"

namespace signservice {

class CFrameGen;
class CRavexLink;
class CSign;
class Loader;
class Scheduler;
class SignWorkers;
struct ServiceContext;

// What a preview sign was asked for, to be done by the sign itself when it goes live.
using PreviewCommand = std::function<void(CSign& sign)>;

// The programs that told a sign last to do something by calls, and when: moments of the counter.
struct LastOrders {
    struct Order {
        std::string program{};
        int64_t at = kLongAgo;
        int64_t othersAt = kLongAgo;  // the last one of another program
    };
    static constexpr int64_t kLongAgo = INT64_MIN / 2;
    Order playing, schedule, dimming;
};

// Whether a request outlives a power failure and overrides the schedule: those of operators do, those of programs not.
enum class Store { No, Yes };

class CSign : public SignBase {
public:
    explicit CSign(ServiceContext& service);
    ~CSign();
    CSign(const CSign&) = delete;
    CSign& operator=(const CSign&) = delete;

    // Reads the configuration and makes the threads, which wait for Resume. `number` is the sign's place in the
    // service, from 1. A name that begins with kPreviewPrefix is a preview of the sign that the rest names.
    bool Start(std::string_view name, uint32_t number);
    bool IsStarted() const { return m_isStarted; }
    void Resume();                          // every sign of the service has been started
    void SignalStop();                      // also ends threads that never ran
    bool WaitForThreads(int milliseconds);  // false when one still runs

    void SetPartner(CSign* partner) { m_partner = partner; }  // the preview of a sign, or the sign of a preview

    // --- What to show. False refuses, see each.
    bool PlaySequence(std::string_view file, uint32_t mode, uint32_t value, Store store);
    void PlayByCommand(std::string_view file, uint32_t mode, uint32_t value);  // unless anything is asked for meanwhile
    bool QueueSequence(std::string_view file, uint32_t mode, uint32_t count, Store store);
    void NextItem(Store store);
    void StopSequence(Store store);
    void BlankSign(Store store);
    bool SelectFrame(uint32_t frame, Store store);  // of what plays in mode 3; false, though asked for, beyond the end
    bool SingleStepFrame(int32_t step);             // of what plays in mode 2: to the next picture or the one before
    bool SetDefaultSequence(std::string_view file, uint32_t mode, uint32_t count, Store store);
    void ClearQueue();

    // A program's own picture covers what plays, until that program ends it or somebody plays something else.
    bool ShowFrame(std::string_view bulbs, std::string_view program = {});
    void EndFrame(std::string_view program);
    // What the lamps of these faces are to have until they get those of their file, 0 for the faces that are on.
    bool SendCalibration(std::string_view pixels, uint8_t faces, std::string_view program = {});
    platform::Error SendCalibrationFile(uint32_t number);  // 1 to 8
    bool SendSignConfig(uint32_t what);                    // bit 0: to the card, bit 1: to the video link
    platform::Error SetFaceEnable(uint8_t faces, std::string_view program = {});
    platform::Error SetVideoSource(int32_t source, std::string_view program);

    // A program that holds the sign gives it back when it ends. For those that were killed it is done here.
    platform::Guarded<SignHolders> holders;
    bool LetGo(std::string_view program);  // false when it did not hold the sign
    void LetGoForEnded();

    platform::Guarded<LastOrders> orders;

    bool CheckSequence(std::string_view path) const;  // whether this sign can play the file

    bool WindowEnable(int32_t window, int32_t enable);  // windows count from 1
    bool WindowMove(int32_t window, int32_t row, int32_t column);
    bool QueueWindowEnable(int32_t window, int32_t enable);
    bool QueueWindowMove(int32_t window, int32_t row, int32_t column);

    bool RunSchedule(std::string_view path);  // false when it cannot be read
    void EndSchedule();
    void LeaveSchedule(int64_t told);  // ends it, too, but not what others have told the sign last, at that time, UTC
    bool VerifySchedule(std::string_view path, int32_t& faults, platform::OutBytes& texts, int32_t& needed);

    // Live data and commands of sequences change it all the time, operators now and then. What a program tries out that
    // holds the sign is not stored, and over when it lets go.
    bool SetDimming(uint32_t mode, int32_t value, platform::OnDisk when = platform::OnDisk::Soon,
                    std::string_view program = {});
    void SetDimLevel(uint8_t level);  // by the schedule

    bool RunCommand(std::string_view commandLine);

    // --- How it stands. Texts have tabs between their fields; those that do not fit leave the buffer alone.
    bool GetName(std::string& name) const;
    void GetStatus(platform::OutBytes& text) const;
    void GetSchedSeqStatus(platform::OutBytes& schedule, platform::OutBytes& sequence, int32_t& lastFrame) const;
    bool GetDefaultSequence(platform::OutBytes& file, int32_t& mode, int32_t& count) const;
    bool GetDefaultSeqFlag() const;  // the default sequence plays
    void GetFrameStatus(platform::OutBytes& sequence, int32_t& frame, int32_t& mode, int32_t& position,
                        int32_t& frameCount, int32_t& chunkKind) const;
    void GetEffectStatus(int32_t& state, platform::OutBytes& header) const;
    bool GetSchedule(platform::OutBytes& events, int32_t& count) const;
    bool GetBulb(platform::OutBytes& bulbs, int32_t* millisecondsLeft) const;
    void GetConfig(platform::OutBytes& text) const;
    void GetDimmingStatus(platform::OutBytes& text) const;
    int32_t GetPhotocell() const;
    bool GetWindow(int32_t index, std::string& text) const;  // from 0
    void GetQueue(platform::OutBytes& text) const;
    uint32_t GetChangeFlag() const;
    uint32_t GetSchedChangeFlag() const;
    int32_t GetWindowJitter(platform::OutBytes& records) const;
    uint32_t GetStarvedFrameCount(bool reset);
    bool GetPerfData(platform::OutBytes& slot) const;

    // --- Real-time data
    bool IsSignNumber(uint32_t number) const { return m_isStarted && m_config.signNumber == number; }
    bool UsesRtdInput(uint32_t input) const { return m_isStarted && m_config.rtdInput == input; }
    bool UsesRtdDimmingInput(uint32_t input) const { return m_isStarted && m_config.rtdDimmingInput == input; }
    std::string BuildSignPath(std::string_view shareFolder, std::string_view library, std::string_view file,
                              std::string_view extension) const;
    std::atomic<uint32_t> rtdSelectedFrame = 0;  // the last one that real-time data asked this sign for

    // --- A sign and its preview
    void ClearPreviewCommand();
    void ApplyPreviewCommand();     // does to the sign, once, what its preview was asked for
    bool CopyPartnerPlayState();    // has a preview play what its sign plays
    void EndPreview();              // it is dark until the next one
    std::string Previewer() const;  // the program that last told the preview something; none since it has begun

    // --- For the threads of this sign
    ServiceContext& Service() const { return m_service; }
    PlayState& State() { return m_state; }
    platform::Guarded<SignDimState>& Dimming() { return m_dimming; }
    FrameRing& Ring() { return m_ring; }
    PerfSlot* Counters() const { return m_counters; }  // null without any
    CFrameGen& FrameGen() const { return *m_frameGen; }
    Scheduler& Schedule() const { return *m_scheduler; }
    CRavexLink& VideoLink() const { return *m_videoLink; }
    SignWorkers& Workers() const { return *m_workers; }

    platform::Event dimmingChanged;  // for the photocell thread

private:
    std::string_view ConfigName() const;  // the key of the settings that tells what the sign is
    void ReadDimming();
    void GiveBackLight(std::string_view program);
    void ReadWindows();
    void PlayAsBeforePowerFailure();
    void OpenThreads();

    void RecordPreviewCommand(PreviewCommand command);  // on the sign of a preview; without the lock
    void RecordPlay(std::string_view file, uint32_t mode, uint32_t value);

    void StoreNoted();  // without the lock
    bool Play(std::string_view file, uint32_t mode, uint32_t value, Store store, std::optional<uint64_t> asked = {});
    void StopPlaying(uint32_t request, Store store);
    bool HasRoomInQueue() const;
    bool Enqueue(PlayQueueEntry entry);  // false when nothing plays that it would have to wait for
    void NoteQueued(const PlayRequest& queued);
    bool IsWindowPlace(int32_t window, int32_t row, int32_t column) const;

    ServiceContext& m_service;
    bool m_isStarted = false;
    CSign* m_partner = nullptr;

    StoredState m_stored;
    PlayState m_state;
    platform::Guarded<SignDimState> m_dimming;
    platform::Guarded<PreviewCommand> m_previewCommand;

    PerfCounters m_perfCounters;
    PerfSlot* m_counters = nullptr;
    FrameRing m_ring;

    std::unique_ptr<Scheduler> m_scheduler;
    std::unique_ptr<Loader> m_loader;
    std::unique_ptr<CFrameGen> m_frameGen;
    std::unique_ptr<CRavexLink> m_videoLink;
    std::unique_ptr<SignWorkers> m_workers;
};

}  // namespace signservice
