/*
 * Mounts a read-only FUSE file system whose requests are answered by a thread of this same
 * process, out of a folder behind it. The constructor opens the device, mounts and starts the
 * thread; Run then takes one request at a time and has Obey answer it by way of Reply. Hang, Fail
 * and Answer only set flags under the lock, and Run looks at them before it reads a request. The
 * destructor ends the thread before it closes the device, since Run uses the descriptor without a
 * lock.
 */
#include "platform/testing/quiet_share.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include <fcntl.h>
#include <linux/fuse.h>
#include <poll.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace platform {

constexpr std::chrono::seconds kLongestHang{30};

// Speaks the system's protocol for file systems that are programs. Files are numbered as they are asked for; the folder
// itself is 1.
struct QuietShare::Server {
    void Run();
    // The data begins right behind the header; what it holds depends on the opcode.
    void Obey(const fuse_in_header& request, const char* data);
    void Reply(const fuse_in_header& request, int error, const void* data = nullptr, size_t size = 0) const;

    template <class Out>
    void ReplyWith(const fuse_in_header& request, const Out& out) const {
        Reply(request, 0, &out, sizeof out);
    }
    // Number 2 is names[0] and number 5 is names[3]. Names are only ever added at the end, so a
    // number keeps its meaning as long as the share exists.
    std::filesystem::path PathOf(uint64_t node) const { return node == 1 ? behind : behind / names[node - 2]; }
    bool ReadAttributes(uint64_t node, fuse_attr& attributes) const;

    std::filesystem::path behind, at;
    // Seconds for which the kernel may keep names and attributes without asking again; 0 makes it
    // ask each time.
    uint64_t believed = 0;
    OwnedFd device;
    std::vector<std::string> names;
    bool isMounted = false;

    // The thread and the test share these flags. The names need no lock, as only the thread
    // touches them once it runs.
    std::mutex lock;  // for what follows
    std::condition_variable changed;
    bool isHanging = false;
    bool isFailing = false;
    bool isOver = false;

    std::thread thread;
};

// Asks the file behind anew each time, so a change there shows as soon as the kernel asks again.
bool QuietShare::Server::ReadAttributes(uint64_t node, fuse_attr& attributes) const {
    struct stat status;
    if (stat(PathOf(node).c_str(), &status)) return false;
    attributes = {};
    attributes.ino = node;
    attributes.size = static_cast<uint64_t>(status.st_size);
    attributes.mtime = static_cast<uint64_t>(status.st_mtim.tv_sec);
    attributes.mtimensec = static_cast<uint32_t>(status.st_mtim.tv_nsec);
    attributes.mode = status.st_mode;
    attributes.nlink = 1;
    return true;
}

void QuietShare::Server::Reply(const fuse_in_header& request, int error, const void* data, size_t size) const {
    // The protocol wants the error as a negative number and a length that includes this header of
    // 16 bytes: 100 bytes of data make 116. The unique number tells the kernel which request is
    // answered.
    const fuse_out_header head = {static_cast<uint32_t>(sizeof head + size), -error, request.unique};
    // Header and data are joined because the device takes each write as one whole reply.
    std::string bytes(reinterpret_cast<const char*>(&head), sizeof head);
    if (size) bytes.append(static_cast<const char*>(data), size);
    if (write(*device, bytes.data(), bytes.size()) < 0) return;  // whoever asked is gone
}

void QuietShare::Server::Obey(const fuse_in_header& request, const char* data) {
    switch (request.opcode) {
        case FUSE_INIT: {
            fuse_init_out out = {};
            out.major = FUSE_KERNEL_VERSION;
            // Both sides keep to the older protocol: a kernel that offers 38 gets 31, one that
            // offers 27 gets 27.
            out.minor = std::min<uint32_t>(reinterpret_cast<const fuse_init_in*>(data)->minor, 31);
            out.max_write = 4096;
            return ReplyWith(request, out);
        }
        case FUSE_LOOKUP: {
            auto name = std::ranges::find(names, data);
            // A name gets its number even if there is no such file yet, and is found under the
            // same number once the file exists.
            if (name == names.end()) name = names.insert(name, data);
            fuse_entry_out out = {};
            out.nodeid = static_cast<uint64_t>(name - names.begin()) + 2;
            out.entry_valid = out.attr_valid = believed;
            return ReadAttributes(out.nodeid, out.attr) ? ReplyWith(request, out) : Reply(request, ENOENT);
        }
        case FUSE_GETATTR: {
            fuse_attr_out out = {};
            out.attr_valid = believed;
            return ReadAttributes(request.nodeid, out.attr) ? ReplyWith(request, out) : Reply(request, ENOENT);
        }
        case FUSE_STATFS:
            return ReplyWith(request, fuse_statfs_out{});
        // No handle is given out, since reading goes by the number of the file and opens it each
        // time.
        case FUSE_OPEN:
        case FUSE_OPENDIR:
            return ReplyWith(request, fuse_open_out{});
        case FUSE_READ: {
            const auto& wanted = *reinterpret_cast<const fuse_read_in*>(data);
            std::string bytes(wanted.size, '\0');
            const OwnedFd file(open(PathOf(request.nodeid).c_str(), O_RDONLY | O_CLOEXEC));
            // Near the end this gives less than was wanted: of 5000 bytes, 4096 wanted at offset
            // 4096 give 904. At the end it gives 0, and the empty reply says so.
            const ssize_t got = pread(*file, bytes.data(), bytes.size(), static_cast<off_t>(wanted.offset));
            return got < 0 ? Reply(request, EIO) : Reply(request, 0, bytes.data(), static_cast<size_t>(got));
        }
        case FUSE_READDIR: {
            std::string list;
            // Each entry names 1 as the place to go on from, so the next call has another offset
            // and gets an empty list, which ends the listing.
            const bool isFirst = reinterpret_cast<const fuse_read_in*>(data)->offset == 0;  // all come at once
            for (const auto& file : std::filesystem::directory_iterator(behind)) {
                const std::string name = file.path().filename();
                if (!isFirst || !file.is_regular_file()) continue;
                const fuse_dirent entry = {
                    .ino = 1, .off = 1, .namelen = static_cast<uint32_t>(name.size()), .type = 0};
                list.append(reinterpret_cast<const char*>(&entry), FUSE_NAME_OFFSET).append(name);
                // Entries begin at multiples of 8: 24 bytes before the name and 5 of the name make
                // 29, filled up to 32.
                list.resize(FUSE_DIRENT_ALIGN(list.size()));
            }
            return Reply(request, 0, list.data(), list.size());
        }
        case FUSE_FLUSH:
        case FUSE_RELEASE:
        case FUSE_RELEASEDIR:
            return Reply(request, 0);
        // The kernel waits for no reply to these, and numbers are not given back.
        case FUSE_FORGET:
        case FUSE_BATCH_FORGET:
        case FUSE_INTERRUPT:
            return;
        default:
            return Reply(request, ENOSYS);
    }
}

void QuietShare::Server::Run() {
    // Aligned because the header is read in place.
    alignas(fuse_in_header) char buffer[64 * 1024];
    for (;;) {
        pollfd ready = {*device, POLLIN, 0};
        // Waits 20 ms at most, so that the loop sees the end of the share even when nobody asks
        // for anything.
        const bool isAsked = poll(&ready, 1, 20) != 0;
        bool fails = false;
        {
            // The request is not read yet at this point. While the share hangs it stays in the
            // device, and whoever asked stays blocked.
            std::unique_lock guard(lock);
            // Else a test that waits in vain could never end, nor be killed.
            if (!changed.wait_for(guard, kLongestHang, [this] { return !isHanging || isOver; })) isHanging = false;
            if (isOver) return;
            // Copied, so that the lock is free while the request is answered and the test can
            // change the flags meanwhile.
            fails = isFailing;
        }
        if (!isAsked) continue;
        const ssize_t size = read(*device, buffer, sizeof buffer);
        // The kernel says this once the file system is unmounted.
        if (size < 0 && errno == ENODEV) return;
        // Also the way on when the request was withdrawn between poll and read, as the device does
        // not block.
        if (size < static_cast<ssize_t>(sizeof(fuse_in_header))) continue;
        const auto& request = *reinterpret_cast<const fuse_in_header*>(buffer);
        fails ? Reply(request, EIO) : Obey(request, buffer + sizeof request);
    }
}

namespace {

// The drive's folder in the test's own root.
std::filesystem::path MakeDrive(const char* letter, const char* name) {
    std::filesystem::path folder = RootFolder() / name;
    std::filesystem::create_directories(folder);
    MapDrive(letter, folder);
    return folder;
}

}  // namespace

QuietShare::QuietShare(uint64_t believed) : QuietShare(MakeDrive("B:", "behind"), MakeDrive("S:", "share"), believed) {}

QuietShare::QuietShare(const std::filesystem::path& behind, const std::filesystem::path& at, uint64_t believed)
    : m_server(std::make_unique<Server>()) {
    m_server->behind = behind;
    m_server->at = at;
    m_server->believed = believed;
    m_server->device = OwnedFd(open("/dev/fuse", O_RDWR | O_NONBLOCK | O_CLOEXEC));
    // The new namespace holds for this thread and those it starts later. Without making the mounts
    // private, the share could spread to the rest of the machine.
    if (!m_server->device || unshare(CLONE_NEWNS) || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr)) return;
    // The descriptor ties the mount to this server; the mode is octal and says that the root is a
    // folder.
    const std::string options =
        Format("fd=%d,rootmode=40000,user_id=%u,group_id=%u", *m_server->device, getuid(), getgid());
    if (mount("quiet", at.c_str(), "fuse", MS_NOSUID | MS_NODEV | MS_RDONLY, options.c_str())) return;
    m_server->isMounted = true;
    m_server->thread = std::thread([server = m_server.get()] { server->Run(); });
}

QuietShare::~QuietShare() {
    // Without a mount no thread was started, so there is none to join.
    if (!IsThere()) return;
    {
        std::lock_guard guard(m_server->lock);
        m_server->isOver = true;
    }
    // Wakes the thread out of a hang; it would otherwise be joined only after the longest hang.
    m_server->changed.notify_all();
    m_server->thread.join();
    m_server->device.Close();  // whoever waits is told that the share is gone
    // Detaching works even while files on the share are open. The calling thread must be one that
    // sees the mount.
    umount2(m_server->at.c_str(), MNT_DETACH);
}

// Set before the thread starts and not changed later, hence no lock.
bool QuietShare::IsThere() const {
    return m_server->isMounted;
}

// A request that is already being answered is still finished; the next one waits.
void QuietShare::Hang() {
    std::lock_guard guard(m_server->lock);
    m_server->isHanging = true;
}

// While the share hangs too, the hang comes first: requests fail only after it has ended.
void QuietShare::Fail() {
    std::lock_guard guard(m_server->lock);
    m_server->isFailing = true;
}

void QuietShare::Answer() {
    {
        std::lock_guard guard(m_server->lock);
        m_server->isHanging = m_server->isFailing = false;
    }
    m_server->changed.notify_all();
}

}  // namespace platform
