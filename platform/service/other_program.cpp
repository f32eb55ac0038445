#include "platform/service/other_program.h"

#include <cerrno>
#include <csignal>
#include <mutex>

#include <fcntl.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>

#include "platform/base/text.h"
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
        std::erase_if(m_processes, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });
    }

    std::mutex m_lock;
    std::vector<pid_t> m_processes;
};

Forgotten g_forgotten;

std::optional<std::filesystem::path> FindProgram(std::string_view path) {
    const auto isProgram = [](const std::optional<std::filesystem::path>& native) {
        std::error_code unreadable;
        return native && std::filesystem::is_regular_file(*native, unreadable);
    };
    if (auto native = NativePath(path); isProgram(native)) return native;
    if (path.size() <= kExtension.size() || !EqualNoCase(path.substr(path.size() - kExtension.size()), kExtension))
        return std::nullopt;
    path.remove_suffix(kExtension.size());
    auto native = NativePath(path);
    return isProgram(native) ? native : std::nullopt;
}

}  // namespace

std::optional<std::filesystem::path> FindOwnProgram(std::string_view path) {
    if (auto native = FindProgram(path)) return native;
    std::error_code unreadable;
    const auto here = StoredPath(std::filesystem::read_symlink("/proc/self/exe", unreadable).parent_path());
    return here ? FindProgram(Join(*here, FileName(path))) : std::nullopt;
}

OtherProgram::~OtherProgram() {
    Forget();
}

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
                                int input) {
    Forget();
    g_forgotten.Ask();

    std::vector<std::string> texts = {native.string()};
    texts.insert(texts.end(), arguments.begin(), arguments.end());
    std::vector<char*> pointers;
    for (std::string& text : texts) pointers.push_back(text.data());
    pointers.push_back(nullptr);

    // In a session of its own: the keys that end this program on a console are not for the other one.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    if (input < 0)
        posix_spawn_file_actions_addopen(&files, 0, "/dev/null", O_RDONLY, 0);
    else
        posix_spawn_file_actions_adddup2(&files, input, 0);
    const int why = posix_spawn(&m_process, texts[0].c_str(), &files, &attributes, pointers.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    posix_spawnattr_destroy(&attributes);
    if (why) {
        m_process = 0;
        return ErrorFromErrno(why);
    }
    m_descriptor = OwnedFd(static_cast<int>(syscall(SYS_pidfd_open, m_process, 0)));
    m_ended.emplace(*m_descriptor);
    return 0;
}

bool OtherProgram::Runs() const {
    if (!m_process || m_result) return false;
    siginfo_t ended = {};
    return waitid(P_PID, static_cast<id_t>(m_process), &ended, WEXITED | WNOHANG | WNOWAIT) == 0 && ended.si_pid == 0;
}

void OtherProgram::AskToEnd() {
    if (Runs()) kill(m_process, SIGTERM);
}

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
