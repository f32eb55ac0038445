// One root folder is one computer: its settings, its drive C:, sockets, named objects, services and devices. Processes
// with the same root share them; two roots are two machines.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

namespace platform {

// ORVID_ROOT, or /var/lib/orvid for root and ~/.local/share/orvid for others. Created on first use.
std::filesystem::path RootFolder();

// A folder below the root for one kind of thing ("locks", "sockets", "services"), created with the rights 0700.
std::filesystem::path RootFolder(const char* kind);

// Names of shared objects may hold any byte; this is the file name for one. No two names share it. Beyond `longest`
// characters it is cut and 17 others take the place of the rest.
std::string FileNameFor(std::string_view objectName, size_t longest = 150);

// Forgets the root that was read, so that a test can go to another computer within its process.
void ForgetRootFolder();

// Another number after each ForgetRootFolder: quicker to compare than the folder for who keeps things of the root.
uint32_t RootNumber();

}  // namespace platform
