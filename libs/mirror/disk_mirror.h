// Keeps a folder equal to another one. Files are told apart by the times of their last writes, never by their contents.
#pragma once

#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "libs/mirror/worker.h"
#include "platform/base/text.h"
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
        std::optional<platform::FolderWatch> watch = {};
        bool isLost = false;
    };

    bool Prepare() override;
    void Follow() override;

    bool PrepareSide(Side& side, const char* name);
    bool IsThere(const Side& side) const;
    void Watch(Side& side);
    void Lose(Side& side, const Side& other);
    void Look(Side& side, const Side& other, const char* otherName);

    using Names = std::set<std::string, platform::LessNoCase>;  // of files, below the folder of their side

    struct Pass {
        Side& from;
        Side& to;
        Names found = {};  // on both sides

        std::string NameOf(const std::string& path) const {
            return path.substr(path.find_first_not_of('\\', to.folder.size()));
        }
    };
    void SyncFolders(Pass pass);
    void SyncShares();
    void CopyTree(const std::string& from, const std::string& to);
    void CopyOne(const platform::FileInfo& source, const std::string& from, const std::string& to);
    void DeleteTree(const std::string& from, const std::string& to, Pass& pass);
    void RemoveTree(const std::string& folder, Pass& pass);
    bool DeleteOne(const platform::FileInfo& file, const std::string& path, Pass& pass);

    std::vector<platform::FileInfo> Entries(const std::string& folder) const;
    bool IsWalked(const platform::FileInfo& folder, const std::string& path) const;
    bool MatchesFilter(std::string_view file) const;
    bool IsSourceNewer(int64_t source, int64_t destination) const;

    const std::vector<std::string> m_extensions;
    Side m_source, m_destination;
    std::optional<Names> m_onBothSides;  // of a bidirectional mirror, after its last pass
    int64_t m_sharesDue = 0;
};

}  // namespace mirror
