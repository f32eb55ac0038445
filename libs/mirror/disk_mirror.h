// Keeps a folder equal to another one: waits for their disks and for changes, and says what to look at.
#pragma once

#include <cstdint>

#include "libs/mirror/folder_sync.h"

namespace mirror {

class DiskMirror : public FolderSync {
public:
    DiskMirror(const CLxMirrorDef& definition, const MirrorHost& host) : FolderSync(definition, host) {}
    ~DiskMirror() override;

private:
    bool Prepare() override;
    void Follow() override;

    void Look(Side side);
    void Lose(Side side);
    void TellLost(Side side);
    void LookForBreaks();

    bool TakeChanges() override;
    bool Take(Side side);
    void SyncUntold();

    int64_t m_sharesDue = 0;
};

}  // namespace mirror
