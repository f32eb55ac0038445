// Keeps the root of an installed computer open to all who operate it, whatever they copy there. Signals end it at once,
// also where a share hangs that it looks at: the next one does what it has left.
#include <algorithm>
#include <filesystem>
#include <utility>

#include <pwd.h>
#include <sys/stat.h>

#include "platform/base/root.h"
#include "platform/service/shared_root.h"
#include "platform/service/system_services.h"
#include "platform/time/clock.h"
#include "platform/time/event.h"
#include "platform/time/folder_watch.h"

// Its disk may be mounted long after this program has started, or be exchanged.
static std::pair<dev_t, ino_t> Identity(const std::filesystem::path& folder) {
    struct stat status = {};
    stat(folder.c_str(), &status);
    return {status.st_dev, status.st_ino};
}

int main() {
    constexpr int kPause = 1000;        // milliseconds between two looks at least, and most of the time
    constexpr int kDiskPause = 10'000;  // between two looks for another disk
    constexpr int64_t kRightsPause = 300 * platform::kTicksPerSecond;  // nobody tells when rights are changed
    const std::filesystem::path drive = platform::RootFolder("drive_c");
    for (;;) {
        const auto watched = Identity(drive);
        platform::FolderWatch watch(drive, true, true);
        bool hasChanged;
        do {
            watch.Arm();
            const int64_t start = platform::Ticks();
            if (const passwd* services = getpwnam(platform::kServiceAccount))
                platform::ShareWhatCame(services->pw_uid, services->pw_gid);
            const auto took = static_cast<int>((platform::Ticks() - start) / platform::kTicksPerMillisecond);
            do hasChanged = watch.Changed().Wait(kDiskPause);
            while (!hasChanged && Identity(drive) == watched && platform::Ticks() - start < kRightsPause);
            platform::Sleep(std::max(kPause, 20 * took));
        } while (hasChanged);
    }
}
