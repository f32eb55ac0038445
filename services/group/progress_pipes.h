// Pipes out of which programs read how far a group is with what they asked for. Records go to whoever reads at that
// moment: nothing here waits.
#pragma once

#include <cstdint>
#include <map>
#include <string_view>

#include "common/group_progress.h"
#include "platform/link/pipe.h"
#include "platform/time/lock.h"

namespace groupservice {

class ProgressPipes {
public:
    int32_t SetUpPipeMessaging(std::string_view name);  // the pipe's number, or -1
    void ClosePipeMessaging(int32_t pipe);              // its reader gets LX_GROUP_PIPE_CLOSES
    void PostToPipes(LxGroupProgress message, uint32_t slot, uint32_t count);

private:
    struct Channel {
        platform::PipeServer server;
        platform::Pipe reader;

        void Write(LxGroupProgress message, uint32_t slot, uint32_t count);
    };

    platform::Lock m_lock;
    std::map<int32_t, Channel> m_pipes;
    int32_t m_last = 0;
};

}  // namespace groupservice
