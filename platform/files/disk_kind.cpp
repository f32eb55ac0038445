/*
 * Tells what a folder lies on by the type number that the kernel reports for its file system, and
 * finds mount points by comparing device numbers.
 */
#include "platform/files/disk_kind.h"

#include <cstdint>

#include <sys/stat.h>
#include <sys/vfs.h>

namespace platform {

DiskKind DiskKindOf(const std::filesystem::path& folder) {
    struct statfs status;
    // A path that cannot be examined, such as a missing one, counts as a local disk.
    if (statfs(folder.c_str(), &status) != 0) return DiskKind::Own;
    // f_type may be signed; without the cast, numbers with the highest bit set, such as
    // 0xFF534D42, could fail to match.
    switch (static_cast<uint32_t>(status.f_type)) {
        case 0x517B:
        case 0xFF534D42:  // cifs
        case 0xFE534D42:  // smb2
            return DiskKind::Smb;
        case 0x6969:      // nfs
        case 0x01021997:  // 9p
        case 0x00C36400:  // ceph
        case 0x5346414F:  // afs
            return DiskKind::Network;
        case 0x65735546:
            return DiskKind::Program;
        default:
            return DiskKind::Own;
    }
}

bool IsMountPoint(const std::filesystem::path& folder) {
    struct stat here, above;
    // The root is its own parent, so it gives false.
    return stat(folder.c_str(), &here) == 0 && stat((folder / "..").c_str(), &above) == 0 &&
           here.st_dev != above.st_dev;
}

}  // namespace platform
