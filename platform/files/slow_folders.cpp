#include "platform/files/slow_folders.h"

#include <algorithm>
#include <deque>
#include <string>
#include <vector>

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/blocking.h"

namespace platform {
namespace {

struct HeldUp {
    std::string folder;
    int64_t since;  // a moment of the clock's counter
    Thread work;
};

// Never destroyed: nothing wakes a thread that waits for another computer, and the end of the process must not wait.
struct HeldUpWork {
    Lock lock;
    std::vector<HeldUp> work;
};
HeldUpWork& AllHeldUp() {
    static HeldUpWork& all = *new HeldUpWork;
    return all;
}

void LeaveBehind(std::string folder, int64_t since, Thread work) {
    HeldUpWork& heldUp = AllHeldUp();
    Guard guard(heldUp.lock);
    std::erase_if(heldUp.work, [](const HeldUp& one) { return one.work.HasEnded(); });
    heldUp.work.push_back({std::move(folder), since, std::move(work)});
}

std::string FolderFor(std::string_view path) {
    return std::string(path.substr(0, path.size() - FileName(path).size()));
}

bool IsFolderHeldUp(std::string_view folder) {
    HeldUpWork& heldUp = AllHeldUp();
    const int64_t latest = Ticks() - kFolderPatience * kTicksPerMillisecond;
    Guard guard(heldUp.lock);
    std::erase_if(heldUp.work, [](const HeldUp& one) { return one.work.HasEnded(); });
    return std::ranges::any_of(
        heldUp.work, [&](const HeldUp& one) { return one.since <= latest && EqualNoCase(one.folder, folder); });
}

bool DoInTime(std::string folder, std::function<void()> work, int patience, const std::function<bool()>& isWanted) {
    if (IsFolderHeldUp(folder)) return false;
    const int64_t start = Ticks();
    Thread thread("files", std::move(work));
    if (!thread.Exists()) return false;
    for (int left = patience; left > 0; left -= kFolderMoment) {
        if (thread.Join(std::min(left, kFolderMoment))) return true;
        if (isWanted && !isWanted()) break;
    }
    LeaveBehind(std::move(folder), start, std::move(thread));
    return false;
}

thread_local bool t_waitsForNone = false;

std::string_view DriveOf(std::string_view path) {
    return path.substr(0, path.find('\\', 2));  // or the server of a share
}

// Then whatever else lies on that drive gets but a moment, or a window would wait for one folder after the other.
bool IsDriveSilent(std::string_view path) {
    HeldUpWork& heldUp = AllHeldUp();
    Guard guard(heldUp.lock);
    return std::ranges::any_of(heldUp.work, [&](const HeldUp& one) {
        return !one.work.HasEnded() && EqualNoCase(DriveOf(one.folder), DriveOf(path));
    });
}

bool Answers(std::string_view path) {
    // The name of no file makes sure that the disk is asked, and not what is remembered of it.
    const auto look = [path = std::string(path), noFile = std::to_string(Ticks())] {
        std::error_code missing;
        if (const auto native = NativePath(path)) std::ignore = std::filesystem::status(*native / noFile, missing);
    };
    // Not as work in that folder, which may just be slow.
    return DoInTime(std::string(path) + "\\?", look, IsDriveSilent(path) ? kFolderMoment : kFolderPatience, {});
}

}  // namespace

// One look tells: the kernel refuses the step to another disk, which may be a share, without asking that.
bool IsOnDiskOfRoot(std::string_view path) {
    constexpr std::string_view kDrive = "C:\\";
    if (!path.starts_with(kDrive)) return false;
    const std::filesystem::path root = RootFolder("drive_c");
    const OwnedFd folder(open(root.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    std::string below = ToUtf8(path.substr(kDrive.size()));
    std::ranges::replace(below, '\\', '/');
    constexpr open_how kSameDisk{O_PATH | O_CLOEXEC, 0, RESOLVE_NO_XDEV};
    const OwnedFd found(static_cast<int>(
        syscall(SYS_openat2, *folder, below.empty() ? "." : below.c_str(), &kSameDisk, sizeof kSameDisk)));
    return found && DiskKindOf(root) == DiskKind::Own;
}

void LeaveBehind(Thread work) {
    LeaveBehind({}, Ticks(), std::move(work));
}

bool IsHeldUp(std::string_view path) {
    return IsFolderHeldUp(FolderFor(path));
}

bool DoInFolder(std::string_view path, std::function<void()> work, int patience,
                const std::function<bool()>& isWanted) {
    if (t_waitsForNone && IsDriveSilent(path) && !MayWaitFor(path)) return false;
    return DoInTime(FolderFor(path), std::move(work), patience, isWanted);
}

void WaitForNoFolder() {
    t_waitsForNone = true;
}

bool MayWaitFor(std::string_view path) {
    if (!t_waitsForNone || IsOnDiskOfRoot(path)) return true;
    // Then its folder on its own, so that a silent one is soon refused at once for all that lies there.
    if (IsDriveSilent(path) && !Answers(FolderOf(path))) return false;
    return Answers(path);
}

bool MayWaitForNative(std::string_view native) {
    std::string path = FromUtf8(native);
    std::ranges::replace(path, '/', '\\');
    return MayWaitFor("Z:" + path);
}

void DoOrLeaveBehind(std::function<void()> work) {
    if (!t_waitsForNone) return work();
    Thread thread("files", work);
    if (!thread.Exists()) return work();
    if (!thread.Join(kFolderPatience)) LeaveBehind(std::move(thread));
}

bool MayExist(std::string_view path) {
    FileInfo info;
    return !IsMissing(GetInfo(path, info));
}

bool IsSameInTime(std::string_view path, std::string_view other) {
    if (!EqualNoCase(FileName(path), FileName(other))) return false;
    const auto isSame = [path = std::string(path), other = std::string(other)] { return IsSameFile(path, other); };
    return EqualNoCase(path, other) || ReadInTime(path, isSame);
}

std::string WhyClosed(std::string_view path) {
    const auto open = [path = std::string(path)] { return File().Open(path, Access::Read, Share::ReadWrite); };
    const Error error = ReadInTime(path, open, kFolderMoment);
    return error ? ' ' + ErrorSentence(error) : "";
}

// --- FileWorker

struct FileWorker::State {
    struct Task {
        std::string folder;
        std::function<void()> work;
    };

    void Run();

    Event added{Event::Auto};
    Event done{Event::Auto};
    Lock lock;               // for what follows
    std::deque<Task> tasks;  // the first one is under way
    int64_t since = 0;       // that moment, or when it was added
    bool isLetGo = false;
};

void FileWorker::State::Run() {
    for (;;) {
        std::function<void()> work;
        {
            Guard guard(lock);
            if (tasks.empty() && isLetGo) return;
            if (!tasks.empty()) {
                work = std::move(tasks.front().work);
                since = Ticks();
            }
        }
        if (!work) {
            added.Wait();
            continue;
        }
        work();
        work = nullptr;  // closing a file may take long, too
        Guard guard(lock);
        tasks.pop_front();
        if (tasks.empty()) done.Set();
    }
}

FileWorker::FileWorker() : m_state(std::make_shared<State>()) {}

void FileWorker::Do(std::string_view path, std::function<void()> work) {
    {
        Guard guard(m_state->lock);
        if (m_state->tasks.empty()) m_state->since = Ticks();  // a busy computer may take a while to begin
        m_state->tasks.push_back({FolderFor(path), std::move(work)});
    }
    m_state->added.Set();
    if (!m_thread.Exists()) m_thread = Thread("files", [state = m_state] { state->Run(); });
}

size_t FileWorker::Left() const {
    Guard guard(m_state->lock);
    return m_state->tasks.size();
}

Event& FileWorker::Done() {
    return m_state->done;
}

bool FileWorker::Await(int milliseconds) {
    const int64_t end = After(milliseconds);
    Event* const events[] = {&m_state->done};
    while (IsBusy())
        if (WaitAnyUntil(events, end) == kTimeout) return !IsBusy();
    return true;
}

void FileWorker::LetGo() {
    if (!m_thread.Exists()) return;
    {
        Guard guard(m_state->lock);
        m_state->isLetGo = true;
    }
    m_state->added.Set();
    if (!m_thread.Join(kFolderMoment)) {
        Guard guard(m_state->lock);
        const auto& tasks = m_state->tasks;
        LeaveBehind(tasks.empty() ? std::string() : tasks.front().folder, m_state->since, std::move(m_thread));
    }
    m_thread = {};
    m_state = std::make_shared<State>();
}

}  // namespace platform
