// What programs send to a controller card's device and get from it: control codes and records, little-endian.
#pragma once

#include <cstddef>
#include <cstdint>

// Frames, dimming, face masks and calibration frames share one queue and take effect in order; every other control is
// done when the call returns.
enum CardControl : uint32_t {
    kCardReset = 0x80032800,
    kCardGetCurrentSequence = 0x80032804,  // gives u32
    kCardSetSize = 0x80032808,             // takes SIZE_BLOCK in one of its lengths; ends every queued request first
    kCardGetSize = 0x8003280C,             // gives the longest form of SIZE_BLOCK that the reply holds
    kCardFlushFrames = 0x80032810,         // ends every queued request with 995
    kCardSetDimming = 0x80032814,          // takes the level as i32, or DIMMING_BLOCK
    kCardGetPhotocell = 0x80032818,        // gives u8
    kCardGetTemperature = 0x8003281C,      // gives u32 pulses and u32 milliseconds in which they were counted
    kCardGetLastError = 0x80032824,        // gives i32: the last reply byte, -1 none in time, -2 none when looked for
    kCardSetEPLD = 0x80032826,             // takes EPLD_IMAGE; ends every queued request first
    kCardWriteOpReg = 0x80032828,          // takes OPREG_WRITE
    kCardReadOpReg = 0x8003282C,           // gives 16 u32
    kCardGetStatusReg = 0x80032830,        // gives the 4 incoming mailboxes, u32 each
    kCardEnableFace = 0x80032834,          // takes u8: bit 0 is face A
    kCardSetCalibration = 0x8003283A,      // takes a calibration frame
};

// Begins every frame; the bulbs follow, as common/bulb_layout.h tells. In a calibration frame the header is followed by
// one byte with the bits of a colour component that the frame carries and seven bytes that are ignored.
struct FRAME_HEADER {
    uint8_t Mode = 0;  // 0: Time is the moment of the clock's counter at which the frame is to be shown; else its low
                       // half is milliseconds since the frame before
    uint8_t reserved[3]{};
    uint32_t Sequence = 0;  // 0 begins a sequence, every further frame has the number of the one before + 1
    uint64_t Time = 0;
};
static_assert(sizeof(FRAME_HEADER) == 16);
inline constexpr size_t kCalibrationHeaderSize = 24;

// The size of a sign. Lists end with 0. Older programs send shorter forms, see size_block.h.
struct SIZE_BLOCK {
    uint32_t Rows = 0;
    uint32_t Cols = 0;
    uint32_t Planes = 0;      // bits of a bulb, 1 to 24
    uint32_t RowList[32]{};   // rows of each section from the top
    uint32_t ColList[64]{};   // columns of each section from the left
    uint32_t Color_Tech = 0;  // tag_LX_SIGN_COLOR
    uint32_t Packed = 0;      // 1 for packed pixels
    uint32_t DODE_TYPE = 0;   // how the card learns it: 3 by configuration block, 0 too if it can, else by sections
    uint32_t Section[16]{};   // widths in multiples of 16 columns
};
static_assert(sizeof(SIZE_BLOCK) == 472);

struct DIMMING_BLOCK {
    struct Slot {
        int32_t level = 0;  // 0 to 11; others leave the slot as it is
        int32_t value = 0;  // the low byte counts, for level 11
    } Slots[4];
};
static_assert(sizeof(DIMMING_BLOCK) == 32);

// The card's logic program.
struct EPLD_IMAGE {
    uint32_t Length = 0;     // bytes of Image that are used, a multiple of 4
    uint32_t Checksum = 0;   // sum of the bytes of Image after the first four, modulo 256
    uint8_t Image[32768]{};  // begins with 0x11, 0x22, 0x33, 0x44
};
static_assert(sizeof(EPLD_IMAGE) == 32776);

struct OPREG_WRITE {
    uint32_t Register = 0;  // 0 to 15
    uint32_t Value = 0;
    uint32_t Wait = 0;  // not 0: until the card replies
};
static_assert(sizeof(OPREG_WRITE) == 12);
