/*
 * Asks real CallServers, started by the fixture for the sign and the remote service, and checks
 * what the windows hear and what the services were told. The ping of the sign service waits for
 * m_mayAnswer, so a test that resets this event holds up whatever is asked there until it sets it
 * again. Answers reach a window only while RunWindows runs, which is why the tests can look at the
 * state before and after it.
 */
#include "libs/asking/ask_service.h"

#include <optional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace {

using platform::RunWindows;
using testing::ElementsAre;

// Signs that remember what they were told, on a service that can be made to hang. Nobody knows the sign "Sold".
class Asking : public testing::Test {
protected:
    Asking() {
        using namespace signclient;
        // The event is manual and set from the start: pings pass until a test resets it.
        m_signs.Answer(lxssPing, [this] { m_mayAnswer.Wait(); });
        // The frame is noted before the sign is refused, so m_told also has the frames for "Sold".
        m_signs.Answer(lxssSelectFrame, [this](Text sign, Long frame) {
            m_told.push_back(frame);
            return sign != "Sold";
        });
        m_signs.Answer(lxssGetChangeFlag, [](Text sign, Long& changes) {
            changes = 7;
            return sign != "Sold";
        });
        m_signs.Answer(lxssGetPhotocell, [](Text, Long& value) { value = 8; });
        m_remote.Answer(remoteclient::lxrsPing, [] {});
        m_remote.Answer(remoteclient::lxrsGetChangeFlag, [](int32_t& changes) { changes = 9; });
        EXPECT_EQ(m_signs.Start(), 0u);
        EXPECT_EQ(m_remote.Start(), 0u);
    }
    // Work in the threads is finished here, in the body, while the servers and m_told still exist;
    // the members are destroyed only afterwards.
    ~Asking() override { platform::FinishWork(); }

    static auto Select(const char* sign, int frame) {
        return [=](CLxCmnSS& signs) { return signs.SelectFrame(sign, frame); };
    }

    platform::TestRoot m_root;
    platform::DrivenClock m_clock;
    platform::Event m_mayAnswer{platform::Event::Manual, true};
    platform::CallServer m_signs{signclient::kSignService};
    platform::CallServer m_remote{remoteclient::kRemoteService};
    std::vector<int> m_told;
    // Optional, so that a test can destroy the window while its questions are still waiting.
    std::optional<QObject> m_window{std::in_place};
};

TEST_F(Asking, BringsTheAnswersOrTheFailure) {
    std::vector<int> heard;
    std::string failure;
    const auto ask = [&](const char* service, const char* sign) {
        AskService(
            &*m_window, service,
            [sign](CLxCmnSS& signs, int32_t& changes, int32_t& photocell) {
                return signs.GetChangeFlag(sign, changes) && signs.GetPhotocellStatus(sign, photocell);
            },
            [&](int32_t changes, int32_t photocell) {
                heard = {changes, photocell};
            },
            [&](const std::string& why) { failure = why; });
        // This can't race with the answer: asking raises the count at once, and it falls only in
        // the thread of the windows, within RunWindows.
        EXPECT_TRUE(AwaitsService(&*m_window, service));
        RunWindows(10);
        EXPECT_FALSE(AwaitsService(&*m_window, service));
    };
    ask("Local", "Main");
    EXPECT_THAT(heard, ElementsAre(7, 8));
    EXPECT_EQ(failure, "");
    // GetChangeFlag fails here, so && leaves out the photocell and the window hears the failure
    // alone.
    ask("Local", "Sold");
    EXPECT_EQ(failure, "Could not get change flag from service.");
    // No service was started for this computer, so connecting fails and the question itself is
    // never put.
    ask("North", "Main");
    EXPECT_EQ(failure, "Sign service unavailable.");

    AskService(
        &*m_window, [](CLxCmnRS& remote, int32_t& changes) { return remote.GetChangeFlag(changes); },
        [&](int32_t changes) { heard = {changes}; });
    RunWindows(10);
    EXPECT_THAT(heard, ElementsAre(9));

    // Without a function for failures TellService uses ShowFailure, whose prompt ends up in
    // `answers`.
    platform::Answers answers;
    TellService(&*m_window, "Local", Select("Sold", 1));
    RunWindows(10);
    EXPECT_THAT(answers.Texts(), ElementsAre("Could not show selected frame"));
}

TEST_F(Asking, CommandsArriveInOrderThoughTheProgramEnds) {
    bool hasHeard = false;
    m_mayAnswer.Reset();
    std::vector<int> frames;
    for (int frame = 0; frame < 50; ++frame) {
        frames.push_back(frame);
        // Both names mean this computer and must lead to one line. Were they two, each would have
        // its own thread, and even and odd frames could overtake each other.
        AskService(&*m_window, frame % 2 ? "Local" : ".", Select("Main", frame), [&] { hasHeard = true; });
    }
    RunWindows(10);
    // Closing the window ends its line for new questions only; the 50 that wait are still asked.
    m_window.reset();
    // Only now can the first frame arrive, with the window gone. These questions fill in nothing
    // and so count as commands, which the end of the calls below has to wait for.
    m_mayAnswer.Set();
    { const platform::EndOfCalls ofProgram; }
    EXPECT_EQ(m_told, frames);
    EXPECT_FALSE(hasHeard);
}

TEST_F(Asking, WhoHasGoneOnHearsNoFormerAnswer) {
    platform::Topic sign(&*m_window);
    std::vector<int> heard;
    m_mayAnswer.Reset();
    for (int frame : {1, 2}) {
        // Changing the topic before each question makes the listener of the one before it stale:
        // frame 1 is still selected, but its answer is dropped.
        sign.Change();
        AskService(sign, "Local", Select("Main", frame), [&heard, frame] { heard.push_back(frame); });
    }
    m_mayAnswer.Set();
    RunWindows(10);
    EXPECT_THAT(m_told, ElementsAre(1, 2)) << "it was asked for all the same";
    EXPECT_THAT(heard, ElementsAre(2));
    // An answer that nobody listens to is counted as heard, too.
    EXPECT_FALSE(AwaitsService(&*m_window, "Local"));
}

TEST_F(Asking, SilenceIsAFailureThatALateAnswerEnds) {
    m_mayAnswer.Reset();
    std::vector<std::string> heard;
    for (const char* sign : {"Main", "Sold"})
        AskService(
            &*m_window, "Local", Select(sign, 1), [&] { heard.emplace_back("answer"); },
            [&](const std::string& why) { heard.push_back(why); }, 5000);
    // Just short of the patience of 5000. Both timers started with the asking, so the second
    // question runs out of time as well, though it still waits behind the first.
    RunWindows(4900);
    EXPECT_THAT(heard, ElementsAre());
    RunWindows(5100);
    const std::string silence = "The sign service does not answer.";
    EXPECT_THAT(heard, ElementsAre(silence, silence));
    m_mayAnswer.Set();
    RunWindows(10000);
    // "Main" brings its late answer. "Sold" fails late, but its patience is over, so the second
    // failure is kept back.
    EXPECT_THAT(heard, ElementsAre(silence, silence, "answer")) << "who knows of the failure hears it once";
}

TEST_F(Asking, AServiceThatHangsHoldsUpNoOther) {
    m_mayAnswer.Reset();
    int32_t changes = 0;
    std::string failure;
    TellService(&*m_window, "Local", Select("Main", 1));
    AskService(
        &*m_window, [](CLxCmnRS& remote, int32_t& value) { return remote.GetChangeFlag(value); },
        [&](int32_t value) { changes = value; });
    // Another computer has a line of its own, just as another service has.
    AskService(
        &*m_window, "North", Select("Main", 1), [] {}, [&](const std::string& why) { failure = why; });
    RunWindows(10);
    EXPECT_EQ(changes, 9);
    EXPECT_EQ(failure, "Sign service unavailable.");
    // The empty name stands for the same service as "Local".
    EXPECT_TRUE(AwaitsService(&*m_window, ""));
    // Lets the thread out of the ping, so that the destructor can finish the work.
    m_mayAnswer.Set();
}

TEST_F(Asking, AWindowWithManyQuestionsHoldsUpNoOther) {
    platform::Event isOver{platform::Event::Manual};
    QObject other;
    // This blocks in the question, after the connection, so the service stays free and only the
    // line of this window is held up.
    AskService(
        &*m_window, "Local", [&](CLxCmnSS&) { return isOver.Wait(); }, [] {});
    TellService(&other, "Local", Select("Main", 1));
    RunWindows(10);
    EXPECT_THAT(m_told, ElementsAre(1));
    // The question refers to isOver, so it has to get past it before the test ends.
    isOver.Set();
    RunWindows(10);
    EXPECT_FALSE(AwaitsService(&*m_window, "Local"));
}

}  // namespace
