// Other programs that this one starts. They run on when this one ends.
//
//     OtherProgram monitor;
//     monitor.Start("C:\\Orvid\\LxMntr.exe");
//     ...
//     if (!monitor.Runs()) monitor.Start(...);
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include <sys/types.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/error.h"
#include "platform/time/event.h"

namespace platform {

// The native file of a program by its stored path. Settings name programs with ".exe" at their end; where there is no
// such file, the one without it counts.
std::optional<std::filesystem::path> FindProgram(std::string_view path);

// The same for a program of the suite. Where there is none it is the one of that name beside the program that runs: an
// installation keeps the suite in one folder. Where operators share the root it is always that one, since each of them
// writes the settings and the folders that they name.
std::optional<std::filesystem::path> FindOwnProgram(std::string_view path);

class OtherProgram {
public:
    OtherProgram() = default;
    ~OtherProgram();  // it runs on
    OtherProgram(const OtherProgram&) = delete;
    OtherProgram& operator=(const OtherProgram&) = delete;

    // Each argument reaches the program as it is: no shell reads them. What was started before is forgotten.
    Error Start(std::string_view path, const std::vector<std::string>& arguments = {});
    // `input` and `output` are descriptors that the program reads from and writes to. Without them it finds nothing to
    // read, and writes to where this one does.
    Error StartNative(const std::filesystem::path& native, const std::vector<std::string>& arguments = {},
                      int input = -1, int output = STDOUT_FILENO);

    bool Runs() const;                   // the one that was started, not another that has its number by now
    Event& Ended() { return *m_ended; }  // of one that was started
    void AskToEnd();                     // as a shutdown of the computer does
    int Result();                        // waits for its end; 0 is well, a signal counts as -1

private:
    void Forget();

    pid_t m_process = 0;
    OwnedFd m_descriptor;
    std::optional<DescriptorEvent> m_ended;
    std::optional<int> m_result;
};

// Starts the program and forgets it.
inline Error StartProgram(std::string_view path, const std::vector<std::string>& arguments = {}) {
    return OtherProgram().Start(path, arguments);
}

}  // namespace platform
