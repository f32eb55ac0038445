// One of the two folders of a mirror. Disks are mounted late, pulled out and changed for others, shares and other
// computers come and go: meanwhile their place is missing, or an empty folder, or cannot tell what lies in it.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "libs/mirror/mount_watch.h"
#include "libs/mirror/net_connection.h"
#include "platform/base/error.h"
#include "platform/base/text.h"
#include "platform/time/folder_watch.h"

namespace mirror {

bool IsFolderOfDisks(std::string_view name);  // that every disk has for itself: it is no content

class DiskSide {
public:
    // The name is "Source" or "Destination". Looks at nothing yet: the folder may not answer for long.
    DiskSide(std::string folder, const char* name, bool hasSubfolders);

    const std::string& Folder() const { return m_folder; }
    std::string Path(std::string_view name) const;  // of an entry, by its name below the folder

    // From now on the folder counts as it is. Gives why it cannot be mirrored, for people to read; empty when it can.
    // Where disks or shares of their own were mounted before, they have to be there, unless a person starts the mirror
    // and something else lies in their place. Nobody is asked twice for an account that he did not give.
    std::string TakeUp(const SignIn& signIn, bool isByPerson);
    void Lose() { m_isAway = true; }
    bool IsAway() const { return m_isAway; }  // since then, or because it was never there
    bool IsThere();                           // looks at the folder

    // Grows whenever a disk or share has come, gone or been changed for another, at the folder or below it: what is
    // missing then, or differs, was not changed by anybody.
    uint32_t Breaks();
    bool TakeBreak();  // whether there was one since the last call. The folder is watched anew then.

    // Whether an entry belongs on a disk that is not mounted.
    bool IsOut(std::string_view name);
    bool IsLink(std::string_view name) const;  // to a folder, or to what is away

    // It was empty when it was taken up: no proof that its files were deleted, also while somebody copies them back.
    bool IsBlank() const { return m_isBlank; }

    // Nobody tells what other computers write into a share, and the system can watch only so many folders.
    bool TellsChanges() const { return !m_isShare && m_watch && m_watch->IsWatching(); }
    bool IsShare() const { return m_isShare; }
    bool CanTell() const;  // some servers miss every file of a share that is away

    void Watch();  // anew: there is nothing to tell of what happened before
    platform::Event* Changed() { return m_watch ? &m_watch->Changed() : nullptr; }
    bool HasChanged() { return m_watch && m_watch->Changed().IsSet(); }

    // What the event was set for, by names below the folder.
    struct Changes {
        bool isAll = false;  // everything has to be looked at
        std::set<std::string> names = {};
        std::set<std::string> foreign = {};  // that no stored path has
    };
    Changes TakeChanges();

private:
    std::string Reach(const SignIn& signIn);  // gives why it can't be, as TakeUp
    std::string Invalid(platform::Error error) const;
    void FindDisks(bool isByPerson);

    std::string m_folder;
    const char* m_name;
    bool m_hasSubfolders;
    bool m_isAway = true;
    bool m_isShare = false;
    bool m_isBlank = false;
    bool m_isRefused = false;  // an account, by the person who was asked
    uint64_t m_number = 0;     // of the folder, on its disk
    uint32_t m_breaks = 0, m_taken = 0;
    std::optional<MountWatch> m_mounts;
    std::set<std::string, platform::LessNoCase> m_missing;  // places of disks below the folder; "" for its own
    std::optional<platform::FolderWatch> m_watch;
};

}  // namespace mirror
