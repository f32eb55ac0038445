// The monitor beside a sign service that is a program of its own and was stopped in the middle of everything.
#include <QAbstractItemView>
#include <QComboBox>
#include <QTest>
#include <csignal>

#include <gtest/gtest.h>
#include <sys/socket.h>

#include "apps/viewers/monitor/main_frame.h"
#include "libs/datafile/registry.h"
#include "platform/link/local_socket.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace monitor {
namespace {

// Finds out the process id of the service that it starts, so that a test can freeze that process
// while its socket stays open.
class HangingService : public testing::Test {
protected:
    HangingService() {
        m_computer.SetSign("Main");
        m_service.Start();
        CLxRegistry::SetSignControlCurrent("Local", "Main");
        platform::OwnedFd socket;
        EXPECT_EQ(platform::ConnectLocal(signclient::kSignService.endpoint, socket), 0u);
        ucred service{};
        socklen_t size = sizeof service;
        // The kernel names the process at the other end of a Unix socket, so the service itself
        // need not tell its id.
        getsockopt(*socket, SOL_SOCKET, SO_PEERCRED, &service, &size);
        m_process = service.pid;
        EXPECT_GT(m_process, 0);
    }
    // A stopped process does nothing until SIGCONT, so that goes first: the work waited for here,
    // and the members destroyed afterwards, may need an answer. For a service that runs anyway it
    // changes nothing.
    ~HangingService() override {
        Signal(SIGCONT);
        platform::FinishWork();
    }

    void Signal(int signal) const {
        // With an id of 0, kill would signal the whole process group, this test included.
        if (m_process > 0) kill(m_process, signal);
    }

    // A tenth of a second is what people get; this machine may be busy.
    template <class Act>
    static void ExpectQuick(const char* what, const Act& act) {
        const int64_t start = platform::Ticks();
        act();
        const int64_t took = (platform::Ticks() - start) / platform::kTicksPerMillisecond;
        std::printf("%s: %d ms\n", what, static_cast<int>(took));
        EXPECT_LT(took, 2000) << what;
    }

    signservice::SignComputer m_computer;
    signservice::SignServiceProgram m_service;
    pid_t m_process = 0;
};

TEST_F(HangingService, HoldsUpNothing) {
    // Optional, so that the destruction of the window can be timed as well.
    std::optional<CMainFrame> window(std::in_place);
    window->show();
    const auto isWatching = [&] { return window->GetCommands().State(CMainFrame::kSignInfo).isEnabled; };
    // Sign Info is enabled once a sign is connected, so the service is stopped under a window that
    // already watches.
    ASSERT_TRUE(QTest::qWaitFor(isWatching, 20'000));
    // SIGSTOP can't be caught, and it closes no connection: calls to the service get no error,
    // just no answer.
    Signal(SIGSTOP);
    platform::RunWindows(200);

    for (int command : {CMainFrame::kSelectSign, CMainFrame::kSchedule, CMainFrame::kSignInfo}) {
        ExpectQuick("a dialog opens and closes", [&] {
            bool hasOpened = false;
            // Set up before the command runs, since Run does not return until the dialog has
            // closed.
            platform::InNextDialog([&](QDialog&) { hasOpened = true; });
            EXPECT_TRUE(window->GetCommands().Run(command));
            EXPECT_TRUE(hasOpened);
        });
    }
    auto* list = platform::Control<QComboBox>(*window, CMainFrame::kSignList);
    ExpectQuick("the list of signs opens", [&] {
        list->showPopup();
        EXPECT_TRUE(QTest::qWaitFor([&] { return list->view()->isVisible(); }));
    });
    list->hidePopup();
    ExpectQuick("the window closes", [&] {
        window->close();
        window.reset();
    });
    ExpectQuick("the program ends", [] {
        // Stays alive to the end of the block and so spans FinishWork.
        const platform::EndOfCalls end;
        platform::FinishWork();
    });
}

}  // namespace
}  // namespace monitor
