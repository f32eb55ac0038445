// The sign service as users have it, a program of its own, on the computer of a test:
//
//     SignComputer computer;
//     computer.SetSign("Main");
//     SignServiceProgram service;
//     service.Start();
#pragma once

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "platform/service/service_manager.h"
#include "platform/time/clock.h"

namespace signservice {

class SignServiceProgram {
public:
    SignServiceProgram() { EXPECT_EQ(Run("-install"), 0); }
    ~SignServiceProgram() {
        Stop();
        std::fputs("stopped\n", m_guard);
        pclose(m_guard);
    }
    SignServiceProgram(const SignServiceProgram&) = delete;
    SignServiceProgram& operator=(const SignServiceProgram&) = delete;

    static std::string Path() { return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "LXSS"; }
    int Run(const char* arguments) { return std::system((Path() + " " + arguments + " > /dev/null").c_str()); }
    void Start(const std::vector<std::string>& options = {}) {
        ASSERT_EQ(platform::ServiceManager::Start(kName, options), 0u);
        ASSERT_EQ(Leave(platform::ServiceState::StartPending), platform::ServiceState::Running);
    }
    void Stop() {
        if (platform::ServiceManager::Stop(kName)) return;
        EXPECT_EQ(Leave(platform::ServiceState::StopPending), platform::ServiceState::Stopped);
    }

private:
    static constexpr char kName[] = "LxSign";

    // Services outlive who starts them. When the test is killed, this shell learns of it by the end of its input, and
    // stops the service.
    static std::string Guard() {
        return "exec 3<&0; setsid sh -c 'read end <&3 || " + Path() + " -remove' > /dev/null 2>&1 &";
    }

    static platform::ServiceState Leave(platform::ServiceState state) {
        const int64_t until = platform::Ticks() + 30 * platform::kTicksPerSecond;
        while (platform::ServiceManager::State(kName) == state && platform::Ticks() < until) platform::Sleep(1);
        return platform::ServiceManager::State(kName);
    }

    FILE* const m_guard = popen(Guard().c_str(), "we");
};

}  // namespace signservice
