/*
 * Gives the process mounts of its own with a small tmpfs over a folder, then uses up its room with
 * one file and frees it by removing that file. Mount first, or FillDisk fills the disk that the
 * folder is really on.
 */
#include "platform/testing/small_disk.h"

#include <fcntl.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/text.h"

namespace platform {

bool MountSmallDisk(const std::filesystem::path& folder, int megabytes) {
    const uid_t user = getuid();
    // A user other than root may mount only within a user namespace of its own, and the kernel
    // refuses to make one for a process with several threads.
    if (unshare(CLONE_NEWNS | (user ? CLONE_NEWUSER : 0)) != 0) return false;
    if (user) {
        // Maps one user to itself, such as "1000 1000 1", so the process keeps its number.
        const std::string map = Format("%u %u 1", user, user);
        const OwnedFd file(open("/proc/self/uid_map", O_WRONLY | O_CLOEXEC));
        if (write(*file, map.data(), map.size()) != static_cast<ssize_t>(map.size())) return false;
    }
    return mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
           mount("disk", folder.c_str(), "tmpfs", 0, Format("size=%dm", megabytes).c_str()) == 0;
}

void FillDisk(const std::filesystem::path& folder) {
    const OwnedFd file(open((folder / "filler").c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600));
    const std::string bytes(4096, 'x');
    while (write(*file, bytes.data(), bytes.size()) > 0) continue;
}

void EmptyDisk(const std::filesystem::path& folder) {
    std::filesystem::remove(folder / "filler");
}

}  // namespace platform
