/*
 * Gives each sign a slot in a block of memory shared with other processes. Claim() takes the named
 * lock, opens the block if needed, and looks for the name before it takes a free slot, so a sign
 * that comes back finds its old counters.
 */
#include "services/sign/perf_counters.h"

#include <mutex>
#include <string>

#include "platform/base/text.h"

namespace signservice {

namespace {

// The characters of the code page are all of one unit.
std::u16string SlotName(std::string_view sign) {
    std::u16string name;
    const std::string text = platform::ToUtf8(sign);
    for (size_t i = 0; i < text.size();) {
        const auto lead = static_cast<uint8_t>(text[i++]);
        // The lead byte tells the length, up to three bytes: E2 82 AC gives 2, then 0x82, then
        // 0x20AC.
        uint32_t character = lead < 0x80 ? lead : lead < 0xE0 ? lead & 0x1F : lead & 0x0F;
        for (int more = lead < 0x80 ? 0 : lead < 0xE0 ? 1 : 2; more > 0; --more)
            character = character << 6 | (text[i++] & 0x3F);
        name += static_cast<char16_t>(character);
    }
    // Cut before the search, not only when stored; otherwise a long name would never match its own
    // slot.
    name.resize(std::min(name.size(), std::size(PerfSlot().name) - 1));
    return name;
}

PerfSlot* TakeSlot(PerfData& data, std::u16string_view name) {
    PerfSlot* slot = data.At(data.firstFree);
    if (!slot) return nullptr;
    // 0 stands for no slot used so far, so only the first one taken sets the head.
    if (data.firstUsed == 0) data.firstUsed = data.firstFree;
    data.firstFree = slot->next;
    ++data.used;
    slot->name[name.copy(slot->name, std::size(slot->name) - 1)] = 0;
    return slot;
}

PerfSlot* FindSlot(PerfData& data, std::u16string_view name) {
    for (PerfSlot* slot : data.UsedSlots()) {
        if (slot->Name() == name) return slot;
    }
    return TakeSlot(data, name);
}

}  // namespace

PerfSlot* PerfCounters::Claim(std::string_view sign) {
    platform::NamedLock lock(kPerfLockName);
    if (!lock.LockFor(kPerfLockPatience)) return nullptr;
    // LockFor() has already locked; the guard only takes over the unlocking.
    std::lock_guard guard(lock, std::adopt_lock);
    if (!m_block.Data() && m_block.Open(kPerfDataName, sizeof(PerfData)) != 0) return nullptr;
    PerfData& data = *reinterpret_cast<PerfData*>(m_block.Data());
    data.ChainSlots();

    PerfSlot* slot = FindSlot(data, SlotName(sign));
    // Buffer counts belong to the former run and start again at 0; the other counters go on.
    if (slot) slot->framesBuffered = slot->writesBuffered = 0;
    return slot;
}

}  // namespace signservice
