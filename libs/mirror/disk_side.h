// One of the two folders of a mirror. Disks are mounted late, shares and other computers come and go: meanwhile their
// place is missing, or an empty folder, or cannot tell what lies in it.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "libs/mirror/net_connection.h"
#include "platform/base/error.h"
#include "platform/time/folder_watch.h"

namespace mirror {

inline constexpr std::string_view kFolderOfDisks = "lost+found";  // they bring it along when they are made

class DiskSide {
public:
    // The name is "Source" or "Destination".
    DiskSide(std::string folder, const char* name, bool hasSubfolders);

    const std::string& Folder() const { return m_folder; }

    // From now on the folder counts as it is. Gives why it cannot be mirrored, for people to read; empty when it can.
    // Nobody is asked twice for an account that he did not give.
    std::string TakeUp(const SignIn& signIn);
    void Lose() { m_isAway = true; }
    bool IsAway() const { return m_isAway; }  // since then, or because it was never there
    bool IsThere() const;                     // looks at the folder

    // Where a disk or share of its own was mounted when a mirror took it up, an empty folder counts as away.
    void RecallMount();

    // It was empty when it was taken up and still is: no proof that its files were deleted.
    bool IsBlank();
    bool WasBlank() const { return m_isBlank; }  // when somebody last looked

    // Nobody tells what other computers write into a share, and the system can watch only so many folders.
    bool TellsChanges() const { return !m_isShare && m_watch->IsWatching(); }
    bool IsShare() const { return m_isShare; }

    void Watch();  // anew: there is nothing to tell of what happened before
    platform::Event& Changed() { return m_watch->Changed(); }

    // What the event was set for, by names below the folder.
    struct Changes {
        bool isAll = false;  // everything has to be looked at
        std::set<std::string> names = {};
        std::set<std::string> foreign = {};  // that no stored path has
    };
    Changes TakeChanges();

private:
    std::string Invalid(platform::Error error) const;

    std::string m_folder;
    const char* m_name;
    bool m_hasSubfolders;
    bool m_isAway = true;
    bool m_isMount = false;
    bool m_isShare = false;
    bool m_isBlank = false;
    bool m_isRefused = false;  // an account, by the person who was asked
    std::optional<platform::FolderWatch> m_watch;
};

}  // namespace mirror
