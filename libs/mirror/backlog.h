// What a mirror of folders has still to look at, and what it has told of it.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "libs/mirror/worker.h"
#include "platform/base/error.h"
#include "platform/base/text.h"
#include "platform/time/clock.h"

namespace mirror {

// Of entries, below the folders of the two sides.
using Names = std::set<std::string, platform::LessNoCase>;

// When to try again what was refused: after five seconds, and after twice as long each time, up to a minute.
class Retry {
public:
    bool IsDue() const { return platform::Ticks() >= m_due; }
    void Reset() { m_pause = m_due = 0; }  // it is due then
    void PutOff();

private:
    int64_t m_pause = 0;
    int64_t m_due = 0;
};

struct Backlog {
    explicit Backlog(CLxMirrorWorker& mirror) : m_mirror(mirror) {}

    bool isBehind = true;      // a change was missed, so that the next pass goes through everything
    bool isFollowing = false;  // there will be a next pass
    Names changes;             // that it looks at
    Names unsettled;           // what was being written, and should be tried soon
    Names again;               // what could not be copied or deleted, and waits
    Retry retry;               // of that

    // It is tried again, but why it failed is told once, until that is settled.
    void Refuse(const std::string& name, platform::Error error, const std::string& text);
    bool TellOnce(const std::string& name, platform::Error error, const std::string& text);
    void Settle(const std::string& name) { m_refused.erase(name); }
    void Settle(platform::Error error);  // for all names

private:
    CLxMirrorWorker& m_mirror;
    std::map<std::string, platform::Error, platform::LessNoCase> m_refused;  // for what, as was told
};

}  // namespace mirror
