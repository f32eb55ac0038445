// What programs and services tell each other about groups of signs.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "common/record_text.h"
#include "common/sign_types.h"

enum LxMemberType : uint32_t { LX_MEMBER_SIGN = 1, LX_MEMBER_GROUP = 2 };

// A member of a group. Another group has neither machine nor address.
struct tag_LX_GRP_MEMBER_DATA {
    char name[261] = {};
    uint8_t unused[3] = {};
    LxMemberType type = LX_MEMBER_SIGN;
    int32_t id = 0;  // in the grouping database; 0 while it is not known
    uint32_t rows = 0;
    uint32_t columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    char machine[261] = {};  // whose sign service has the sign
    char address[21] = {};   // of the machine, as "10.0.0.7"
    uint8_t unused2[2] = {};
};

static_assert(sizeof(tag_LX_GRP_MEMBER_DATA) == 568 && offsetof(tag_LX_GRP_MEMBER_DATA, type) == 264);
static_assert(offsetof(tag_LX_GRP_MEMBER_DATA, machine) == 284 && offsetof(tag_LX_GRP_MEMBER_DATA, address) == 545);

// What a computer is to a group that it takes part in.
enum LX_GROUP_MODE : int32_t {
    LX_GROUP_SERVER = 0,             // commands come from it
    LX_GROUP_CLIENT = 1,             // it has signs of the group
    LX_GROUP_SERVER_AND_CLIENT = 2,  // both
};

// How a member's copy of a file stands beside the sender's: any of these, 0 where it has none.
enum LxGroupFileState : uint32_t {
    LX_GROUP_FILE_EXISTS = 1,
    LX_GROUP_FILE_OLDER = 2,
    LX_GROUP_FILE_NEWER = 4,
    LX_GROUP_FILE_SAME_SIZE = 8,
};

// How a request to the group service ended.
enum LxGroupStatus : uint32_t {
    LX_GROUP_SUCCESS = 0,
    LX_GROUP_INVALID_PARAMETER = 1,
    LX_GROUP_CLOCK_NOT_SET = 3,
    LX_GROUP_NOT_CONNECTED = 4,
    LX_GROUP_PORT_NOT_OPENED = 6,
    LX_GROUP_DATA_NOT_RECEIVED = 7,
    LX_GROUP_NO_SIGN_SERVICE = 8,
    LX_GROUP_SIGN_SERVICE_FAILED = 9,
    LX_GROUP_NO_TRANSFER_REQUIRED = 10,
    LX_GROUP_FILE_REFUSED = 11,
};

// In words, indexed by these numbers. An empty text ends the table.
inline constexpr std::array<const char*, 13> kGroupStatusTexts = {
    "SUCCESS",
    "INVALID PARAMETER",
    "COULD NOT WRITE TO MMF LOG FILE",
    "ERROR SETTING SYSTEM TIME",
    "GROUP NOT CURRENTLY CONNECTED",
    "ERROR INITIALIZING TRANSMISSION",
    "ERROR OPENING COMMUNICATION PORT",
    "ERROR SENDING DATA",
    "NO ORVID SIGN SERVICE AVAILABLE",
    "ERROR REPORTED FROM ORVID SIGN SERVICE",
    "NO FILE TRANSMISSION IS REQUIRED",
    "COULD NOT FIND THE FILE SPECIFIED OR ACCESS WAS DENIED",
    "",
};
