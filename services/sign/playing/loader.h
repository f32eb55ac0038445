// Carries out what a sign is asked to show: begins sequences and videos and keeps their frames coming, puts pictures
// that operators hand over into the ring, and tells the frame generator.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "platform/time/thread.h"
#include "services/sign/play_state.h"
#include "services/sign/playing/sequence_loader.h"

namespace signservice {

class CSign;

class Loader {
public:
    explicit Loader(CSign& sign) : m_sign(sign) {}

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume() { m_thread.Resume(); }
    bool Wait(int milliseconds) { return m_thread.Join(milliseconds); }

private:
    void LoaderThread();
    bool WaitForFrameGen();
    bool TakeMemory();
    void LoadUntilStopped();
    void ShowSequence() const;  // on the console

    void TakeRequest();
    bool LoaderTakePlayRequest(const PlayRequest& request);
    void LoaderTakeStep(uint32_t frame);
    void LoaderTakeQueued();
    void LoaderTakeDefault();
    void LoaderTakeStop(uint32_t code);

    struct SuppliedFrame {
        std::span<const std::byte> bulbs;  // a whole picture
        uint32_t holdTime;                 // in ticks of frames
        uint8_t component = 0;             // of calibration pixels, as is the face
        uint32_t face = 0;
    };
    void LoaderBuildShowFrame(std::span<const std::byte> bulbs);
    void LoaderBuildCalibration(std::span<const std::byte> pixels, uint32_t face);
    void PlaySupplied(uint32_t mode, std::string_view name, const std::vector<SuppliedFrame>& frames, uint32_t runTime);
    void BeginAnew(uint32_t mode, std::string_view sequence, uint32_t startFrame);

    std::span<std::byte> Memory() const { return {m_memory.get(), m_memorySize}; }

    CSign& m_sign;
    std::unique_ptr<std::byte[]> m_memory;  // for one chunk
    size_t m_memorySize = 0;
    std::unique_ptr<SequenceLoader> m_frames;
    platform::Thread m_thread;
};

}  // namespace signservice
