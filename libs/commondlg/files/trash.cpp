#include "libs/commondlg/files/trash.h"

#include <QStandardPaths>
#include <QUrl>
#include <string>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/files/disk_kind.h"
#include "platform/time/clock.h"

namespace fs = std::filesystem;

namespace {

constexpr int kMostOfAName = 10'000;

// A folder that nobody else may have put there.
bool MakeOwn(const fs::path& folder) {
    struct stat status;
    mkdir(folder.c_str(), 0700);
    return lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid();
}

dev_t DiskOf(const fs::path& file) {
    struct stat status;
    return lstat(file.c_str(), &status) == 0 ? status.st_dev : 0;
}

// Each disk has a trash of its own, so that nothing has to be copied; the user's lies in the home folder. Other
// computers have none: nobody there would know of it, and empty it.
struct Trash {
    fs::path folder;  // empty where there is none
    fs::path top;     // from which places are told; empty for the user's
};
Trash TrashFor(const fs::path& file) {
    const fs::path data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation).toStdString();
    std::error_code error;
    fs::create_directories(data, error);
    const platform::DiskKind kind = platform::DiskKindOf(file.parent_path());
    if (error || kind == platform::DiskKind::Smb || kind == platform::DiskKind::Network) return {};
    const dev_t disk = DiskOf(file);
    if (DiskOf(data) == disk) return {data / "Trash", {}};
    fs::path top = file.parent_path();
    while (top.has_relative_path() && DiskOf(top.parent_path()) == disk) top = top.parent_path();
    return {top / (".Trash-" + std::to_string(geteuid())), top};
}

std::string Note(const fs::path& place) {
    const std::tm now = platform::LocalTimeNow();
    char time[32];
    strftime(time, sizeof time, "%Y-%m-%dT%H:%M:%S", &now);
    return "[Trash Info]\nPath=" + QUrl::toPercentEncoding(QString::fromStdString(place), "/").toStdString() +
           "\nDeletionDate=" + time + "\n";
}

}  // namespace

bool MoveToTrash(const fs::path& file) {
    const auto [trash, top] = TrashFor(file);
    if (trash.empty() || !MakeOwn(trash) || !MakeOwn(trash / "info") || !MakeOwn(trash / "files")) return false;
    const std::string note = Note(top.empty() ? file : file.lexically_relative(top));
    for (int number = 1; number <= kMostOfAName; ++number) {
        std::string name = file.stem();
        if (number > 1) name += "." + std::to_string(number);
        name += file.extension();
        const fs::path info = trash / "info" / (name + ".trashinfo");
        const platform::OwnedFd notes(open(info.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        if (!notes && errno == EEXIST) continue;
        if (!notes) return false;
        const fs::path place = trash / "files" / name;
        const bool isTaken = fs::exists(fs::symlink_status(place));
        const bool isNoted = write(*notes, note.data(), note.size()) == static_cast<ssize_t>(note.size());
        if (!isTaken && isNoted && rename(file.c_str(), place.c_str()) == 0) return true;
        unlink(info.c_str());
        if (!isTaken) return false;
    }
    return false;
}
