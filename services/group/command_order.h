// What one sign was told, by whichever of its groups. It ends up as if all commands had come in the order in which they
// were given, though the network brings some late, and some have to wait for the sign service.
#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <string>
#include <vector>

#include "services/group/kept_file.h"
#include "services/group/wire/frame.h"
#include "services/group/wire/transport.h"

namespace groupservice {

class CommandOrder {
public:
    struct Command {
        std::string message = {};
        uint32_t sender = 0;
        uint16_t number = 0;  // of the message
        uint16_t group = 0;   // its port
        int64_t came = 0;     // a moment of the counter
        Moment asked = {};    // another, when somebody asked for it
        enum { Waits, Done, Failed, Missed } state = Waits;
        bool isAnswered = false;
        bool isPostponed = false;  // its sender knows that it is done later
        bool isKept = false;       // from before a restart

        CGsFramePacket Frame() const { return *CGsFramePacket::Read(message); }
    };

    void Take(const IncomingMessage& message, uint16_t group);

    // What is to be done next, of all that can be done by now; null when nothing is.
    Command* Next(const std::function<bool(const Command& command)>& canBeDone);
    void NoteEnd(Command& command, bool isDone);
    void TryAgain(const std::function<bool(const Command& command)>& canBeDone);  // what failed, unless it has an end

    // Once nothing is to be done: those without an answer that are as good as done, since a newer one was.
    std::vector<Command> TakeReplaced();

    // The sign service is away for long. Gives those that wait for it, each once. What has an end is not done later.
    std::vector<Command> Postpone();
    bool IsWaiting() const;
    void EndGroup(uint16_t group);  // forgets what waits

    // What is done, for after a restart of the computer. False where it can't be read.
    void Write(platform::ByteWriter& to) const;
    bool Read(platform::ByteReader& from);

private:
    using Commands = std::list<Command>;
    bool IsReplaced(Commands::const_iterator at) const;

    Commands m_commands;  // as they were given, without those of which nothing is left
};

}  // namespace groupservice
