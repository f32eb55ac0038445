/*
 * Plays a controller card for a driver that works with registers and shared memory. A write to the
 * first outgoing mailbox runs a command at once, with the other mailboxes and the memory as input;
 * its reply counts as arrived when its time has come. Sizes, pictures and corrections are refused
 * until a program is loaded. Pictures pass through the lamps before the viewer gets them. Methods
 * called from outside take m_lock, and the private ones rely on it being held.
 */
#include "driver/card/virtual_card.h"

#include <algorithm>
#include <bit>
#include <numeric>

#include "driver/card/card_protocol.h"
#include "platform/base/bytes.h"
#include "platform/time/clock.h"

using platform::Load16;
using platform::Load32;
using platform::Ticks;

namespace {

constexpr uint32_t kMemoryAddress = 0x00100000;  // at which the card sees the driver's memory
constexpr int64_t kNever = INT64_MAX;
constexpr int64_t kStartTime = platform::kTicksPerMillisecond / 2;

uint8_t Sum(std::span<const std::byte> bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), uint8_t{0},
                           [](uint8_t sum, std::byte b) { return static_cast<uint8_t>(sum + uint8_t(b)); });
}

}  // namespace

VirtualCard::VirtualCard(uint8_t identification, uint8_t options)
    : m_identification(identification), m_options(options), m_answersAt(kNever) {
    SetTemperature(20);
    SetPhotocell(127);
}

SignPicture VirtualCard::Picture() const {
    std::lock_guard guard(m_lock);
    return m_picture;
}

std::array<uint8_t, 4> VirtualCard::Dimming() const {
    std::lock_guard guard(m_lock);
    return m_dimming;
}

uint8_t VirtualCard::Faces() const {
    std::lock_guard guard(m_lock);
    return m_faces;
}

std::vector<std::byte> VirtualCard::Calibration(int face, uint8_t component) const {
    std::lock_guard guard(m_lock);
    const auto found = m_calibration.find({face, component});
    return found != m_calibration.end() ? found->second : std::vector<std::byte>();
}

void VirtualCard::SetWeakLamps(std::span<const WeakLamps> weak) {
    std::lock_guard guard(m_lock);
    m_lamps.SetWeak(weak);
    // The gains are worked out again with the next picture or correction; what is shown now stays
    // until then.
    m_areLampsPrepared = false;
}

void VirtualCard::Watch(std::function<void(const SignPicture&)> viewer) {
    std::lock_guard guard(m_lock);
    m_viewer = std::move(viewer);
}

void VirtualCard::SetPhotocell(uint8_t reading) {
    std::lock_guard guard(m_lock);
    m_registers[kInMailbox4 + 1] = std::byte{reading};
}

// In half degrees; from zero on the sensor counts from 15.
void VirtualCard::SetTemperature(int celsius) {
    std::lock_guard guard(m_lock);
    // Limited to a signed byte: 56 degrees and more give 127, -64 and less give -128.
    const int reading = celsius < 0 ? std::max(2 * celsius, -128) : std::min(2 * celsius + 15, 127);
    m_registers[kInMailbox4] = static_cast<std::byte>(reading);
}

void VirtualCard::SetAnswerTime(int milliseconds) {
    std::lock_guard guard(m_lock);
    m_answerTime = milliseconds;
}

void VirtualCard::SetRefusesPrograms(bool refuses) {
    std::lock_guard guard(m_lock);
    m_refusesPrograms = refuses;
}

uint32_t VirtualCard::ShareMemory(std::span<std::byte> memory) {
    std::lock_guard guard(m_lock);
    m_memory = memory;
    return kMemoryAddress;
}

uint32_t VirtualCard::Read32(uint32_t offset) {
    std::lock_guard guard(m_lock);
    // The full flag is the upper half of this register. It depends on the clock, so it is worked
    // out rather than stored.
    return offset == kInMailboxFull - 2 ? uint32_t{HasAnswered()} << 16 : Load32(&m_registers[offset]);
}

uint16_t VirtualCard::Read16(uint32_t offset) {
    std::lock_guard guard(m_lock);
    return offset == kInMailboxFull ? HasAnswered() : Load16(&m_registers[offset]);
}

void VirtualCard::Write32(uint32_t offset, uint32_t value) {
    std::lock_guard guard(m_lock);
    platform::Store32(&m_registers[offset], value);
    if (offset == kTransferControl) Control(static_cast<uint16_t>(value >> 16));
    if (offset != kOutMailbox1 || m_answerTime == platform::kForever) return;
    // The command uses the parameters that the registers hold now, so the driver has to write
    // those first. An answer time of 0 gives the moment 0, which has long passed.
    platform::Store32(&m_registers[kInMailbox1], Execute(value));
    m_answersAt = m_answerTime ? Ticks() + m_answerTime * platform::kTicksPerMillisecond : 0;
}

void VirtualCard::Write16(uint32_t offset, uint16_t value) {
    std::lock_guard guard(m_lock);
    platform::Store16(&m_registers[offset], value);
    if (offset == kResetControl) Control(value);
}

bool VirtualCard::HasAnswered() const {
    return m_answersAt != kNever && m_answersAt <= Ticks();
}

void VirtualCard::Control(uint16_t resets) {
    // A reply still on its way outlasts this and arrives later.
    if (resets & kResetMailboxes && HasAnswered()) m_answersAt = kNever;
    if (resets & kResetFifo) platform::Store32(&m_registers[kFifo], 0);
    if (resets & kResetCard) Reset();
}

// The card starts anew, without corrections, and reports with a reply.
void VirtualCard::Reset() {
    m_hasProgram = false;
    m_calibration.clear();
    m_areLampsPrepared = false;
    // Without bulbs the sign is dark. The count of pictures goes on.
    m_picture = {.since = Ticks(), .number = m_picture.number};
    platform::Store32(&m_registers[kInMailbox1], kDone);
    m_answersAt = m_answerTime == platform::kForever ? kNever : Ticks() + kStartTime;
}

// Gives what goes to the incoming mailbox.
uint32_t VirtualCard::Execute(uint32_t command) {
    const auto p1 = static_cast<uint8_t>(command >> 8);
    const auto p2 = static_cast<uint8_t>(command >> 16);
    const auto p3 = static_cast<uint8_t>(command >> 24);
    const auto code = static_cast<uint8_t>(command);
    if (code == kGetIdentification) return kDone | m_identification << 8;
    if (code == kGetStatus) return kDone | m_options << 8;
    if (code == kLoadProgram) return p1 == kProgramKey && LoadProgram(p2) ? kDone : kRefused;
    // A card without a program can tell what it is and load one, nothing else.
    if (!m_hasProgram) return kRefused;
    switch (code) {
        case kSetSections:
            return p1 == kSizeKey && SetSections(p2, p3) ? kSizeAccepted : kRefused;
        case kSetConfiguration:
            return (p1 == kSizeKey || p1 == kSizeKey + 1) && SetConfiguration(p2, p1 != kSizeKey) ? kSizeAccepted
                                                                                                  : kRefused;
        case kShowFrame:
            return Show() ? kDone : kRefused;
        case kShowDimmedFrame:
            return ReadDimming() ? kDone : kRefused;
        case kSetDimming:
            for (size_t i = 0; i < 4; ++i)
                m_dimming[i] = i ? static_cast<uint8_t>(m_registers[kOutMailbox2 + i - 1]) : p3;
            return kDone;
        case kEnableFaces:
            m_faces = p3;
            m_areLampsPrepared = false;
            return kDone;
        case kCalibrate:
            return Calibrate(p3) ? kDone : kRefused;
        case kLongConfiguration:
            TakeLongConfiguration(p2, p3);
            return kDone;
        default:
            return kRefused;
    }
}

// What the bus master reads from the driver's memory; nothing unless it was set up well.
std::optional<std::span<const std::byte>> VirtualCard::Fetch() const {
    // The result is a view of the driver's memory, not a copy. A count of 0 can give an empty
    // view, which isn't a failure, so callers check the size themselves.
    const uint32_t count = Load32(&m_registers[kReadCount]);
    const bool isStarted = Load16(&m_registers[kTransferControl]) & kTransferStart;
    if (!isStarted || Load32(&m_registers[kReadAddress]) != kMemoryAddress || count > m_memory.size())
        return std::nullopt;
    return m_memory.first(count);
}

// Bulbs and configurations follow a sync word that the driver sends by itself.
std::optional<std::span<const std::byte>> VirtualCard::FetchAfterSync() const {
    return Load32(&m_registers[kFifo]) == kSyncWord ? Fetch() : std::nullopt;
}

bool VirtualCard::LoadProgram(uint8_t sum) {
    const auto image = Fetch();
    // The size is tested before the first word is read. Sum and length leave out the leading sync
    // word. A failure also takes away a program loaded earlier.
    m_hasProgram = image && image->size() >= 4 && Load32(image->data()) == kSyncWord && Sum(image->subspan(4)) == sum &&
                   Load16(&m_registers[kProgramLength]) == uint16_t(image->size() - 4) && !m_refusesPrograms;
    // The view has a length, so zero bytes in the image don't end the search.
    m_isAbreast =
        m_hasProgram && std::string_view(reinterpret_cast<const char*>(image->data()), image->size()).find(kAbreast) !=
                            std::string_view::npos;
    return m_hasProgram;
}

// Eight sections: below each other in blocks of 8 rows, with the bytes of a line, or side by side in blocks of 16
// columns, with the blocks of their rows. 256 of those are told as 0.
bool VirtualCard::SetSections(uint8_t sum, uint8_t line) {
    // Sections of 8 and 4 with a line of 32 bytes make 96 rows and 256 columns; abreast they make
    // 256 rows and 192 columns.
    const auto sections = std::span(m_registers).subspan(kOutMailbox2, 8);
    if (uint8_t(Sum(sections) + line) != sum) return false;
    uint32_t blocks = 0;
    for (std::byte section : sections) blocks += uint32_t(section);
    const uint32_t across = line ? line * 8u : 2048;
    SetSize(m_isAbreast ? across : blocks * 8, m_isAbreast ? blocks * 16 : across, LX_NO_COLOR, false);
    return true;
}

bool VirtualCard::SetConfiguration(uint8_t sum, bool isPacked) {
    const auto block = FetchAfterSync();
    if (!block || block->size() != 72 || Sum(block->subspan(1, 67)) != sum) return false;
    // Cut to a byte, 9 gives 10 blocks but 255 gives 0. For columns that means 2048, and of such
    // rows SetSize makes 7.
    const auto blocks = [&](size_t at) { return uint8_t(uint8_t((*block)[at]) + 1); };
    SetSize(blocks(1) * 8u, blocks(2) ? blocks(2) * 8u : 2048, ToSignColor(uint8_t((*block)[3])), isPacked);
    return true;
}

// The size of signs that the short configuration cannot tell, byte by byte between two marks.
void VirtualCard::TakeLongConfiguration(uint8_t mark, uint8_t byte) {
    auto& block = m_longConfiguration;
    // Mark 0 comes with a byte of the block. Another mark ends what was gathered: the one before
    // the block clears leftovers, the one after it has the 119 bytes checked.
    if (mark == 0) {
        if (block.size() < 119) block.push_back(std::byte{byte});
        return;
    }
    if (block.size() == 119 && Sum(std::span(block).subspan(1, 117)) == uint8_t(block[118]))
        SetSize(uint32_t(block[1]) << 8 | uint32_t(block[2]), uint32_t(block[3]) << 8 | uint32_t(block[4]),
                ToSignColor(uint8_t(block[5])), m_isPacked);
    block.clear();
}

// The sign is dark until the next picture. One with less than a block of rows has 7.
void VirtualCard::SetSize(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR colour, bool isPacked) {
    m_colour = colour;
    m_isPacked = isPacked;
    m_picture = {.rows = rows ? rows : 7, .columns = columns, .since = Ticks(), .number = m_picture.number};
    m_areLampsPrepared = false;
}

bool VirtualCard::Show() {
    const auto bulbs = FetchAfterSync();
    if (!bulbs) return false;
    // Signs of 7 and of 2048 rows are told alike. Their pictures are not.
    if (m_picture.rows == 7 && BitsPerBulb(bulbs->size()) > 24) m_picture.rows = 2048;
    m_picture.bulbs.assign(bulbs->begin(), bulbs->end());
    m_picture.bitsPerBulb = BitsPerBulb(bulbs->size());
    m_picture.colour = ColourOf(m_picture.bitsPerBulb);
    m_picture.since = Ticks();
    ++m_picture.number;
    // ShineAgain would otherwise put the last picture back.
    m_sent.clear();
    ShineAgain();
    // Called with m_lock held: the viewer must not wait for a thread that uses the card, and has
    // to copy what it keeps.
    if (m_viewer) m_viewer(m_picture);
    return true;
}

// The picture in the light that the lamps give now.
void VirtualCard::ShineAgain() {
    // Starts from what the driver sent, or losses and corrections would add up from call to call.
    if (!m_sent.empty()) m_picture.bulbs = m_sent;
    if (!std::exchange(m_areLampsPrepared, true)) {
        std::vector<Lamps::Correction> corrections;
        // Faces 0b0110 go by face 1. Without faces the count is 8, which no correction has.
        for (const auto& [key, bulbs] : m_calibration)
            if (key.first == std::countr_zero(m_faces)) corrections.push_back({key.second, bulbs});
        m_lamps.Prepare(m_picture, corrections);
    }
    if (m_lamps.ChangePictures()) {
        if (m_sent.empty()) m_sent = m_picture.bulbs;
        m_lamps.Shine(m_picture);
    }
}

uint32_t VirtualCard::BitsPerBulb(size_t size) const {
    // Unpacked planes have an even number of rows, so 7 count as 8. With 16 rows and 64 columns a
    // plane has 128 bytes, and 3072 bytes are 24 bits.
    const size_t plane = (m_isPacked ? m_picture.rows : (m_picture.rows + 1) & ~1u) * m_picture.columns / 8;
    return plane ? static_cast<uint32_t>(size / plane) : 0;
}

// Cards for colour signs may be told the format with the most colours, whatever the sign has.
tag_LX_SIGN_COLOR VirtualCard::ColourOf(uint32_t bits) const {
    if (m_isPacked) return bits == 16 ? LX_RGB32KB : LX_RGB16MB;
    if (m_colour != LX_RGB16M) return m_colour;
    return bits == 6 ? LX_RGB64 : bits == 12 ? LX_RGB4K : LX_RGB16M;
}

// The driver sends the picture again with four marks in the first column of its last plane, from the second line on:
// photocell, then the three highest bits of the brightness. What is shown stays.
bool VirtualCard::ReadDimming() {
    const auto bulbs = FetchAfterSync();
    if (!bulbs) return false;
    const uint32_t planes = BitsPerBulb(bulbs->size());
    const size_t line = m_picture.columns / 8;
    if (planes == 0 || bulbs->size() / planes < 5 * line) return true;
    const std::byte* first = bulbs->data() + bulbs->size() / planes * (planes - 1) + line;
    const auto mark = [&](size_t i) { return uint8_t(first[i * line]) >> 7; };
    // Marks 1, 0, 1 give 0x80 + 0x20 + 0x1F = 191. Every brightness has its lower five bits set,
    // so 0x80 can stand for the photocell.
    const int brightness = mark(1) << 7 | mark(2) << 6 | mark(3) << 5 | 0x1F;
    m_dimming.fill(static_cast<uint8_t>(mark(0) ? 0x80 : brightness));
    return true;
}

bool VirtualCard::Calibrate(uint8_t component) {
    const auto bulbs = FetchAfterSync();
    if (!bulbs) return false;
    // Each enabled face gets a copy, in place of an earlier one for the same bits.
    for (int face = 0; face < 8; ++face)
        if (m_faces >> face & 1) m_calibration[{face, component}].assign(bulbs->begin(), bulbs->end());
    m_areLampsPrepared = false;
    const std::vector<std::byte> before = m_picture.bulbs;
    // A dark sign has to stop here: m_sent may still hold a picture from before the size changed
    // or the card started anew, and ShineAgain would bring it back.
    if (before.empty()) return true;
    ShineAgain();
    // It is the same picture in another light, so its number and time stay.
    if (m_viewer && m_picture.bulbs != before) m_viewer(m_picture);
    return true;
}
