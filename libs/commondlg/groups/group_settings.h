// How a person has left the dialogs for groups.
#pragma once

#include "libs/datafile/registry_key.h"

template <SettingNumber Number>
Number GetGroupSetting(const char* name, Number preset) {
    CLxRegistryKey key;
    // A key that can't be opened, as before anything was saved, gives back the caller's preset.
    if (key.OpenUserRegistryKey("Grouping\\Dialogs", "Edit")) key.GetRegistryDword(name, preset);
    return preset;
}

template <SettingNumber Number>
void SetGroupSetting(const char* name, Number value) {
    CLxRegistryKey key;
    // Creates the key, so the first save works too; on failure the setting is silently not kept.
    if (key.CreateUserRegistryKey("Grouping\\Dialogs", "Edit"))
        key.SetRegistryDword(name, static_cast<uint32_t>(value));
}
