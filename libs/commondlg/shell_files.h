// Files deleted and copied on a person's behalf: what is deleted goes to the desktop's trash, and questions are asked
// before anything is lost.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

inline constexpr uint16_t kDeleteWithoutAsking = 0x10;

// Files and whole folders. True when all are gone; what failed is left to the caller to tell.
bool lxcmnDeleteFile(const std::vector<std::string>& paths, uint16_t flags = 0);
bool lxcmnDeleteFile(std::string_view path, uint16_t flags = 0);

// Into an existing folder; folders in the list are left alone. False unless every file was copied, also when the person
// keeps one that is there already: nobody may take the sources away then.
bool lxcmnCopyFile(const std::vector<std::string>& paths, std::string_view folder);
bool lxcmnCopyFile(std::string_view path, std::string_view folder);

// Asks first, unless the question is empty. False when the person or the system refuses.
bool lxcmnShutdownSystem(std::string_view question, bool reboot);
