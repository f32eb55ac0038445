/*
 * Plays a performance tool against the library and checks the collected block number by number.
 * The tests share one process and so one library, which is why each of them closes as often as it
 * opened. The first test maps the same shared memory as the library and fills slots by hand; the
 * second follows the count of opens through a failed start and two users.
 */
#include "libs/perfcounters/perfcounters.h"

#include <cstring>
#include <vector>

#include <gtest/gtest.h>

#include "common/perf_data.h"
#include "platform/base/error.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"
#include "platform/time/named.h"

namespace {

// A performance tool on a computer where the counters are installed. The library stays with the first computer that it
// sees.
struct Tool {
    std::vector<char> buffer = std::vector<char>(8000, 'x');
    // A number that no collect here gives, so a count left unwritten shows.
    uint32_t objects = 99;

    // The root is made once and stays for later tests. The two numbers are set for each Tool,
    // which puts back what an earlier test deleted.
    Tool() {
        static platform::TestRoot computer;
        Settings().SetNumber("First Counter", 2000);
        Settings().SetNumber("First Help", 3001);
    }
    static platform::SettingsKey Settings() {
        return *platform::SettingsKey::Create(platform::Hive::Machine,
                                              "SYSTEM\\CurrentControlSet\\Services\\LxSign\\Performance");
    }

    uint32_t Collect(uint32_t room, uint32_t& written, const char16_t* query = u"Global") {
        void* at = buffer.data();
        written = room;
        const uint32_t error = CollectLxSSPerformanceData(query, &at, &written, &objects);
        // The pointer has to move by exactly the bytes reported, and so not at all after an error.
        EXPECT_EQ(static_cast<char*>(at) - buffer.data(), written);
        return error;
    }
    uint32_t Word(size_t offset) const {
        uint32_t word;
        std::memcpy(&word, &buffer[offset], sizeof word);
        return word;
    }
};

TEST(PerfCounterLibrary, GivesAnInstanceForEachSign) {
    Tool tool;
    platform::SharedBlock block;
    // Opened under the library's own name for it, so what is written here is what the library
    // collects.
    ASSERT_EQ(block.Open(kPerfDataName, sizeof(PerfData)), 0u);
    auto& data = *reinterpret_cast<PerfData*>(block.Data());
    ASSERT_EQ(OpenLxSSPerformanceData(nullptr), 0u);
    // Links are offsets from the start of the memory: the slots begin at 12 and take 180 bytes
    // each. Slot 30 leads to slot 31, and a 0 ends the chain there.
    EXPECT_EQ(data.firstFree, 12u);
    EXPECT_EQ(data.slots[30].next, 12u + 31 * 180);
    EXPECT_EQ(data.slots[31].next, 0u);

    uint32_t written;
    // Without a sign 544 + 140 = 684 bytes are needed, and one less has to fail.
    EXPECT_EQ(tool.Collect(683, written), platform::kErrorMoreData);
    EXPECT_EQ(written + tool.objects, 0u);
    ASSERT_EQ(tool.Collect(684, written), 0u);
    EXPECT_EQ(written, 544u + 140);
    EXPECT_EQ(tool.objects, 1u);
    // Offset 40 holds the number of instances, the eleventh number of the object.
    EXPECT_EQ(tool.Word(40), 0u);
    EXPECT_EQ(tool.Word(544) + tool.Word(680), 0u);

    // Takes the first two slots out of the free chain. Slot 0 still leads to slot 1 from the first
    // chaining, and slot 1 on to slot 2, so the two instances expected below rest on used.
    data.used = 2;
    data.firstUsed = 12;
    data.firstFree = data.slots[1].next;
    std::u16string(u"Main").copy(data.slots[0].name, 64);
    // With 63 characters the name leaves one place of 64 for its zero.
    std::u16string(63, u'L').copy(data.slots[1].name, 64);
    data.slots[0].framesWritten = 7;
    data.slots[1].reserved2 = 8;

    // Main needs 10 bytes padded to 12, the long name 64 * 2 = 128 without padding, so the whole
    // is 544 + 88 + 204 = 836.
    const uint32_t needed = 544 + (24 + 12 + 52) + (24 + 128 + 52);
    EXPECT_EQ(tool.Collect(needed - 1, written), platform::kErrorMoreData);
    ASSERT_EQ(tool.Collect(needed, written, u"238 2000"), 0u);
    EXPECT_EQ(written, needed);
    const uint32_t object[] = {needed, 544, 64, 2000, 0, 3001, 0, 100, 12, 0, 2, 0, 0, 0, 0, 0};
    EXPECT_EQ(std::memcmp(tool.buffer.data(), object, sizeof object), 0);
    const uint32_t eighth[] = {40, 2016, 0, 3017, 0, 0, 200, 0x10410400, 4, 32};
    EXPECT_EQ(std::memcmp(&tool.buffer[64 + 7 * 40], eighth, sizeof eighth), 0);
    const uint32_t eleventh[] = {40, 2022, 0, 3023, 0, 1, 100, 0x00010000, 4, 44};
    EXPECT_EQ(std::memcmp(&tool.buffer[64 + 10 * 40], eleventh, sizeof eleventh), 0);
    // The name stands as pairs of UTF-16 characters with the earlier one in the low half: 0x4D and
    // 0x61 are M and a. The 0 after them is the closing zero with its padding, and the 7 shows
    // framesWritten as third counter.
    const uint32_t main[] = {36, 0, 0, UINT32_MAX, 24, 10, 0x0061'004D, 0x006E'0069, 0, 52, 0, 0, 7};
    EXPECT_EQ(std::memcmp(&tool.buffer[544], main, sizeof main), 0);
    EXPECT_EQ(tool.Word(needed - 4), 8u);

    // The link points just behind the last of 32 slots. The walk has to stop there and give one
    // instance, although used still says 2.
    data.slots[0].next = 12 + 32 * 180;  // beyond the memory
    ASSERT_EQ(tool.Collect(8000, written), 0u);
    EXPECT_EQ(tool.Word(40), 1u);
    EXPECT_EQ(tool.Collect(8000, written, u"Foreign") + written, 0u);
    CloseLxSSPerformanceData();
}

TEST(PerfCounterLibrary, StaysOpenForItsLastUser) {
    uint32_t written;
    Tool tool;
    Tool::Settings().DeleteValue("First Help");
    // The failed open must not count, so the collect below still finds the library closed.
    EXPECT_EQ(OpenLxSSPerformanceData(nullptr), platform::kErrorFileNotFound);
    Tool::Settings().SetNumber("First Help", 3001);
    EXPECT_EQ(tool.Collect(8000, written) + written, 0u);
    ASSERT_EQ(OpenLxSSPerformanceData(nullptr) + OpenLxSSPerformanceData(nullptr), 0u);
    EXPECT_EQ(CloseLxSSPerformanceData(), 0u);
    // One of two users is gone, and the other still gets the whole block.
    EXPECT_EQ(tool.Collect(8000, written), 0u);
    EXPECT_EQ(written, 684u);
    EXPECT_EQ(CloseLxSSPerformanceData(), 0u);
    EXPECT_EQ(tool.Collect(8000, written) + written, 0u);
}

}  // namespace
