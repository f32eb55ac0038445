// Tells when files of a folder are made, deleted, renamed, written or cut. Mere changes of attributes do not count.
#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <set>

#include "platform/time/event.h"

namespace platform {

class FolderWatch {
public:
    // By native path: the files layer turns a stored one into it.
    explicit FolderWatch(const std::filesystem::path& folder, bool subfolders = false, bool foldersCount = false);
    ~FolderWatch();

    bool IsWatching() const;  // false when the folder is missing or the system has no watch left: look now and then
    Event& Changed();         // stays set until Arm
    void Arm();               // what happened since it was set sets it again at once; arm twice to forget that, too

    // While the event is set: the files and folders that it was set for, by their native paths. Nothing when any may
    // have changed.
    const std::optional<std::set<std::filesystem::path>>& Changes() const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace platform
