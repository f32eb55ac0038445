// A program that runs as long as this object lives.
#pragma once

#include <filesystem>
#include <optional>

#include <sys/types.h>

#include "platform/time/event.h"

namespace demo {

class ChildProgram {
public:
    // In a process group of its own: the keys that end this process are for this process to pass on.
    explicit ChildProgram(const std::filesystem::path& program);
    ~ChildProgram();
    ChildProgram(const ChildProgram&) = delete;
    ChildProgram& operator=(const ChildProgram&) = delete;

    bool HasStarted() const { return m_process > 0; }
    platform::Event& Ended() { return *m_ended; }  // of one that has started
    bool HasSucceeded();                           // waits for its end

private:
    pid_t m_process = 0;
    int m_descriptor = -1;
    std::optional<platform::DescriptorEvent> m_ended;
    std::optional<int> m_result;
};

}  // namespace demo
