/*
 * Turns the counters that signs keep in shared memory into the block of bytes that performance
 * tools collect. One Library stands behind the three exported functions: the first open maps the
 * memory and reads the text numbers from the settings, further ones just count, and the last close
 * lets the memory go. A collect copies the used slots under a named lock, then builds the
 * definition and writes both to the caller's buffer.
 */
#include "libs/perfcounters/perfcounters.h"

#include <cstring>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "common/perf_data.h"
#include "platform/store/settings.h"
#include "platform/time/named.h"

using platform::Error;

namespace {

constexpr char kPerformanceKey[] = "SYSTEM\\CurrentControlSet\\Services\\LxSign\\Performance";

constexpr uint32_t kObjectBytes = 64;
constexpr uint32_t kCounterBytes = 40;
constexpr uint32_t kInstanceBytes = 24;
constexpr uint32_t kCounters = 12;
constexpr uint32_t kDefinitionBytes = kObjectBytes + kCounters * kCounterBytes;
// 24 for the head, 64 for 32 characters with the closing zero, 4 for the length of the block and
// 48 for its counters.
constexpr uint32_t kUsualInstance = 140;  // with a name of 31 characters

constexpr uint32_t kRate = 0x10410400;  // a second
constexpr uint32_t kRawCount = 0x00010000;

// The defaults suit most counters, so the table names just the differences.
struct Counter {
    uint32_t type = kRate;
    uint32_t detailLevel = 100;
    int32_t scale = 0;
};
// The order has to match the numbers in a slot from reserved on: Instances copies those in one
// piece, and Definition gives entry i the offset 4 * (i + 1).
constexpr Counter kCounterTable[kCounters] = {{},           {},           {}, {kRawCount},         {}, {}, {},
                                              {kRate, 200}, {kRate, 200}, {}, {kRawCount, 100, 1}, {}};

void Append(std::string& bytes, std::initializer_list<uint32_t> numbers) {
    for (uint32_t number : numbers) bytes.append(reinterpret_cast<const char*>(&number), sizeof number);
}

// count has to come in as 0, since it is raised for each slot and then decides whether zeros stand
// in for the instances.
std::string Instances(PerfData& data, uint32_t& count) {
    std::string bytes;
    for (const PerfSlot* slot : data.UsedSlots()) {
        // Copied first, so that the length worked out below and the characters written belong
        // together.
        const std::u16string name(slot->Name());
        const auto nameBytes = static_cast<uint32_t>((name.size() + 1) * sizeof(char16_t));
        // Rounds up to a multiple of 4: Main takes 5 * 2 = 10 bytes, padded to 12, which makes 24
        // + 12 = 36 up to its counters.
        const uint32_t padded = (nameBytes + 3) & ~3u;
        Append(bytes, {kInstanceBytes + padded, 0, 0, UINT32_MAX, kInstanceBytes, nameBytes});
        bytes.append(reinterpret_cast<const char*>(name.c_str()), nameBytes).append(padded - nameBytes, '\0');
        Append(bytes, {4 + kCounters * 4});
        // One copy runs over 12 numbers, so reserved and the 11 behind it have to stay neighbours
        // in the slot.
        bytes.append(reinterpret_cast<const char*>(&slot->reserved), kCounters * 4);
        ++count;
    }
    if (count == 0) bytes.assign(kUsualInstance, '\0');
    return bytes;
}

class Library {
public:
    Error Open() {
        std::lock_guard guard(m_lock);
        if (m_openCount == 0) {
            if (Error error = OpenData()) return error;
            // Without the text numbers the memory is let go again and the count stays 0, so the
            // next Open starts from the beginning.
            if (Error error = ReadTexts()) {
                m_data.Close();
                return error;
            }
        }
        ++m_openCount;
        return 0;
    }

    void Close() {
        std::lock_guard guard(m_lock);
        // A close without an open is ignored and can't take the count below 0.
        if (m_openCount > 0 && --m_openCount == 0) m_data.Close();
    }

    Error Collect(void*& to, uint32_t& byteCount, uint32_t& objectCount) {
        std::lock_guard guard(m_lock);
        // Keeps the caller's room and reports 0 bytes at once, which then holds for every early
        // return below.
        const uint32_t room = std::exchange(byteCount, 0);
        objectCount = 0;
        if (m_openCount == 0) return 0;

        uint32_t instanceCount = 0;
        size_t needed;
        std::string instances;
        WithDataLocked([&](PerfData& data) {
            instances = Instances(data, instanceCount);
            // Asks for at least 140 bytes a sign, even where names are short. One sign called Main
            // fills 88, so 544 + 140 = 684 are needed though 632 get written. Longer names count
            // in full.
            needed = kDefinitionBytes + std::max<size_t>(instances.size(), kUsualInstance * data.UsedSlots().size());
        });
        if (room < needed) return platform::kErrorMoreData;

        const auto length = static_cast<uint32_t>(kDefinitionBytes + instances.size());
        const std::string definition = Definition(length, instanceCount);
        auto* at = static_cast<char*>(to);
        std::memcpy(at, definition.data(), definition.size());
        std::memcpy(at + definition.size(), instances.data(), instances.size());
        to = at + length;
        byteCount = length;
        objectCount = 1;
        return 0;
    }

private:
    // Goes on without the lock when somebody keeps it too long.
    template <class Act>
    void WithDataLocked(Act act) {
        platform::NamedLock lock(kPerfLockName);
        const bool isLocked = lock.LockFor(kPerfLockPatience);
        act(*reinterpret_cast<PerfData*>(m_data.Data()));
        if (isLocked) lock.unlock();
    }

    Error OpenData() {
        if (Error error = m_data.Open(kPerfDataName, sizeof(PerfData))) return error;
        WithDataLocked([](PerfData& data) { data.ChainSlots(); });
        return 0;
    }

    Error ReadTexts() {
        const auto key = platform::SettingsKey::Open(platform::Hive::Machine, kPerformanceKey);
        const auto name = key ? key->GetNumber("First Counter") : std::nullopt;
        const auto help = key ? key->GetNumber("First Help") : std::nullopt;
        // The members are set after this check, so a missing number leaves both as they were.
        if (!name || !help) return platform::kErrorFileNotFound;
        m_firstName = *name;
        m_firstHelp = *help;
        return 0;
    }

    std::string Definition(uint32_t length, uint32_t instanceCount) const {
        std::string bytes;
        Append(bytes, {length, kDefinitionBytes, kObjectBytes, m_firstName, 0, m_firstHelp, 0, 100, kCounters, 0,
                       instanceCount, 0, 0, 0, 0, 0});
        for (uint32_t i = 0; i < kCounters; ++i) {
            const Counter& counter = kCounterTable[i];
            // With a first name of 2000 and a first help of 3001, the eighth counter (i = 7) gets
            // 2016 and 3017. Its offset is 32, as the length of the block takes the first 4 bytes.
            const uint32_t text = 2 * (i + 1);
            Append(bytes, {kCounterBytes, m_firstName + text, 0, m_firstHelp + text, 0,
                           static_cast<uint32_t>(counter.scale), counter.detailLevel, counter.type, 4, 4 * (i + 1)});
        }
        return bytes;
    }

    // Held through the whole of Open, Close and Collect, and guards all members below.
    std::mutex m_lock;
    int m_openCount = 0;
    platform::SharedBlock m_data;
    uint32_t m_firstName = 0;
    uint32_t m_firstHelp = 0;
};

Library g_library;

}  // namespace

uint32_t OpenLxSSPerformanceData(const char16_t*) {
    return g_library.Open();
}

uint32_t CollectLxSSPerformanceData(const char16_t* valueName, void** data, uint32_t* byteCount,
                                    uint32_t* objectCount) {
    // Compares the characters, not the pointers. A null name is collected like any other value.
    if (valueName && valueName == std::u16string_view(u"Foreign")) {
        *byteCount = *objectCount = 0;
        return 0;
    }
    return g_library.Collect(*data, *byteCount, *objectCount);
}

uint32_t CloseLxSSPerformanceData() {
    g_library.Close();
    return 0;
}
