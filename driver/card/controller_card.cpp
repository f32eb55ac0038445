/*
 * Drives a card through its register window: command words go out by mailbox, replies are polled
 * for, and bulk data lies in m_buffer, from where the card fetches it. SetSize has to come before
 * pictures, since it fixes the number of bytes copied for each. Pictures and face commands return
 * without waiting; the next one first asks CheckPrevious whether the card has finished, because
 * m_buffer is used again. Setup and status commands wait for their reply in place. Dimming is a
 * command or a change to the buffered frame, depending on m_options.
 */
#include "driver/card/controller_card.h"

#include <algorithm>
#include <cstring>

#include "common/sign_types.h"
#include "driver/card/card_protocol.h"
#include "driver/card/dimming.h"
#include "driver/card/size_block.h"
#include "platform/base/bytes.h"
#include "platform/time/clock.h"

using platform::Error;

namespace {

constexpr int kNoReply = -1;

constexpr int64_t kReplyLimit = 165 * platform::kTicksPerMillisecond;
constexpr int64_t kReplyPause = platform::kTicksPerMillisecond / 10;

// The flag is tested first, so that an old byte is not taken for a reply. Replies are 0 to 255,
// which leaves -1 free for none.
int ReadReply(RegisterWindow& registers) {
    return registers.Read16(kInMailboxFull) & 1 ? static_cast<int>(registers.Read32(kInMailbox1) & 0xFF) : kNoReply;
}

// A reply that is already there costs no sleep, and one last look follows the final pause even if
// that ran past the limit.
int AwaitReply(RegisterWindow& registers) {
    const int64_t limit = platform::Ticks() + kReplyLimit;
    int reply = ReadReply(registers);
    while (reply == kNoReply && platform::Ticks() < limit) {
        platform::SleepUntil(platform::Ticks() + kReplyPause);
        reply = ReadReply(registers);
    }
    return reply;
}

}  // namespace

// Needs no ControllerCard and so repeats the steps of OrvidSendCmd. A mailbox of 0x0501 is kDone
// from card 5.
std::optional<uint8_t> OrvidCheckCardId(RegisterWindow& registers) {
    registers.Write16(kResetControl, kResetMailboxes);
    registers.Write32(kOutMailbox1, kGetIdentification);
    if (AwaitReply(registers) != kDone) return std::nullopt;
    return static_cast<uint8_t>(registers.Read32(kInMailbox1) >> 8);
}

// The byte is in half degrees Celsius, signed; above zero it is 15 too high. A pulse a second is a ninth of a kelvin.
uint32_t OrvidGetTemperature(uint8_t reading) {
    // Readings 0 to 14 share one result. A reading of 65 is 50 half degrees, or 25 degrees: (585 -
    // 135) / 2 + 2457 = 2682 pulses.
    if (reading < 15) return 2452;
    return static_cast<uint32_t>((9 * reading - (reading > 127 ? 2304 : 135)) / 2 + 2457);
}

// m_buffer must stay declared before m_bufferAddress: members are built in that order, and the
// address is that of the finished buffer.
ControllerCard::ControllerCard(RegisterWindow& registers, size_t bufferSize, uint8_t maxDimmingOffset)
    : m_registers(registers),
      m_maxDimmingOffset(maxDimmingOffset),
      m_bufferSize(bufferSize),
      m_buffer(std::max(bufferSize, sizeof(EPLD_IMAGE::Image))),
      m_bufferAddress(registers.ShareMemory(m_buffer)) {
    OrvidHwInitialize();
}

// The body runs before members are destroyed, so the window gets an empty span while m_buffer
// still exists.
ControllerCard::~ControllerCard() {
    m_registers.ShareMemory({});
}

void ControllerCard::OrvidHwInitialize() {
    m_registers.Write16(kResetControl, kResetCard);
    m_registers.Write16(kResetControl, kResetMailboxes);
    // Belongs to no command; the result is not used, and a silent card only delays the start.
    OrvidCheckMailStatus(Awaited);
    m_registers.Write32(kInterruptControl, 0x28000000);
    m_registers.Write32(kTransferControl, 0x0E000000);
    ReadOptions();

    m_isReady = false;
    m_size = {};
    std::fill_n(m_size.RowList, 8, 64);
    m_size.Cols = 128;
    m_size.Planes = 1;
}

void ControllerCard::ReadOptions() {
    const int reply = OrvidSendCmd(kGetStatus, 0, 0, 0, Awaited);
    // These are bits 10 to 12 of the mailbox. Without a reply the earlier options stay.
    if (reply != kNoReply) m_options = m_registers.Read32(kInMailbox1) >> 8 & 0x1C;
}

// The reset comes before the command word, so that an old reply does not pass for the new one.
// m_commands lets CheckPrevious notice that another command came in between.
int ControllerCard::OrvidSendCmd(uint8_t code, uint8_t p1, uint8_t p2, uint8_t p3, Answer answer) {
    m_registers.Write16(kResetControl, kResetMailboxes);
    m_registers.Write32(kOutMailbox1, uint32_t{p3} << 24 | p2 << 16 | p1 << 8 | code);
    ++m_commands;
    return OrvidCheckMailStatus(answer);
}

int ControllerCard::OrvidCheckMailStatus(Answer answer) {
    const int reply = answer == Awaited ? AwaitReply(m_registers) : ReadReply(m_registers);
    m_lastReply = reply == kNoReply && answer == LookedFor ? -2 : reply;
    return reply;
}

// Whether the card is done with the last command that was not waited for.
Error ControllerCard::CheckPrevious() {
    if (!m_isOutstanding) return 0;
    Error verdict = 0;
    if (m_commands != m_outstandingAt) {  // the reply may be that of another command
        m_isOutstanding = false;
        verdict = platform::kErrorInvalidParameter;
    }
    // Any answer but kDone counts as pending. After a command in between, the flag is already
    // cleared, and the next call returns 0 without looking.
    return OrvidCheckMailStatus(LookedFor) == kDone ? verdict : platform::kErrorIoPending;
}

void ControllerCard::SendAsynchronous(uint8_t code, uint8_t p3) {
    m_isOutstanding = OrvidSendCmd(code, 0, 0, p3, LookedFor) != kDone;
    // Taken after OrvidSendCmd, which has counted this command itself.
    m_outstandingAt = m_commands;
}

// The caller fills m_buffer first. The start comes last, when address and count are set; the count
// leaves out the sync word, which goes through the FIFO ahead of the buffer.
void ControllerCard::StartTransfer(size_t bytes) {
    m_registers.Write16(kTransferControl, kTransferStop);
    m_registers.Write16(kResetControl, kResetFifo);
    m_registers.Write32(kFifo, kSyncWord);
    m_registers.Write32(kReadAddress, m_bufferAddress);
    m_registers.Write32(kReadCount, static_cast<uint32_t>(bytes));
    m_registers.Write16(kTransferControl, kTransferStart);
}

// The image must have at least 4 bytes and fit m_buffer; neither is tested here. No sync word goes
// ahead of it, unlike in StartTransfer. A refused program also ends the readiness that an earlier
// one gave.
Error ControllerCard::OrvidDownloadEpld(std::span<const std::byte> image, uint32_t sum) {
    std::memcpy(m_buffer.data(), image.data(), image.size());
    m_registers.Write16(kTransferControl, kTransferStop);
    m_registers.Write16(kResetControl, kResetFifo);
    m_registers.Write32(kReadAddress, m_bufferAddress);
    m_registers.Write16(kProgramLength, static_cast<uint16_t>(image.size() - 4));
    m_registers.Write32(kReadCount, static_cast<uint32_t>(image.size()));
    m_registers.Write16(kProgramSum, static_cast<uint16_t>(sum));
    m_registers.Write16(kTransferControl, kTransferStart);
    m_isReady = OrvidSendCmd(kLoadProgram, kProgramKey, static_cast<uint8_t>(sum), 0, Awaited) == kDone;
    if (m_isReady) OrvidSendCmd(kGetStatus, 0, 0, 0, Awaited);
    m_registers.Write16(kTransferControl, kTransferStop);
    return m_isReady ? 0 : platform::kErrorGeneralFailure;
}

// Size and line length are stored first, as both ways of telling the card use them, and they stay
// even if it refuses. 100 columns take 13 bytes.
Error ControllerCard::SetSize(const SIZE_BLOCK& size) {
    m_size = size;
    m_bytesPerLine = (size_t{size.Cols} + 7) / 8;
    return size.DODE_TYPE == 3 || (size.DODE_TYPE == 0 && m_options != 0) ? OrvidLoadConfig() : OrvidSetSize();
}

// Planes have an even number of rows, packed pixels as many as the sign.
size_t ControllerCard::FrameSizeOf(size_t rows) const {
    // With 3 planes, 15 rows and 16 bytes a line this is 3 * 16 * 16 = 768, or 720 when packed.
    return m_size.Planes * (m_size.Packed ? rows : (rows + 1) & ~size_t{1}) * m_bytesPerLine;
}

Error ControllerCard::OrvidSetSize() {
    size_t rows = 0;
    for (size_t i = 0; i < 8; ++i) rows += m_size.RowList[i];
    m_frameSize = FrameSizeOf(rows);

    const bool sideBySide = HasColumnSections(m_size);
    // For 128 columns and eight sections of 64 rows, the line is 16, each section 8 and the sum
    // 80, which makes the command word 0x10503302. The sum wraps at 256.
    const auto line = static_cast<uint8_t>(sideBySide ? (m_size.Rows + 7) / 8 : m_bytesPerLine);
    uint8_t sections[8];
    uint8_t sum = line;
    for (size_t i = 0; i < 8; ++i) {
        sections[i] = static_cast<uint8_t>(sideBySide ? m_size.ColList[i] / 16 : m_size.RowList[i] / 8);
        sum = static_cast<uint8_t>(sum + sections[i]);
    }
    m_registers.Write32(kOutMailbox3, platform::Load32(&sections[4]));
    m_registers.Write32(kOutMailbox2, platform::Load32(&sections[0]));
    return OrvidSendCmd(kSetSections, kSizeKey, sum, line, Awaited) == kSizeAccepted ? 0
                                                                                     : platform::kErrorGeneralFailure;
}

Error ControllerCard::OrvidLoadConfig() {
    m_frameSize = FrameSizeOf(m_size.Rows);

    const auto block = ConfigurationBlock(m_size);
    const auto send = [&](uint32_t packed) {
        std::memcpy(m_buffer.data(), block.data(), block.size());
        StartTransfer(block.size());
        return OrvidSendCmd(kSetConfiguration, static_cast<uint8_t>(kSizeKey + packed), block[68],
                            static_cast<uint8_t>(block.size()), Awaited) == kSizeAccepted;
    };
    // A card that refuses the key for packed pixels is offered the same block once more with the
    // plain key.
    const bool isAccepted = send(m_size.Packed) || (m_size.Packed != 0 && send(0));
    if (m_size.Cols > 2048 || m_size.Section[1] != 0) SendLongConfiguration();
    return isAccepted ? 0 : platform::kErrorGeneralFailure;
}

// The block goes one byte to a command, in order. Replies are waited for but not judged, and a
// pause of at least 0.05 ms follows each.
void ControllerCard::SendLongConfiguration() {
    const auto send = [&](uint8_t p2, uint8_t p3) {
        OrvidSendCmd(kLongConfiguration, 0, p2, p3, Awaited);
        platform::SleepUntil(platform::Ticks() + platform::kTicksPerMillisecond / 20);
    };
    send(0x0F, 0);
    send(0x08, 0);
    for (uint8_t byte : LongConfigurationBlock(m_size)) send(0, byte);
    send(0x0F, 0);
}

Error ControllerCard::OrvidLoadFrame(const std::byte* bulbs) {
    return SendBulbs(bulbs, kShowFrame, 0);
}

Error ControllerCard::OrvidSendCalabration(const std::byte* bulbs, uint8_t component) {
    return SendBulbs(bulbs, kCalibrate, component);
}

Error ControllerCard::SendBulbs(const std::byte* bulbs, uint8_t code, uint8_t p3) {
    // Has to precede the copy, as the card may still be fetching the last picture. The caller sees
    // to it that CanTakeFrames() holds and that `bulbs` has FrameSize() bytes.
    if (const Error error = CheckPrevious()) return error;
    std::memcpy(m_buffer.data(), bulbs, m_frameSize);
    StartTransfer(m_frameSize);
    SendAsynchronous(code, p3);
    return 0;
}

Error ControllerCard::OrvidEnableFace(uint8_t faces) {
    if (const Error error = CheckPrevious()) return error;
    SendAsynchronous(kEnableFaces, faces);
    return 0;
}

void ControllerCard::SetDimmingLevel(int32_t level) {
    for (auto& slot : m_dimming) slot.level = level;
}

void ControllerCard::SetDimming(const DIMMING_BLOCK& levels) {
    for (size_t i = 0; i < 4; ++i) {
        const auto& slot = levels.Slots[i];
        // A level outside 0 to 11 leaves its slot as it was.
        if (slot.level >= 0 && slot.level <= 11) m_dimming[i] = {slot.level, static_cast<uint8_t>(slot.value)};
    }
}

Error ControllerCard::SendDimming() {
    if (const Error error = CheckPrevious()) return error;
    if (m_options != 0) {
        const bool isColour = m_size.Color_Tech >= LX_RGB64 && m_size.Color_Tech <= LX_RGB16M;
        const auto offset = static_cast<uint8_t>(isColour ? 2 * m_maxDimmingOffset : 0);
        uint8_t levels[4];
        for (size_t i = 0; i < 4; ++i)
            levels[i] = OrvidGetDimValue(m_dimming[i].level, m_dimming[i].value, offset).level;
        m_registers.Write32(kOutMailbox2, uint32_t{levels[3]} << 16 | levels[2] << 8 | levels[1]);
        OrvidSendCmd(kSetDimming, 0, 0, levels[0], Awaited);
        m_isOutstanding = false;
        m_outstandingAt = m_commands;
        return 0;
    }
    if (!CanTakeFrames()) return platform::kErrorInvalidParameter;
    // The marks go into whatever m_buffer last received, which is then sent again. Only the first
    // slot counts here.
    OrvidLoadDimBits({m_buffer.data(), m_frameSize}, m_size, m_bytesPerLine,
                     OrvidGetDimValue(m_dimming[0].level, 0xFF, 0));
    StartTransfer(m_frameSize);
    SendAsynchronous(kShowDimmedFrame, 0);
    return 0;
}

uint8_t ControllerCard::OrvidGetPhotocell() {
    return static_cast<uint8_t>(m_registers.Read16(kInMailbox4) >> 8);
}

uint8_t ControllerCard::ReadTemperature() {
    return static_cast<uint8_t>(m_registers.Read16(kInMailbox4));
}

// Outgoing mailboxes and the FIFO are not read back; their places hold their numbers.
std::array<uint32_t, 16> ControllerCard::ReadRegisters() {
    std::array<uint32_t, 16> values{1, 2, 3, 4, 0, 0, 0, 0, 9};
    for (uint32_t i = 4; i < 16; ++i)
        if (i != kFifo / 4) values[i] = m_registers.Read32(i * 4);
    return values;
}

// Bypasses OrvidSendCmd, so m_commands does not count it. The index is in 32-bit words: 15 is
// offset 0x3C. Only silence is an error, not kRefused.
Error ControllerCard::WriteRegister(uint32_t index, uint32_t value, bool wait) {
    m_registers.Write32(index * 4, value);
    return wait && OrvidCheckMailStatus(Awaited) < 0 ? platform::kErrorGeneralFailure : 0;
}

Error ControllerCard::ReadStatus(std::span<std::byte, 16> mailboxes) {
    const int reply = OrvidSendCmd(kGetStatus, 0, 0, 0, Awaited);
    for (uint32_t i = 0; i < 4; ++i) platform::Store32(&mailboxes[i * 4], m_registers.Read32(kInMailbox1 + i * 4));
    return reply < 0 ? platform::kErrorGeneralFailure : 0;
}
