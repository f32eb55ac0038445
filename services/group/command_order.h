// Sees to it that signs end up as if the commands of their group had come in the order in which they were given, though
// the network brings some late: those that it had lost, and that came again.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "services/group/wire/frame.h"
#include "services/group/wire/transport.h"

namespace groupservice {

class CommandOrder {
public:
    // False for messages that count whenever they come: files, and pieces of long data.
    static bool IsFor(const CGsFramePacket& frame);

    // What is to be done now that this message has come: what it says, and after a late one the newer ones again that
    // it may undo. Nothing when they leave nothing of it.
    std::vector<std::string> Take(const IncomingMessage& message);

    // Not every sign did what the last one said, so it may leave something of those before it.
    void NoteFailure();

    std::vector<std::string> WhatIsLeft();  // of all that was taken, in the order in which it was given

private:
    struct Command {
        std::string message;
        uint16_t number = 0;
        bool hasFailed = false;

        bool IsNewerThan(const Command& other) const;
    };

    static CGsFramePacket FrameOf(const Command& command);
    bool IsLate(const IncomingMessage& message) const;
    void ForgetUndone();

    std::deque<Command> m_commands;  // as they were given, without those of which nothing is left
    size_t m_last = 0;               // the one that came last
    uint32_t m_sender = 0;
    uint16_t m_newest = 0;  // its number
    int64_t m_came = 0;     // when it did
};

}  // namespace groupservice
