// The files that a program opened last, in its settings and in a menu.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/window/commands.h"

namespace platform {

class RecentFiles {
public:
    explicit RecentFiles(int most) : m_most(most) {}

    void Remember(const std::string& path);
    std::vector<std::string> List() const;  // the last one first

    // The command kRecentFiles, whose menu fills itself.
    void AddTo(Commands& commands, std::function<void(const std::string& path)> open) const;

private:
    int m_most;
};

}  // namespace platform
