#include "apps/designer/settings.h"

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
        compression = kCompressions[choice < 3 ? choice : 1];
        key.GetRegistryDword("AutoTrans", hasAutoTransitions);
        key.GetRegistryDword("SkipFrames", skipsFrames);
        key.GetRegistryDword("AutoSave", savesByItself);
        key.GetRegistryDword("AutoSaveMin", saveMinutes);
        key.GetRegistryDword("MonoColor", monoColor);
        key.GetRegistryDword("MarqueeWidth", marqueeWidth);
    }
    if (defaultHeader.holdTime == 0) defaultHeader.holdTime = kLeastHold;
}

void EditorSettings::Save() const {
    CLxRegistryKey key;
    if (!OpenKey(key)) return;
    key.SetRegistryBinary("DefaultHeader", &defaultHeader, sizeof defaultHeader);
    key.SetRegistryBinary("Font", &font, sizeof font);
    key.SetRegistryDword("FileCompression", compression == LX_COMPRESS_OFF     ? 0
                                            : compression == LX_COMPRESS_LOSSY ? 2
                                                                               : 1);
    key.SetRegistryDword("AutoTrans", hasAutoTransitions);
    key.SetRegistryDword("SkipFrames", skipsFrames);
    key.SetRegistryDword("AutoSave", savesByItself);
    key.SetRegistryDword("AutoSaveMin", saveMinutes);
    key.SetRegistryDword("MonoColor", static_cast<uint32_t>(monoColor));
    key.SetRegistryDword("MarqueeWidth", marqueeWidth);
}

}  // namespace designer
