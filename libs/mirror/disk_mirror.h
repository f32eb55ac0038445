// Keeps a folder equal to another one. Files are told apart by the times of their last writes, never by their contents.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "libs/mirror/worker.h"
#include "platform/base/text.h"
#include "platform/files/copy_while.h"
#include "platform/files/file.h"
#include "platform/time/folder_watch.h"

namespace mirror {

class DiskMirror : public CLxMirrorWorker {
public:
    DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host);
    ~DiskMirror() override;

private:
    struct Side {
        std::string folder;
        bool isMount = false;  // a disk or share of its own, whose place is an empty folder while it is away
        bool isShare = false;  // other computers change it, too, and nobody tells
        std::optional<platform::FolderWatch> watch = {};
        bool isLost = false;
    };
    using Entries = std::map<std::string, platform::FileInfo, platform::LessNoCase>;
    using Times = std::map<std::string, int64_t, platform::LessNoCase>;  // by the names below the folders

    // On its way through two folders a pass copies; what is gone waits for the end.
    struct Pass {
        Side& from;
        Side& to;
        bool hasChanged = false;  // somebody told that it did, whatever the times are
        Times found = {};         // files that are on both sides, with the later of their times
        std::set<std::string, platform::LessNoCase> begun = {};  // copies
        std::vector<std::string> gone = {};                      // from the first side
        bool isWhole = true;                                     // nothing was left out because it could not be read
        std::string folder = {};                                 // that was written last
        std::filesystem::path native = {};
        platform::CopyBatch copies = {};
    };

    bool Prepare() override;
    void Follow() override;

    bool PrepareSide(Side& side, const char* name);
    bool IsThere(const Side& side) const;
    void Watch(Side& side);
    bool Take(Side& side, const Side& other);
    void Lose(Side& side, const Side& other);
    void Look(Side& side, const Side& other, const char* otherName);

    std::optional<std::vector<std::string>> ChangesOf(const Side& side) const;
    void SyncShares();
    void SyncFolders(Side& from, Side& to);
    void SyncChanges(Side& from, Side& to);
    void SyncChange(Pass& pass, const std::string& change);
    void End(Pass& pass);

    // Names of entries are those below the folders of the two sides.
    bool GetInfo(const Side& side, const std::string& name, std::optional<platform::FileInfo>& info) const;
    bool Read(Pass& pass, const Side& side, const std::string& name, Entries& entries);
    void SyncMeanwhile();
    void SyncFolder(Pass& pass, const std::string& name);
    void SyncEntry(Pass& pass, const std::string& name, const platform::FileInfo* source,
                   const platform::FileInfo* target);
    void CopyOne(Pass& pass, const std::string& name, const platform::FileInfo& source,
                 const platform::FileInfo* target);
    void TellCopy(const std::string& from, const std::string& to, const platform::FileInfo& source,
                  const std::optional<platform::FileInfo>& old, platform::Error error);
    void RemoveTree(Pass& pass, const std::string& name);
    bool DeleteOne(const std::string& name, const std::string& path, const platform::FileInfo& file);
    bool WasOnBothSides(const std::string& name, const platform::FileInfo& file) const;  // as it is now
    void Forget(const std::string& name);

    bool IsWalked(const std::string& path) const;
    bool MatchesFilter(std::string_view file) const;
    bool IsSourceNewer(const std::string& name, int64_t source, int64_t target) const;

    const std::vector<std::string> m_extensions;
    Side m_source, m_destination;
    std::set<std::string> m_changes;  // that the next pass looks at
    std::set<std::string> m_again;    // what could not be copied
    bool m_isUnsettled = false;       // and should be tried soon
    bool m_isFollowing = false;
    bool m_isBehind = false;             // a change was missed, so that the next pass goes through everything
    std::optional<Times> m_onBothSides;  // of a bidirectional mirror, after its first pass
    Times m_copied;                      // exactly: some disks keep only the seconds
    Pass* m_wholePass = nullptr;         // that goes through everything at the moment
    int64_t m_sharesDue = 0;
};

}  // namespace mirror
