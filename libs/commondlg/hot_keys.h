// Commands that a person gives keys of his own, to run them while he looks at a sign and not at the window.
//
//     HotKeys m_hotKeys{"LxCalEx", kCommands};
//     platform::KeyFilter m_keys{*this, TakeHotKeys(m_hotKeys, [this](int command) { Run(command); })};
//
// A platform::KeyBox lets the person choose a key.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/window/key_filter.h"
#include "platform/window/keys.h"

struct HotKeyCommand {
    const char* name;  // under which the key is stored
    const char* description = "";
};

// Commands are numbered by their places in the list.
class HotKeys {
public:
    static constexpr int kNoCommand = -1;

    // They lie in the user's settings, in "HotKeys" below `key`, and are read at once.
    HotKeys(std::string_view key, std::span<const HotKeyCommand> commands);

    void Load();
    [[nodiscard]] bool Save() const;

    std::span<const HotKeyCommand> Commands() const { return m_commands; }
    platform::KeyCode GetKey(int command) const { return m_keys.at(static_cast<size_t>(command)); }
    // A key has one command: the one that had it loses it. 0 is no key.
    void SetKey(int command, platform::KeyCode key);
    void TakeKeys(const HotKeys& edited) { m_keys = edited.m_keys; }  // of the same commands

    int FindCommand(platform::KeyCode key) const;  // none for keys with Alt, which belong to menus
    std::string GetKeyText(int command, std::string_view noKey = "None") const;

private:
    const std::string m_path;
    const std::span<const HotKeyCommand> m_commands;
    std::vector<platform::KeyCode> m_keys;
};

// Tab, Enter and keys with Alt: a window needs them whatever else it does with keys.
bool IsForWindow(const QKeyEvent& key);

// Takes every other key, whether it has a command or not, so that none does something else by mistake. Ctrl with a
// letter is the menus' unless it has one. With `isOn` only while that is true. The hot keys must outlive it.
platform::KeyFilter::Take TakeHotKeys(const HotKeys& keys, std::function<void(int command)> run,
                                      std::function<bool()> isOn = {});
