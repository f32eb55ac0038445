// What a mirror does to the files of its two sides: it copies, deletes and puts them away, and tells so. What it could
// not do, or should look at again, it notes in the backlog.
#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "libs/mirror/backlog.h"
#include "libs/mirror/memory.h"
#include "platform/files/copy_while.h"
#include "platform/files/file.h"
#include "platform/files/trash.h"

namespace mirror {

class SideWriter {
public:
    // Files that come into their places together.
    struct Copies {
        Names begun = {};
        bool isCut = false;       // one of the sides has gone meanwhile
        std::string folder = {};  // that was written last
        std::filesystem::path native = {};
        platform::CopyBatch files = {};
    };

    // Large files take long: `meanwhile` is called again and again while one is copied. Those that are `open` are not
    // in their places yet.
    SideWriter(CLxMirrorWorker& mirror, Sides& sides, Memory& memory, Backlog& backlog,
               std::function<void(Copies& open)> meanwhile);

    bool MakeFolder(Side side, const std::string& name);  // with those that it lies in
    void Copy(Copies& copies, const std::string& name, const Pair& entry, Side from, bool isDoubtful);
    bool Delete(Side side, const std::string& name, const platform::FileInfo& entry, bool isDoubtful);

    void LeaveNewer(const std::string& name, const Pair& entry);  // in the destination, which is told

    bool HaveSameContents(const std::string& name) const;  // the files of both sides

    bool IsOut(const std::string& name);  // on either side: its disk is not there, which is told
    static std::string ReasonText(platform::Error error);

    // Copies, to see whether they are still there, and large files that may be copied again.
    Names TakeDue();

private:
    struct CopyJob {
        std::string name, from, to;  // and the two paths
        Side fromSide;
        platform::FileInfo file = {};
        std::optional<platform::FileInfo> old = {};  // that it replaces
        std::filesystem::path target = {};           // the name is new there, or spelled as before
        bool keepsOld = false;                       // in the trash
    };

    bool Waits(Copies& copies, const std::string& name, const platform::FileInfo& file);
    bool FindTarget(Copies& copies, CopyJob& job);
    bool IsAsSeen(const std::string& name, const std::filesystem::path& native,
                  const std::optional<platform::FileInfo>& seen);
    platform::Error ClearPlace(const CopyJob& job);
    platform::Error PutAway(const std::filesystem::path& file, platform::TrashOf disk) const;
    void EndCopy(Copies& copies, CopyJob& job, platform::Error error, const platform::FileInfo& copied);
    void Copied(const CopyJob& job);
    void RefuseCopy(const CopyJob& job, platform::Error error);

    CLxMirrorWorker& m_mirror;
    Sides& m_sides;
    Memory& m_memory;
    Backlog& m_backlog;
    const std::function<void(Copies& open)> m_meanwhile;

    std::deque<std::pair<int64_t, std::string>> m_fresh;             // copies, and when to look at them again
    std::map<std::string, int64_t, platform::LessNoCase> m_resting;  // large files, and until when
    std::string m_large;                                             // that is being copied
};

}  // namespace mirror
