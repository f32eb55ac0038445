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
#include "platform/time/guarded.h"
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

    // By any thread.
    bool IsCardReady() const { return m_shared->isCardReady; }  // or found missing
    platform::Device Card() const { return m_shared->card; }    // the same device; not open without a card
    void SetDimmingChanged();                                   // it is sent at once
    void SetFacesSwitched();             // those that were off have missed the picture on the sign
    void SetFacesMissed();               // the card has not switched those that the state tells: it is to do so yet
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

    struct Shared {
        platform::Device card;
        bool isCardReady = false;
        bool isDimmingChanged = false;
        bool areFacesSwitched = false;
        bool areFacesMissed = false;
        uint32_t starvedFrames = 0;
    };
    platform::Guarded<Shared> m_shared;
    platform::Event m_wake;  // dimming changed, or a step is wanted
    platform::Thread m_thread;
};

}  // namespace signservice
