// Doing what commands say, in the same way wherever they stand. Outside the sign service:
//
//     CLxCmnSS services;
//     commands::SignServices signs(services);
//     if (!signs.Run(commands::Parse(Dialect::Script, line))) … services.GetLastError() …
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "libs/commands/commands.h"

class CLxCmnSS;

namespace commands {

// Something that single commands can be given to.
class Target {
public:
    // Gets valid commands only, and none that stands for several. False when it failed, or cannot be done here.
    virtual bool Do(const Command& command) = 0;

    // Lines for the video unit of the command's sign, to be sent one by one.
    virtual bool SendToVideoUnit(const Command& command, const std::vector<std::string>& lines) = 0;

protected:
    ~Target() = default;
};

// False when the command is at fault, when the settings or the file that it names are missing, and when the target
// failed. What only scripts or the capture service know how to do fails, too: look for it first.
bool Run(const Command& command, Target& target);

// Runs commands on the sign services of this computer and of others.
class SignServices final : private Target {
public:
    explicit SignServices(CLxCmnSS& services) : m_services(services) {}

    bool Run(const Command& command);

    // From which "SelectFrame" steps on: the last one selected, or the count of a sequence. Scripts hand it on to the
    // next; while it is 0, the sign is asked.
    int32_t Frame() const { return m_frame; }
    void SetFrame(int32_t frame) { m_frame = frame; }

private:
    bool Do(const Command& command) override;
    bool SendToVideoUnit(const Command& command, const std::vector<std::string>& lines) override;

    bool SelectFrame(const Command& command);

    CLxCmnSS& m_services;
    int32_t m_frame = 0;
};

}  // namespace commands
