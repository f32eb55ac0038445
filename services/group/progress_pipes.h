// Pipes out of which programs read how far a group is with what they asked for. Records go to whoever reads at that
// moment: nothing here waits.
//
//     offset  size
//          0   u32   ProgressMessage
//          4   u32   slot of the files, see lxgsSendFile
//          8   u32   a count
#pragma once

#include <cstdint>
#include <map>
#include <string_view>

#include "platform/link/pipe.h"
#include "platform/time/lock.h"

namespace groupservice {

enum ProgressMessage : uint32_t {
    kPacketsQueued = 1224,  // count: packets that wait; no slot
    kFilesBegin = 1225,
    kPieceSent = 1226,  // count: bytes
    kFileDone = 1227,   // sent, cancelled or given up
    kFileFailed = 1228,
    kPipeCloses = 1229,
};

class ProgressPipes {
public:
    int32_t SetUpPipeMessaging(std::string_view name);  // the pipe's number, or -1
    void ClosePipeMessaging(int32_t pipe);              // its reader gets kPipeCloses
    void PostToPipes(ProgressMessage message, uint32_t slot, uint32_t count);

private:
    struct Channel {
        platform::PipeServer server;
        platform::Pipe reader;

        void Write(ProgressMessage message, uint32_t slot, uint32_t count);
    };

    platform::Lock m_lock;
    std::map<int32_t, Channel> m_pipes;
    int32_t m_last = 0;
};

}  // namespace groupservice
