// Answers the test interface in a process of its own, until its standard input ends.
#include <cstdio>

#include "platform/link/test_calls.h"

int main() {
    test_calls::TestService service;
    const platform::Error error = service.Start();
    std::printf("%u %s\n", uint32_t{error}, service.IsOpenToOthers() ? "open" : "closed");
    std::fflush(stdout);
    while (std::getchar() != EOF) {
    }
    return service.Stop(1000) ? 0 : 1;
}
