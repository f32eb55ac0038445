/*
 * Starts a program as a child and makes sure that it is ended and waited for. HasSucceeded blocks
 * until the end and keeps the result, so the process is waited for once; the destructor relies on
 * this too.
 */
#include "apps/demo/child_program.h"

#include <cerrno>

#include <signal.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace demo {

ChildProgram::ChildProgram(const std::filesystem::path& program) {
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // In a group of its own, the child does not get the Ctrl+C of the terminal.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    std::string name = program;
    char* arguments[] = {name.data(), nullptr};
    if (posix_spawn(&m_process, name.c_str(), nullptr, &attributes, arguments, environ)) m_process = 0;
    posix_spawnattr_destroy(&attributes);
    if (!HasStarted()) return;
    m_descriptor = static_cast<int>(syscall(SYS_pidfd_open, m_process, 0));
    m_ended.emplace(m_descriptor);
}

ChildProgram::~ChildProgram() {
    if (!HasStarted()) return;
    // Not after a result: the number may belong to another process by then.
    if (!m_result) kill(m_process, SIGTERM);
    HasSucceeded();
    // It was built on the descriptor, so it goes before that is closed.
    m_ended.reset();
    close(m_descriptor);
}

bool ChildProgram::HasSucceeded() {
    if (!m_result) {
        // Stays if waiting fails, and counts as failure.
        int result = -1;
        while (waitpid(m_process, &result, 0) < 0 && errno == EINTR) {
        }
        m_result = result;
    }
    return *m_result == 0;
}

}  // namespace demo
