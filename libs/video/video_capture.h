// The camera of this process: its picture is brought to a size, a part of it is seen, and that becomes bulbs of a sign.
//
//     if (int result = LxvidOpen()) return TellWhy(result);
//     LxvidSetSignSize(sign);
//     LxvidSetVidSize(320, 240, true);
//     std::vector<std::byte> bulbs(sign.FrameBytes());
//     while (LxvidGetBulbData(bulbs) == kVideoDone) Show(bulbs);  // as often as wanted
//
// May be called from any thread, but some calls wait for the device.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "common/bulb_layout.h"
#include "platform/picture/bitmap.h"

enum VideoResult : int32_t {
    kVideoDone = 0,
    kVideoWrongValue = -1,
    kNoVideoHardware = -2,
    kVideoIsOpen = -3,  // also in another program
    kVideoNotOpen = -4,
    kVideoLacksSign = -5,
    kVideoBroken = -6,
};

VideoResult LxvidOpen();  // takes up to some seconds
VideoResult LxvidClose();

VideoResult LxvidSetSignSize(const SignSize& sign);

enum VideoStandard : uint32_t { kNtsc = 0, kPal = 1 };
enum VideoSignal : uint32_t { kComposite = 0, kSVideo = 1 };
VideoResult LxvidSetSignalType(uint32_t standard, uint32_t signal);
VideoResult LxvidGetSignalType(uint32_t& standard, uint32_t& signal);

// Of the whole picture. The width becomes a multiple of 4. Unscaled it is as large as the standard has it, and this is
// the part that is seen.
VideoResult LxvidSetVidSize(uint32_t width, uint32_t height, bool isScaled);
VideoResult LxvidGetVidSize(uint32_t& width, uint32_t& height);

// What lies there in the picture comes to the top left corner.
VideoResult LxvidSetVidPos(uint32_t row, uint32_t column);
VideoResult LxvidGetVidPos(uint32_t& row, uint32_t& column);

struct VideoLimits {
    uint32_t width = 0;
    uint32_t height = 0;
};
VideoResult LxvidGetMaxVidSize(VideoLimits& ntsc, VideoLimits& pal);

// Levels from 0 to 63; higher ones count as 63. The colours are those of the bulbs. The others are changed by the
// camera if it can, and otherwise in its pictures.
enum VideoAdjustment : uint32_t {
    kVideoRed,
    kVideoGreen,
    kVideoBlue,
    kVideoWhite,
    kVideoHue,
    kVideoSaturation,
    kVideoBrightness,
    kVideoContrast,
    kVideoAdjustments = 12,  // those after the last name are accepted and do nothing
};
inline constexpr uint32_t kMostVideoLevel = 63, kNeutralVideoLevel = 31;
VideoResult LxvidSetAdjust(uint32_t adjustment, uint32_t level);
VideoResult LxvidGetAdjust(uint32_t adjustment, uint32_t& level);
VideoResult LxvidResetHW();  // what the camera had when it was opened, of all but the colours

// What is seen now, with 24 bits; the second one as a frame of the sign.
VideoResult LxvidGetDIB(platform::Bitmap& picture);
VideoResult LxvidGetBulbData(std::span<std::byte> bulbs);

bool LxvidGotVideoSignal();  // pictures come
