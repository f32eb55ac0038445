#include "platform/files/readers.h"

#include <atomic>

#include "platform/base/root.h"

namespace platform {
namespace {

constexpr gid_t kNoGroup = static_cast<gid_t>(-1);
std::atomic<gid_t> g_group = kNoGroup;

gid_t Operators() {
    if (g_group != kNoGroup) return g_group;
    struct stat root;  // what is made in a shared root is its group's
    return stat(RootFolder().c_str(), &root) == 0 ? root.st_gid : kNoGroup;
}

}  // namespace

void ReadOnlyFor(gid_t group) {
    g_group = group;
}

bool IsForReaders() {
    return g_group != kNoGroup;
}

bool OperatorsHave(const struct stat& about, mode_t right) {
    return about.st_mode & (about.st_gid == Operators() ? right << 3 : right);
}

}  // namespace platform
