// What the messages between group services say: a command and its payload.
//
//     offset  size
//          0   u8   0x01
//          1   u8   command: a ControlCommand on the control port, a GroupCommand on the port of a group
//          2  u16   0
//          4  u32   length n of the payload
//          8   n    payload: numbers first, then texts with a tab between them
//      8 + n  3 x 0
//     11 + n   u8   0x04
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/bytes.h"

namespace groupservice {

enum ControlCommand : uint8_t {
    kJoinGroup = 0,       // u16 port; the group's multicast address, sign, and more signs from newer services
    kTerminateGroup = 1,  // u16 port
    kQueryPort = 2,
    kPortList = 3,         // u16 each
    kQueryMachine = 4,     // u32 rows, u32 columns, u32 colour
    kMachineInfo = 5,      // the computer's name, its signs
    kRecoverGroup = 6,     // nobody sends it
    kControlResponse = 7,  // u8 command, u32 port of a group or 0, u32 status; the computer's name
};

enum GroupCommand : uint8_t {
    kBlankSign = 0,
    kStopSequence = 1,
    kDimSign = 2,       // u32 mode, u32 level
    kPlaySequence = 3,  // u8 mode, u16 count; library, file
    kSelectFrame = 4,   // u32 frame
    kPlaySchedule = 5,  // library, file
    kEndSchedule = 6,
    kSetWindow = 7,         // u32 window, i32 open, i32 row, i32 column
    kSendRtd = 8,           // u8 input, u32 offset, u32 length of all, u16 number, u32 length; data
    kSendFile = 9,          // u16 transfer, u32 size, u32 time (high), u32 time (low), u32 flags; library, file
    kFileData = 10,         // u16 transfer, u32 piece, u32 size of the file, u32 length; data
    kSendFileCancel = 11,   // u16 transfer, u32 0
    kFileStatusQuery = 12,  // u32 size, u32 time (high), u32 time (low), u32 flags; library, file
    kFileStatus = 13,       // u32 LxGroupFileState; computer, its address, library, file
    kSetSystemTime = 14,    // u16 year, month, weekday, day, hour, minute, second, milliseconds
    kResponse = 15,         // u8 command, u32 transfer or 0, u32 status; computer, sign, status text
};

// As logs name them; a blank for a number without a name.
const char* ControlCommandName(uint32_t command);
const char* GroupCommandName(uint32_t command);

struct CGsFramePacket {
    uint8_t command = 0;
    std::string_view payload = {};

    std::string Write() const;
    static std::optional<CGsFramePacket> Read(std::string_view message);  // the payload is that of the message
    static std::optional<uint8_t> CommandOf(std::string_view messageBegin);
};

// Appends texts to a payload. A blank stands for an empty one, since readers skip those.
void WriteTexts(platform::ByteWriter& payload, std::initializer_list<std::string_view> texts);

// The texts at the end of a payload, as many as asked for; those that are missing are empty.
std::vector<std::string> ReadTexts(platform::ByteReader& payload, size_t count);

}  // namespace groupservice
