// Keeps a folder equal to another one, or two folders equal to each other. What is done about an entry is in rule.h,
// what is known of it in memory.h; here the folders are gone through, and files copied and deleted.
#pragma once

#include <array>
#include <deque>
#include <filesystem>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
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

class DiskMirror : public CLxMirrorWorker {
public:
    DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host);
    ~DiskMirror() override;

private:
    // Names of entries are those below the folders of the two sides.
    using Names = std::set<std::string, platform::LessNoCase>;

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

    bool Prepare() override;
    void Follow() override;

    void Look(Side side);
    void Lose(Side side);
    void TellLost(Side side);
    void LookForBreaks();
    bool Take(Side side);

    void SyncUntold();
    void Sync(const Names& names, bool isWhole = false);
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
    platform::Error ClearPlace(const std::string& name, Side to, const std::filesystem::path& target,
                               const std::optional<platform::FileInfo>& old, bool keepsOld);
    platform::Error PutAway(const std::string& path, platform::TrashOf disk) const;
    void Copied(const std::string& name, Side from, const platform::FileInfo& file,
                const std::optional<platform::FileInfo>& old);
    void RefuseCopy(const std::string& name, Side from, const platform::FileInfo& file,
                    const std::optional<platform::FileInfo>& old, platform::Error error);
    void End(Pass& pass);
    void DeleteOne(const std::string& name, Side side, Pair entry);

    void Refuse(const std::string& name, platform::Error error, const std::string& text);
    bool TellOnce(const std::string& name, platform::Error error, const std::string& text);
    void TellTwin(const std::string& name);
    void TellForeign(Side side, const std::string& name);

    const std::vector<std::string> m_extensions;
    const bool m_isBidirectional;
    std::array<DiskSide, 2> m_sides;
    Memory m_memory{m_sides};
    bool m_isFollowing = false;

    Names m_changes;         // that the next pass looks at
    bool m_isBehind = true;  // a change was missed, so that the next pass goes through everything
    Names m_unsettled;       // what was being written, and should be tried soon
    Names m_again;           // what could not be copied or deleted, and waits
    std::map<std::string, platform::Error, platform::LessNoCase> m_refused;  // why: told already
    std::deque<std::pair<int64_t, std::string>> m_fresh;  // copies, and when to see whether they are still there
    std::map<std::string, int64_t, platform::LessNoCase> m_resting;  // large files, and when they may be copied again
    int64_t m_pause = 0;
    int64_t m_retryDue = 0;
    int64_t m_sharesDue = 0;
    int64_t m_allDue = 0;
    bool m_hasMet = false;        // both sides were gone through once
    Pass* m_wholePass = nullptr;  // that goes through everything at the moment
};

}  // namespace mirror
