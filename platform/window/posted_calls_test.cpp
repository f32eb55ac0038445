/*
 * Checks that results of work done aside arrive in the event loop, that answers for a window that
 * is gone or a topic that has changed are dropped, and that timers and event watches ring there.
 * Each test runs once in real time and once with a DrivenClock. A test that enters m_loop leaves
 * it by a quit() from a posted call, a timer or a watch.
 */
#include "platform/window/posted_calls.h"

#include <QEventLoop>
#include <optional>

#include <gtest/gtest.h>

#include "platform/time/clock.h"
#include "platform/time/event.h"
#include "platform/window/event_watch.h"
#include "platform/window/loop.h"
#include "platform/window/window_timer.h"

namespace platform {
namespace {

// All of them in real time and by the driven clock.
class Loop : public testing::TestWithParam<bool> {
protected:
    Loop() {
        if (GetParam()) m_clock.emplace();
    }
    // The members go after this body, so the driven clock is still there while outstanding work
    // ends.
    ~Loop() override { FinishWork(); }

    std::optional<DrivenClock> m_clock;
    QEventLoop m_loop;
};

TEST_P(Loop, WorkReportsToItsWindow) {
    QObject window;
    auto gone = std::make_unique<QObject>();
    bool heardByGone = false;
    std::string heard;
    InBackground(
        gone.get(), [] { Sleep(10); }, [&] { heardByGone = true; });
    // The loop has not run yet, so the answer cannot have been delivered before the window goes.
    gone.reset();
    InBackground(
        &window,
        [] {
            // Longer than the 10 ms above, so that an unwanted answer would come before the loop
            // ends.
            Sleep(30);
            return std::string("reached");
        },
        [&](const std::string& answer) {
            heard = answer;
            m_loop.quit();
        });
    m_loop.exec();
    EXPECT_EQ(heard, "reached");
    EXPECT_FALSE(heardByGone);
}

TEST_P(Loop, NobodyHearsAnswersToFormerQuestions) {
    QObject window;
    Topic folder(&window);
    std::string heard;
    for (const char name : {'a', 'b'}) {
        // The second change expires what the listener for 'a' holds, while that for 'b' stays
        // valid.
        folder.Change();
        InBackground(
            folder, [] { Sleep(10); }, [&, name] { heard += name; });
    }
    InBackground(
        &window, [] { Sleep(50); }, [&] { m_loop.quit(); });
    m_loop.exec();
    EXPECT_EQ(heard, "b");
}

TEST_P(Loop, OnePostMayWaitForTheNext) {
    QObject window;
    int calls = 0;
    StartWork([&, post = Post(&window)] {
        post([&] {
            // The outer call is still running while this loop must deliver the inner post. The
            // three counts come from the inner post, the line after exec() and AndWait.
            QEventLoop dialog;
            Post{&window}([&] {
                ++calls;
                dialog.quit();
            });
            dialog.exec();
            ++calls;
        });
        EXPECT_TRUE(post.AndWait([&] { ++calls; }));
        post([&] { m_loop.quit(); });
    });
    m_loop.exec();
    EXPECT_EQ(calls, 3);
}

TEST_P(Loop, WorkThatLeadsToMoreIsFinishedToo) {
    QObject window;
    bool isDone = false;
    StartWork([&, post = Post(&window)] {
        post.AndWait([&] {
            StartWork([&] {
                Sleep(30);
                isDone = true;
            });
        });
    });
    // Nothing runs m_loop here, so FinishWork itself must let the posted call through and then
    // wait for the work it starts.
    EXPECT_TRUE(FinishWork());
    EXPECT_TRUE(isDone);
}

TEST_P(Loop, TimersGoByTheClock) {
    const int64_t start = Ticks();
    std::string rung;
    WindowTimer fast([&] { rung += 'f'; });
    WindowTimer slow([&] { m_loop.quit(); });
    fast.Start(20);
    slow.StartOnce(70);
    m_loop.exec();
    EXPECT_GE(Ticks() - start, 70 * kTicksPerMillisecond);
    EXPECT_TRUE(rung.starts_with("ff")) << rung;
    EXPECT_FALSE(slow.Runs());
    if (GetParam()) {
        // Rings at 20, 40 and 60 ms come before the end at 70; in real time only two are demanded.
        EXPECT_EQ(rung, "fff");
        slow.StartOnce(7 * 24 * 3600 * 1000);  // a week passes in an instant
        fast.Stop();
        m_loop.exec();
    }
}

TEST_P(Loop, EventsReachTheWindow) {
    Event changed;
    int calls = 0;
    EventWatch watch(changed, [&] {
        ++calls;
        m_loop.quit();
    });
    changed.Set();
    m_loop.exec();
    changed.Set();
    m_loop.exec();
    EXPECT_EQ(calls, 2);
}

INSTANTIATE_TEST_SUITE_P(Clocks, Loop, testing::Bool(),
                         [](const auto& test) { return test.param ? "Driven" : "Real"; });

}  // namespace
}  // namespace platform
