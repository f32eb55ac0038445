// What an order costs that is on the disk when it is answered: a call that stores nothing, one that stores the
// brightness of a sign, and a bare flush of as many bytes take turns.
#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include <fcntl.h>
#include <unistd.h>

#include "bench/timing.h"
#include "libs/signclient/signclient.h"
#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "services/sign/card/program_testing.h"
#include "services/sign/sign_testing.h"

namespace {

using namespace signservice;

constexpr int kRounds = 500;

struct Times {
    const char* what;
    std::vector<double> seconds = {};

    double Typical() {
        std::ranges::nth_element(seconds, seconds.begin() + kRounds / 2);
        return seconds[kRounds / 2];
    }
};

}  // namespace

int main() {
    SignComputer computer;
    computer.SetSign("Main");
    SignServiceProgram service;
    service.Start();
    signclient::lxssConnectSign(".");

    const std::string page(4096, 'x');
    const platform::OwnedFd file(
        open((platform::RootFolder() / "flushed").c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600));
    Times flush{"a bare flush"}, question{"a call that stores nothing"}, order{"an order that is stored"};
    for (int round = 0; round < kRounds; ++round) {
        flush.seconds.push_back(Seconds([&] {
            if (write(*file, page.data(), page.size()) < 0 || fdatasync(*file)) std::abort();
        }));
        question.seconds.push_back(Seconds([] { signclient::lxssPing(); }));
        order.seconds.push_back(Seconds([&] {
            if (signclient::lxssSetDimming("Main", LX_DIM_MANUAL_LEVEL, round % 250)) std::abort();
        }));
    }
    const double flushed = flush.Typical();
    for (Times* times : {&flush, &question, &order})
        std::printf("%-28s %8.3f ms, %.2f flushes\n", times->what, times->Typical() * 1e3, times->Typical() / flushed);
}
