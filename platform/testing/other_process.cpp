#include "platform/testing/other_process.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/base/root.h"

namespace platform {
namespace {

int g_ready = -1;  // closed when the test may go on

}  // namespace

OtherProcess::OtherProcess(const std::function<int()>& body) {
    int ready[2];
    if (pipe2(ready, O_CLOEXEC) != 0) std::abort();
    std::fflush(nullptr);  // or both would write what is buffered
    m_process = fork();
    if (m_process < 0) std::abort();
    if (m_process == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        close(ready[0]);
        g_ready = ready[1];
        ForgetRootFolder();  // the settings are opened anew: SQLite does not follow into another process
        int result = body();
        std::fflush(nullptr);
        _exit(result);
    }
    close(ready[1]);
    char nothing;
    while (read(ready[0], &nothing, 1) < 0) continue;
    close(ready[0]);
}

void OtherProcess::LetGoOn() {
    close(std::exchange(g_ready, -1));
}

void OtherProcess::Rest() {
    LetGoOn();
    for (;;) pause();
}

int OtherProcess::Result() {
    int status;
    if (m_process > 0 && waitpid(m_process, &status, 0) == m_process && WIFEXITED(status))
        m_result = WEXITSTATUS(status);
    m_process = -1;
    return m_result;
}

void OtherProcess::Kill() {
    if (m_process > 0) kill(m_process, SIGKILL);
    Result();
}

}  // namespace platform
