// Makes the pictures of a sign: takes the frames of the playing sequence from the ring, brings them on and off with
// their effects, draws live data and the windows onto other signs, and sends each picture to the card ahead of the
// moment at which it is due. A sign without a card plays all the same.
#pragma once

#include <atomic>
#include <cstdint>

#include "common/frame_records.h"
#include "platform/link/parameters.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"
#include "services/sign/playing/card_keeper.h"
#include "services/sign/playing/shown_pictures.h"
#include "services/sign/playing/sign_windows.h"

namespace signservice {

class CSign;

class CFrameGen {
public:
    explicit CFrameGen(CSign& sign) : m_sign(sign), m_card(sign, m_wake) {}

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume() { m_thread.Resume(); }
    bool Wait(int milliseconds) { return m_thread.Join(milliseconds); }

    // By any thread.
    SignCard& Card() { return m_card; }
    uint32_t StarvedFrames(bool reset);  // that the loader did not bring in time
    void StepOn();                       // to the next picture, unless one is on its way in
    const ShownPictures& Pictures() const { return m_pictures; }
    int32_t GetTrace(platform::OutBytes& records) const { return m_trace.GetTrace(records); }  // see WindowTrace

private:
    class Maker;

    void FrmGenThread();

    CSign& m_sign;
    ShownPictures m_pictures;
    WindowTrace m_trace;

    std::atomic<uint32_t> m_starvedFrames = 0;
    platform::Event m_wake;  // something is wanted of the card, or a step
    SignCard m_card;
    platform::Thread m_thread;
};

}  // namespace signservice
