// The desktop's trash, where its file managers find what was deleted.
#pragma once

#include <filesystem>

// A file or a whole folder. False, and everything as it was, when there is no trash that takes it.
bool MoveToTrash(const std::filesystem::path& file);
