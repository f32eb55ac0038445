#include "platform/files/lost_pages.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>

#include <sys/mman.h>
#include <unistd.h>

namespace platform {
namespace {

// Read by a signal handler, which can take no lock.
struct Watched {
    std::atomic<uintptr_t> base = 0;  // 0: free
    std::atomic<uint64_t> size = 0;
};
std::array<Watched, 1024> g_watched;
const uintptr_t g_pageSize = static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
struct sigaction g_former;

bool IsWatched(uintptr_t address) {
    for (const Watched& watched : g_watched) {
        if (address - watched.base < watched.size) return true;
    }
    return false;
}

void PutZeros(int signal, siginfo_t* info, void*) {
    const int error = errno;
    const auto address = reinterpret_cast<uintptr_t>(info->si_addr);
    void* page = reinterpret_cast<void*>(address & ~(g_pageSize - 1));
    if (!IsWatched(address) ||
        mmap(page, g_pageSize, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS | MAP_FIXED, -1, 0) != page)
        sigaction(signal, &g_former, nullptr);  // the access fails once more and ends as it would have
    errno = error;
}

bool Install() {
    struct sigaction action = {};
    action.sa_sigaction = PutZeros;
    action.sa_flags = SA_SIGINFO;
    return sigaction(SIGBUS, &action, &g_former) == 0;
}

}  // namespace

bool WatchForLostPages(const void* base, uint64_t size) {
    static const bool isInstalled = Install();
    for (Watched& watched : g_watched) {
        uintptr_t free = 0;
        if (!watched.base.compare_exchange_strong(free, reinterpret_cast<uintptr_t>(base))) continue;
        watched.size = size;
        return isInstalled;
    }
    return false;
}

void EndWatch(const void* base) {
    for (Watched& watched : g_watched) {
        if (watched.base != reinterpret_cast<uintptr_t>(base)) continue;
        watched.size = 0;
        watched.base = 0;
        return;
    }
}

}  // namespace platform
