/*
 * Keeps the last good picture of each file and has workers, one per folder, look for changes, so
 * that a slow share does not hold up the caller beyond its patience. Look finds or makes the
 * entry, LookAside queues a look, and the worker's result replaces the picture under the entry's
 * lock. The isLooking flag allows one look per entry at a time, which is why the worker's fields
 * need no lock.
 */
#include "libs/playback/live_pictures.h"

#include <cstdlib>
#include <utility>

#include <sys/stat.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/blocking.h"
#include "platform/time/clock.h"
#include "platform/time/lock.h"

using platform::Guard;
using platform::kTicksPerMillisecond;
using platform::Ticks;

namespace {

constexpr int64_t kRemembered = 600 * platform::kTicksPerSecond;
constexpr int64_t kBetweenLooks = 100 * kTicksPerMillisecond;
constexpr int64_t kWritten = 250 * kTicksPerMillisecond;      // so long unchanged, a file is not being written
constexpr int64_t kOld = 5000 * kTicksPerMillisecond;         // nor with such a time of its last write
constexpr int64_t kBeforeRetry = 500 * kTicksPerMillisecond;  // of a file that is damaged, or held by somebody

// 0 where it cannot be told.
dev_t DiskOf(const std::string& path) {
    const auto folder = platform::NativePath(platform::FolderOf(path));
    struct stat status;
    return folder && stat(folder->c_str(), &status) == 0 ? status.st_dev : 0;
}

}  // namespace

struct LivePictures::File {
    void Look();
    std::shared_ptr<const FieldPicture> Next();

    std::string path;
    std::function<FieldPicture()> load;

    // Its folder's worker's own.
    platform::FileInfo seen;
    int64_t readAt = 0;
    dev_t disk = 0;  // where it was

    int64_t lastLook = 0;

    platform::Lock lock;  // for what follows
    bool isLooking = false;
    std::shared_ptr<const FieldPicture> picture;
};

void LivePictures::File::Look() {
    // Runs before the lock is taken, since reading may take long and the caller needs the lock to
    // get the known picture.
    std::shared_ptr<const FieldPicture> next = Next();
    Guard guard(lock);
    isLooking = false;
    if (next) picture = std::move(next);
}

// Null where it stays as it is.
std::shared_ptr<const FieldPicture> LivePictures::File::Next() {
    platform::FileInfo file;
    const platform::Error error = platform::GetInfo(path, file);
    const bool exists = !error;
    // A file counts as deleted just when the error says so and its folder is still on the same
    // disk; otherwise the picture stays.
    if (!exists && disk && (!platform::IsMissing(error) || DiskOf(path) != disk))
        return nullptr;  // the share is away, not the file
    if (!exists) file = {};
    if (file.size != seen.size || file.writeTime != seen.writeTime) {
        seen = file;
        if (exists) disk = DiskOf(path);
        const bool isOld = exists && std::abs(platform::FileTimeNow() - file.writeTime) > kOld;
        // With a picture to show, a fresh change waits until the file has rested: changes seen at
        // 0 and 100 ms put the reading off to 350 ms. A first picture, or a file with an old time,
        // is read at once.
        readAt = Ticks() + (picture && !isOld ? kWritten : 0);
    }
    if (Ticks() < readAt) return nullptr;
    auto next = std::make_shared<const FieldPicture>(load());
    const bool isWhole = !next->bulbs.empty();
    // On some shares a file that is written again within a second or two keeps its time.
    const bool isYoung = exists && std::abs(platform::FileTimeNow() - file.writeTime) < kOld;
    // A whole file read 0.3 s after it was written is read again about 5 s later, then no more
    // until its size or time changes.
    readAt = exists && !isWhole ? Ticks() + kBeforeRetry : isYoung ? Ticks() + kOld : platform::kNever;
    // A damaged file does not replace a known picture, but a deleted one does, with an empty
    // picture.
    return isWhole || !exists || !picture ? next : nullptr;
}

std::shared_ptr<const FieldPicture> LivePictures::Look(const std::string& path, platform::Point at,
                                                       const std::optional<FieldPictureSize>& size, int patience) {
    const FieldPictureSize its = size.value_or(FieldPictureSize{-1, -1});
    const auto [entry, isNew] = m_files.try_emplace(
        platform::Format("%d %d %d %d %d ", at.x, at.y, its.width, its.height, its.isStretched) + path);
    std::shared_ptr<File>& file = entry->second;
    if (isNew) {
        // The new entry is already in the map and still null, so it has to be passed over.
        const auto isOld = [now = Ticks()](const auto& other) {
            return other.second && now - other.second->lastLook > kRemembered;
        };
        if (std::erase_if(m_files, isOld))
            std::erase_if(m_workers, [](const auto& worker) { return !worker.second.IsBusy(); });
        file = std::make_shared<File>();
        file->path = path;
        // Captures copies, since the worker may run this after the caller's arguments are gone.
        file->load = [=, sign = m_sign] { return LoadFieldPicture(path, at, size, sign); };
    }
    if (patience || Ticks() - file->lastLook >= kBetweenLooks) LookAside(file, patience);
    Guard guard(file->lock);
    return file->picture;
}

void LivePictures::LookAside(const std::shared_ptr<File>& file, int patience) {
    file->lastLook = Ticks();
    {
        Guard guard(file->lock);
        if (std::exchange(file->isLooking, true)) return;
    }
    platform::FileWorker& worker = m_workers[std::string(platform::FolderOf(file->path))];
    // Asked before Do, which gives the worker something to do: if it was still busy with another
    // file of the folder, waiting could be in vain.
    const bool isFree = !worker.IsBusy();
    worker.Do(file->path, [file] { file->Look(); });
    if (isFree) worker.Await(patience);
}
