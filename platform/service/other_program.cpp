/*
 * Finds programs by paths whose case may differ from the disk's, starts them and tells how they
 * ended. Start looks up the path and leaves the rest to StartNative, which also makes the event
 * that Ended gives. The process number is good until its result has been fetched: Runs only looks,
 * Result fetches and keeps it. An object that is reused or destroyed before that hands the number
 * to the list of forgotten processes.
 */
#include "platform/service/other_program.h"

#include <cerrno>
#include <csignal>
#include <mutex>
#include <utility>

#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/spawn.h"
#include "platform/base/text.h"
#include "platform/files/folder_names.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

constexpr std::string_view kExtension = ".exe";

// The system keeps the number of a process that has ended until its parent has asked for its result. Those that nobody
// waits for are asked whenever another program is started.
class Forgotten {
public:
    void Add(pid_t process) {
        std::lock_guard guard(m_lock);
        m_processes.push_back(process);
        AskAll();
    }
    void Ask() {
        std::lock_guard guard(m_lock);
        AskAll();
    }

private:
    void AskAll() {
        // waitpid gives 0 while the process still runs. Its number means that it has just been
        // fetched, and -1 that there is nothing to wait for; both leave the list.
        std::erase_if(m_processes, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });
    }

    std::mutex m_lock;
    std::vector<pid_t> m_processes;
};

Forgotten g_forgotten;

std::optional<std::filesystem::path> FindIn(const std::optional<std::filesystem::path>& folder, std::string_view name) {
    const bool hasExtension = EqualNoCase(ExtensionOf(name), kExtension);
    // "Sign.exe" is sought as it stands, then as "Sign", the usual form of a native program. A
    // name without the extension is simply tried twice.
    for (const std::string_view one : {name, name.substr(0, name.size() - (hasExtension ? kExtension.size() : 0))}) {
        std::string spelling;
        std::error_code unreadable;
        if (folder && !SpellingIn(folder->string(), one, spelling) &&
            std::filesystem::is_regular_file(*folder / spelling, unreadable))
            return *folder / spelling;
    }
    return std::nullopt;
}

}  // namespace

std::optional<std::filesystem::path> FindProgram(std::string_view path) {
    return FindIn(NativePath(FolderOf(path)), FileName(path));
}

std::optional<std::filesystem::path> FindOwnProgram(std::string_view path) {
    // In a shared root the folder of the path is not looked at: only the file name counts, sought
    // beside the running program.
    if (!IsRootShared())
        if (auto configured = FindProgram(path)) return configured;
    std::error_code unreadable;
    return FindIn(std::filesystem::read_symlink("/proc/self/exe", unreadable).parent_path(), FileName(path));
}

OtherProgram::~OtherProgram() {
    Forget();
}

// Leaves the object as if nothing had been started. The event was made from the descriptor's
// number, so it goes before the descriptor is closed.
void OtherProgram::Forget() {
    if (m_process && !m_result) g_forgotten.Add(m_process);
    m_process = 0;
    m_result.reset();
    m_ended.reset();
    m_descriptor.Close();
}

Error OtherProgram::Start(std::string_view path, const std::vector<std::string>& arguments) {
    const auto native = FindOwnProgram(path);
    return native ? StartNative(*native, arguments) : kErrorFileNotFound;
}

Error OtherProgram::StartNative(const std::filesystem::path& native, const std::vector<std::string>& arguments,
                                int input, int output) {
    // Must come before Spawn overwrites m_process, or the former process would never be asked for
    // its result.
    Forget();
    g_forgotten.Ask();

    std::vector<std::string> command = {native.string()};
    command.insert(command.end(), arguments.begin(), arguments.end());
    const GivenFile its{output, STDOUT_FILENO}, errors{STDERR_FILENO, STDERR_FILENO};
    const Error error = input < 0 ? Spawn(std::move(command), {its, errors}, m_process)
                                  : Spawn(std::move(command), {{input, STDIN_FILENO}, its, errors}, m_process);
    if (error) {
        m_process = 0;
        return error;
    }
    // Until its result is fetched the child's number cannot pass to another process, so the
    // descriptor surely means this one, even if it has ended already.
    m_descriptor = OwnedFd(static_cast<int>(syscall(SYS_pidfd_open, m_process, 0)));
    m_ended.emplace(*m_descriptor);
    return 0;
}

bool OtherProgram::Runs() const {
    if (!m_process || m_result) return false;
    siginfo_t ended = {};
    // WNOWAIT leaves the result for Result to fetch. With WNOHANG the call also succeeds when
    // nothing has ended, and then si_pid is still 0.
    return waitid(P_PID, static_cast<id_t>(m_process), &ended, WEXITED | WNOHANG | WNOWAIT) == 0 && ended.si_pid == 0;
}

void OtherProgram::AskToEnd() {
    // Once the result is fetched the system may give the number to another process, which the
    // signal would hit; Runs is false by then.
    if (Runs()) kill(m_process, SIGTERM);
}

// Blocks until the program has ended. The result is kept, as the system gives it just once. Exit
// code 3 gives 3; an end by a signal gives -1, as does an object that has started nothing.
int OtherProgram::Result() {
    if (!m_process) return -1;
    if (!m_result) {
        int status = -1;
        OutsideWait outside;
        while (waitpid(m_process, &status, 0) < 0 && errno == EINTR) {
        }
        m_result = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }
    return *m_result;
}

}  // namespace platform
