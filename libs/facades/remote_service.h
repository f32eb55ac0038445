// The way of every program to the remote service of this computer, which reaches the sign services of other sites.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/remoteclient/remoteclient.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/named.h"
#include "platform/time/thread.h"

// A process has one connection and one lock for it. Windows ask through libs/asking/ask_service.h.
class CLxCmnRS {
public:
    CLxCmnRS() = default;
    CLxCmnRS(const CLxCmnRS&) = delete;
    CLxCmnRS& operator=(const CLxCmnRS&) = delete;

    static platform::Lock m_cs;

    // What went wrong in the last operation, for the user to read; empty when nothing did.
    std::string GetLastError() const;

    bool GetChangeFlag(int32_t& changes);  // a counter that moves when one of the lists changes

    // They add to the lists: phone-book entries that are connected, and sign services that are reached over them.
    bool GetConnectedPhoneEntries(std::vector<std::string>& entries);
    bool GetRemoteServices(std::vector<std::string>& services);

    // Has a download list carried out at that local time, with the numbers that lxrsAddDownLoadEvent takes.
    [[nodiscard]] bool AddDownLoadEvent(std::string_view list, int32_t time, int32_t date);

private:
    template <class Call>
    bool Ask(const Call& call, const char* failure);
    template <class Procedure>
    bool AddList(const Procedure& procedure, const char* failure, std::vector<std::string>& list);

    std::string m_strLastError;
};

// Tells its owner when the lists of the remote service change. The owner is told in another thread, and must not wait
// for its own there: it posts itself a message.
class CLxCmnRemoteThread {
public:
    CLxCmnRemoteThread() = default;
    ~CLxCmnRemoteThread() { m_stop.Set(); }
    CLxCmnRemoteThread(const CLxCmnRemoteThread&) = delete;
    CLxCmnRemoteThread& operator=(const CLxCmnRemoteThread&) = delete;

    bool Initialize(std::function<void()> changed);  // once; false when the service cannot be heard

private:
    platform::Event m_stop;
    std::optional<platform::NamedEvent> m_event;
    platform::Thread m_thread;
};
