/*
 * Drives RunWithProgress and WaitWithProgress through the window they show. A callback given to
 * InNextProgress plays the person while the test itself is held in the call, so clicks and checks
 * happen inside the wait. The tests cover work that stops at Cancel, work that goes on regardless,
 * and work that must be waited for.
 */
#include "platform/window/progress.h"

#include <QCoreApplication>
#include <QProgressBar>
#include <atomic>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/window/loop.h"
#include "platform/window/posted_calls.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

TEST(ProgressWindow, TellsHowFarTheWorkIsAndStopsItAtCancel) {
    TestRoot root;
    InNextProgress([](QDialog& dialog) {
        RunWindows(100);
        // 10 of 40 is a quarter, and the bar shows it as 250, so the whole is 1000.
        EXPECT_EQ(Control<QProgressBar>(dialog, 1290)->value(), 250);
        SavePicture(dialog, "progress");
        Click(dialog, 2);
        RunWindows(1000);
        EXPECT_FALSE(dialog.isVisible());
    });
    const auto stopped = RunWithProgress(nullptr, "Adding Frames", [](Progress& progress) {
        while (progress.Report(10, 40, "Frame 10 of 40")) Event().Wait(5);
        return 10;
    });
    EXPECT_EQ(stopped, 10) << "what was done is not lost";
}

TEST(ProgressWindow, LeavesWorkThatDoesNotStopToItself) {
    TestRoot root;
    const DrivenClock clock;
    // Shared, as the work still waits on it after RunWithProgress has returned.
    const auto answers = std::make_shared<Event>();
    InNextProgress([](QDialog& dialog) {
        Click(dialog, 2);
        RunWindows(5000);
        EXPECT_FALSE(dialog.isVisible());
    });
    EXPECT_FALSE(RunWithProgress(nullptr, "Asking", [answers](Progress&) { return answers->Wait(60'000); }));
    answers->Set();
    EXPECT_TRUE(FinishWork());
}

// As when the person's session ends. What was being saved would go while it is written.
TEST(ProgressWindow, LeavesNoWorkOnWhatWindowsShowWhenTheProgramIsToEnd) {
    const TestRoot root;
    std::atomic<bool> hasEnded = false;
    // Posted, so that it runs inside exec() below and exit() has a loop to end.
    Post{qApp}([&] {
        const auto progress = std::make_shared<Progress>();
        progress->KeepWaiting();
        EXPECT_TRUE(WaitWithProgress(nullptr, "Save", progress, [&, end = Post{qApp}] {
            end([] { QCoreApplication::exit(); });
            Event().Wait(500);
            hasEnded = true;
        }));
        EXPECT_TRUE(hasEnded);
    });
    QCoreApplication::exec();
    EXPECT_TRUE(FinishWork());
}

}  // namespace
}  // namespace platform
