/*
 * Starts a named thread with all signals blocked, so that their handlers run on other threads.
 */
#include "platform/time/helper_thread.h"

#include <csignal>

#include <pthread.h>

namespace platform {

std::thread StartHelper(const char* name, std::function<void()> body) {
    sigset_t all, former;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &former);  // the thread inherits it
    std::thread thread(std::move(body));
    pthread_sigmask(SIG_SETMASK, &former, nullptr);
    // Linux refuses names longer than 15 characters.
    pthread_setname_np(thread.native_handle(), name);
    return thread;
}

}  // namespace platform
