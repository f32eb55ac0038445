// Goes through the two folders of a mirror, and decides about each entry: what is done about it is in rule.h, what is
// known of it in memory.h.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "libs/mirror/rule.h"
#include "libs/mirror/side_writer.h"

namespace mirror {

class FolderSync : public SideWriter {
protected:
    FolderSync(const CLxMirrorDef& definition, const MirrorHost& host);

    void Sync(const Names& names, bool isWhole = false);  // these, or everything
    virtual bool TakeChanges() = 0;  // that came meanwhile, into m_changes; whether there is anything to do

    void TellForeign(Side side, const std::string& name);

    const bool m_isBidirectional;
    Names m_changes;                   // that the next pass looks at
    std::optional<int64_t> m_allSeen;  // when everything was last gone through

private:
    // On its way through the folders a pass copies; what is to go waits for the end.
    struct Pass {
        bool isWhole = false;                                 // through everything
        std::vector<std::pair<std::string, Side>> gone = {};  // and the side that has it still
        std::map<std::string, Names> twins = {};              // by the path of their folder
        Copies copies = {};
    };

    // What lies under a name, for whoever has no lists of its folders.
    struct Found {
        std::array<std::optional<platform::FileInfo>, 2> infos;
        Pair ToPair() const;
    };

    void SyncAll();
    void SyncNames(const Names& names);
    void SyncName(Pass& pass, const std::string& change);
    void SyncMeanwhile(Copies& open) override;

    bool Find(const std::string& name, Found& found);
    bool Read(Side side, const std::string& name, std::vector<platform::FileInfo>& entries);
    void SyncFolder(Pass& pass, const std::string& name, const std::array<bool, 2>& exists);
    void SyncEntry(Pass& pass, const std::string& name, const Pair& entry);
    void SyncSubfolder(Pass& pass, const std::string& name, const Pair& entry);
    void SyncFile(Pass& pass, const std::string& name, const Pair& entry);
    void CopyLater(Pass& pass, const std::string& name, const Pair& entry);  // of two that differ
    void SyncKinds(Pass& pass, const std::string& name, const Pair& entry);
    bool IsUntouched(Side side, const std::string& name, const platform::FileInfo& info);
    std::optional<Side> FindReplaced(const std::string& name, const Pair& same);
    Verdict Decide(const std::string& name, const Pair& entry);
    void End(Pass& pass);
    void DeleteOne(const std::string& name, Side side, const Found& found);

    bool IsWalked(const std::string& name, const Pair& entry);
    bool IsMirrored(const std::string& path) const;
    bool HasTwin(Pass& pass, Side side, const std::string& name);
    void TellTwin(const std::string& name);

    const std::vector<std::string> m_extensions;
    int m_meanwhile = 0;  // how often changes did not wait for a pass
};

}  // namespace mirror
