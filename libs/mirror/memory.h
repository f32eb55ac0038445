// What a mirror remembers of the entries that both sides have, as they were when they were last equal.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "libs/mirror/disk_side.h"
#include "libs/mirror/rule.h"
#include "platform/base/file_time.h"
#include "platform/base/text.h"
#include "platform/files/file.h"

namespace mirror {

enum Side { kSource, kDestination };
inline constexpr Side kSides[] = {kSource, kDestination};
constexpr Side Other(Side side) {
    return side == kSource ? kDestination : kSource;
}

using Sides = std::array<DiskSide, 2>;

// By then a copy is on the disk of whoever took it, though he was not asked to wait for that.
inline constexpr int64_t kTimeToKeep = 60 * platform::kTicksPerSecond;

// What lies under one name on the two sides; null where nothing does.
using Pair = std::array<const platform::FileInfo*, 2>;

inline Version VersionOf(const platform::FileInfo& file) {
    return {file.writeTime, file.size};
}

class Memory {
public:
    explicit Memory(Sides& sides) : m_sides(sides) {}

    // Before the sides are looked at: whatever is remembered later was seen after this.
    void Begin() { m_begun = {m_sides[kSource].Breaks(), m_sides[kDestination].Breaks()}; }

    // Entries go by their names below the folders.
    State StateOf(Side side, const std::string& name, const platform::FileInfo* now);
    bool WasFolder(const std::string& name) const;
    bool IsTouched(Side side, const std::string& name,
                   const platform::FileInfo& now) const;  // though it seems the same

    void Remember(const std::string& name, const Pair& equal);
    void Confirm(const std::string& name, const Pair& same);  // as remembered
    void Forget(const std::string& name);                     // with all below it
    void ForgetOthers(const std::string& folder, const std::function<bool(std::string_view name)>& exists);

private:
    struct Entry {
        bool isFolder;
        std::array<Version, 2> versions;
        std::array<int64_t, 2> changeTimes;
        std::array<uint32_t, 2> breaks;  // of the sides until then
        int64_t keptFrom;                // by then it is on the disk of whoever took it
        bool isKept;                     // it was there after that
    };
    using Entries = std::map<std::string, Entry, platform::LessNoCase>;

    bool IsSwept(Side side, std::string_view name) const;

    Sides& m_sides;
    std::array<uint32_t, 2> m_begun = {};
    Entries m_entries;
};

}  // namespace mirror
