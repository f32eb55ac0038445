/*
 * Keeps the operator's selection in the user's registry from one run to the next. Load starts from
 * the defaults of the struct and reads over them; Save writes the same entries back in one call.
 * The entry names link the two, so a name changed on one side has to change on the other.
 */
#include "apps/display/selection.h"

#include "libs/datafile/registry_key.h"

namespace display {

namespace {

constexpr char kKey[] = "Sign Control";
constexpr char kSubKey[] = "Previous Selection";

// Numbers of settings that somebody else wrote may be of no use.
template <class Enum>
void ReadChoice(const CLxRegistryKey& key, std::string_view name, Enum last, Enum& choice) {
    uint32_t number = 0;
    // A number above `last` leaves the default: with FileType::Video as 2, a stored 3 keeps
    // Sequence. An enumerator added after the last one has to be passed by Load, or it would not
    // be read back.
    if (key.GetRegistryDword(name, number) && number <= static_cast<uint32_t>(last)) choice = static_cast<Enum>(number);
}

}  // namespace

Selection Selection::Load() {
    Selection selection;
    CLxRegistryKey key;
    if (!key.OpenUserRegistryKey(kKey, kSubKey)) return selection;
    key.GetRegistryDword("Group", selection.group);
    key.GetRegistryString("Service", selection.service);
    key.GetRegistryString("Sign", selection.sign);
    key.GetRegistryString("Server", selection.server);
    key.GetRegistryString("Library", selection.library);
    key.GetRegistryString("File", selection.file);
    ReadChoice(key, "File Type", FileType::Video, selection.fileType);
    ReadChoice(key, "Display Mode", DisplayMode::SelFrame, selection.displayMode);
    key.GetRegistryDword("Page Selection", selection.page);
    key.GetRegistryDword("Details Mode", selection.showsDetails);
    key.GetRegistryDword("Status Bar State", selection.hasStatusBar);
    key.GetRegistryDword("Always On Top", selection.isOnTop);
    key.GetRegistryDword("Tree Right Edge", selection.treeWidth);
    return selection;
}

void Selection::Save() const {
    using platform::Setting;
    CLxRegistryKey key;
    if (!key.CreateUserRegistryKey(kKey, kSubKey)) return;
    // A group of -1 is stored as 4294967295, since the registry numbers are unsigned.
    const auto number = [](auto value) { return static_cast<uint32_t>(value); };
    // A failure to write is dropped; the next start then finds the former entries.
    std::ignore = key.Key()->Set(
        {Setting::Number("Group", number(group)), Setting::Text("Service", service), Setting::Text("Sign", sign),
         Setting::Text("Server", server), Setting::Text("Library", library), Setting::Text("File", file),
         Setting::Number("File Type", number(fileType)), Setting::Number("Display Mode", number(displayMode)),
         Setting::Number("Page Selection", number(page)), Setting::Number("Details Mode", showsDetails),
         Setting::Number("Status Bar State", hasStatusBar), Setting::Number("Always On Top", isOnTop),
         Setting::Number("Tree Right Edge", number(treeWidth))});
}

}  // namespace display
