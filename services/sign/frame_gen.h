// Makes the pictures of a sign: takes the frames of the playing sequence from the ring, brings them on and off with
// their effects, draws live data and the windows onto other signs, and sends each picture to the card ahead of the
// moment at which it is due. A sign without a card plays all the same.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

#include "common/frame_records.h"
#include "platform/link/device.h"
#include "platform/link/parameters.h"
#include "platform/time/thread.h"
#include "services/sign/shown_pictures.h"

class CSign;

// Where the sign stands in its sequence: the frame that was sent last, up to a third of a second ahead of the lamps.
struct FrameOnShow {
    std::string sequence;     // the innermost one, if sequences are included
    uint32_t frameCount = 0;  // of that
    uint32_t frameNumber = 0;
    uint32_t chunkKind = 0;  // FourCC: "grp ", "txt " or "dat "
    uint32_t state = 0;      // how its picture was made: 1 on its way in, 2 held, 3 on its way out
    tag_LX_GRP_HDR header{};
    uint32_t passes = 0;  // through the sequence so far
};

class CFrameGen {
public:
    explicit CFrameGen(CSign& sign);
    ~CFrameGen();  // the sign's stop event must be set

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume();
    bool Wait(int milliseconds);

    // Under the sign's lock.
    const FrameOnShow& Shown() const;
    bool IsRunning() const;              // the card has its program, and the loader may begin
    bool IsCardReady() const;            // or found missing
    platform::Device Card() const;       // the same device; not open without a card
    void SetDimmingChanged();            // it is sent with the next picture, or at once when none is due
    uint32_t StarvedFrames(bool reset);  // that the loader did not bring in time
    void RestartTiming();                // the next frame is due now: for single steps

    // By any thread.
    const ShownPictures& Pictures() const { return m_pictures; }
    int32_t GetTrace(platform::OutBytes& records) const;  // of the windows drawn last; 64 bytes each

private:
    class Thread;

    CSign& m_sign;
    ShownPictures m_pictures;
    std::unique_ptr<Thread> m_thread;
};
