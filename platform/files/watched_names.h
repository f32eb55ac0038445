// The names in folders with thousands of them, which take long to read. The system tells of each change before whoever
// made it goes on, so they are kept as they are at any moment. Only for disks of this computer: of others nobody tells,
// and one that hangs would hold up everybody.
#pragma once

#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

#include <sys/types.h>

#include "platform/base/descriptor.h"

namespace platform {

class WatchedNames {
public:
    bool Watch(const std::string& folder);  // false where the system has no watch left

    // How a native folder spells a stored name; "" when it has none that equals it without regard to case. Nothing for
    // a folder that isn't watched.
    std::optional<std::string> Find(const std::string& folder, std::string_view name);

private:
    struct Folder {
        int watch;
        std::unordered_multimap<std::string, std::string> spellings = {};  // stored, in capitals -> native

        void Add(std::string_view native);
        void Remove(std::string_view native);
    };

    void TakeNews();

    std::mutex m_lock;
    OwnedFd m_news;
    std::map<std::pair<dev_t, ino_t>, Folder> m_folders;  // whatever path leads to them
};

}  // namespace platform
