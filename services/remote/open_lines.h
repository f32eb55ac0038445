// Follows the lines to other sites that are open, whoever dialled, and knows which sign services are reached over them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "libs/remoteclient/remoteclient.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/named.h"
#include "platform/time/thread.h"

namespace remoteservice {

inline constexpr char kLocalNetwork[] = "Local Network";  // what is reached without dialling

class OpenLines {
public:
    OpenLines() = default;
    ~OpenLines() { Stop(); }
    OpenLines(const OpenLines&) = delete;
    OpenLines& operator=(const OpenLines&) = delete;

    void Start(platform::Priority priority);
    bool Stop(int milliseconds = platform::kForever);  // false when it takes longer

    // As it was at the last change.
    struct Reached {
        std::vector<std::string> services = {};
        std::vector<std::string> phoneEntries = {};
        int32_t changes = 0;  // moves with each of them
    };
    Reached Now() const;

private:
    void ConnectionThread();
    void FindConnections();
    void RefreshLocalNetwork();

    mutable platform::Lock m_lock;
    Reached m_reached;

    platform::Event m_exit;
    platform::NamedEvent m_notification{remoteclient::kRemoteNotificationEvent};
    platform::Thread m_thread;
};

}  // namespace remoteservice
