/*
 * Writes the shell commands with which an administrator opens closed files and folders to the
 * operators. NotesOn takes the closed items and has LinesToOpen make the lines for each: first
 * "chmod" for the folders that bar the way, then "find" with "chgrp" for the item itself. The
 * paths come from file names that others chose, so each goes through QuotedForShell before it gets
 * into a command.
 */
#include "platform/service/opening_notes.h"

#include <algorithm>
#include <cctype>
#include <string_view>

#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>

#include "platform/base/text.h"
#include "platform/files/readers.h"

namespace platform {

namespace fs = std::filesystem;

std::string NameOfUser(uid_t user) {
    const passwd* known = getpwuid(user);
    return known ? known->pw_name : std::to_string(user);
}

// A path of letters, digits and /._-+: stays bare. Otherwise it is put in $'...', with quotes,
// backslashes and bytes outside printable ASCII as hexadecimal: "it's" becomes $'it\x27s'. A blank
// is kept but needs the quotes.
std::string QuotedForShell(const fs::path& path) {
    std::string quoted;
    bool isPlain = true;
    for (const char c : path.native()) {
        const bool isShown = c >= ' ' && c <= '~' && c != '\'' && c != '\\';
        quoted += isShown ? std::string(1, c) : Format("\\x%02x", static_cast<unsigned char>(c));
        isPlain = isPlain && isShown && (isalnum(c) || std::string_view("/._-+:").find(c) != std::string_view::npos);
    }
    return isPlain ? quoted : "$'" + quoted + "'";
}

// Goes upwards and inserts at the front, so the outermost folder comes first. "/" is left out, and
// so are folders that stat fails on.
std::vector<fs::path> ClosedAbove(const fs::path& item) {
    std::vector<fs::path> closed;
    struct stat about;
    for (fs::path above = item.parent_path(); above.has_relative_path(); above = above.parent_path())
        if (stat(above.c_str(), &about) == 0 && !OperatorsHave(about, S_IXOTH)) closed.insert(closed.begin(), above);
    return closed;
}

bool OperatorsMay(const fs::path& folder, mode_t right) {
    struct stat about;
    return stat(folder.c_str(), &about) == 0 && OperatorsHave(about, right) && ClosedAbove(folder).empty();
}

// Operators may put a link on the way to the item before root types its lines. They can't replace this folder, and
// "find" follows no links below it.
static fs::path TopOfOperators(const fs::path& item) {
    // The loop goes on to the top, so the highest match wins: if operators can write to /a/b and
    // /a/b/c, the item /a/b/c/d gives /a/b. A folder with the sticky bit does not count, since
    // there they cannot rename what belongs to others.
    fs::path top = item;
    struct stat about;
    for (fs::path above = item.parent_path(); above.has_relative_path(); above = above.parent_path())
        if (stat(above.c_str(), &about) == 0 && OperatorsHave(about, S_IWOTH) && !(about.st_mode & S_ISVTX))
            top = above;
    return top;
}

// The search starts at the folder from TopOfOperators and picks the item by identity, not by its
// path.
std::string LinesToOpen(const fs::path& item, gid_t group) {
    const struct group* members = getgrgid(group);
    struct stat about = {};
    lstat(item.c_str(), &about);
    const fs::path top = TopOfOperators(item);
    std::string lines;
    for (const fs::path& above : ClosedAbove(top)) lines += "    chmod o+x " + QuotedForShell(above) + "\n";
    return lines + "    find " + QuotedForShell(top) + " -samefile " + QuotedForShell(item) + " -execdir chgrp -R " +
           (members ? members->gr_name : std::to_string(group)) + " {} +  # belongs to " + NameOfUser(about.st_uid) +
           "\n";
}

std::string NotesOn(const std::vector<fs::path>& closed, gid_t group) {
    constexpr size_t kMost = 10;
    if (closed.empty()) return {};
    std::string notes = "Not every operator can work with these. If they are for all of them, open them:\n";
    // Details are given for ten at most: of 12, the last two become "(2 more)".
    for (size_t i = 0; i < std::min(kMost, closed.size()); ++i) notes += LinesToOpen(closed[i], group);
    if (closed.size() > kMost) notes += Format("    (%zu more)\n", closed.size() - kMost);
    return notes + "Then install again.\n";
}

}  // namespace platform
