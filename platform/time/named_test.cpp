#include "platform/time/named.h"

#include <csignal>
#include <fstream>
#include <set>

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/testing/test_root.h"

namespace platform {
namespace {

// Another process of the same computer, killed at the end if it has not ended by itself.
class Process {
public:
    explicit Process(const std::function<void(Process&)>& body) {
        EXPECT_EQ(pipe(m_pipe), 0);
        m_id = fork();
        if (m_id) {
            close(m_pipe[1]);
            return;
        }
        body(*this);
        _exit(0);
    }
    ~Process() {
        Kill();
        close(m_pipe[0]);
    }
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    void Tell(char what = 0) { EXPECT_EQ(write(m_pipe[1], &what, 1), 1); }  // in the process
    char Hear() {                                                           // outside
        char what = -1;
        EXPECT_EQ(read(m_pipe[0], &what, 1), 1);
        return what;
    }
    void HearThatItWaits() {
        Hear();
        for (std::string state; state != "S"; Sleep(1)) {
            std::string skipped;
            std::ifstream("/proc/" + std::to_string(m_id) + "/stat") >> skipped >> skipped >> state;
        }
    }
    pid_t Id() const { return m_id; }
    void Kill() {
        if (m_id > 0) kill(m_id, SIGKILL);
        End();
    }
    void End() {
        if (m_id > 0) waitpid(m_id, nullptr, 0);
        m_id = 0;
    }

private:
    pid_t m_id;
    int m_pipe[2];
};

TEST(NamedLock, KeepsProcessesApart) {
    TestRoot root;
    constexpr int kRounds = 2'000;
    SharedBlock block;
    ASSERT_EQ(block.Open("count", sizeof(int)), 0u);
    auto* count = reinterpret_cast<volatile int*>(block.Data());
    auto work = [&](Process&) {
        NamedLock lock("LXSS_RUN");
        for (int i = 0; i < kRounds; ++i) {
            std::lock_guard guard(lock);
            std::lock_guard again(lock);
            *count = *count + 1;
        }
    };
    {
        Process one(work), two(work), three(work);
        one.End();
        two.End();
        three.End();
    }
    EXPECT_EQ(*count, 3 * kRounds);
}

TEST(NamedLock, IsFreeWhenItsOwnerDies) {
    TestRoot root;
    Process owner([](Process& self) {
        NamedLock lock("LXSTDIO");
        lock.lock();
        self.Tell();
        pause();
    });
    owner.Hear();
    NamedLock lock("LXSTDIO");
    EXPECT_FALSE(lock.try_lock());
    EXPECT_FALSE(lock.LockFor(20));
    owner.Kill();
    EXPECT_TRUE(lock.try_lock());
}

TEST(NamedEvent, EveryProcessThatWaitsLearnsOfASignalThatIsTakenBackAtOnce) {
    TestRoot root;
    auto wait = [](Process& self) {
        NamedEvent event("LxRemoteNotificationEvent");
        Event other;
        self.Tell();
        self.Tell(static_cast<char>(WaitAny({&other, &event}, 10'000)));
        while (event.IsSet()) Sleep(1);
        self.Tell();
        event.Wait(10'000);
        self.Tell(event.IsSet());
    };
    Process one(wait), two(wait);
    NamedEvent event("LxRemoteNotificationEvent");
    for (Process* process : {&one, &two}) process->HearThatItWaits();
    event.Set();
    event.Reset();
    for (Process* process : {&one, &two}) {
        EXPECT_EQ(process->Hear(), 1);
        process->HearThatItWaits();
    }
    event.Set();
    for (Process* process : {&one, &two}) EXPECT_EQ(process->Hear(), 1);
}

TEST(SharedBlock, LivesAsLongAsItsLastUser) {
    TestRoot root;
    SharedBlock block;
    bool existed = true;
    EXPECT_EQ(block.Open("LXSS_PERF_DATA", 5772, false), kErrorFileNotFound);
    ASSERT_EQ(block.Open("LXSS_PERF_DATA", 5772, true, &existed), 0u);
    EXPECT_FALSE(existed);
    block.Data()[5771] = std::byte(7);

    Process other([&](Process& self) {
        block.Close();
        SharedBlock mine;
        self.Tell(static_cast<char>(mine.Open("LXSS_PERF_DATA", 5772, false)));
        self.Tell(static_cast<char>(mine.Data()[5771]));
        pause();
    });
    EXPECT_EQ(other.Hear(), 0);
    EXPECT_EQ(other.Hear(), 7);
    block.Close();
    EXPECT_EQ(block.Open("LXSS_PERF_DATA", 6000, true), kErrorInvalidParameter);
    ASSERT_EQ(block.Open("LXSS_PERF_DATA", 100, true, &existed), 0u);
    EXPECT_TRUE(existed);
    block.Close();
    other.Kill();
    ASSERT_EQ(block.Open("LXSS_PERF_DATA", 5772, true, &existed), 0u);
    EXPECT_FALSE(existed);
    EXPECT_EQ(block.Data()[5771], std::byte(0));
}

// Whenever a process is killed, others find the lock free and the memory gone, and the system keeps none of it.
TEST(NamedObjects, EndWithAProcessThatIsKilledAtAnyMoment) {
    TestRoot root;
    std::set<pid_t> killed;
    for (int i = 0; i < 200; ++i) {
        Process process([](Process& self) {
            self.Tell();
            for (;;) {
                NamedLock lock("lock");
                std::lock_guard guard(lock);
                SharedBlock block;
                block.Open("block", 100);
            }
        });
        process.Hear();
        usleep(i * 7);
        killed.insert(process.Id());
        process.Kill();

        NamedLock lock("lock");
        ASSERT_TRUE(lock.try_lock());
        lock.unlock();
        ASSERT_EQ(SharedBlock().Open("block", 100, false), kErrorFileNotFound);
    }
    SharedBlock().Open("block", 100);  // also clears away what a process had no time to mark
    std::ifstream segments("/proc/sysvipc/shm");
    std::string line;
    for (std::getline(segments, line); std::getline(segments, line);) {
        long number;
        pid_t creator;
        std::istringstream(line) >> number >> number >> number >> number >> creator;
        EXPECT_FALSE(killed.contains(creator)) << line;
    }
}

}  // namespace
}  // namespace platform
