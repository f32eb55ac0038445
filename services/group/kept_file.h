// A file that outlasts the service and the computer's power.
#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "platform/base/bytes.h"
#include "platform/base/error.h"

namespace groupservice {

class KeptFile {
public:
    // Tells what happens if it can't be read or written, and why.
    using Tell = std::function<void(const std::string& text)>;

    // Gives what it has, nothing when it is missing. Without that nothing is kept.
    std::string Open(std::string path, std::string whatMayHappen, Tell tell);

    // Nobody who changes something waits for the disk: it is written later. Where that fails, for lack of room, say,
    // the changes are still there for the next time.
    void Change() { m_hasChanges = true; }
    bool TakeChanges() { return m_hasChanges.exchange(false); }
    bool Write(std::string_view bytes);

private:
    void TellOf(platform::Error error) const;

    std::string m_path;
    std::string m_whatMayHappen;
    Tell m_tell;
    platform::Error m_failure;  // of the last attempt to write; the same one is told once
    std::atomic<bool> m_hasChanges = false;
};

// A moment of the counter. Since that begins anew with the computer, one from before a restart is known by the clock,
// and moves with it: in many a computer the clock stands still while the power is off, until a time server sets it.
class Moment {
public:
    Moment(int64_t moment = 0) : m_moment(moment) {}
    static Moment OfClock(int64_t fileTime);
    operator int64_t() const;

private:
    int64_t m_moment;  // by the clock a file time
    bool m_isOfClock = false;
};

// Moments as times, and texts behind their lengths
void WriteMoment(platform::ByteWriter& to, int64_t moment);
Moment ReadMoment(platform::ByteReader& from);
void WriteText(platform::ByteWriter& to, std::string_view text);
std::string ReadText(platform::ByteReader& from);

}  // namespace groupservice
