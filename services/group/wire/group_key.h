// The key with which computers call each other, as far as groups need it: whoever lacks it takes no part in them. Where
// there is none, anybody does.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/link/machines.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace groupservice {

// Whoever asks waits neither for the file nor for whoever is told: a thread of its own does.
class GroupKey {
public:
    using ReadFile = std::function<std::optional<platform::CallKey>(std::string* refusal)>;
    using Tell = std::function<void(const std::string& text)>;  // to whoever looks after the computer

    explicit GroupKey(Tell tell = {}, ReadFile read = platform::ReadCallKey);
    ~GroupKey();

    // For seals. A new file counts after a second. One that cannot be used stands for a key that nobody else has.
    std::optional<platform::CallKey> Get() const;

    void TellRefused(uint32_t host);  // once an hour for each

private:
    enum State { Unknown, Missing, Unusable, Usable };

    void Run();
    void LookAtFile();

    const ReadFile m_read;
    const Tell m_tell;
    State m_state = Unknown;

    mutable platform::Lock m_lock;
    std::optional<platform::CallKey> m_key;
    std::map<uint32_t, int64_t> m_refused;  // by their addresses, until when nothing is told of them
    std::vector<std::string> m_news;        // to be told
    platform::Event m_hasNews{platform::Event::Auto};
    platform::Event m_stop;
    platform::Thread m_thread;
};

}  // namespace groupservice
