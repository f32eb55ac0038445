#include "driver/card/card_driver.h"

#include <gtest/gtest.h>

#include "driver/card/virtual_cards.h"
#include "platform/base/text.h"
#include "platform/link/device.h"
#include "platform/store/settings.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace {

using platform::Device;
using platform::Share;

platform::SettingsKey Parameters(int card) {
    return *platform::SettingsKey::Create(
        platform::Hive::Machine,
        platform::Format("SYSTEM\\CurrentControlSet\\Services\\Mavec\\Mavec_%d\\Parameters", card));
}

TEST(CardDriver, SettingsStayWithinWhatCardsCanDo) {
    platform::TestRoot root;
    EXPECT_FALSE(OrvidGetRegistry(0));
    auto key = Parameters(0);
    EXPECT_EQ(OrvidGetRegistry(0)->slotNumber, 0u);
    EXPECT_EQ(OrvidGetRegistry(0)->dmaBufferSize, 0x20000u);
    EXPECT_EQ(OrvidGetRegistry(0)->maxDimmingOffset, 17);
    struct {
        uint32_t size, taken, offset, takenOffset;
    } cases[] = {{0, 0x20000, 40, 40}, {4096, 0x2000, 64, 64}, {98304, 98304, 0, 0}, {0x100000, 0x60000, 300, 64}};
    for (auto& c : cases) {
        key.SetNumber("DmaBufferSize", c.size);
        key.SetNumber("MaxDimmingOffset", c.offset);
        EXPECT_EQ(OrvidGetRegistry(0)->dmaBufferSize, c.taken);
        EXPECT_EQ(OrvidGetRegistry(0)->maxDimmingOffset, c.takenOffset);
    }
}

TEST(CardDriver, EachCardIsFoundByTheNumberThatItReports) {
    platform::TestRoot root;
    platform::DrivenClock clock;
    for (int card : {0, 1, 2}) Parameters(card).SetNumber("SlotNumber", 3 - card);
    Parameters(4).SetNumber("SlotNumber", 6);
    VirtualCard second(2), third(1), dead(3), unasked(7), fifth(6);
    dead.SetAnswerTime(platform::kForever);
    RegisterWindow* cards[] = {&unasked, &fifth, &dead, &third, &second};
    CardDriver driver(cards);
    const platform::Error opens[] = {2, 0, 0, 2, 0};  // the one before the last has been deleted
    for (int i = 0; i < 5; ++i) EXPECT_EQ(Device().Open(CardDeviceName(i), Share::Read), opens[i]) << i;
}

TEST(CardDriver, VirtualCardsStandInForThoseOfTheSettings) {
    platform::TestRoot root;
    for (int card = 0; card < 9; ++card) Parameters(card).SetNumber("SlotNumber", card);
    VirtualCards cards;
    EXPECT_EQ(Device().Open("\\\\.\\Mavec_7", Share::Read), 0u);
    EXPECT_EQ(Device().Open("\\\\.\\Mavec_8", Share::Read), 2u);
    ASSERT_TRUE(cards.Find("\\\\.\\mavec_1"));
    EXPECT_NE(cards.Find("\\\\.\\Mavec_1"), cards.Find("\\\\.\\Mavec_0"));
    EXPECT_FALSE(cards.Find("\\\\.\\Mavec_8"));
}

}  // namespace
