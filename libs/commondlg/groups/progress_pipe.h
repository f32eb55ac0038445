// Hears what the group service tells of the files that it sends to a group, in a thread of its own.
#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "common/group_progress.h"
#include "platform/link/pipe.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

class ProgressPipe {
public:
    using Hear = std::function<void(std::optional<tag_LX_GRP_PIPE_MSG>)>;  // nothing at the end

    explicit ProgressPipe(Hear hear) : m_hear(std::move(hear)) {}
    ~ProgressPipe() { m_stop.Set(); }  // then joins the thread
    ProgressPipe(const ProgressPipe&) = delete;
    ProgressPipe& operator=(const ProgressPipe&) = delete;

    bool Open(std::string_view name);

private:
    void Read();

    const Hear m_hear;
    platform::Pipe m_pipe;
    platform::Event m_stop;
    platform::Thread m_thread;
};
