// What the system tells of watched folders (inotify).
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

namespace platform {

struct FolderNews {
    int watch;              // the number that inotify_add_watch gave; below 0 where news were lost
    uint32_t what;          // IN_CREATE and the like
    std::string_view name;  // of the entry; empty where it is about the folder itself
};

// Calls `each` with all that a descriptor of inotify has to tell, which must not wait.
void ReadFolderNews(int descriptor, const std::function<void(const FolderNews&)>& each);

}  // namespace platform
