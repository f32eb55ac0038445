// A call to another process beside the least that any call costs: one byte there and one byte back over the same kind
// of socket. The counter "ratio" is how many times longer the call takes.
#include <algorithm>
#include <cstdlib>
#include <vector>

#include <benchmark/benchmark.h>
#include <sys/socket.h>

#include "platform/link/peer.h"
#include "platform/link/test_calls.h"
#include "platform/testing/test_root.h"

namespace {

using namespace test_calls;

// The other end of the yardstick: a process that sends each byte back.
class Echo {
public:
    Echo() {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) std::abort();
        m_process = fork();
        platform::OwnedFd ours(ends[0]), theirs(ends[1]);
        if (m_process == 0) {
            ours.Close();
            char byte;
            while (recv(*theirs, &byte, 1, 0) == 1) send(*theirs, &byte, 1, 0);
            _exit(0);
        }
        m_socket = std::move(ours);
    }
    ~Echo() {
        m_socket.Close();
        waitpid(m_process, nullptr, 0);
    }
    void PingPong() const {
        char byte = 0;
        send(*m_socket, &byte, 1, 0);
        recv(*m_socket, &byte, 1, 0);
    }

private:
    pid_t m_process;
    platform::OwnedFd m_socket;
};

Echo* g_echo;

// What a turn takes when nothing disturbs it, as one in twenty.
double Undisturbed(std::vector<int64_t> turns) {
    const size_t place = turns.size() / 20;
    std::ranges::nth_element(turns, turns.begin() + place);
    return static_cast<double>(turns[place]);
}

// Both in turns, so that whatever else the machine does weighs on both.
template <class Call>
void CompareWithPingPong(benchmark::State& state, Call call) {
    constexpr int kTurn = 20;
    std::vector<int64_t> calls, pingPongs;
    for (auto _ : state) {
        const int64_t start = platform::Ticks();
        for (int i = 0; i < kTurn; ++i) g_echo->PingPong();
        const int64_t middle = platform::Ticks();
        for (int i = 0; i < kTurn; ++i) call();
        const int64_t end = platform::Ticks();
        pingPongs.push_back(middle - start);
        calls.push_back(end - middle);
        state.SetIterationTime(static_cast<double>(end - middle) / platform::kTicksPerSecond / kTurn);
    }
    constexpr double kToMicroseconds = 1e6 / platform::kTicksPerSecond / kTurn;
    state.counters["us"] = Undisturbed(calls) * kToMicroseconds;
    state.counters["pingpong_us"] = Undisturbed(pingPongs) * kToMicroseconds;
    state.counters["ratio"] = Undisturbed(calls) / Undisturbed(pingPongs);
}

void Ping(benchmark::State& state) {
    CompareWithPingPong(state, [] { return test_calls::Ping(); });
}
void StatusText(benchmark::State& state) {
    OutBytes bytes(1024), text(1024);
    CompareWithPingPong(state, [&] { return test_calls::Fill(200, bytes, text); });
}
void Picture64K(benchmark::State& state) {
    OutBytes bytes(65536), text(1024);
    CompareWithPingPong(state, [&] { return test_calls::Fill(65536, bytes, text); });
}

BENCHMARK(Ping)->Iterations(1000)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(StatusText)->Iterations(1000)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(Picture64K)->Iterations(1000)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace

int main(int argc, char** argv) {
    platform::TestRoot root;
    Echo echo;
    g_echo = &echo;
    Peer peer;
    TestServiceBinding.Bind(".", kTestService);
    if (test_calls::Ping() != 0) return EXIT_FAILURE;
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
