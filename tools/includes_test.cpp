// Holds every include against the table of folders in README.md, so that the table stays true.
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <string>
#include <vector>

#include <gtest/gtest.h>

namespace {

namespace fs = std::filesystem;
using Names = std::set<std::string>;

// Paths are taken relative to this folder before they are compared, because the table and the
// includes name theirs from the root.
const fs::path kRoot = ORVID_SOURCES;

// Gives the first group of each match, in the order of the text and with repeats. The iterator
// refers to both text and form, so the results are copied out as strings.
std::vector<std::string> Quoted(const std::string& text, const std::regex& form) {
    std::vector<std::string> found;
    for (std::sregex_iterator at(text.begin(), text.end(), form), end; at != end; ++at) found.push_back((*at)[1]);
    return found;
}

bool IsBelow(const std::string& path, const std::string& folder) {
    // The slash keeps "libs/uikit/a.h" from counting as below "libs/ui".
    return path == folder || path.starts_with(folder + '/');
}

// The folders of the table with all that they may use: what their rows name, and what that may use.
class Folders {
public:
    Folders() {
        // A row has three cells and its first begins with a backtick, which passes over the
        // heading and the line under it. Each folder named in the first cell gets all the names in
        // the third.
        const std::regex row("^\\| (`[^|]*)\\|[^|]*\\|([^|]*)\\|$"), name("`([^`]+)`");
        std::ifstream readme(kRoot / "README.md");
        // All rows are read before any use is resolved, since a row may name a folder that comes
        // later in the table.
        std::map<std::string, std::vector<std::string>> named;
        for (std::string line; std::getline(readme, line);) {
            std::smatch cells;
            if (!std::regex_match(line, cells, row)) continue;
            for (const std::string& folder : Quoted(cells[1], name)) named[folder] = Quoted(cells[2], name);
        }
        for (const auto& [folder, uses] : named) {
            // Makes an entry even for a folder that uses nothing; Of() finds folders by these
            // keys, and MayUse() relies on them.
            m_uses[folder];
            for (const std::string& use : uses) {
                // "base" stands for the folder beside this one, "libs" for all folders below it.
                const std::string beside = (fs::path(folder).parent_path() / use).string();
                // Each use has to add at least one folder. One that adds none, having no row or
                // being covered by a use before it, fails the check below.
                const size_t before = m_uses[folder].size();
                for (const auto& [other, unused] : named)
                    if (IsBelow(other, named.contains(beside) ? beside : use)) m_uses[folder].insert(other);
                EXPECT_GT(m_uses[folder].size(), before) << folder << " may use " << use << ", which has no row";
            }
        }
    }

    // The folder with a row in which the file lies; empty without one.
    std::string Of(const std::string& path) const {
        // The longest match wins: with rows for "libs" and "libs/ui", the file "libs/ui/a.h" lies
        // in "libs/ui".
        std::string found;
        for (const auto& [folder, uses] : m_uses)
            if (IsBelow(path, folder) && folder.size() > found.size()) found = folder;
        return found;
    }

    bool MayUse(const std::string& folder, const std::string& used) const {
        // Walks from folder to folder: if a uses b and b uses c, a may use c. What was seen isn't
        // opened again, so folders that use each other don't keep the loop going. A folder may use
        // itself, being the first one looked at.
        Names seen = {folder};
        for (std::vector<std::string> open = {folder}; !open.empty();) {
            const std::string next = open.back();
            open.pop_back();
            if (next == used) return true;
            for (const std::string& use : m_uses.at(next))
                if (seen.insert(use).second) open.push_back(use);
        }
        return false;
    }

private:
    // Holds only what the rows name; MayUse() follows the rest. Every folder in a value is also a
    // key, which at() needs.
    std::map<std::string, Names> m_uses;
};

// Tests and benchmarks use what they need.
bool IsForTests(const std::string& path) {
    static const std::regex form("^(bench|tools)/|/testing/|_(test|testing|fuzz)\\.");
    return std::regex_search(path, form);
}

TEST(Includes, KeepToTheTableOfFolders) {
    const Folders folders;
    const std::regex include("#include \"([^\"]+)\"");
    int files = 0;
    for (const char* top : {"platform", "common", "driver", "libs", "services", "apps", "setup"})
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(kRoot / top)) {
            const std::string path = fs::relative(entry.path(), kRoot).string();
            if ((!path.ends_with(".h") && !path.ends_with(".cpp")) || IsForTests(path)) continue;
            ++files;
            const std::string folder = folders.Of(path);
            // Ends the test at once, because MayUse() would throw for a folder without an entry.
            ASSERT_NE(folder, "") << path << " lies in a folder that README.md doesn't list";
            std::ifstream file(entry.path());
            const std::string text{std::istreambuf_iterator<char>(file), {}};
            for (const std::string& used : Quoted(text, include)) {
                EXPECT_TRUE(fs::exists(kRoot / used)) << path << " doesn't include from the root: " << used;
                // Worked out from the text of the include alone. One that lies in no listed folder
                // gives an empty name and fails before MayUse() is asked.
                const std::string from = folders.Of(used);
                EXPECT_TRUE(!from.empty() && folders.MayUse(folder, from)) << path << " may not include " << used;
            }
        }
    // Keeps the test from passing when the search has found hardly any files.
    EXPECT_GT(files, 100);
}

}  // namespace
