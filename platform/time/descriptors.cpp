#include "platform/time/descriptors.h"

#include <atomic>
#include <mutex>
#include <utility>
#include <vector>

#include <fcntl.h>
#include <poll.h>
#include <sys/epoll.h>
#include <unistd.h>

#include "platform/time/event.h"
#include "platform/time/helper_thread.h"
#include "platform/time/turns.h"
#include "platform/time/waits.h"

namespace platform {
namespace {

std::recursive_mutex g_lock;  // from the look at a descriptor until its function has returned
std::vector<WatchedDescriptor*> g_watched;
std::atomic<bool> g_isAnyWatched = false;

// One set of descriptors for the process, and the thread that waits for it. Made on first use and kept to the end.
int TheSet() {
    static const int set = [] {
        int set = epoll_create1(EPOLL_CLOEXEC);
        StartHelper("descriptors", [set] {
            for (;;) {
                pollfd any = {set, POLLIN, 0};
                poll(&any, 1, -1);
                if (!Turns::LookOutside()) TellDescriptors();
            }
        }).detach();
        return set;
    }();
    return set;
}

}  // namespace

void TellDescriptors() {
    if (!g_isAnyWatched) return;
    std::lock_guard guard(g_lock);
    // A driven clock moves on when nothing is ready, so it has to know for certain. The set may seem empty for a moment
    // while the thread above looks at it, and a terminal passes on what was written to its other end a little later, or
    // as soon as somebody looks at the terminal itself.
    if (Turns::Driven())
        for (size_t i = 0; i < g_watched.size(); ++i) g_watched[i]->Look();
    epoll_event ready[64];
    int count = epoll_wait(TheSet(), ready, std::size(ready), 0);
    for (int i = 0; i < count; ++i) static_cast<WatchedDescriptor*>(ready[i].data.ptr)->Tell();
}

WatchedDescriptor::WatchedDescriptor(int descriptor, bool forWriting, std::function<void()> ready)
    : m_descriptor(fcntl(descriptor, F_DUPFD_CLOEXEC, 0)), m_forWriting(forWriting), m_ready(std::move(ready)) {
    std::lock_guard guard(g_lock);
    g_watched.push_back(this);
    g_isAnyWatched = true;
}

WatchedDescriptor::~WatchedDescriptor() {
    std::lock_guard guard(g_lock);
    std::erase(g_watched, this);
    g_isAnyWatched = !g_watched.empty();
    if (m_isInSet) epoll_ctl(TheSet(), EPOLL_CTL_DEL, m_descriptor, nullptr);
    close(m_descriptor);
}

void WatchedDescriptor::Arm() {
    std::lock_guard guard(g_lock);
    if (std::exchange(m_isArmed, true) && !Turns::Driven()) return;  // the set still watches it
    if (Look()) return;
    epoll_event event = {(m_forWriting ? EPOLLOUT : EPOLLIN) | EPOLLONESHOT, {.ptr = this}};
    epoll_ctl(TheSet(), m_isInSet ? EPOLL_CTL_MOD : EPOLL_CTL_ADD, m_descriptor, &event);
    m_isInSet = true;
}

bool WatchedDescriptor::Look() {
    pollfd now = {m_descriptor, static_cast<short>(m_forWriting ? POLLOUT : POLLIN), 0};
    if (!m_isArmed || poll(&now, 1, 0) <= 0) return false;
    Tell();
    return true;
}

void WatchedDescriptor::Tell() {
    if (std::exchange(m_isArmed, false)) m_ready();
}

DescriptorEvent::DescriptorEvent(int descriptor, bool forWriting)
    : m_watched(std::make_unique<WatchedDescriptor>(descriptor, forWriting, [this] { Set(); })) {
    Waits::Of(*this)->outside = true;
    m_watched->Arm();
}

DescriptorEvent::~DescriptorEvent() = default;

void DescriptorEvent::Arm() {
    Reset();
    m_watched->Arm();
}

}  // namespace platform
