/*
 * A signal handler writes to one eventfd for the whole process, which m_came watches as an event;
 * the destructor puts the former handlers back.
 */
#include "platform/time/end_signals.h"

#include <cerrno>

#include <sys/eventfd.h>

namespace platform {
namespace {

constexpr int kEndSignals[] = {SIGINT, SIGTERM, SIGHUP};

// An eventfd that is readable once a signal came.
int EndSignal() {
    // First called by the constructor, before it installs the handler, so the handler never has to
    // create it.
    static const int descriptor = eventfd(0, EFD_CLOEXEC);
    return descriptor;
}

void OnSignal(int) {
    // The handler may interrupt code that is about to read errno.
    const int former = errno;
    eventfd_write(EndSignal(), 1);
    errno = former;
}

}  // namespace

EndSignals::EndSignals() : m_came(EndSignal()) {
    struct sigaction action = {};
    action.sa_handler = OnSignal;
    action.sa_flags = SA_RESETHAND | SA_RESTART;
    for (size_t i = 0; i < m_former.size(); ++i) sigaction(kEndSignals[i], &action, &m_former[i]);
    if (m_former[2].sa_handler == SIG_IGN) signal(SIGHUP, SIG_IGN);  // it is to outlive its console
}

EndSignals::~EndSignals() {
    for (size_t i = 0; i < m_former.size(); ++i) sigaction(kEndSignals[i], &m_former[i], nullptr);
}

int EndSignals::Descriptor() const {
    return EndSignal();
}

}  // namespace platform
