#include "services/sign/perf_counters.h"

#include <string>

#include "platform/base/text.h"

namespace {

constexpr uint32_t kSlots = 32;

struct PerfBlock {
    uint32_t used;       // slots
    uint32_t firstUsed;  // the others are offsets
    uint32_t firstFree;
    PerfSlot slots[kSlots];

    static constexpr uint32_t OffsetOf(uint32_t slot) { return 12 + slot * sizeof(PerfSlot); }

    // Null for what is no offset of a slot: other programs write here, too.
    PerfSlot* At(uint32_t offset) {
        const uint32_t slot = (offset - 12) / sizeof(PerfSlot);
        return slot < kSlots && OffsetOf(slot) == offset ? &slots[slot] : nullptr;
    }
};
static_assert(sizeof(PerfBlock) == PerfCounters::kBlockSize);

void Initialize(PerfBlock& block) {
    for (uint32_t i = 0; i < kSlots; ++i) block.slots[i].next = i + 1 < kSlots ? PerfBlock::OffsetOf(i + 1) : 0;
    block.firstFree = PerfBlock::OffsetOf(0);
}

// The characters of the code page are all of one unit.
std::u16string SlotName(std::string_view sign) {
    std::u16string name;
    const std::string text = platform::ToUtf8(sign);
    for (size_t i = 0; i < text.size();) {
        const auto lead = static_cast<uint8_t>(text[i++]);
        uint32_t character = lead < 0x80 ? lead : lead < 0xE0 ? lead & 0x1F : lead & 0x0F;
        for (int more = lead < 0x80 ? 0 : lead < 0xE0 ? 1 : 2; more > 0; --more)
            character = character << 6 | (text[i++] & 0x3F);
        name += static_cast<char16_t>(character);
    }
    name.resize(std::min(name.size(), std::size(PerfSlot().name) - 1));
    return name;
}

PerfSlot* FindSlot(PerfBlock& block, std::u16string_view name) {
    PerfSlot* slot = block.At(block.firstUsed);
    for (uint32_t i = 0; slot && i < std::min(block.used, kSlots); ++i) {
        if (std::u16string_view(slot->name, std::size(slot->name)).substr(0, name.size() + 1) ==
            std::u16string(name) + u'\0')
            return slot;
        slot = block.At(slot->next);
    }
    return nullptr;
}

PerfSlot* TakeSlot(PerfBlock& block, std::u16string_view name) {
    PerfSlot* slot = block.At(block.firstFree);
    if (!slot) return nullptr;
    if (block.firstUsed == 0) block.firstUsed = block.firstFree;
    block.firstFree = slot->next;
    ++block.used;
    slot->name[name.copy(slot->name, std::size(slot->name) - 1)] = 0;
    return slot;
}

}  // namespace

PerfSlot* PerfCounters::Claim(std::string_view sign) {
    platform::NamedLock lock(kLockName);
    if (!lock.LockFor(1000)) return nullptr;
    std::lock_guard guard(lock, std::adopt_lock);
    if (!m_block.Data() && m_block.Open(kBlockName, kBlockSize) != 0) return nullptr;
    PerfBlock& block = *reinterpret_cast<PerfBlock*>(m_block.Data());
    if (block.used == 0 && block.firstFree == 0) Initialize(block);

    const std::u16string name = SlotName(sign);
    PerfSlot* slot = FindSlot(block, name);
    if (!slot) slot = TakeSlot(block, name);
    if (slot) slot->framesBuffered = slot->writesBuffered = 0;
    return slot;
}
