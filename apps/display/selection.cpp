#include "apps/display/selection.h"

#include "libs/datafile/registry.h"

namespace display {

namespace {

std::string Key() {
    return CLxRegistry::BuildRegistryKey("Sign Control", "Previous Selection");
}

// Numbers of settings that somebody else wrote may be of no use.
template <class Enum>
void ReadChoice(const CLxRegistryKey& key, std::string_view name, Enum last, Enum& choice) {
    uint32_t number = 0;
    if (key.GetRegistryDword(name, number) && number <= static_cast<uint32_t>(last)) choice = static_cast<Enum>(number);
}

}  // namespace

Selection Selection::Load() {
    Selection selection;
    CLxRegistryKey key;
    if (!key.OpenRegistryKey(platform::Hive::User, Key())) return selection;
    key.GetRegistryString("Service", selection.service);
    key.GetRegistryString("Sign", selection.sign);
    key.GetRegistryString("Server", selection.server);
    key.GetRegistryString("Library", selection.library);
    key.GetRegistryString("File", selection.file);
    ReadChoice(key, "File Type", FileType::Video, selection.fileType);
    ReadChoice(key, "Display Mode", DisplayMode::SelFrame, selection.displayMode);
    key.GetRegistryDword("Details Mode", selection.showsDetails);
    key.GetRegistryDword("Status Bar State", selection.hasStatusBar);
    key.GetRegistryDword("Always On Top", selection.isOnTop);
    key.GetRegistryDword("Tree Right Edge", selection.treeWidth);
    return selection;
}

void Selection::Save() const {
    using platform::Setting;
    auto key = platform::SettingsKey::Create(platform::Hive::User, Key());
    if (!key) return;
    const auto number = [](auto value) { return static_cast<uint32_t>(value); };
    key->Set({Setting::Text("Service", service), Setting::Text("Sign", sign), Setting::Text("Server", server),
              Setting::Text("Library", library), Setting::Text("File", file),
              Setting::Number("File Type", number(fileType)), Setting::Number("Display Mode", number(displayMode)),
              Setting::Number("Details Mode", showsDetails), Setting::Number("Status Bar State", hasStatusBar),
              Setting::Number("Always On Top", isOnTop), Setting::Number("Tree Right Edge", number(treeWidth))});
}

}  // namespace display
