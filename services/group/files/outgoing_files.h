// Sends files to all members of a group, up to ten lists of them at a time. A file is announced, the members say
// whether they need it, and then it goes out in pieces. Members that come late, or lose their power meanwhile, get it
// in another round, which is for them alone.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/base/error.h"
#include "platform/time/clock.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/group/files/offered_files.h"

namespace groupservice {

class CGsStack;
class Roster;

enum SendFlags : uint32_t {
    kSendAlways = 1,      // also where the member's copy is as new
    kSendToSamePath = 2,  // as on this computer, not to the library of the member's sign
};

// How messages name a file: its library and its own name, or its path in place of both.
struct FileName {
    std::string library;
    std::string file;
};
FileName NameOfFile(std::string_view path, bool asPath);

class OutgoingFiles {
public:
    // Transfers are numbered for the whole computer.
    OutgoingFiles(CGsStack& group, const Roster& signs, std::atomic<uint16_t>& transferCount, OfferedFiles& offered)
        : m_group(group), m_signs(signs), m_transferCount(transferCount), m_offered(offered) {}
    ~OutgoingFiles() { Stop(); }
    OutgoingFiles(const OutgoingFiles&) = delete;
    OutgoingFiles& operator=(const OutgoingFiles&) = delete;

    // Paths with tabs between them. The slot to cancel them by; -1 when there are none, or all slots are taken.
    int32_t SendFiles(std::string_view files, uint32_t flags);
    bool CancelSendFiles(int32_t slot);

    // To the announcement of a file, or later. A refusal has a reason, which stays until the member takes the file.
    void TakeAnswer(uint16_t transfer, uint32_t member, uint32_t status, const std::string& text);
    std::string RefusalOf(uint32_t member, const std::string& file);

    void Stop();

private:
    struct Sent {
        std::string path;
        uint32_t flags = 0;
        uint16_t transfer = 0;
        int64_t asked = 0;  // the moment when somebody asked for it
        FileVersion version = {};
        std::map<uint32_t, std::optional<bool>> members = {};  // to whom it is announced, and whether they want it

        FileName Name() const { return NameOfFile(path, flags & kSendToSamePath); }
    };
    struct Slot {
        bool isBusy = false;
        std::vector<Sent> files;
        platform::Event cancel;
        platform::Event answered{platform::Event::Auto};
        uint16_t message = 0;  // the last one
        platform::Thread thread;
    };

    void Run(Slot& slot);
    platform::Error SendOne(Slot& slot, Sent& sent, const std::vector<uint32_t>& newcomers);
    bool Announce(Slot& slot, Sent& sent, const std::vector<uint32_t>& newcomers);
    bool IsLastFor(uint32_t host, const Sent& sent);  // of the versions that any group sends there
    std::vector<uint32_t> MembersThat(const Sent& sent, bool (*isIt)(std::optional<bool> isWanted));
    void AwaitMembers(Slot& slot, const std::map<uint32_t, int64_t>& members);
    uint32_t NumberOf(const Slot& slot) const { return static_cast<uint32_t>(&slot - m_slots.data()); }

    CGsStack& m_group;
    const Roster& m_signs;
    const int64_t m_started = platform::Ticks();
    std::atomic<uint16_t>& m_transferCount;
    OfferedFiles& m_offered;
    platform::Lock m_lock;
    bool m_isStopping = false;
    std::array<Slot, 10> m_slots;
    std::map<std::pair<uint32_t, std::string>, std::string> m_refusals;  // by member and file
};

}  // namespace groupservice
