// One root folder is one computer: its settings, its drive C:, sockets, named objects, services and devices. Processes
// with the same root share them; two roots are two machines.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include <sys/types.h>

#include "platform/base/descriptor.h"

namespace platform {

// ORVID_ROOT; without it /var/lib/orvid for the administrator, and for everybody once it is shared; else
// ~/.local/share/orvid. Created on first use.
std::filesystem::path RootFolder();

// Below ~/.local/share, where the user's own roots lie.
std::filesystem::path PersonalFolder(const char* name);

// A folder below the root for one kind of thing ("drives", "locks", "sockets"). Only those who may use the root can
// enter it, so files in it need no rights of their own; kFileRights lets everybody in who got that far. What belongs to
// running programs is in kRunFolder on an installed computer, in memory: its disk may be full or write-protected.
std::filesystem::path RootFolder(const char* kind);
inline constexpr char kRunFolder[] = "/run/orvid";
inline constexpr mode_t kFileRights = 0660;
mode_t FolderRights();

// Opens a file of the suite's own below the root, or makes it with O_CREAT. A link in its place is not followed,
// and a pipe not waited for: whoever shares the root could lead others to any file, or hold them up.
OwnedFd OpenRootFile(const std::filesystem::path& file, int flags);

// One that running programs lock, made where it is missing. What somebody has put in its place and this process can't
// open is set aside: a service would never start again.
OwnedFd OpenLockFile(const std::filesystem::path& file);

// Adds a number to the name of what lies there, also to that of a folder that nobody else can empty, and gives the new
// path.
std::filesystem::path SetAside(const std::filesystem::path& item);

// All that such a file holds; nothing when it can't be read, or is larger than any of them should be: it would fill the
// memory of whoever reads it.
inline constexpr size_t kLargestRootFile = 64 << 20;
std::string ReadRootFile(const std::filesystem::path& file);

// Whether a group works with it, as on an installed computer; see platform/service/shared_root.h.
bool IsRootShared();

// Why this process cannot work with the root, for the person before it; empty when it can.
std::string RootRefusal();

// Names of shared objects may hold any byte; this is the file name for one. No two names share it. Beyond `longest`
// characters it is cut and 17 others take the place of the rest.
std::string FileNameFor(std::string_view objectName, size_t longest = 150);

// Forgets the root that was read, so that a test can go to another computer within its process.
void ForgetRootFolder();

// Another number after each ForgetRootFolder: quicker to compare than the folder for who keeps things of the root.
uint32_t RootNumber();

}  // namespace platform
