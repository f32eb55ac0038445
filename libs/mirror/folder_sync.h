// Goes through the two folders of a mirror, and decides about each entry: what is done about it is in rule.h, what is
// known of it in memory.h.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "libs/mirror/entry_filter.h"
#include "libs/mirror/rule.h"
#include "libs/mirror/side_writer.h"

namespace mirror {

class FolderSync {
public:
    // `takeChanges` adds to the backlog what has changed meanwhile, and tells whether there is anything to do.
    FolderSync(CLxMirrorWorker& mirror, Sides& sides, Backlog& backlog, std::function<bool()> takeChanges);

    void Sync(const Names& names, bool isWhole = false);  // these, or everything
    Names TakeDue() { return m_writer.TakeDue(); }
    std::optional<int64_t> AllSeen() const { return m_allSeen; }  // when everything was last gone through

    void TellForeign(Side side, const std::string& name) { m_filter.TellForeign(side, name); }

private:
    // On its way through the folders a pass copies; what is to go waits for the end.
    struct Pass {
        bool isWhole = false;                                 // through everything
        Names seen = {};                                      // with all below them, of those that have changed
        std::vector<std::pair<std::string, Side>> gone = {};  // and the side that has it still
        SideWriter::Copies copies = {};
    };

    // What lies under a name, for whoever has no lists of its folders.
    struct Found {
        std::array<std::optional<platform::FileInfo>, 2> infos;
        Pair ToPair() const;
    };

    void SyncAll();
    void SyncNames(const Names& names);
    void SyncName(Pass& pass, const std::string& change);
    void SyncMeanwhile(SideWriter::Copies& open);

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

    CLxMirrorWorker& m_mirror;
    Sides& m_sides;
    Backlog& m_backlog;
    const std::function<bool()> m_takeChanges;
    const bool m_isBidirectional;
    EntryFilter m_filter{m_mirror.Definition().extensions, m_sides, m_backlog};
    Memory m_memory{m_sides};
    SideWriter m_writer{m_mirror, m_sides, m_memory, m_backlog, [this](auto& open) { SyncMeanwhile(open); }};
    std::optional<int64_t> m_allSeen;
    int m_meanwhile = 0;  // how often changes did not wait for a pass
    int64_t m_meanwhileDue = 0;
};

}  // namespace mirror
