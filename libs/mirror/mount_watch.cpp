#include "libs/mirror/mount_watch.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/time/clock.h"

namespace mirror {

namespace fs = std::filesystem;

namespace {

constexpr int64_t kQuickestChange = 3 * platform::kTicksPerSecond;  // of one disk for another, by a person

bool IsBelow(const fs::path& path, const fs::path& folder) {
    const std::string inside = folder == "/" ? "/" : folder.native() + "/";
    return path.native().starts_with(inside);
}

// Blanks and the like stand there as "\040".
fs::path ToPath(std::string_view field) {
    std::string path;
    for (size_t i = 0; i < field.size(); ++i) {
        if (field[i] == '\\' && i + 3 < field.size()) {
            path += static_cast<char>((field[i + 1] - '0') * 64 + (field[i + 2] - '0') * 8 + (field[i + 3] - '0'));
            i += 3;
        } else {
            path += field[i];
        }
    }
    return path;
}

}  // namespace

MountWatch::MountWatch(fs::path folder)
    : m_folder(std::move(folder)),
      m_table(open("/proc/self/mountinfo", O_RDONLY | O_CLOEXEC)),
      m_all(ReadAll()),
      m_own(FindOwn()),
      m_looked(platform::Ticks()) {}

std::vector<fs::path> MountWatch::Places() const {
    std::vector<fs::path> places;
    for (const Mount& mount : m_own) places.push_back(mount.place);
    return places;
}

// "50 25 8:17 / /media/stick rw,relatime shared:30 - vfat /dev/sdb1 rw": the number, the disk, its part, the place.
std::vector<MountWatch::Mount> MountWatch::ReadAll() const {
    std::string text;
    char buffer[4096];
    lseek(*m_table, 0, SEEK_SET);
    for (ssize_t size; (size = read(*m_table, buffer, sizeof buffer)) > 0;) text.append(buffer, size);
    std::vector<Mount> mounts;
    for (const std::string_view line : platform::Split(text, "\n")) {
        const auto fields = platform::Split(line, " ");
        if (fields.size() < 5) continue;
        Mount mount = {std::string(fields[0]).append(" ").append(fields[3]), std::string(fields[2]), ToPath(fields[4])};
        if (!mount.IsPulled()) mounts.push_back(std::move(mount));
    }
    return mounts;
}

// Until somebody unmounts a stick that was pulled out, its folders are there, and some look empty. Shares and disks in
// memory have the device 0.
bool MountWatch::Mount::IsPulled() const {
    const std::string devices = "/sys/dev/block/";
    return !device.starts_with("0:") && access((devices + device).c_str(), F_OK) != 0 &&
           access(devices.c_str(), F_OK) == 0;
}

std::vector<MountWatch::Mount> MountWatch::FindOwn() const {
    std::vector<Mount> own;
    std::ranges::copy_if(m_all, std::back_inserter(own), [this](const Mount& mount) {
        return mount.place != "/" &&
               (mount.place == m_folder || IsBelow(mount.place, m_folder) || IsBelow(m_folder, mount.place));
    });
    return own;
}

bool MountWatch::HasChanged() {
    pollfd table = {*m_table, POLLPRI, 0};
    const int64_t former = std::exchange(m_looked, platform::Ticks());
    if (poll(&table, 1, 0) <= 0 && std::ranges::none_of(m_own, &Mount::IsPulled)) return false;
    const auto before = std::exchange(m_all, ReadAll());
    const auto own = std::exchange(m_own, FindOwn());
    if (m_own != own) return true;

    // A disk that is changed for another within moments gets the number, the device and the place of the former one.
    // But whatever is mounted comes to the end of the table.
    if (m_all == before || m_looked - former > kQuickestChange) return !m_own.empty();
    auto next = m_all.begin();
    for (const Mount& mount : before)
        if (next != m_all.end() && mount == *next) ++next;
    return std::any_of(next, m_all.end(), [&](const Mount& mount) { return std::ranges::count(m_own, mount) > 0; });
}

}  // namespace mirror
