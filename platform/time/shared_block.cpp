#include <cerrno>
#include <ctime>

#include <sys/ipc.h>
#include <sys/shm.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/time/lock_file.h"
#include "platform/time/named.h"

namespace platform {
namespace {

// The memory is a segment that is marked as removed as soon as it has its first user. The system frees such a one with
// its last user, however that ends, and until then lets others join who know its number. It never touches a disk, so no
// thread that writes to it has to wait for one.
//
// The file of the block's name tells the number, and the rest of this record whether it is still the same segment.
struct Record {
    int segment;
    pid_t creator;
    time_t created;

    bool operator==(const Record&) const = default;
};

bool Describe(int segment, Record& record, size_t& size) {
    shmid_ds about;
    if (shmctl(segment, IPC_STAT, &about)) return false;
    record = {segment, about.shm_cpid, about.shm_ctime};
    size = about.shm_segsz;
    return true;
}

std::byte* Attach(int segment) {
    void* data = shmat(segment, nullptr, 0);
    return data == reinterpret_cast<void*>(-1) ? nullptr : static_cast<std::byte*>(data);
}

// A process that is killed between making a segment and marking it leaves it behind under its key. It is found by that.
int MakeSegment(key_t key, size_t size) {
    int segment = shmget(key, size, IPC_CREAT | IPC_EXCL | kFileRights);
    if (segment >= 0 || errno != EEXIST) return segment;
    int left = shmget(key, 0, 0);
    shmid_ds about;
    if (left >= 0 && !shmctl(left, IPC_STAT, &about) && about.shm_nattch == 0 && about.shm_perm.cuid == geteuid() &&
        (about.shm_lpid == 0 || about.shm_lpid == about.shm_cpid))
        shmctl(left, IPC_RMID, nullptr);
    segment = shmget(key, size, IPC_CREAT | IPC_EXCL | kFileRights);
    return segment >= 0 ? segment : shmget(IPC_PRIVATE, size, kFileRights);
}

key_t KeyOf(const struct stat& file) {
    return static_cast<key_t>(file.st_ino * 31 + file.st_dev) | 1;  // 0 would be no key
}

// The segment belongs to the group that the file belongs to, whoever of it made either.
void GiveToGroup(int segment, gid_t group) {
    shmid_ds about;
    if (shmctl(segment, IPC_STAT, &about) || about.shm_perm.gid == group) return;
    about.shm_perm.gid = group;
    shmctl(segment, IPC_SET, &about);
}

}  // namespace

SharedBlock::~SharedBlock() {
    Close();
}

Error SharedBlock::Open(std::string_view name, size_t size, bool create, bool* existed) {
    Close();
    LockFile file("shared", name);
    if (file.Descriptor() < 0) return ErrorFromErrno(errno);
    if (!file.LockInTime()) return kErrorSharingViolation;  // whoever opens a block is done in a moment

    Record told{}, found{};
    size_t foundSize = 0;
    bool exists = pread(file.Descriptor(), &told, sizeof told, 0) == sizeof told &&
                  Describe(told.segment, found, foundSize) && found == told && (m_data = Attach(told.segment));
    if (existed) *existed = exists;
    if (exists && foundSize < size) {
        Close();
        return kErrorInvalidParameter;
    }
    m_size = size;
    if (exists) return 0;
    if (!create) return kErrorFileNotFound;

    struct stat own = {};
    fstat(file.Descriptor(), &own);
    int segment = MakeSegment(KeyOf(own), size);
    if (segment < 0) return ErrorFromErrno(errno);
    GiveToGroup(segment, own.st_gid);
    m_data = Attach(segment);
    shmctl(segment, IPC_RMID, nullptr);
    if (m_data && Describe(segment, found, foundSize) &&
        pwrite(file.Descriptor(), &found, sizeof found, 0) == sizeof found)
        return 0;
    Error error = ErrorFromErrno(errno);
    Close();
    return error;
}

void SharedBlock::Close() {
    if (m_data) shmdt(m_data);
    m_data = nullptr;
    m_size = 0;
}

}  // namespace platform
