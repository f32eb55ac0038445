/*
 * Answers at once with fixed results: starting and waiting succeed, the card counts as ready and
 * no frame was starved. What Shown() refers to is owned by the object and must not be used after
 * it.
 */
#include "services/sign/frame_gen.h"

class CFrameGen::Thread {
public:
    FrameOnShow shown;
};

CFrameGen::CFrameGen(CSign& sign) : m_sign(sign), m_thread(std::make_unique<Thread>()) {}
// Defaulted here because deleting through the unique_ptr needs the complete Thread.
CFrameGen::~CFrameGen() = default;
bool CFrameGen::Start() {
    return true;
}
void CFrameGen::Resume() {}
bool CFrameGen::Wait(int) {
    return true;
}
const FrameOnShow& CFrameGen::Shown() const {
    return m_thread->shown;
}
bool CFrameGen::IsRunning() const {
    return true;
}
bool CFrameGen::IsCardReady() const {
    return true;
}
platform::Device CFrameGen::Card() const {
    return {};
}
void CFrameGen::SetDimmingChanged() {}
uint32_t CFrameGen::StarvedFrames(bool) {
    return 0;
}
void CFrameGen::RestartTiming() {}
int32_t CFrameGen::GetTrace(platform::OutBytes&) const {
    return 0;
}
