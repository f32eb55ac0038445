// A group of signs on one of its computers. What is asked of it here goes to all computers of the group; each does it
// on its own signs and answers for every one of them. The answers stand in the log.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "common/sign_groups.h"
#include "libs/facades/sign_service.h"
#include "services/group/files/outgoing_files.h"
#include "services/group/group_computer.h"
#include "services/group/roster.h"
#include "services/group/stack.h"

namespace groupservice {

struct GroupOrigin {
    uint32_t server = 0;  // this computer, or the one that invited it; members obey nobody else
    uint32_t multicast = 0;
    int32_t id = -1;                    // in the grouping database of the server, for itself; -1 for others
    std::vector<GroupSign> signs = {};  // all of them, for the server
};

class CGsGroup final : public CGsStack {
public:
    CGsGroup(GroupComputer& computer, uint16_t port, std::unique_ptr<GroupSocket> socket, LX_GROUP_MODE mode,
             const GroupOrigin& origin, int row);
    ~CGsGroup() override;

    void Stop();  // from then on nothing is sent and nobody waits

    int32_t GetGroupId() const { return m_id; }
    LX_GROUP_MODE GetMode() const { return m_mode; }
    void SetMode(LX_GROUP_MODE mode);
    bool IsServer() const { return m_mode != LX_GROUP_CLIENT; }
    bool IsClient() const { return m_mode != LX_GROUP_SERVER; }

    uint32_t Server() const { return m_computer.network.ComputerAt(m_server); }

    void AddSign(std::string_view sign);  // of this computer
    bool HasSign(std::string_view sign);
    std::vector<std::string> GetSignList();

    // --- On the server
    void SetInvited() { m_isInvited = true; }  // its members have been
    bool IsConnected() const { return m_isInvited && !m_isContested; }
    const Roster& Signs() const { return m_roster; }
    bool HasSignsAt(uint32_t host);  // which may have turned out to be another address of a member
    std::set<uint32_t> Missing();    // computers that don't answer
    void LogMissing(std::string_view what);

    // What did not do what it was told last or is not there, after waiting for answers.
    std::vector<Roster::Failure> Failures(int milliseconds);

    void Probe();                                       // finds out who is there
    std::set<uint32_t> TakeIntruders();                 // computers that answer without belonging to it
    bool IsContested() const { return m_isContested; }  // another server has a group at the same port

    // --- For all members: parameters as libs/groupclient/groupclient.h has them. False when it could not be sent.
    bool BlankSign() { return Tell(kBlankSign); }
    bool StopSequence() { return Tell(kStopSequence); }
    bool DimSign(int32_t mode, int32_t level);
    bool PlaySequence(int32_t mode, int32_t count, std::string_view library, std::string_view file);
    bool SelectFrame(int32_t frame);
    bool PlaySchedule(std::string_view library, std::string_view file);
    bool EndSchedule() { return Tell(kEndSchedule); }
    bool SetWindowState(int32_t window, int32_t open, int32_t row, int32_t column);
    bool SendRealTimeData(int32_t input, std::string_view data, int32_t offset);
    bool SetSystemTime(const std::array<uint16_t, 8>& time);  // as kSetSystemTime has it

    int32_t SendFiles(std::string_view files, uint32_t flags) { return m_outgoing.SendFiles(files, flags); }
    bool CancelSendFiles(int32_t slot) { return m_outgoing.CancelSendFiles(slot); }
    std::string GetFileStatus(std::string_view files, uint32_t flags, size_t room);

private:
    bool Tell(GroupCommand command, std::string_view payload = {});  // all signs

    bool Knows(const CGsPacket& packet, uint32_t sender) override;
    void Do(const CGsFramePacket& frame, const IncomingMessage& message) override;
    int TimeToLook() override;
    void LookAround() override;
    void Log(std::string_view text) override;

    // The sign service may be starting again, after an update for one. Then it is asked once more.
    std::optional<std::string> PathInLibrary(const std::string& sign, const std::string& library,
                                             const std::string& file);
    bool AwaitSignService();

    void Respond(uint32_t host, uint8_t command, uint32_t transfer, const Outcome& outcome, std::string_view sign = {},
                 int64_t asked = platform::Ticks());
    void LogCommand(uint8_t command, uint32_t sender, const std::string& more = {});

    void TellSigns(uint8_t command, const IncomingMessage& message);
    std::string Obey();  // gives the text of the last answer

    // The message with all of the data, once its last piece has come
    std::optional<IncomingMessage> TakeRealTimeData(const IncomingMessage& message, platform::ByteReader& payload);
    void TakeResponse(const IncomingMessage& message, platform::ByteReader& payload);

    // The file's place on this computer, or why it has none.
    std::optional<std::string> PathOf(const FileName& name, bool asPath, Outcome& outcome);
    void TakeFile(const IncomingMessage& message, platform::ByteReader& payload);
    void TakeFileData(uint32_t sender, platform::ByteReader& payload);
    void TakeFileCancel(uint32_t sender, platform::ByteReader& payload);
    void TakeFileStatusQuery(uint32_t sender, platform::ByteReader& payload);
    void TakeFileStatus(uint32_t sender, platform::ByteReader& payload);
    void NoteFileAnswer(std::string_view line);  // none where a member refuses to tell

    const int32_t m_id;
    const uint32_t m_server;
    std::atomic<LX_GROUP_MODE> m_mode;

    platform::Lock m_lock;
    std::vector<std::string> m_signs;
    std::set<uint32_t> m_intruders;

    struct FileAnswers {
        size_t count = 0;
        std::string lines = {};  // one for each, but for refusals
    };
    platform::Lock m_asking;                   // one question at a time
    std::optional<FileAnswers> m_fileAnswers;  // while they are awaited
    platform::Event m_fileAnswered{platform::Event::Auto};

    Roster m_roster;
    std::atomic<bool> m_isInvited = false;
    std::atomic<bool> m_isContested = false;

    std::atomic<uint16_t> m_dataCount = 0;
    OutgoingFiles m_outgoing;

    // Of the thread that does what messages say
    struct RealTimeData {
        std::map<int16_t, std::string> pieces;  // by the distance of their messages from that of the first one
        uint16_t first = 0;
        size_t size = 0;
    };
    CLxCmnSS m_service;
    bool m_isServiceGone = false;                                  // nobody waits for it again
    std::map<std::pair<uint32_t, uint16_t>, RealTimeData> m_data;  // by sender and its number
};

}  // namespace groupservice
