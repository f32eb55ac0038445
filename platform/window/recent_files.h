// The files that a program opened last, in its settings and in a menu.
#pragma once

#include <QMenu>
#include <functional>
#include <string>
#include <vector>

namespace platform {

class RecentFiles {
public:
    explicit RecentFiles(int most) : m_most(most) {}

    void Remember(const std::string& path);
    std::vector<std::string> List() const;  // the last one first

    // A menu in the menu, which fills itself.
    QMenu* AddTo(QMenu& menu, std::function<void(const std::string& path)> open) const;

private:
    int m_most;
};

}  // namespace platform
