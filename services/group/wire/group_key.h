// The key with which computers call each other, as far as groups need it: whoever lacks it takes no part in them. Where
// there is none, anybody does.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "platform/link/machines.h"
#include "platform/time/lock.h"

namespace groupservice {

class GroupKey {
public:
    using ReadFile = std::function<std::optional<platform::CallKey>(std::string* refusal)>;
    using Tell = std::function<void(const std::string& text)>;  // to whoever looks after the computer

    explicit GroupKey(Tell tell = {}, ReadFile read = platform::ReadCallKey)
        : m_read(std::move(read)), m_tell(std::move(tell)) {}

    // For seals. A new file counts after a second. One that cannot be used stands for a key that nobody else has.
    std::optional<platform::CallKey> Get();

    void TellRefused(uint32_t host);  // once an hour for each

private:
    enum State { Unknown, Missing, Unusable, Usable };

    void LookAtFile();

    const ReadFile m_read;
    const Tell m_tell;
    platform::Lock m_lock;
    State m_state = Unknown;
    std::optional<platform::CallKey> m_key;
    int64_t m_nextLook = 0;
    std::map<uint32_t, int64_t> m_refused;  // by their addresses, until when nothing is told of them
};

}  // namespace groupservice
