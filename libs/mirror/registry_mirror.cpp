/*
 * Copies the values of a registry key, and with MIRROR_RECURSIVE the keys below it, to another key
 * that may be on another computer. Prepare checks both keys and makes a first pass; Follow repeats
 * the pass after a change or a timeout. In a pass CopyKey descends through the keys, makes missing
 * ones and has CopyValues write what differs; nothing that the source lacks is removed. m_failure
 * keeps the last error between passes, so that a lasting one is told once.
 */
#include "libs/mirror/registry_mirror.h"

#include <algorithm>
#include <map>
#include <utility>

#include "platform/base/text.h"
#include "platform/store/settings_watch.h"

namespace mirror {

namespace {

using platform::EqualNoCase;
using platform::Format;
using platform::Setting;
using platform::SettingType;

constexpr int kTryAgain = 5'000;       // milliseconds, while the other computer cannot be reached
constexpr int kLookAgain = 3'600'000;  // whether it still has them: it may have gone back to a backup

// Keys that hold other kinds of values, too, are left alone.
bool AreMirrored(const std::vector<Setting>& values) {
    // One value without a name or of another type is enough to leave out all values of the key. A
    // key without values passes.
    return std::ranges::all_of(values, [](const Setting& value) {
        return !value.name.empty() && (value.type == SettingType::Text || value.type == SettingType::Number ||
                                       value.type == SettingType::Binary);
    });
}

std::string NumberText(const Setting& value) {
    // The number is shown without and with a sign: 4294967295 becomes "0xFFFFFFFF (-1)".
    const uint32_t number = value.ToNumber().value_or(0);
    return Format("0x%08X (%d)", number, static_cast<int>(number));
}

std::string TextOf(const Setting& value) {
    return "\"" + value.ToText().value_or("") + "\"";
}

// A number "Size" that goes from 1 to 2 gives "Size  Changed from 0x00000001 (1)  to  0x00000002
// (2)". Old and new are each worded by their own type, as the type may have changed, too.
std::string ChangeText(const Setting* old, const Setting& value) {
    const auto tell = [](const Setting& one, const char* words, const char* binary) {
        if (one.type == SettingType::Binary) return std::string(binary);
        return words + (one.type == SettingType::Number ? NumberText(one) : TextOf(one));
    };
    if (!old) return value.name + tell(value, "  Created with a value of  ", "  Created with binary data");
    return value.name + tell(*old, "  Changed from ", "  Binary data changed") +
           tell(value, "  to  ", "  to  binary data");
}

}  // namespace

// Texts that differ only in capitals count as equal, so such a change is not copied. Numbers and
// binary data have to match exactly.
bool AreEqualValues(const Setting& a, const Setting& b) {
    if (a.type != b.type || !EqualNoCase(a.name, b.name)) return false;
    return a.type == SettingType::Text ? EqualNoCase(a.data, b.data) : a.data == b.data;
}

RegistryMirror::RegistryMirror(const CLxMirrorDef& definition, const MirrorHost& host)
    : CLxMirrorWorker(definition, host),
      m_source{.machine = {}, .root = definition.sourceRoot, .path = definition.source},
      m_destination{definition.destinationMachine, definition.destinationRoot, definition.destination} {}

// Ends the work here and not in the base class, whose destructor runs only after m_source and
// m_destination are gone.
RegistryMirror::~RegistryMirror() {
    Stop();
    Wait();
}

// A source that cannot be read ends the mirror, and so does a destination key that does not exist.
// Any other error there is taken for a computer that is away: it is told, but the result is true,
// and Follow goes on trying.
bool RegistryMirror::Prepare() {
    platform::KeyContents contents;
    if (const platform::Error error = ReadKey(m_source, contents))
        return Fail(Format("Invalid Source Key  ( Error Code:%d )", static_cast<int>(error)));
    if ((m_failure = ReadKey(m_destination, contents))) {
        const bool isAway = m_failure != platform::kErrorFileNotFound;
        const std::string advice = isAway ? "Is " + m_destination.machine + " on, with the same key for calls?"
                                          : "There is no such key. Choose one that is there.";
        Fail(Format("Invalid Destination Key  ( Error Code:%d )\n%s", static_cast<int>(m_failure), advice.c_str()));
        return isAway;
    }
    // The result is not needed, as Follow begins with a pass of its own.
    CopyKey(m_source, m_destination);
    return true;
}

// The watch is armed before each pass, so that no change falls in between; the first pass was made without one.
void RegistryMirror::Follow() {
    const auto source = PlaceOf(m_source);
    platform::SettingsWatch watch(source->hive, source->path, m_definition.Has(MIRROR_RECURSIVE));
    bool isDone;
    // Ends when m_stop is signalled, the first in the list, for which WaitAny gives 0. A change or
    // the end of the time leads to another pass.
    do {
        watch.Arm();
        isDone = CopyKey(m_source, m_destination);
        // Clears the error while asking for it, so the recovery is told once and not after each
        // good pass.
        if (isDone && std::exchange(m_failure, 0)) LogNamed(LogKind::State, "Mirror execution is resumed.");
    } while (platform::WaitAny({&m_stop, &watch.Changed()}, isDone ? kLookAgain : kTryAgain) != 0);
}

// False means that it is worth trying again in 5 seconds, true that the next look may wait for a
// change or an hour. So a source that cannot be read and a destination key that is missing both
// give true.
bool RegistryMirror::CopyKey(const Key& source, const Key& destination) {
    platform::KeyContents from, to;
    if (ReadKey(source, from)) return true;
    if (const platform::Error error = ReadKey(destination, to)) {
        TellFailure(error);
        return error == platform::kErrorFileNotFound;
    }
    if (!CopyValues(from.values, to.values, destination)) return false;
    if (!m_definition.Has(MIRROR_RECURSIVE)) return true;
    const bool isOneTree =
        IsLocalMachine(m_definition.destinationMachine) && m_definition.sourceRoot == m_definition.destinationRoot;
    bool isDone = true;
    for (const std::string& name : from.subKeys) {
        if (IsStopped()) return true;
        const Key key = source.Below(name), copy = destination.Below(name);
        // With source "A" and destination "A\Copy", the key "Copy" would be copied to
        // "A\Copy\Copy" and so on without end. With source "A\B" and destination "A", a key "B" in
        // the source would be written over the source itself.
        if (isOneTree && (EqualNoCase(key.path, m_destination.path) || EqualNoCase(copy.path, m_source.path)))
            continue;  // one of the two keys lies in the other
        const auto isName = [&](const std::string& one) { return EqualNoCase(one, name); };
        const bool isThere = std::ranges::any_of(to.subKeys, isName) || MakeKey(copy, name, destination);
        // CopyKey stands before isDone, so the remaining keys are still copied after one has
        // failed, and the failure is kept in the result.
        isDone = isThere && CopyKey(key, copy) && isDone;
    }
    return isDone;
}

bool RegistryMirror::MakeKey(const Key& key, const std::string& name, const Key& parent) {
    // Written without values, which makes just the key; CopyKey fills it afterwards.
    if (const platform::Error error = WriteKey(key, {})) {
        TellFailure(error);
        return false;
    }
    LogNamed(LogKind::KeyMade,
             Format("New Key Created --\n%s  Created in location  %s", name.c_str(), parent.path.c_str()));
    return true;
}

// A value is taken if its type is switched on or if it is listed by name. What is neither text nor
// number is binary here, since CopyValues has sent other types away before.
bool RegistryMirror::IsChosen(const Setting& value) const {
    const MirrorFlags flag = value.type == SettingType::Text     ? MIRROR_REG_STRINGS
                             : value.type == SettingType::Number ? MIRROR_REG_DWORDS
                                                                 : MIRROR_REG_BINARY;
    return m_definition.Has(flag) || std::ranges::any_of(m_definition.valueNames, [&](const std::string& name) {
               return EqualNoCase(name, value.name);
           });
}

// Once, however often it is tried again.
void RegistryMirror::TellFailure(platform::Error error) {
    if (std::exchange(m_failure, error) == error) return;
    LogNamed(LogKind::ValueRefused,
             Format("Error setting registry value   --   ( Error Code:%d )", static_cast<int>(error)));
}

bool RegistryMirror::CopyValues(const std::vector<Setting>& values, const std::vector<Setting>& copies,
                                const Key& destination) {
    // True, since another try would not change it; the keys below are still visited.
    if (!AreMirrored(values) || !AreMirrored(copies)) return true;
    std::vector<Setting> changed;
    std::vector<std::string> changes;
    // Refers to the names and values in copies without copying them, so it must not outlive that
    // list. Names are found whatever their capitals.
    std::map<std::string_view, const Setting*, platform::LessNoCase> former;
    for (const Setting& copy : copies) former.emplace(copy.name, &copy);
    for (const Setting& value : values) {
        if (!IsChosen(value)) continue;
        const auto old = former.find(value.name);
        if (old != former.end() && AreEqualValues(*old->second, value)) continue;
        changed.push_back(value);
        changes.push_back(ChangeText(old == former.end() ? nullptr : old->second, value));
    }
    if (changed.empty()) return true;
    // All changes go out in one call and are logged only when it has succeeded, so the log does
    // not name a change that was refused.
    if (const platform::Error error = WriteKey(destination, changed)) {
        TellFailure(error);
        return false;
    }
    const std::string machine = MachineName(destination.machine);
    // Each text begins with the name of its value, so this sorts the log by name.
    std::ranges::sort(changes, platform::LessNoCase());
    for (const std::string& change : changes)
        LogNamed(LogKind::ValueSet,
                 Format("Changing registry key --\n%s\nOn machine  %s  and key location  %s\\%s", change.c_str(),
                        machine.c_str(), RootKeyName(destination.root).c_str(), destination.path.c_str()));
    return true;
}

}  // namespace mirror
