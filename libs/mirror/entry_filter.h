// Which entries a mirror leaves alone: those that its filter doesn't name, those that are no content of the folder, and
// those whose names it can't tell apart or write. Where a person may wonder, it says so.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "libs/mirror/backlog.h"
#include "libs/mirror/memory.h"

namespace mirror {

class EntryFilter {
public:
    // The extensions are those of the mirror's definition: "SQX, LIB" or "*".
    EntryFilter(std::string_view extensions, Sides& sides, Backlog& backlog);

    bool TakesFile(const std::string& path) const;
    bool TakesFolder(const std::string& name);

    // Two names of one folder that differ only in capitals.
    bool HasTwin(const std::string& name);
    void TellTwin(const std::string& name);
    void ForgetTwins() { m_twins.clear(); }  // folders are read anew

    void TellForeign(Side side, const std::string& name);  // a name that no stored path has

private:
    bool HasTwin(Side side, const std::string& name);

    const std::vector<std::string> m_extensions;
    Sides& m_sides;
    Backlog& m_backlog;
    std::map<std::string, Names> m_twins;  // by the path of their folder
};

}  // namespace mirror
