/*
 * Changes are first noted in memory, one value for each name, and Write later brings them to the
 * settings. Two locks divide the work: one guards the notes and is held briefly, the other lets
 * one Write at a time reach the disk. ReadChosen turns the stored values back into what the sign
 * should play or rest in.
 */
#include "services/sign/stored_state.h"

#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "services/sign/events.h"

namespace signservice {

using platform::Guard;
using platform::OnDisk;
using platform::Setting;

namespace {

// "133983508200000000 C:\Intro.SQX". Earlier versions, to which somebody may go back for a while, store what plays, but
// no time: the one that stands there then belongs to something else. Programs that ask for the same again and again
// cost few writes.
std::string TimeOf(std::string_view file) {
    // Rounded down to a whole minute, so the same request within that minute gives the same text,
    // and Write finds it already there.
    const int64_t now = platform::FileTimeNow();
    return std::to_string(now - now % (60 * platform::kTicksPerSecond)) + ' ' + std::string(file);
}

}  // namespace

std::string StoredState::ReadText(const char* name) const {
    return platform::ReadText(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", m_sign), name)
        .value_or("");
}

ChosenPlay StoredState::ReadChosen() const {
    SignPlaySettings stored;
    CLxRegistry::GetAdvSignConfig(m_sign, stored);
    const std::string time = ReadText("Power_Fail_Time");
    ChosenPlay chosen{.restsDark = ReadText("Power_Fail_Rest") == "BLANK",
                      .since = time.ends_with(' ' + stored.powerFailSequence) ? std::atoll(time.c_str()) : 0};
    if (stored.powerFailSequence.empty()) {
        if (stored.powerFailMode == LX_PLAY_BLANK) chosen.restsDark = true;  // all that earlier versions store
        if (stored.powerFailMode == LX_PLAY_STOP) chosen.play = {.code = LX_PLAY_STOP, .isEnd = true};
    } else if (IsModeOfFiles(stored.powerFailMode)) {
        chosen.play = {.code = PlayMode(stored.powerFailMode),
                       .file = stored.powerFailSequence,
                       .value = stored.powerFailCount,
                       .isEnd = true};
    }
    return chosen;
}

void StoredState::Note(std::initializer_list<Setting> values, OnDisk when) {
    Guard guard(m_lock);
    // Once something noted has to be on disk now, a later Soon doesn't weaken that. Write takes it
    // back when nothing is left.
    if (when == OnDisk::Now) m_when = when;
    for (const Setting& value : values) {
        std::erase_if(m_noted, [&](const Setting& noted) { return noted.name == value.name; });
        m_noted.push_back(value);
    }
}

void StoredState::NoteSequence(std::string_view file, uint32_t mode, uint32_t value) {
    Note({Setting::Text("Power_Fail_Sequence", file), Setting::Number("Power_Fail_Seq_Mode", mode),
          Setting::Number("Power_Fail_Seq_Cnt", value), Setting::Text("Power_Fail_Time", TimeOf(file))});
}

// What the sign rests in stays noted beneath what it plays then.
void StoredState::NoteEnd(uint32_t request) {
    const bool isDark = request == LX_PLAY_BLANK;  // so nothing is left that a schedule could end
    Note({Setting::Text("Power_Fail_Sequence", ""), Setting::Number("Power_Fail_Seq_Mode", request),
          Setting::Text("Power_Fail_Rest", isDark ? "BLANK" : ""),
          Setting::Text("Power_Fail_Time", isDark ? "" : TimeOf({}))});
}

void StoredState::NoteChosen(const ChosenPlay& chosen) {
    // NoteEnd has to come first: it empties the sequence, which NoteSequence then fills in,
    // leaving Power_Fail_Rest as it is. The other way round the file would be lost.
    NoteEnd(chosen.restsDark ? LX_PLAY_BLANK : LX_PLAY_STOP);
    if (!chosen.play.file.empty()) NoteSequence(chosen.play.file, chosen.play.code, chosen.play.value);
}

// What stands there already costs no write.
bool StoredState::Write() {
    // Held from the copy to the end, so that an older set of values can't be written over a newer
    // one.
    Guard writing(m_writing);
    std::vector<Setting> values;
    OnDisk when;
    {
        Guard guard(m_lock);
        // Copied rather than moved, so the values are still noted if the write fails.
        values = m_noted;
        when = m_when;
    }
    // m_when begins as Now, so the first call goes on even with nothing noted and tries the disk.
    if (values.empty() && when == OnDisk::Soon) return true;
    auto key = platform::SettingsKey::Open(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", m_sign));
    const auto stands = [&](const Setting& value) { return key->Get(value.name) == value; };
    // A sign without a key is an error only if the key above it can't be opened either. Otherwise
    // it simply has nowhere to store, and its notes are dropped as done.
    const bool areDamaged =
        !key && !platform::SettingsKey::Open(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs"));
    // Equal values are enough for Soon, but for Now they must also be known to be on disk.
    const bool isDone = !key || (std::ranges::all_of(values, stands) && (m_isOnDisk || when == OnDisk::Soon));
    const platform::Error error = areDamaged ? platform::kErrorInvalidData : isDone ? 0 : key->Set(values, when);
    if (error) {
        m_log.SetFault(m_sign, SignFault::Orders,
                       "Orders cannot be stored yet, so a restart would undo them. " + platform::ErrorSentence(error));
        return false;
    }
    m_log.EndFault(m_sign, SignFault::Orders);
    if (!isDone) m_isOnDisk = when == OnDisk::Now;
    Guard guard(m_lock);
    // A value noted anew during the write differs from the copy, so it stays for the next call.
    std::erase_if(m_noted, [&](const Setting& noted) { return std::ranges::find(values, noted) != values.end(); });
    if (m_noted.empty()) m_when = OnDisk::Soon;
    return true;
}

}  // namespace signservice
