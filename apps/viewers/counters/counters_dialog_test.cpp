/*
 * Runs the dialog against a scripted sign service and a driven clock, through a whole life: no
 * service yet, two signs, a change of sign, the jitter list, and a service that stops and returns.
 * The order matters, since each stage builds on the sign, timer rate and list that the one before
 * left.
 */
#include "apps/viewers/counters/counters_dialog.h"

#include <QComboBox>
#include <QLabel>
#include <QListWidget>

#include <gtest/gtest.h>

#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/testing/window_testing.h"

namespace counters {

namespace {

using namespace platform;

TEST(CountersDialog, ShowsRatesAndHowWindowsKeepUp) {
    TestRoot root;
    DrivenClock clock;
    CallServer service(signclient::kSignService);
    service.Answer(signclient::lxssPing, [] {});
    service.Answer(signclient::lxssListSigns, [](OutBytes& signs) { signs.SetText("Main\tHall"); });
    service.Answer(signclient::lxssSignGetPerfData, [](std::string_view sign, OutBytes& to) {
        PerfSlot slot{};
        // Grows by 30 for each second of the clock, so the rate is 30 whatever the time between
        // two readings. The buffered frames, 8 or 9, tell which sign was asked.
        slot.framesWritten = static_cast<uint32_t>(Ticks() * 30 / kTicksPerSecond);
        slot.framesBuffered = sign == "Main" ? 8 : 9;
        to.SetBytes({reinterpret_cast<const char*>(&slot), sizeof slot});
    });
    service.Answer(signclient::lxssGetSignWindowJitter, [](std::string_view, int32_t, OutBytes& to) {
        FrameTraceEntry records[20] = {};
        for (uint32_t i = 1; i < 20; ++i)
            records[i] = {
                i, 2 * i, i % 3 == 0, 1 + i % 2, i * 333'000, i * 333'000 - 9000, i * 333'000 - 70'000, kTicksPerSecond,
                {}};
        to.SetBytes({reinterpret_cast<const char*>(records), sizeof records});
    });

    CountersDialog dialog;
    dialog.show();
    const auto value = [&](int row) {
        return FromQt(Control<QLabel>(dialog, CountersDialog::kFirstValue + row)->text());
    };
    RunWindows(1500);
    // Still the text that the label was made with: without a sign, ShowCounters has not run.
    EXPECT_EQ(value(1), "0");
    ASSERT_EQ(service.Start(), 0u);
    RunWindows(3500);
    EXPECT_EQ(Control<QComboBox>(dialog, CountersDialog::kSign)->count(), 2);
    EXPECT_EQ(value(1), "30");
    EXPECT_EQ(value(2), "8");
    Click(dialog, CountersDialog::kHalfSecond);
    Control<QComboBox>(dialog, CountersDialog::kSign)->setCurrentIndex(1);
    RunWindows(100);
    EXPECT_EQ(value(1), "0");  // not since the other sign's reading
    RunWindows(500);
    // The second reading of Hall comes half a second after the first: 15 more frames, which makes
    // 30 a second.
    EXPECT_EQ(value(1), "30");
    EXPECT_EQ(value(2), "9");

    Click(dialog, CountersDialog::kGetJitter);
    RunWindows(100);
    auto* lines = Control<QListWidget>(dialog, CountersDialog::kJitter);
    EXPECT_EQ(lines->count(), 20);
    lines->setCurrentRow(4);
    const QString selected = lines->currentItem()->text().left(8);
    Type(dialog, CountersDialog::kWindow, "1");
    // The window of a record is 1 + i % 2, so window 1 has the even ones from 2 to 18, nine lines.
    EXPECT_EQ(lines->count(), 9);
    EXPECT_EQ(lines->currentItem()->text().left(8), selected);
    SavePicture(dialog, "counters");

    service.Stop(kForever);
    RunWindows(2000);
    EXPECT_EQ(value(1), "-");
    ASSERT_EQ(service.Start(), 0u);
    RunWindows(40'000);
    // The dashes also cleared the former reading, so 30 takes two good readings again.
    EXPECT_EQ(value(1), "30");
}

}  // namespace

}  // namespace counters
