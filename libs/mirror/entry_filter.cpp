/*
 * Decides which entries a mirror passes over, and reports to the backlog those that a person may
 * wonder about. Folders are judged by name, place and links, files by kind and extension. For
 * names that differ only in capitals a folder is read once and its doubles are kept in m_twins,
 * which answers later questions until ForgetTwins empties it.
 */
#include "libs/mirror/entry_filter.h"

#include <algorithm>
#include <filesystem>
#include <unordered_set>

#include "libs/mirror/log_file.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/sql_journals.h"

namespace mirror {

namespace fs = std::filesystem;

using platform::Format;

static std::vector<std::string> ToExtensions(std::string_view text) {
    const auto pieces = platform::Split(text, ";, ");
    return {pieces.begin(), pieces.end()};
}

EntryFilter::EntryFilter(std::string_view extensions, Sides& sides, Backlog& backlog)
    : m_extensions(ToExtensions(extensions)), m_sides(sides), m_backlog(backlog) {}

// Links may lead anywhere, and one of the two folders may lie in the other.
bool EntryFilter::TakesFolder(const std::string& name) {
    // Only the last part of the name is judged: for "signs\.old" that is ".old". The folders above
    // it have to be judged by the caller, on its way down.
    const std::string_view last = platform::FileName(name);
    if (last.starts_with('.') || IsFolderOfDisks(last)) return false;
    for (const Side side : kSides) {
        const std::string path = m_sides[side].Path(name);
        // Each side's path is held against both folders. With the destination inside the source,
        // going into it would copy the copies into themselves, one level deeper each time.
        if (platform::IsSameFile(path, m_sides[kSource].Folder()) ||
            platform::IsSameFile(path, m_sides[kDestination].Folder()))
            return false;
        if (!m_sides[side].IsLink(name)) continue;
        m_backlog.TellOnce(
            name, platform::kErrorInvalidName,
            Format("Error Reading Directory --\n%s\nis a link to another folder, which is not mirrored. Add a "
                   "mirror for that folder.",
                   path.c_str()));
        return false;
    }
    return true;
}

// The logs of mirrors grow with each copy: they would be copied for ever. And a database is not copied at the same
// moment as its journal.
bool EntryFilter::TakesFile(const std::string& path) const {
    if (LogFile::IsLog(path) || platform::IsSqlJournal(path)) return false;
    // A "*" counts only in the first place of the list.
    if (!m_extensions.empty() && m_extensions[0] == "*") return true;
    std::string_view extension = platform::ExtensionOf(path);
    // The extension comes with its dot, the list has none: "Logo.sqx" gives ".sqx", then "sqx",
    // which matches "SQX".
    if (!extension.empty()) extension.remove_prefix(1);
    return std::ranges::any_of(m_extensions,
                               [&](const std::string& one) { return platform::EqualNoCase(one, extension); });
}

bool EntryFilter::HasTwin(const std::string& name) {
    return HasTwin(kSource, name) || HasTwin(kDestination, name);
}

// Shares find it by a pass through everything.
bool EntryFilter::HasTwin(Side side, const std::string& name) {
    if (m_sides[side].IsShare()) return false;
    const std::string path = m_sides[side].Path(name);
    const auto [twins, isNew] = m_twins.try_emplace(std::string(platform::FolderOf(path)));
    // Only the first question about a folder reads it. "Logo.sqx" and "LOGO.SQX" both become
    // "LOGO.SQX", so the second insert fails and the name goes to the twins. When reading breaks
    // off, what was found until then stays the answer until the twins are forgotten.
    if (const auto folder = platform::NativePath(twins->first); isNew && folder) {
        std::unordered_set<std::string> names;
        std::error_code error;
        for (fs::directory_iterator entry(*folder, error), end; !error && entry != end; entry.increment(error))
            if (std::string one = platform::Upper(platform::FromUtf8(entry->path().filename().native()));
                !names.insert(one).second)
                twins->second.insert(std::move(one));
    }
    return twins->second.contains(platform::FileName(path));
}

void EntryFilter::TellTwin(const std::string& name) {
    m_backlog.TellOnce(
        name, platform::kErrorFileExists,
        Format("Error Copying New File --\n%s\nThere are two of this name, but for capitals. Rename one of them.",
               m_sides[kSource].Path(name).c_str()));
}

// Folders have no ending by which they could be told from files that nobody wants.
void EntryFilter::TellForeign(Side side, const std::string& name) {
    const std::string path = m_sides[side].Path(name);
    // With an extension the filter holds, so "x.tmp" is not reported under "SQX". Without one it
    // may be a folder, and is reported.
    if (!platform::ExtensionOf(path).empty() && !TakesFile(path)) return;
    m_backlog.TellOnce(
        name, platform::kErrorInvalidName,
        Format("Error Copying New File --\n%s\nIts name has letters that signs do not know: \"?\" stands for "
               "them. Rename it.",
               path.c_str()));
}

}  // namespace mirror
