// Calls of the sign service that give or take values where the service speaks in texts and numbers of its own.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/sign_types.h"
#include "libs/signclient/signclient.h"

// An entry of what waits to be played.
struct LX_DISPLAY_QUEUE {
    enum Type : int32_t { Sequence = 1, WindowOpen = 2, WindowMove = 3 };

    int32_t nType = 0;

    std::string szSequence;
    int32_t nPlayMode = 0;
    int32_t nCount = 0;  // given with the mode

    int32_t nWindow = 0;  // from 1
    int32_t nArg1 = 0;    // whether it opens, or its new row, from 0
    int32_t nArg2 = 0;    // its new column
};

struct SignPlayStatus {
    std::string schedule;  // that runs
    std::string sequence;  // that is on show, if any
    int32_t frame = 0;
    tag_LX_PLAY_SEQ_MODE mode = LX_PLAY_NONE;
    int32_t count = 0;  // given with the mode
};

struct SignFrameStatus {
    std::string sequence;
    int32_t frame = 0;
    tag_LX_PLAY_SEQ_MODE mode = LX_PLAY_NONE;
    int32_t count = 0;  // plays so far or still to come, or the frame asked for, as the mode has it
    int32_t frameCount = 0;
    int32_t chunkKind = 0;  // of the frame, a FourCC
};

struct SignSetup {
    int32_t rows = 0;
    int32_t columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;
    tag_LX_PIXEL_TECH pixelTech = LX_INCANDESCENT;
    tag_LX_SIGN_DIM_MODE dimMode = LX_DIM_MANUAL_DIM;
    int32_t dimLevel = 0;   // 0 to 255
    int32_t dimOffset = 0;  // -64 to 64
};

std::string SizeAndKind(const SignSetup& setup);  // "16x80 RGB16M  LED", for the person to read

// What a sign shows of another sign, and where.
struct SignWindow {
    std::string sign;  // a blank when there is none
    bool isOpen = false;
    int32_t row = 0;  // from 1
    int32_t column = 0;

    bool operator==(const SignWindow&) const = default;
};

namespace signclient {

using Service = platform::Binding;  // the way to one

// They add to the lists.
Error ListSigns(Service& service, std::vector<std::string>& signs);
Error GetQueue(Service& service, Text sign, std::vector<LX_DISPLAY_QUEUE>& queue);

Error GetStatus(Service& service, Text sign, SignPlayStatus& status);
Error GetFrameStatus(Service& service, Text sign, SignFrameStatus& status);
Error GetConfig(Service& service, Text sign, SignSetup& setup);
Error GetSignFaults(Service& service, Text sign, std::string& faults);
// The frame count is the sequence's.
Error GetSchedSeqStatus(Service& service, Text sign, std::string& schedule, std::string& sequence, Long& frameCount);
Error GetDefaultSequence(Service& service, Text sign, std::string& file, Long& mode, Long& count);

// Nothing where the sign has no window of that number, from 1 to 16.
Error GetWindow(Service& service, Text sign, Long number, std::optional<SignWindow>& window);

Error RunSchedule(Service& service, Text sign, Text file);

// Signs have nothing to do with scripts: programs play them.
inline Error AcceptScript(Service&, Text, Text) {
    return 0;
}
inline Error AcceptEndOfScript(Service&, Text) {
    return 0;
}

inline Error GetPicture(Service&, Text sign, const OutBytes& picture) {
    return lxssGetDIB(sign, picture);
}

// `value` is a level from 0 to 255 or, for the photocell, an offset from -64 to 64; one beyond counts as the next.
Error SetDimming(Service& service, Text sign, tag_LX_SIGN_DIM_MODE mode, Long value);

}  // namespace signclient
