// What a sign remembers over a power failure: values below its own key of the settings.
//
// Whoever changes something notes its new values in the same moment, under the sign's lock, and has them stored without
// it. So the settings end up with what was asked for last, however many ask at once.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/store/settings.h"
#include "platform/time/lock.h"
#include "services/sign/play_state.h"

namespace signservice {

class SignEventLog;

class StoredState {
public:
    explicit StoredState(SignEventLog& log) : m_log(log) {}

    void SetSign(std::string_view name) { m_sign = name; }  // previews have no key, and so store nothing

    // An order outlives a power failure from the end of Write on, what changes all the time a little later.
    void Note(std::initializer_list<platform::Setting> values, platform::OnDisk when = platform::OnDisk::Now);

    void NoteSequence(std::string_view file, uint32_t mode, uint32_t value);
    void NoteEnd(uint32_t request);  // nothing plays but the default sequence, or not even that: LX_PLAY_STOP or _BLANK
    void NoteChosen(const ChosenPlay& chosen);

    ChosenPlay ReadChosen() const;
    std::string ReadText(const char* name) const;  // empty when there is none

    // Everything that was noted before is in the settings when this returns. False when the disk doesn't take it: the
    // values stay noted for the next call, and until then that is the sign's fault.
    bool Write();

private:
    SignEventLog& m_log;
    std::string m_sign;
    platform::Lock m_writing;  // before m_lock
    bool m_isOnDisk = false;   // what stands in the settings
    platform::Lock m_lock;
    platform::OnDisk m_when = platform::OnDisk::Now;  // for all that is noted: at first, to see whether it can be
    std::vector<platform::Setting> m_noted;           // one of each name
};

}  // namespace signservice
