#include <algorithm>

#include "platform/time/blocking.h"
#include "platform/time/lock.h"
#include "platform/time/lock_file.h"
#include "platform/time/named.h"
#include "platform/time/same_name.h"

namespace platform {
namespace {

// What processes that meet at a lock tell each other. It lies in no file, which others could cut short under them; on a
// full disk each process has one of its own, and looks now and then.
struct Meeting {
    Word bell;     // rung by whoever unlocks
    Word awaited;  // somebody listens
};

constexpr int64_t kOwnerMayHaveDied = 10 * kTicksPerMillisecond;

}  // namespace

// Threads of the process meet at `threads`; the one that holds it speaks for the process.
struct NamedLock::State {
    explicit State(std::string_view name) : file("locks", name) {
        if (block.Open("lock " + std::string(name), sizeof(Meeting)) == 0)
            meeting = reinterpret_cast<Meeting*>(block.Data());
    }

    bool LockFile(int64_t until);
    void UnlockFile();

    platform::LockFile file;
    SharedBlock block;
    Meeting alone = {};
    Meeting* meeting = &alone;
    Lock threads;
    int depth = 0;
};

bool NamedLock::State::LockFile(int64_t until) {
    if (file.Descriptor() < 0 || file.TryLock()) return true;  // without a file there is nobody to share with
    if (until <= Ticks()) return false;
    // The clock may be driven, but the other process lives in real time.
    int64_t realUntil = until == kNever ? kNever : RealTicks() + until - Ticks();
    OutsideWait outside;
    for (;;) {
        uint32_t heard = meeting->bell;
        meeting->awaited = 1;
        if (file.TryLock()) return true;
        int64_t now = RealTicks();
        if (now >= realUntil) return false;
        Listen(meeting->bell, heard, std::min(realUntil, now + kOwnerMayHaveDied));
    }
}

void NamedLock::State::UnlockFile() {
    file.Unlock();
    if (meeting->awaited && meeting->awaited.exchange(0)) Ring(meeting->bell);
}

NamedLock::NamedLock(std::string_view name) : m_state(OfSameName<State>(name)) {}

NamedLock::~NamedLock() = default;

bool NamedLock::LockFor(int milliseconds) {
    int64_t until = EndOfWait(milliseconds);
    if (!m_state->threads.LockFor(milliseconds)) return false;
    if (m_state->depth == 0 && !m_state->LockFile(until)) {
        m_state->threads.unlock();
        return false;
    }
    ++m_state->depth;
    return true;
}

void NamedLock::unlock() {
    if (--m_state->depth == 0) m_state->UnlockFile();
    m_state->threads.unlock();
}

}  // namespace platform
