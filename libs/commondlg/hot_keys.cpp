/*
 * Keeps one key code for each command, in the order of the command list, and turns key events into
 * command numbers. SetKey changes the codes in memory only; Save brings them to the user's
 * settings, and Load drops edits that were not saved. The filter from TakeHotKeys first leaves the
 * window its own keys and then asks FindCommand.
 */
#include "libs/commondlg/hot_keys.h"

#include <algorithm>
#include <utility>

#include "libs/datafile/registry_key.h"

using platform::KeyCode;

HotKeys::HotKeys(std::string_view key, std::span<const HotKeyCommand> commands)
    : m_path(CLxRegistryKey::BuildRegistryKey(key, "HotKeys")), m_commands(commands) {
    Load();
}

void HotKeys::Load() {
    // Zeros first, so that a command with nothing stored has no key.
    m_keys.assign(m_commands.size(), 0);
    CLxRegistryKey settings;
    settings.OpenRegistryKey(platform::Hive::User, m_path);
    for (size_t i = 0; i < m_keys.size(); ++i) settings.GetRegistryDword(m_commands[i].name, m_keys[i]);
}

bool HotKeys::Save() const {
    std::vector<platform::Setting> settings;
    // Zeros are written too, or a key that was taken away would come back with the next Load.
    for (size_t i = 0; i < m_keys.size(); ++i)
        settings.push_back(platform::Setting::Number(m_commands[i].name, m_keys[i]));
    return platform::WriteSettings(platform::Hive::User, m_path, settings) == 0;
}

void HotKeys::SetKey(int command, KeyCode key) {
    // The old owner is cleared before the key is set, or the replacement would wipe the new entry
    // as well. For command 2, {0x80025, 0, 0} becomes {0, 0, 0x80025}.
    if (key) std::ranges::replace(m_keys, key, KeyCode{0});
    m_keys.at(static_cast<size_t>(command)) = key;
}

int HotKeys::FindCommand(KeyCode key) const {
    const auto found = std::ranges::find(m_keys, key);
    // Commands without a key hold 0, so a search for 0 would otherwise find the first of them.
    const bool isCommand = key != 0 && !(key & platform::kWithAlt) && found != m_keys.end();
    return isCommand ? static_cast<int>(found - m_keys.begin()) : kNoCommand;
}

std::string HotKeys::GetKeyText(int command, std::string_view noKey) const {
    const KeyCode key = GetKey(command);
    return key ? platform::KeyName(key) : std::string(noKey);
}

bool IsForWindow(const QKeyEvent& key) {
    return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab || key.key() == Qt::Key_Return ||
           key.key() == Qt::Key_Enter || key.modifiers() & Qt::AltModifier || key.key() == Qt::Key_Alt;
}

platform::KeyFilter::Take TakeHotKeys(const HotKeys& keys, std::function<void(int command)> run,
                                      std::function<bool()> isOn) {
    // The keys are held by reference, so that an edited key counts from the next event on.
    return [&keys, run = std::move(run), isOn = std::move(isOn)](const QKeyEvent& event) {
        if (IsForWindow(event) || (isOn && !isOn())) return false;
        const int command = keys.FindCommand(platform::KeyCodeOf(event));
        // Ctrl must be the only modifier: Ctrl+S without a command goes on to the menus, but
        // Ctrl+Shift+S is taken and does nothing.
        const bool isOfMenu =
            event.modifiers() == Qt::ControlModifier && event.key() >= Qt::Key_A && event.key() <= Qt::Key_Z;
        if (command == HotKeys::kNoCommand) return !isOfMenu && event.key() != Qt::Key_F1;
        run(command);
        return true;
    };
}
