// A second process for one test: it runs a function while the test goes on, and is gone at the end of the test.
#pragma once

#include <functional>

#include <sys/types.h>

namespace platform {

class OtherProcess {
public:
    // Returns when the function has ended, or has called LetGoOn or Rest.
    explicit OtherProcess(const std::function<int()>& body);
    ~OtherProcess() { Kill(); }
    OtherProcess(const OtherProcess&) = delete;
    OtherProcess& operator=(const OtherProcess&) = delete;

    // For the function: the test goes on from here. Rest waits to be killed then.
    static void LetGoOn();
    [[noreturn]] static void Rest();

    int Result();  // what the function returned, or -1 when the process was killed
    void Kill();   // at once, as a crash would

private:
    pid_t m_process;
    int m_result = -1;
};

}  // namespace platform
