// Sends files to all members of a group, up to ten lists of them at a time. A file is announced, the members have some
// seconds to say what they need, and then it goes out in pieces.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace groupservice {

class CGsStack;

enum SendFlags : uint32_t {
    kSendAlways = 1,      // also where the member's copy is as new
    kSendToSamePath = 2,  // as on this computer, not to the library of the member's sign
};

class OutgoingFiles {
public:
    // Transfers are numbered for the whole computer.
    OutgoingFiles(CGsStack& group, std::atomic<uint16_t>& transferCount)
        : m_group(group), m_transferCount(transferCount) {}
    ~OutgoingFiles() { Stop(); }
    OutgoingFiles(const OutgoingFiles&) = delete;
    OutgoingFiles& operator=(const OutgoingFiles&) = delete;

    // Paths with tabs between them. The slot to cancel them by; -1 when there are none, or all slots are taken.
    int32_t SendFiles(std::string_view files, uint32_t flags);
    bool CancelSendFiles(int32_t slot);
    void WaitOn(uint16_t transfer);  // a member has declined, others may still answer
    void Stop();

private:
    struct Slot {
        bool isBusy = false;
        std::atomic<uint16_t> transfer = 0;
        platform::Event cancel;
        platform::Event answered{platform::Event::Auto};
        platform::Thread thread;
    };

    void Run(Slot& slot, const std::vector<std::string>& paths, uint16_t transfer, uint32_t flags);
    bool SendOne(Slot& slot, const std::string& path, uint32_t flags);  // false when it was cancelled
    uint32_t NumberOf(const Slot& slot) const { return static_cast<uint32_t>(&slot - m_slots.data()); }

    CGsStack& m_group;
    std::atomic<uint16_t>& m_transferCount;
    platform::Lock m_lock;
    bool m_isStopping = false;
    std::array<Slot, 10> m_slots;
};

// How messages name a file: its library and its own name, or its path in place of both, in capitals.
struct FileName {
    std::string library;
    std::string file;
};
FileName NameOfFile(std::string_view path, bool asPath);

}  // namespace groupservice
