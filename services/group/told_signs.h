// What the groups of this computer told the signs of all computers, as far as it still counts, and what of it they have
// done. Who was away is told again, also after a restart of this computer.
#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/time/lock.h"
#include "services/group/kept_file.h"
#include "services/group/roster.h"
#include "services/group/wire/frame.h"

namespace groupservice {

class ToldSigns {
public:
    // Members see the order of the commands by the numbers of their messages.
    ToldSigns(const GroupNetwork& network, std::atomic<uint16_t>& messageCount)
        : m_network(network), m_messageCount(messageCount) {}

    // What somebody missed stands in the file from now on, whenever it is saved. What the file has already counts.
    void KeepIn(const std::string& path, const KeptFile::Tell& tell = {});
    void Save();

    // Gives the number of the message that tells them. Groups are named by their numbers in the grouping database.
    uint16_t Tell(int32_t group, const std::vector<GroupSign>& signs, const CGsFramePacket& command);

    // `asked` is the moment when somebody asked for the command.
    void TakeAnswer(int32_t group, uint32_t host, std::string_view sign, uint8_t command, uint32_t status,
                    int64_t asked);

    // False when the sign was told something since, by whichever group, that leaves nothing of the group's last such
    // command.
    bool Counts(int32_t group, const GroupSign& sign, uint8_t command);

    // What is to be sent now to computers that missed something: as far as it still counts, in its order, with what it
    // may undo. Sequences that have ended long ago are left out. Each computer gets it once, and again when it joined
    // again before it did it.
    struct Message {
        int32_t group = 0;
        uint32_t host = 0;
        std::string bytes = {};
        uint16_t number = 0;
        int64_t asked = 0;  // a moment of the counter, when somebody asked for it
    };
    using Members = std::map<std::pair<int32_t, uint32_t>, int64_t>;  // by group and computer, when they joined
    std::vector<Message> TellAgain(const Members& members);

    void EndAnswers(int32_t group);  // none come any more, until its members have joined again
    void EndGroup(int32_t group);

private:
    struct Command {
        int64_t place = 0;  // in the order of all that was told
        int32_t group = 0;
        std::string message = {};
        Moment asked = {};  // when somebody asked for it
        int64_t told = 0;   // a moment, too, when the sign was told last
        enum { Told, ToldAgain, Postponed, Done } state = Told;

        CGsFramePacket Frame() const { return *CGsFramePacket::Read(message); }
    };
    // Of a command that arrived. Answers name no more than its kind, and when somebody asked for it.
    struct Answer {
        int64_t place = 0;
        int32_t group = 0;
        uint8_t command = 0;
        bool hasEnd = false;
        int64_t asked = 0;
        int64_t told = 0;
        bool isPostponed = false;  // a first one said that the sign will do it later
    };
    struct Sign {
        GroupSign sign;
        std::vector<Command> commands = {};  // that count, in their order
        std::deque<Answer> awaited = {};
    };

    void Await(Sign& sign, const Command& command);
    void FindComputers();  // some may turn out to be the same one
    Sign* Find(uint32_t host, std::string_view sign);

    const GroupNetwork& m_network;
    std::atomic<uint16_t>& m_messageCount;
    platform::Lock m_lock;
    std::vector<Sign> m_signs;
    int64_t m_count = 0;       // of commands
    bool m_hasMissed = false;  // anybody something, as the file has it
    KeptFile m_file;
};

}  // namespace groupservice
