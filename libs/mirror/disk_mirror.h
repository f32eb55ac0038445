// Keeps a folder equal to another one: waits for their disks and for changes, and says what to look at.
#pragma once

#include <cstdint>

#include "libs/mirror/folder_sync.h"

namespace mirror {

class DiskMirror : public CLxMirrorWorker {
public:
    DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host);
    ~DiskMirror() override;

private:
    bool Prepare() override;
    void Follow() override;

    void Look(Side side);
    void Lose(Side side);
    void TellLost(Side side);
    void LookForBreaks();

    bool TakeChanges();
    bool Take(Side side);
    void SyncUntold();

    Sides m_sides;
    Backlog m_backlog{*this};
    FolderSync m_sync{*this, m_sides, m_backlog, [this] { return TakeChanges(); }};
    int64_t m_sharesDue = 0;
};

}  // namespace mirror
