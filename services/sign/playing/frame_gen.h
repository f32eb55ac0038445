// Makes the pictures of a sign: takes the frames of the playing sequence from the ring, brings them on and off with
// their effects, draws live data and the windows onto other signs, and sends each picture to the card ahead of the
// moment at which it is due. A sign without a card plays all the same.
#pragma once

#include <cstdint>
#include <string>

#include "common/frame_records.h"
#include "platform/link/device.h"
#include "platform/link/parameters.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"
#include "services/sign/playing/shown_pictures.h"
#include "services/sign/playing/sign_windows.h"

namespace signservice {

class CSign;

class CFrameGen {
public:
    explicit CFrameGen(CSign& sign) : m_sign(sign) {}

    bool Start();  // the thread waits for Resume; false when there can be none
    void Resume() { m_thread.Resume(); }
    bool Wait(int milliseconds) { return m_thread.Join(milliseconds); }

    // Under the sign's lock.
    bool IsCardReady() const { return m_isCardReady; }  // or found missing
    platform::Device Card() const { return m_card; }    // the same device; not open without a card
    void SetDimmingChanged();                           // it is sent at once
    uint32_t StarvedFrames(bool reset);                 // that the loader did not bring in time
    void StepOn();                                      // to the next picture, unless one is on its way in

    // By any thread.
    const ShownPictures& Pictures() const { return m_pictures; }
    int32_t GetTrace(platform::OutBytes& records) const { return m_trace.GetTrace(records); }  // see WindowTrace

private:
    class Maker;

    void FrmGenThread();

    CSign& m_sign;
    ShownPictures m_pictures;
    WindowTrace m_trace;

    // Under the sign's lock.
    platform::Device m_card;
    bool m_isCardReady = false;
    bool m_isDimmingChanged = false;
    uint32_t m_starvedFrames = 0;

    platform::Event m_wake;  // dimming changed, or a step is wanted
    platform::Thread m_thread;
};

}  // namespace signservice
