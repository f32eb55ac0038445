// What a mirror does to the files of its two sides: it copies, deletes and puts them away, and tells so. What it could
// not do, or should look at again, it notes for whoever says when.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "libs/mirror/disk_side.h"
#include "libs/mirror/memory.h"
#include "libs/mirror/worker.h"
#include "platform/base/text.h"
#include "platform/files/copy_while.h"
#include "platform/files/file.h"
#include "platform/files/trash.h"
#include "platform/time/clock.h"

namespace mirror {

// When to try again what was refused: after five seconds, and after twice as long each time, up to a minute.
class Retry {
public:
    bool IsDue() const { return platform::Ticks() >= m_due; }
    void Reset() { m_pause = m_due = 0; }  // it is due then
    void PutOff();

private:
    int64_t m_pause = 0;
    int64_t m_due = 0;
};

class SideWriter : public CLxMirrorWorker {
protected:
    // Of entries, below the folders of the two sides.
    using Names = std::set<std::string, platform::LessNoCase>;

    // Files that come into their places together.
    struct Copies {
        Names begun = {};
        bool isCut = false;       // one of the sides has gone meanwhile
        std::string folder = {};  // that was written last
        std::filesystem::path native = {};
        platform::CopyBatch files = {};
    };

    SideWriter(const CLxMirrorDef& definition, const MirrorHost& host);

    bool MakeFolder(Side side, const std::string& name);  // with those that it lies in
    void Copy(Copies& copies, const std::string& name, const Pair& entry, Side from, bool isDoubtful);
    bool Delete(Side side, const std::string& name, const platform::FileInfo& entry, bool isDoubtful);

    void LeaveNewer(const std::string& name, const Pair& entry);  // in the destination, which is told

    bool HaveSameContents(const std::string& name) const;  // the files of both sides

    // Large files take long: it is called again and again while one is copied. `open` are not in their places yet.
    virtual void SyncMeanwhile(Copies& open) = 0;

    bool IsOut(const std::string& name);  // on either side: its disk is not there, which is told
    void Refuse(const std::string& name, platform::Error error, const std::string& text);
    static std::string ReasonText(platform::Error error);
    bool TellOnce(const std::string& name, platform::Error error, const std::string& text);

    std::array<DiskSide, 2> m_sides;
    Memory m_memory{m_sides};
    bool m_isFollowing = false;

    // Copies, to see whether they are still there, and large files that may be copied again.
    Names TakeDue();

    bool m_isBehind = true;  // a change was missed, so that the next pass goes through everything
    Names m_unsettled;       // what was being written, and should be tried soon
    Names m_again;           // what could not be copied or deleted, and waits
    Retry m_retry;
    std::map<std::string, platform::Error, platform::LessNoCase> m_refused;  // why: told already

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
    platform::Error ClearPlace(const CopyJob& job);
    platform::Error PutAway(const std::string& path, platform::TrashOf disk) const;
    void EndCopy(Copies& copies, CopyJob& job, platform::Error error, const platform::FileInfo& copied);
    void Copied(const CopyJob& job);
    void RefuseCopy(const CopyJob& job, platform::Error error);

    std::deque<std::pair<int64_t, std::string>> m_fresh;             // copies, and when to look at them again
    std::map<std::string, int64_t, platform::LessNoCase> m_resting;  // large files, and until when
    std::string m_large;                                             // that is being copied
    Names m_afterLarge;  // other large ones, and what has become of it meanwhile
};

}  // namespace mirror
