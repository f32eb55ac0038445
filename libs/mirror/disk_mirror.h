// Keeps a folder equal to another one. Files are told apart by the times of their last writes, never by their contents.
#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/mirror/disk_side.h"
#include "libs/mirror/worker.h"
#include "platform/base/text.h"
#include "platform/files/copy_while.h"
#include "platform/files/file.h"

namespace mirror {

class DiskMirror : public CLxMirrorWorker {
public:
    DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host);
    ~DiskMirror() override;

private:
    // Names of entries are those below the folders of the two sides.
    using Names = std::set<std::string, platform::LessNoCase>;
    using Entries = std::map<std::string, platform::FileInfo, platform::LessNoCase>;

    // On its way through two folders a pass copies; what is gone waits for the end.
    struct Pass {
        DiskSide& from;
        DiskSide& to;
        bool hasChanged = false;             // somebody told that it did
        Names begun = {};                    // copies
        std::vector<std::string> gone = {};  // from the first side
        bool isWhole = true;                 // nothing was left out because it could not be read
        bool isCut = false;                  // one of the sides has gone meanwhile
        std::string folder = {};             // that was written last
        std::filesystem::path native = {};
        platform::CopyBatch copies = {};
    };

    bool Prepare() override;
    void Follow() override;

    std::string TakeUp(DiskSide& side);
    void Look(DiskSide& side, const DiskSide& other, const char* otherName);
    void Lose(DiskSide& side, const DiskSide& other);
    void TellLost(const DiskSide& side, const DiskSide& other);
    bool Take(DiskSide& side, const DiskSide& other);

    void SyncUntold();
    void Sync(const Names& names, bool isForwardWhole = false, bool isBackwardWhole = false);
    void SyncFolders(DiskSide& from, DiskSide& to);
    void SyncChanges(DiskSide& from, DiskSide& to, const Names& names);
    void SyncChange(Pass& pass, const std::string& change);
    void SyncMeanwhile();
    void End(Pass& pass);

    bool GetInfo(const DiskSide& side, const std::string& name, std::optional<platform::FileInfo>& info) const;
    bool Read(Pass& pass, const DiskSide& side, const std::string& name, Entries& entries);
    void SyncFolder(Pass& pass, const std::string& name);
    void SyncEntry(Pass& pass, const std::string& name, const platform::FileInfo* source,
                   const platform::FileInfo* target);
    bool MakeFolder(Pass& pass, const std::string& name);
    void CopyOne(Pass& pass, const std::string& name, const platform::FileInfo& source,
                 const platform::FileInfo* target);
    void TellCopy(const std::string& from, const std::string& to, const platform::FileInfo& source,
                  const std::optional<platform::FileInfo>& old);
    void RefuseCopy(const std::string& name, const std::string& from, const std::string& to,
                    const platform::FileInfo& source, const std::optional<platform::FileInfo>& old,
                    platform::Error error);
    void RemoveTree(Pass& pass, const std::string& name);
    void DeleteOne(Pass& pass, const std::string& name, const platform::FileInfo& file);

    // What was on both sides of a bidirectional mirror, and is missing on one of them, was deleted there. What was
    // written since then is newer than that.
    void Know(const std::string& name, int64_t writeTime);
    void See(const std::string& name);  // on one side at least
    bool WasOnBothSides(const std::string& name, int64_t writeTime = 0) const;
    bool IsNewThere(const std::string& name, int64_t writeTime = 0) const;
    bool HasNews(Pass& pass, const std::string& folder);
    void Forget(const std::string& name);

    void Refuse(const std::string& name, platform::Error error, const std::string& text);
    void TellForeign(const DiskSide& side, const std::string& name);

    bool IsWalked(const std::string& path) const;
    bool IsMirrored(const std::string& path) const;
    bool IsSourceNewer(const std::string& name, int64_t source, int64_t target) const;

    const std::vector<std::string> m_extensions;
    const bool m_isBidirectional;
    DiskSide m_source, m_destination;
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

    struct Known {
        int64_t time;   // the later one of the two; kNever for folders
        uint32_t pass;  // through everything, the last that saw it
    };
    std::map<std::string, Known, platform::LessNoCase> m_known;
    bool m_hasMet = false;        // both sides were compared, so that all they have in common is known
    Pass* m_wholePass = nullptr;  // that goes through everything at the moment
    uint32_t m_passes = 0;
    std::map<std::string, int64_t, platform::LessNoCase> m_copied;  // exactly: some disks keep only the seconds
};

}  // namespace mirror
