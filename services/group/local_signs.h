// The signs of this computer, as far as groups command them. All groups share them: a sign may belong to several.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/time/lock.h"
#include "services/group/command_order.h"
#include "services/group/kept_file.h"

namespace groupservice {

// How something ended on a sign or a computer.
struct Outcome {
    uint32_t status = 0;  // of kGroupStatusTexts
    std::string text = {};
};
Outcome OutcomeOf(uint32_t status);
Outcome FailureOf(const CLxCmnSS& signService);  // with its reason

class IncomingFiles;

class LocalSigns {
public:
    LocalSigns(const std::function<bool(int64_t fileTime)>& setClock, IncomingFiles& files)
        : m_setClock(setClock), m_files(files) {}

    // What the signs have done stands in the file from now on, whenever it is saved: who tells them late what somebody
    // asked for before that finds out. What the file has already counts.
    void KeepIn(const std::string& path, const KeptFile::Tell& tell = {});
    void Save();

    // Live data and the time are for the whole computer: for the sign without a name. `group` is the port where the
    // command came.
    void Tell(const std::string& sign, const IncomingMessage& command, uint16_t group);

    // Does what is to be done, as far as the sign service is there and no file to play is still coming. What has to
    // wait longer than ten seconds is done as soon as it can be; its sender hears of both.
    void Obey();
    bool IsWaiting(uint16_t group);  // for the sign service or a file, or for the group to take its answers

    // A file has come that somebody asked for at that moment. Signs that were told since to play it, and lacked it, do.
    void TakeFile(const std::string& path, int64_t asked);

    struct Answer {
        uint16_t group = 0;
        uint32_t host = 0;
        uint8_t command = 0;
        std::string sign = {};
        Outcome outcome = {};
        int64_t asked = 0;  // the moment when somebody asked for it
    };
    std::vector<Answer> TakeAnswers(uint16_t group);

    void EndGroup(uint16_t group);  // what still waits is not done any more

private:
    using Command = CommandOrder::Command;

    bool Obey(const std::string& sign, CommandOrder& order);  // false when it needs the service, which is not there
    // Something newer than a command that comes late counts.
    bool IsOutdated(const std::string& sign, const Command& command);
    enum Matter { Playing, Schedule, Dimming };
    bool IsToldSince(const std::string& sign, Matter matter, const Command& command);  // by others
    bool HasScheduleShownSince(const std::string& sign, const Command& command);
    std::optional<std::string> FileToPlay(const std::string& sign, const Command& command);
    bool AwaitsFile(const std::string& sign, const Command& command);
    bool IsAnyWaiting() const;
    void Postpone();
    void AnswerTo(const Command& command, const std::string& sign, Outcome outcome);

    Outcome Do(const std::string& sign, const Command& command);
    Outcome Play(const std::string& sign, platform::ByteReader& payload,
                 const std::function<bool(const std::string& path)>& play);

    const std::function<bool(int64_t fileTime)>& m_setClock;
    IncomingFiles& m_files;
    platform::Lock m_lock;
    CLxCmnSS m_service;
    int64_t m_waitingSince = 0;                                          // 0 while nothing has to wait
    CommandOrder m_clock;                                                // does not need it
    std::map<std::string, CommandOrder, platform::LessNoCase> m_orders;  // by sign
    std::vector<Answer> m_answers;
    KeptFile m_file;
};

}  // namespace groupservice
