// Makes two folders equal, or one equal to the other. What is done about an entry is in rule.h, what is known of it in
// memory.h; here the folders are gone through, and files copied and deleted.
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
#include <vector>

#include "libs/mirror/disk_side.h"
#include "libs/mirror/memory.h"
#include "libs/mirror/rule.h"
#include "libs/mirror/worker.h"
#include "platform/base/text.h"
#include "platform/files/copy_while.h"
#include "platform/files/file.h"
#include "platform/files/trash.h"

namespace mirror {

inline constexpr Side kSides[] = {kSource, kDestination};
inline constexpr int64_t kFirstPause = 5 * platform::kTicksPerSecond;  // until what was refused is tried again

class FolderSync : public CLxMirrorWorker {
protected:
    // Of entries, below the folders of the two sides.
    using Names = std::set<std::string, platform::LessNoCase>;

    FolderSync(const CLxMirrorDef& definition, const MirrorHost& host);

    void Sync(const Names& names, bool isWhole = false);  // these, or everything
    virtual bool TakeChanges() = 0;  // that came meanwhile, into m_changes; whether there is anything to do

    bool TellOnce(const std::string& name, platform::Error error, const std::string& text);
    void TellForeign(Side side, const std::string& name);

    const bool m_isBidirectional;
    std::array<DiskSide, 2> m_sides;
    bool m_isFollowing = false;

    Names m_changes;         // that the next pass looks at
    bool m_isBehind = true;  // a change was missed, so that the next pass goes through everything
    Names m_unsettled;       // what was being written, and should be tried soon
    Names m_again;           // what could not be copied or deleted, and waits
    int64_t m_pause = 0;     // until that is tried again: longer each time
    int64_t m_retryDue = 0;
    std::optional<int64_t> m_allSeen;                                        // when everything was last gone through
    std::map<std::string, platform::Error, platform::LessNoCase> m_refused;  // why: told already
    std::deque<std::pair<int64_t, std::string>> m_fresh;  // copies, and when to see whether they are still there
    std::map<std::string, int64_t, platform::LessNoCase> m_resting;  // large files, and when they may be copied again

private:
    // On its way through the folders a pass copies; what is to go waits for the end.
    struct Pass {
        std::vector<std::pair<std::string, Side>> gone = {};  // and the side that has it still
        Names begun = {};                                     // copies
        bool isCut = false;                                   // one of the sides has gone meanwhile
        std::map<std::string, Names> twins = {};              // by the path of their folder
        std::string folder = {};                              // that was written last
        std::filesystem::path native = {};
        platform::CopyBatch copies = {};
    };

    // What lies under a name, for whoever has no lists of its folders.
    struct Found {
        std::array<std::optional<platform::FileInfo>, 2> infos;
        Pair ToPair() const;
    };

    struct CopyJob {
        std::string name, from, to;  // and the two paths
        Side fromSide;
        platform::FileInfo file = {};
        std::optional<platform::FileInfo> old = {};  // that it replaces
        std::filesystem::path target = {};           // the name is new there, or spelled as before
        bool keepsOld = false;                       // in the trash
    };

    void SyncAll();
    void SyncNames(const Names& names);
    void SyncName(Pass& pass, const std::string& change);
    void SyncMeanwhile();

    bool Find(const std::string& name, Found& found);
    bool Read(Side side, const std::string& name, std::vector<platform::FileInfo>& entries);
    void SyncFolder(Pass& pass, const std::string& name, const std::array<bool, 2>& exists);
    void SyncEntry(Pass& pass, const std::string& name, const Pair& entry);
    void SyncSubfolder(Pass& pass, const std::string& name, const Pair& entry);
    void SyncFile(Pass& pass, const std::string& name, const Pair& entry);
    void SyncKinds(Pass& pass, const std::string& name, const Pair& entry);
    bool IsUntouched(Side side, const std::string& name, const platform::FileInfo& info);
    Verdict Decide(const std::string& name, const Pair& entry);

    bool IsWalked(const std::string& name, const Pair& entry);
    bool IsMirrored(const std::string& path) const;
    bool IsOut(const std::string& name);
    bool HasTwin(Pass& pass, Side side, const std::string& name);

    bool MakeFolder(Side side, const std::string& name);
    void Copy(Pass& pass, const std::string& name, const Pair& entry, Side from, bool isDoubtful);
    platform::Error ClearPlace(const CopyJob& job);
    void Copied(const CopyJob& job);
    void RefuseCopy(const CopyJob& job, platform::Error error);
    platform::Error PutAway(const std::string& path, platform::TrashOf disk) const;
    void End(Pass& pass);
    void DeleteOne(const std::string& name, Side side, const Found& found);

    void Refuse(const std::string& name, platform::Error error, const std::string& text);
    void TellTwin(const std::string& name);

    const std::vector<std::string> m_extensions;
    Memory m_memory{m_sides};
    Pass* m_wholePass = nullptr;  // that goes through everything at the moment
};

}  // namespace mirror
