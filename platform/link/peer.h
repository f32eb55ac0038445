// Starts the program that answers the test interface, as one more process of this computer or of another.
#pragma once

#include <filesystem>
#include <string>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"

namespace test_calls {

// Runs platform_link_peer from the folder of the running program, with ORVID_ROOT as its whole
// environment, and holds two pipes to it. The constructor waits for the greeting on the child's
// standard output; the end of its standard input tells the child to stop.
class Peer {
public:
    explicit Peer(const std::filesystem::path& root = platform::RootFolder()) {
        auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "platform_link_peer";
        int in[2], out[2];
        if (pipe2(in, O_CLOEXEC) || pipe2(out, O_CLOEXEC)) std::abort();
        m_input = platform::OwnedFd(in[1]);
        platform::OwnedFd theirInput(in[0]), ourOutput(out[0]), theirOutput(out[1]);

        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, *theirInput, 0);
        posix_spawn_file_actions_adddup2(&actions, *theirOutput, 1);
        std::string variable = "ORVID_ROOT=" + root.string();
        char* environment[] = {variable.data(), nullptr};
        char* arguments[] = {const_cast<char*>(program.c_str()), nullptr};
        if (posix_spawn(&m_process, program.c_str(), &actions, nullptr, arguments, environment)) std::abort();
        posix_spawn_file_actions_destroy(&actions);

        // As long as this process held a writing end too, a child that ended without a greeting
        // would leave `read` waiting for ever. Now it returns 0 and the greeting stays empty.
        theirOutput.Close();
        char line[64] = "";
        ssize_t size = read(*ourOutput, line, sizeof line);
        if (size > 0) m_greeting.assign(line, size - 1);
    }
    ~Peer() { Wait(); }

    const std::string& Greeting() const { return m_greeting; }  // "0 closed": its Start, and whether it takes others
    pid_t Process() const { return m_process; }
    int Wait() {
        // The child runs until its input ends, so this must come before waitpid. A second call
        // finds no process and returns the stored status.
        m_input.Close();
        if (m_process) waitpid(std::exchange(m_process, 0), &m_result, 0);
        return m_result;
    }

private:
    platform::OwnedFd m_input;
    pid_t m_process = 0;
    int m_result = 0;
    std::string m_greeting;
};

}  // namespace test_calls
