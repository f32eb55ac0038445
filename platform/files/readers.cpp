#include "platform/files/readers.h"

#include <atomic>
#include <filesystem>

#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/native.h"

namespace platform {
namespace {

constexpr gid_t kNoGroup = static_cast<gid_t>(-1);
std::atomic<gid_t> g_group = kNoGroup;

// `right` is that of strangers.
bool HasGroup(const struct stat& about, mode_t right) {
    return about.st_mode & (about.st_gid == g_group ? right << 3 : right);
}

// Whether the process has the right only because the file or folder is its own.
bool IsOwnAlone(const struct stat& about, mode_t right) {
    return about.st_uid == geteuid() && !HasGroup(about, right);
}

}  // namespace

void ReadOnlyFor(gid_t group) {
    g_group = group;
}

bool ReadersMayRead(int file) {
    if (g_group == kNoGroup) return true;
    const std::string held = Format("/proc/self/fd/%d", file);
    std::error_code error;
    std::filesystem::path folder = std::filesystem::read_symlink(held, error).parent_path();
    if (folder == NativeMemoryFolder()) return true;  // what it has written there for itself
    struct stat about;
    bool isOwnAlone = fstat(file, &about) || IsOwnAlone(about, S_IROTH);
    for (; !isOwnAlone && folder.has_relative_path(); folder = folder.parent_path())
        isOwnAlone = stat(folder.c_str(), &about) == 0 && IsOwnAlone(about, S_IXOTH);
    return !isOwnAlone || DiskKindOf(held) != DiskKind::Own;
}

bool ReadersMayChange(const std::filesystem::path& file) {
    if (g_group == kNoGroup) return true;
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::weakly_canonical(file, error).parent_path();
    struct stat about;
    if (error || stat(folder.c_str(), &about) || !IsOwnAlone(about, S_IWOTH)) return true;
    const std::string own = std::filesystem::canonical(RootFolder(), error).string() + "/";
    if (!(folder.string() + "/").starts_with(own)) return true;
    return stat(file.c_str(), &about) == 0 && HasGroup(about, S_IWOTH);
}

}  // namespace platform
