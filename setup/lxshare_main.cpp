// Keeps the drive of an installed computer open to all who operate it, whatever they copy there. Runs until it is
// ended.
#include <algorithm>

#include "platform/base/root.h"
#include "platform/service/shared_root.h"
#include "platform/time/clock.h"
#include "platform/time/end_signals.h"
#include "platform/time/event.h"
#include "platform/time/folder_watch.h"

int main() {
    constexpr int kPause = 1000;  // milliseconds between two looks at least, and most of the time
    platform::EndSignals signals;
    const std::filesystem::path drive = platform::RootFolder("drive_c");
    platform::FolderWatch watch(drive, true, true);
    for (bool isWatching = true; isWatching;) {
        watch.Arm();
        const int64_t start = platform::Ticks();
        platform::ShareWhatCame(drive);
        const auto took = static_cast<int>((platform::Ticks() - start) / platform::kTicksPerMillisecond);
        isWatching = platform::WaitAny({&signals.Came(), &watch.Changed()}) != 0 &&
                     !signals.Came().Wait(std::max(kPause, 20 * took));
    }
}
