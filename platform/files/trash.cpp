/*
 * Moves files and folders into the trash of their disk, or copies single files into the user's
 * own, and deletes from there what programs had put away once room runs short. PutAway looks for
 * the trash with TrashOn, and Put takes a name there by creating its note in "info" before
 * anything comes into "files". KeepInTrash adds kPassing to the note, and MakeRoom gives up only
 * what has that mark. CopyAndDelete calls MakeRoom in turn, before it writes a copy.
 */
#include "platform/files/trash.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/file_time.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/databases.h"
#include "platform/files/disk_kind.h"
#include "platform/files/native.h"
#include "platform/files/place.h"
#include "platform/time/clock.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr int kMostAttempts = 1'000;
// The longest name has 180 + 1 + 20 + 40 bytes, with a dot and a 64-bit number in between, and
// ".trashinfo" makes it 251: still below the 255 that Linux file systems commonly allow.
constexpr size_t kLongestStem = 180, kLongestEnding = 40;  // of names there, which get something in between and behind
constexpr double kFreePart = 1.0 / 20;                     // of a disk
// Clearing begins below a twentieth and goes on to a fifteenth, so that the next calls find room
// at once. On a disk of 600 GB it begins below 30 and ends at 40.
constexpr double kClearedPart = 1.0 / 15;  // when less is free: it takes long to find the oldest of thousands
// Has to stay the end of a note, line break included: PassingNotes passes over notes that end
// otherwise.
constexpr std::string_view kPassing = "X-Orvid-Keep=UntilRoomIsNeeded\n";

dev_t DiskOf(const fs::path& folder) {
    struct stat status;
    return stat(folder.c_str(), &status) == 0 ? status.st_dev : 0;
}

struct Trash {
    fs::path folder;  // empty where there is none
    fs::path top;     // from which places are told; empty for the user's
};

// The user's own, in the home folder.
Trash HomeTrash() {
    const char *data = getenv("XDG_DATA_HOME"), *home = getenv("HOME");
    fs::path folder;
    if (data && *data == '/')
        folder = data;
    else if (home && *home == '/')
        folder = fs::path(home) / ".local/share";
    std::error_code error;
    fs::create_directories(folder, error);
    return error || folder.empty() ? Trash() : Trash{folder / "Trash", {}};
}

Trash TrashOn(const fs::path& folder) {
    const DiskKind kind = DiskKindOf(folder);
    const Trash home = HomeTrash();
    if (home.folder.empty() || kind == DiskKind::Smb || kind == DiskKind::Network) return {};
    const dev_t disk = DiskOf(folder);
    if (DiskOf(home.folder.parent_path()) == disk) return home;
    // Climbs to the folder where the disk begins: from /media/usb/a/b to /media/usb, when /media
    // lies on another. For user 1000 the trash is /media/usb/.Trash-1000 then.
    fs::path top = folder;
    while (top.has_relative_path() && DiskOf(top.parent_path()) == disk) top = top.parent_path();
    return {top / (".Trash-" + std::to_string(geteuid())), top};
}

// Whoever else writes on that disk could put a link in the place of each folder.
OwnedFd OpenOwnFolder(const fs::path& folder) {
    mkdir(folder.c_str(), 0700);
    OwnedFd opened = OpenRootFile(folder, O_PATH | O_DIRECTORY);
    struct stat about;
    if (opened && (fstat(*opened, &about) != 0 || about.st_uid != geteuid())) opened.Close();
    return opened;
}

struct OpenTrash {
    explicit OpenTrash(const Trash& trash) : folder(OpenOwnFolder(trash.folder)) {}

    // Has to be declared first: members are initialised in this order, and the other two are
    // reached through this open folder.
    const OwnedFd folder;
    const OwnedFd info = OpenOwnFolder(PathOfOpen(*folder) / "info");
    const OwnedFd files = OpenOwnFolder(PathOfOpen(*folder) / "files");
};

bool IsPlain(char c) {
    // From '-' to '9' are also '.' and '/', so the slashes of a path stay as they are.
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '-' && c <= '9') || c == '_';
}

std::string Encoded(const fs::path& place) {
    std::string text;
    // Byte by byte: a space becomes %20, and "%" becomes %25. Without the cast, a byte above 127
    // could count as negative and give more than two digits.
    for (const char c : place.native())
        text += IsPlain(c) ? std::string(1, c) : Format("%%%02X", static_cast<uint8_t>(c));
    return text;
}

std::string Note(const fs::path& place) {
    const std::tm now = LocalTimeNow();
    char time[32];
    strftime(time, sizeof time, "%Y-%m-%dT%H:%M:%S", &now);
    return "[Trash Info]\nPath=" + Encoded(place) + "\nDeletionDate=" + time + "\n";
}

// `put` brings the file to its place in the trash.
Error Put(const Trash& trash, const fs::path& file, std::string_view mark,
          const std::function<Error(const fs::path& place)>& put) {
    const OpenTrash open(trash);
    if (!open.info || !open.files) return kErrorAccessDenied;
    // In a disk's own trash the path is told from its top, as "a/b" for /media/usb/a/b, and holds
    // wherever the disk is mounted.
    const std::string note = Note(trash.top.empty() ? file : file.lexically_relative(trash.top)).append(mark);
    for (int attempt = 0; attempt < kMostAttempts; ++attempt) {
        // Programs bring a file of one name every minute, for years.
        std::string name = file.stem().native().substr(0, kLongestStem);
        if (attempt > 0) name += "." + std::to_string(FileTimeNow() + attempt);
        name += file.extension().native().substr(0, kLongestEnding);
        const fs::path info = PathOfOpen(*open.info) / (name + ".trashinfo");
        // O_EXCL lets just one of several programs create the note, and so have the name. The
        // others go on with their next attempt.
        const OwnedFd notes(::open(info.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        if (!notes && errno == EEXIST) continue;
        if (!notes) return ErrorFromErrno(errno);
        const fs::path place = PathOfOpen(*open.files) / name;
        struct stat taken;
        // Renaming would silently replace a file that lies there without a note. Only "not found"
        // lets the work go on: a folder that gives no answer must not pass for an empty one.
        Error error = lstat(place.c_str(), &taken) == 0 ? kErrorFileExists : ErrorFromErrno(errno);
        if (error == kErrorFileNotFound) error = WriteAll(*notes, note.data(), note.size());
        if (error == 0) error = put(place);
        if (error == 0) return 0;
        unlink(info.c_str());
        if (error != kErrorFileExists) return error;
    }
    return kErrorFileExists;
}

// As it is called now, without any link.
fs::path FolderOf(const Place& place) {
    std::error_code error;
    return fs::read_symlink(place.Path().parent_path(), error);
}

Error Rename(const fs::path& from, const fs::path& to) {
    return rename(from.c_str(), to.c_str()) == 0 ? 0 : ErrorFromErrno(errno);
}

Error CopyAndDelete(const fs::path& from, const fs::path& to, const GoesOn& goesOn) {
    // O_NONBLOCK keeps a pipe from holding up the open. Folders are refused below like all that is
    // no plain file, so they get into a trash by renaming alone.
    OwnedFd source(open(from.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK));
    struct stat status;
    if (!source || fstat(*source, &status) != 0) return ErrorFromErrno(errno);
    if (!S_ISREG(status.st_mode)) return kErrorAccessDenied;
    if (!MakeRoom(to.parent_path(), static_cast<uint64_t>(status.st_size))) return kErrorDiskFull;
    const OwnedFd target(open(to.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    if (!target) return ErrorFromErrno(errno);
    const timespec times[] = {status.st_atim, status.st_mtim};
    Error error = CopyAll(*source, *target, goesOn);
    source.Close();  // servers of shares delete no file that is open
    // The original goes last, after fsync has brought the copy to the disk. If it can't be
    // deleted, the copy goes instead.
    if (error == 0 && (futimens(*target, times) != 0 || fsync(*target) != 0 || unlink(from.c_str()) != 0))
        error = ErrorFromErrno(errno);
    if (error) unlink(to.c_str());
    return error;
}

Error PutAway(const fs::path& file, std::string_view mark, TrashOf disk, const GoesOn& goesOn) {
    Place from;
    if (Error error = from.FindNative(file, Place::LastLink::Kept)) return error;
    if (!from.MayChange()) return kErrorAccessDenied;
    UndoCutChange(from.Open(O_RDONLY).Number());
    const fs::path former = FolderOf(from) / from.Name();
    const Error error = Put(TrashOn(former.parent_path()), former, mark,
                            [&](const fs::path& place) { return Rename(from.Path(), place); });
    if (error == 0 || disk == TrashOf::ItsDisk) return error;
    return Put(HomeTrash(), former, mark,
               [&](const fs::path& place) { return CopyAndDelete(from.Path(), place, goesOn); });
}

// The notes of what KeepInTrash put there, the oldest first.
std::vector<fs::path> PassingNotes(const OpenTrash& trash) {
    std::vector<std::pair<int64_t, fs::path>> notes;
    std::error_code error;
    for (fs::directory_iterator entry(PathOfOpen(*trash.info), error), end; !error && entry != end;
         entry.increment(error)) {
        struct stat status;
        // The note was written when its file came, so its own time tells the order. The file may
        // have kept a much older one.
        if (ReadRootFile(entry->path()).ends_with(kPassing) && lstat(entry->path().c_str(), &status) == 0)
            notes.emplace_back(FileTimeOf(status.st_mtim), entry->path());
    }
    std::ranges::sort(notes);
    std::vector<fs::path> paths;
    for (auto& [time, path] : notes) paths.push_back(std::move(path));
    return paths;
}

// Of each trash in which nothing was left that makes room: when it last changed. Disks may stay full for months.
std::mutex g_lock;
std::map<fs::path, int64_t> g_kept;

}  // namespace

bool MoveToTrash(const fs::path& file) {
    return PutAway(file, {}, TrashOf::AnyDisk, {}) == 0;
}

Error KeepInTrash(const fs::path& file, TrashOf disk, const GoesOn& goesOn) {
    return PutAway(file, kPassing, disk, goesOn);
}

bool MakeRoom(const fs::path& folder, uint64_t bytes) {
    if (HasRoom(folder, bytes, kFreePart)) return true;
    const Trash trash = TrashOn(folder);
    struct stat status;
    if (trash.folder.empty() || stat((trash.folder / "info").c_str(), &status) != 0) return false;
    std::lock_guard guard(g_lock);
    // Each note that comes or goes changes the time of "info", so an equal time means that nothing
    // was put there since the last search.
    if (const auto kept = g_kept.find(trash.folder); kept != g_kept.end() && kept->second == FileTimeOf(status.st_mtim))
        return false;
    const OpenTrash open(trash);
    if (!open.info || !open.files) return false;
    for (const fs::path& note : PassingNotes(open)) {
        std::error_code error;
        // stem() takes off ".trashinfo" alone: "a.SQX.trashinfo" belongs to "a.SQX". The note goes
        // after its file, and stays if that can't be deleted, so that a later search finds it
        // again.
        fs::remove_all(PathOfOpen(*open.files) / note.stem(), error);
        if (!error) unlink(note.c_str());
        if (HasRoom(folder, bytes, kClearedPart)) return true;
    }
    // Asked anew, as deleting notes has just changed the time.
    if (stat((trash.folder / "info").c_str(), &status) == 0) g_kept[trash.folder] = FileTimeOf(status.st_mtim);
    return HasRoom(folder, bytes, kFreePart);
}

}  // namespace platform
