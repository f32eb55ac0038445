// The disks and shares that are mounted at a folder, below it, and on the way to it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "platform/base/descriptor.h"

namespace mirror {

class MountWatch {
public:
    explicit MountWatch(std::filesystem::path folder);  // without links

    // Whether one of them has come, gone, or been changed for another since the last call. Ask at least once a second.
    bool HasChanged();

    const std::filesystem::path& Folder() const { return m_folder; }

    std::vector<std::filesystem::path> Places() const;  // where they are mounted

private:
    struct Mount {
        std::string identity, device;
        std::filesystem::path place;
        bool IsPulled() const;
        bool operator==(const Mount&) const = default;
    };
    std::vector<Mount> ReadAll() const;
    std::vector<Mount> FindOwn() const;

    std::filesystem::path m_folder;
    platform::OwnedFd m_table;
    std::vector<Mount> m_all;
    std::vector<Mount> m_own;  // the folder's; the system's own disk is none
    int64_t m_looked;
};

}  // namespace mirror
