// Opens the root of an installed computer to all who operate signs there, and keeps it open. For the administrator.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include <sys/types.h>

namespace platform {

// From now on the members of the group may use, change and delete what any of them has put into the folders there. The
// root itself and its folder of settings hold what they hold, and only the owner and the administrator change that.
// What belonged to the administrator becomes the owner's. Gives a number of errno, 0 when all is well. To be repeated
// with each new version. `notes` gets what the administrator has to know, or to do, in lines for the console, in UTF-8.
int ShareRootFolder(uid_t owner, gid_t group, std::string* notes = nullptr);

// Gives all of them their rights again, unless the root was replaced: what somebody copies there brings its own, and
// some change them for all that lies there. `closed` gets what stays closed, since it may have been taken from others:
// it belongs to people who don't operate signs here.
int ShareWhatCame(uid_t owner, gid_t group, std::vector<std::filesystem::path>* closed = nullptr);

}  // namespace platform
