// What the driver and a controller card say to each other: registers of the card's bus bridge, commands, replies.
#pragma once

#include <cstdint>

// Offsets in the register window.
enum Register : uint32_t {
    kOutMailbox1 = 0x00,  // command word: code, p1, p2, p3 from the lowest byte
    kProgramSum = 0x02,
    kOutMailbox2 = 0x04,
    kProgramLength = 0x06,
    kOutMailbox3 = 0x08,
    kInMailbox1 = 0x10,  // reply in the lowest byte, then identification or status
    kInMailbox4 = 0x1C,  // temperature in the lowest byte, then photocell
    kFifo = 0x20,
    kReadAddress = 0x2C,
    kReadCount = 0x30,
    kInMailboxFull = 0x36,  // bit 0: a reply waits
    kInterruptControl = 0x38,
    kTransferControl = 0x3C,
    kResetControl = 0x3E,
};

enum ResetBits : uint16_t { kResetCard = 0x0100, kResetFifo = 0x0600, kResetMailboxes = 0x0800 };
inline constexpr uint16_t kTransferStop = 0;
inline constexpr uint16_t kTransferStart = 0x4000;
inline constexpr uint32_t kSyncWord = 0x44332211;  // begins whatever the card fetches

enum Command : uint8_t {
    kSetSections = 0x02,
    kSetConfiguration = 0x04,
    kShowFrame = 0x41,
    kShowDimmedFrame = 0x42,
    kSetDimming = 0x43,
    kEnableFaces = 0x44,
    kCalibrate = 0x45,
    kLongConfiguration = 0x61,
    kGetIdentification = 0x81,
    kGetStatus = 0x82,
    kLoadProgram = 0xA2,
};
inline constexpr uint8_t kSizeKey = 0x33;  // one more for packed pixels
inline constexpr uint8_t kProgramKey = 0x55;

enum Reply : uint8_t { kRefused = 0, kDone = 1, kSizeAccepted = 0x24 };
