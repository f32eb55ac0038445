// What the group service tells of the files that it sends, out of a pipe for each program that wants to know. Each
// record has 12 bytes.
#pragma once

#include <cstdint>

enum LxGroupProgress : uint32_t {
    LX_GROUP_PACKETS_QUEUED = 1224,  // count: packets that wait; no slot
    LX_GROUP_SEND_BEGIN = 1225,
    LX_GROUP_SEND_PROGRESS = 1226,  // count: bytes
    LX_GROUP_SEND_END = 1227,       // of each file: it is sent, cancelled or given up
    LX_GROUP_SEND_ERROR = 1228,     // of a file, before its end; count: why, a platform::Error
    LX_GROUP_PIPE_CLOSES = 1229,
};

struct tag_LX_GRP_PIPE_MSG {
    LxGroupProgress message = LX_GROUP_PACKETS_QUEUED;
    uint32_t slot = 0;  // of the files, as lxgsSendFile gives it
    uint32_t count = 0;
};

static_assert(sizeof(tag_LX_GRP_PIPE_MSG) == 12);
