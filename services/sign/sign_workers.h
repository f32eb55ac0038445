// Two small threads of each sign: one reads the photocell and tells when the sign has to be dimmed anew, one runs the
// commands of a sequence at the moment at which their frame is shown.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "platform/time/thread.h"

namespace signservice {

class CSign;

class SignWorkers {
public:
    explicit SignWorkers(CSign& sign) : m_sign(sign) {}

    bool Start();  // the threads wait for Resume; false when there can be none
    void Resume();
    bool Wait(int milliseconds);

    // Commands run one after another, none before those that were added earlier. Where too many wait, it is left out.
    void AddTimedCommand(int64_t due, std::string_view commandLine);
    void TakeBackCommands();  // whose frame has not come, and will not
    void DropCommands();      // all that wait, maybe for a slow one: they would undo what a person orders

private:
    struct TimedCommand {
        int64_t due;  // a moment of the clock's counter
        std::string line;
    };

    void PhotocellThread();
    void ReadPhotocell();
    void RunCommandThread();
    int64_t RunDueCommands();  // gives the moment of the next

    CSign& m_sign;
    bool m_hasReading = false;  // of the photocell, so far
    platform::Event m_commandAdded;
    platform::Guarded<std::deque<TimedCommand>> m_commands;
    platform::Thread m_photocell;
    platform::Thread m_runCommand;
};

}  // namespace signservice
