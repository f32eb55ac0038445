#include "platform/files/lost_pages.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

namespace platform {
namespace {

// Read by a signal handler, which can take no lock.
struct Watched {
    std::atomic<uintptr_t> base = 0;  // 0: free
    std::atomic<uint64_t> size = 0;
    std::atomic<int> file = -1;  // of memory that several write
    std::atomic<off_t> start = 0;
};
std::array<Watched, 1024> g_watched;
const uintptr_t g_pageSize = static_cast<uintptr_t>(sysconf(_SC_PAGESIZE));
struct sigaction g_former;

const Watched* Find(uintptr_t address) {
    for (const Watched& watched : g_watched) {
        if (address - watched.base < watched.size) return &watched;
    }
    return nullptr;
}

// A file keeps what it still has, also what another process has just put back. False on a full disk, and for a page
// that the disk can't read.
bool PutBack(const Watched& watched, uintptr_t page) {
    char byte;
    return fallocate(watched.file, 0, 0, watched.start + static_cast<off_t>(watched.size)) == 0 &&
           pread(watched.file, &byte, 1, watched.start + static_cast<off_t>(page - watched.base)) == 1;
}

bool PutZeros(uintptr_t page) {
    void* const there = reinterpret_cast<void*>(page);
    return mmap(there, g_pageSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_FIXED, -1, 0) == there;
}

void Replace(int signal, siginfo_t* info, void*) {
    const int error = errno;
    const auto address = reinterpret_cast<uintptr_t>(info->si_addr);
    const uintptr_t page = address & ~(g_pageSize - 1);
    const Watched* watched = Find(address);
    if (!watched || !((watched->file >= 0 && PutBack(*watched, page)) || PutZeros(page)))
        sigaction(signal, &g_former, nullptr);  // the access fails once more and ends as it would have
    errno = error;
}

bool Install() {
    struct sigaction action = {};
    action.sa_sigaction = Replace;
    action.sa_flags = SA_SIGINFO;
    return sigaction(SIGBUS, &action, &g_former) == 0;
}

}  // namespace

bool WatchForLostPages(const void* base, uint64_t size, int file, off_t start) {
    static const bool isInstalled = Install();
    for (Watched& watched : g_watched) {
        uintptr_t free = 0;
        if (!watched.base.compare_exchange_strong(free, reinterpret_cast<uintptr_t>(base))) continue;
        watched.file = file;
        watched.start = start;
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
