#include "services/group/command_effects.h"

#include <algorithm>

#include "common/sign_types.h"
#include "platform/base/bytes.h"

namespace groupservice {

namespace {

struct LiveData {
    explicit LiveData(std::string_view payload) {
        platform::ByteReader from(payload);
        input = from.Read<uint8_t>();
        start = from.Read<int32_t>();
        length = from.Read<uint32_t>();
    }
    int64_t End() const { return start + int64_t{length}; }

    uint8_t input;
    int32_t start;
    uint32_t length;
};

bool AreForOneInput(const CGsFramePacket& one, const CGsFramePacket& other) {
    return LiveData(one.payload).input == LiveData(other.payload).input;
}

bool IsLevelGiven(const CGsFramePacket& dimming) {
    return platform::ByteReader(dimming.payload).Read<int32_t>() == LX_DIM_MANUAL_LEVEL;
}

// A window that is opened or closed may stay where it is.
bool LeavesNothingOfWindow(const CGsFramePacket& newer, const CGsFramePacket& older) {
    struct Window {
        int32_t number, open, row, column;
        bool IsMoved() const { return row && column; }
    };
    const auto now = platform::ByteReader(newer.payload).Read<Window>();
    const auto before = platform::ByteReader(older.payload).Read<Window>();
    return now.number == before.number && (now.IsMoved() || !before.IsMoved());
}

}  // namespace

bool HasEnd(const CGsFramePacket& command) {
    return command.command == kPlaySequence &&
           platform::ByteReader(command.payload).Read<uint8_t>() == LX_PLAY_NUM_TIMES;
}

bool IsAboutPlaying(const CGsFramePacket& command) {
    return command.command <= kEndSchedule && command.command != kDimSign;
}

bool IsEmptying(const CGsFramePacket& command) {
    return command.command == kBlankSign || command.command == kStopSequence;
}

bool LeavesNothingOf(const CGsFramePacket& newer, const CGsFramePacket& older) {
    const auto isOlder = [&](std::initializer_list<GroupCommand> commands) {
        return std::ranges::find(commands, older.command) != commands.end();
    };
    switch (newer.command) {
        case kPlaySequence:
            return isOlder({kPlaySequence, kSelectFrame});
        case kBlankSign:
            return isOlder({kPlaySequence, kSelectFrame, kStopSequence, kBlankSign});
        case kEndSchedule:
            return isOlder({kPlaySequence, kSelectFrame, kStopSequence, kBlankSign, kPlaySchedule, kEndSchedule});
        case kDimSign:
            return isOlder({kDimSign}) && IsLevelGiven(newer) == IsLevelGiven(older);
        case kSetWindow:
            return isOlder({kSetWindow}) && LeavesNothingOfWindow(newer, older);
        case kSendRtd:
            return isOlder({kSendRtd}) && AreForOneInput(newer, older) &&
                   LiveData(newer.payload).start <= LiveData(older.payload).start &&
                   LiveData(newer.payload).End() >= LiveData(older.payload).End();
        case kPlaySchedule:
            return false;  // what the older one has begun plays until something is due
        default:
            return newer.command == older.command;
    }
}

bool MayUndo(const CGsFramePacket& late, const CGsFramePacket& newer) {
    if (IsAboutPlaying(late)) return IsAboutPlaying(newer);
    if (late.command != newer.command || late.command == kSetSystemTime) return false;  // clocks go on by themselves
    return late.command != kSendRtd || AreForOneInput(late, newer);
}

}  // namespace groupservice
