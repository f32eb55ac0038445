/*
 * Loads the designer's settings from the user's registry key and writes back single values as they
 * change. The constructor lays stored values over the defaults of the members, then brings the
 * minutes and the hold time into range. Change compares the settings before and after a callback,
 * so callers alter the members inside it; what is altered elsewhere isn't stored.
 */
#include "apps/designer/settings.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "libs/datafile/registry_key.h"

namespace designer {
namespace {

constexpr uint32_t kLeastHold = 12;  // ticks: frames of no time would never be seen

bool OpenKey(CLxRegistryKey& key) {
    return key.CreateUserRegistryKey("Lxedit", "Parameters");
}

// A record of another size is none.
template <class Record>
void Read(CLxRegistryKey& key, const char* name, Record& record) {
    // Type and size are checked before anything is copied, so an unfit value leaves the default in
    // the record untouched.
    const auto stored = key.Key()->Get(name);
    if (stored && stored->type == platform::SettingType::Binary && stored->data.size() == sizeof record)
        key.GetRegistryBinary(name, &record, sizeof record);
}

}  // namespace

EditorSettings::EditorSettings() {
    if (CLxRegistryKey key; OpenKey(key)) {
        Read(key, "DefaultHeader", defaultHeader);
        Read(key, "Font", font);
        uint32_t choice = 1;
        key.GetRegistryDword("FileCompression", choice);
        // A stored number of 3 or more would reach past the array and counts as 1, lossless.
        compression = kCompressions[choice < 3 ? choice : 1];
        key.GetRegistryDword("AutoTrans", hasAutoTransitions);
        key.GetRegistryDword("SkipFrames", skipsFrames);
        key.GetRegistryDword("AutoSave", savesByItself);
        key.GetRegistryDword("AutoSaveMin", saveMinutes);
        key.GetRegistryDword("MonoColor", monoColor);
        key.GetRegistryDword("MarqueeWidth", marqueeWidth);
    }
    // Applies to defaults and stored values alike: 0 and 31 become 15, while 1 and 30 stay.
    if (saveMinutes < 1 || saveMinutes > kMostMinutes) saveMinutes = kUsualMinutes;
    // The default header is all zeros, so new frames get 12 ticks when none is stored.
    if (defaultHeader.holdTime == 0) defaultHeader.holdTime = kLeastHold;
}

void EditorSettings::Change(const std::function<void(EditorSettings&)>& change) {
    // Each value is compared with this copy, not with the store. Widening the marquee from 4 to 6
    // writes MarqueeWidth alone.
    const EditorSettings former = *this;
    change(*this);
    CLxRegistryKey key;
    // Without the key the change still holds in memory until the program ends.
    if (!OpenKey(key)) return;
    const auto keepRecord = [&](const char* name, auto EditorSettings::*record) {
        const auto& now = this->*record;
        // Records are compared and stored as plain bytes, in the size that Read expects.
        if (std::memcmp(&now, &(former.*record), sizeof now) != 0) key.SetRegistryBinary(name, &now, sizeof now);
    };
    const auto keepNumber = [&](const char* name, auto EditorSettings::*number) {
        if (this->*number != former.*number) key.SetRegistryDword(name, static_cast<uint32_t>(this->*number));
    };
    keepRecord("DefaultHeader", &EditorSettings::defaultHeader);
    keepRecord("Font", &EditorSettings::font);
    keepNumber("AutoTrans", &EditorSettings::hasAutoTransitions);
    keepNumber("SkipFrames", &EditorSettings::skipsFrames);
    keepNumber("AutoSave", &EditorSettings::savesByItself);
    keepNumber("AutoSaveMin", &EditorSettings::saveMinutes);
    keepNumber("MonoColor", &EditorSettings::monoColor);
    keepNumber("MarqueeWidth", &EditorSettings::marqueeWidth);
    if (compression == former.compression) return;
    // The place in the array is the number stored, which the constructor turns back into a type:
    // lossy is 2.
    const auto choice = std::ranges::find(kCompressions, compression) - std::begin(kCompressions);
    key.SetRegistryDword("FileCompression", static_cast<uint32_t>(choice));
}

}  // namespace designer
