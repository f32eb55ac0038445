/*
 * Sends an item, be it a file, library, sign or whole data folder, to the same place below the
 * root of another site. SendItem takes the source path apart and goes down from share to sign to
 * library, until CopyUpdateFile handles single files and CopyNow decides whether one has to go.
 * Errors are collected in Failures and the rest goes on, but once carry gives false, m_isStopped
 * holds for all later items of the object. Files that were sent are remembered in m_sent for
 * LookAgainAtSent.
 */
#include "services/remote/site_files.h"

#include <algorithm>

#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/copy_while.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/sql_journals.h"
#include "platform/time/clock.h"

namespace remoteservice {

namespace {

using platform::EqualNoCase;
using platform::Join;

constexpr std::string_view kSignEnd = ".Sign", kLibraryEnd = ".Lib";

// For a file that somebody writes while it is sent.
constexpr int kMostAttempts = 10;
constexpr int kPauseForWriter = 1000;  // milliseconds

constexpr int kMemoryOfShares = 1000;  // milliseconds in which they don't ask the other site again

// The name must be at least as long as the end: callers compare the extension first.
std::string WithoutEnd(std::string_view name, std::string_view end) {
    return std::string(name.substr(0, name.size() - end.size()));
}

// Shares of other sites may keep whole seconds only.
bool IsOlder(const platform::FileInfo& theirs, const platform::FileInfo& ours) {
    // A time that can only come from a wrong clock counts as older, even if it lies far ahead.
    if (platform::IsFromWrongClock(theirs.writeTime, ours.writeTime)) return true;
    // With ours at 12:00:05.7, theirs at 12:00:05.0 is taken for the same time, since its fraction
    // may have been lost. Theirs at 12:00:05.2 does keep fractions and is older.
    const bool isWhole = theirs.writeTime % platform::kTicksPerSecond == 0;
    return theirs.writeTime < ours.writeTime - (isWhole ? ours.writeTime % platform::kTicksPerSecond : 0);
}

// A file beside the signs, or in another folder there, has the data folder or file server that it lies in for its
// share.
std::string ShareOf(std::string_view file) {
    std::vector<std::string> shares(1);
    CLxRegistry::GetRegistryServers(shares);
    CLxRegistry::GetDataPath(shares.emplace_back());
    // Without a match the file's own folder is the share, so the file lands directly in the root
    // of the other site.
    std::string share(platform::FolderOf(file));
    // The joined empty name adds the closing backslash, so C:\Data does not match a file in
    // C:\Database. If several match, the last one counts.
    for (const std::string& one : shares)
        if (!one.empty() && platform::StartsWithNoCase(file, Join(one, ""))) share = one;
    return share;
}

}  // namespace

UpdatePath ParseUpdatePath(std::string_view path) {
    const std::string share = CLxFiles(path).GetShareDir();
    // A path without a sign's folder stays whole in the share; SendItem splits it further if it is
    // a file.
    if (share.empty()) return {.share = std::string(path)};
    std::string_view rest = path.substr(share.size() + 1);
    // Takes the next part of the path if it has that ending, and otherwise leaves the rest
    // untouched. From Main.Sign\Intro.SQX the sign is taken, no library is found, and Intro.SQX
    // remains as the file.
    const auto take = [&](std::string_view ending) {
        const std::string_view name = rest.substr(0, rest.find('\\'));
        if (!platform::EqualNoCase(platform::ExtensionOf(name), ending)) return std::string();
        // The last part has no backslash after it: for "News.Lib" alone, 9 letters would be
        // removed from 8, hence the minimum.
        rest.remove_prefix(std::min(name.size() + 1, rest.size()));
        return WithoutEnd(name, ending);
    };
    UpdatePath parts{.share = share};
    parts.sign = platform::Upper(take(kSignEnd));
    parts.library = take(kLibraryEnd);
    parts.file = rest;
    return parts;
}

std::string SitePath(std::string_view root, const UpdatePath& path) {
    std::string place(root);
    if (!path.sign.empty()) place = Join(place, path.sign + std::string(kSignEnd));
    if (!path.library.empty()) place = Join(place, path.library + std::string(kLibraryEnd));
    if (!path.file.empty()) place = Join(place, path.file);
    return place;
}

void Failures::Add(std::string_view what, platform::Error error) {
    Add(std::string(what) + ": " + platform::ErrorSentence(error));
}

void SiteFiles::SendItem(std::string_view source, std::string_view root, std::string_view option) {
    platform::FileInfo info;
    if (const platform::Error error = platform::GetInfo(source, info)) return m_failures.Add(source, error);
    UpdatePath from = ParseUpdatePath(source);
    m_root = root;
    // Whatever else the option says, only what is missing, older or torn is sent.
    m_isAlways = option == "ALWAYS";
    m_hasFound = false;
    // Failures are shared by all items, so only the difference tells whether this one has failed
    // already and needs no second message.
    const int failuresBefore = m_failures.count;
    if (!info.isFolder) {
        // So far the share is the whole path. For C:\Data\Transitions\Door.bmp it becomes C:\Data,
        // and the file Transitions\Door.bmp.
        if (from.sign.empty()) {
            from.share = ShareOf(source);
            from.file = source.substr(Join(from.share, "").size());
        }
        const std::string place = SitePath(m_root, from);
        if (EnsureFolder(platform::FolderOf(place))) CopyUpdateFile(std::string(source), place);
    } else if (!from.library.empty()) {
        CopyLibrary(from, source);
    } else if (!from.sign.empty()) {
        CopySign(from, source);
    } else {
        CopyShare(from);
    }
    if (!m_hasFound && !m_isStopped && m_failures.count == failuresBefore)
        m_failures.Add(std::string(source) + ": It holds nothing that belongs to a sign.");
}

void SiteFiles::LookAgainAtSent() {
    if (m_sent.empty()) return;
    // An answer that a share still remembers from before could hide a file that was replaced
    // since.
    platform::Sleep(kMemoryOfShares);
    m_isAlways = false;
    // The list is taken out first, because CopyNow adds to m_sent while this loop runs. A source
    // that was deleted meanwhile is no failure.
    for (const auto& [source, destination] : std::exchange(m_sent, {}))
        if (platform::Exists(source)) CopyUpdateFile(source, destination);
}

// What lies in a folder, its folders first.
std::vector<platform::FileInfo> SiteFiles::Read(std::string_view folder, const char* pattern) {
    std::vector<platform::FileInfo> entries;
    std::vector<std::string> foreign;
    // A folder that cannot be read is noted, and the callers go on with the entries there are.
    if (const platform::Error error = platform::ReadFolder(folder, entries, &foreign)) m_failures.Add(folder, error);
    for (const std::string& native : foreign)
        if (const std::string name = platform::FromUtf8(native); platform::MatchesPattern(name, pattern))
            m_failures.Add(Join(folder, name) +
                           ": Its name has letters that signs do not know: \"?\" stands for them. Rename it.");
    std::erase_if(entries, [](const platform::FileInfo& entry) { return entry.isFolder && entry.name[0] == '.'; });
    std::ranges::sort(entries, [](const platform::FileInfo& a, const platform::FileInfo& b) {
        return a.isFolder != b.isFolder ? a.isFolder : platform::LessNoCase()(a.name, b.name);
    });
    return entries;
}

// Scripts lie beside the signs.
void SiteFiles::CopyShare(const UpdatePath& from) {
    // The pattern only chooses which unknown names are reported; the entries come back unfiltered.
    for (const platform::FileInfo& entry : Read(from.share, "*.Sign")) {
        const std::string_view ending = platform::ExtensionOf(entry.name);
        if (entry.isFolder && EqualNoCase(ending, kSignEnd))
            CopySign({from.share, WithoutEnd(entry.name, kSignEnd)}, Join(from.share, entry.name));
        if (!entry.isFolder && EqualNoCase(ending, ".SCX"))
            CopyUpdateFile(Join(from.share, entry.name), Join(m_root, entry.name));
    }
}

void SiteFiles::CopySign(const UpdatePath& from, std::string_view folder) {
    for (const platform::FileInfo& entry : Read(folder, "*.Lib"))
        if (entry.isFolder && EqualNoCase(platform::ExtensionOf(entry.name), kLibraryEnd))
            CopyLibrary({from.share, from.sign, WithoutEnd(entry.name, kLibraryEnd)}, Join(folder, entry.name));
}

void SiteFiles::CopyLibrary(const UpdatePath& from, std::string_view folder) {
    // Set before the folder is read, so an empty library is not reported as holding nothing.
    m_hasFound = true;
    // One failure for the folder stands for all its files, which are not tried.
    if (!EnsureFolder(SitePath(m_root, from))) return;
    for (const platform::FileInfo& entry : Read(folder, "*"))
        if (!entry.isFolder && !platform::IsSqlJournal(entry.name))
            CopyUpdateFile(Join(folder, entry.name), Join(SitePath(m_root, from), entry.name));
}

// With those above it, but for the root.
bool SiteFiles::EnsureFolder(std::string_view folder) {
    if (m_isStopped) return false;
    // The length ends the climb at the root, which is never made here. For
    // C:\Site\MAIN.Sign\News.Lib it climbs to C:\Site, then makes MAIN.Sign and after it News.Lib.
    if (folder.size() <= m_root.size() || platform::Exists(folder)) return true;
    if (!EnsureFolder(platform::FolderOf(folder))) return false;
    const platform::Error error = platform::MakeFolder(folder);
    if (error == 0 || error == platform::kErrorAlreadyExists) return true;  // others bring files there, too
    m_failures.Add(folder, error);
    return false;
}

void SiteFiles::CopyUpdateFile(const std::string& source, const std::string& destination) {
    m_hasFound = true;
    if (m_isStopped) return;
    platform::Error error = CopyNow(source, destination);
    // At most 10 attempts with 9 pauses between them. Other errors are not tried again.
    for (int attempt = 1; error == platform::kErrorIoIncomplete && attempt < kMostAttempts; ++attempt) {
        platform::Sleep(kPauseForWriter);
        error = CopyNow(source, destination);
    }
    // Cannot clear an earlier stop, since that returns above. The stop itself is noted as a
    // failure, too.
    m_isStopped = error == platform::kErrorOperationAborted;
    if (error == platform::kErrorIoIncomplete)
        m_failures.Add(source + ": It is still being written.");
    else if (error)
        m_failures.Add(source + " to " + destination, error);
}

platform::Error SiteFiles::CopyNow(const std::string& source, const std::string& destination) {
    platform::FileInfo ours, theirs;
    // Asked before each look, so that a stop also takes effect while nothing needs sending.
    if (!m_carry(0)) return platform::kErrorOperationAborted;
    if (const platform::Error error = platform::GetInfo(source, ours)) return error;
    const platform::Error unseen = platform::GetInfo(destination, theirs);
    // A site that cannot be reached is not one that lacks the file.
    if (unseen && !platform::IsMissing(unseen)) return unseen;
    // A site that loses its power may keep a file whose content is gone, with its own time or that of the source.
    const bool isTorn = theirs.size != ours.size && (theirs.size == 0 || !IsOlder(ours, theirs));
    // Say ours has 5 bytes from 2:00. Theirs with 7 bytes from 3:00 stays, as somebody saved it
    // there; 7 bytes from 2:00 or 0 bytes from 3:00 are torn and are replaced.
    if (!m_isAlways && !unseen && !isTorn && !IsOlder(theirs, ours)) return 0;
    // What was seen of their file goes along, so that one saved there during the copy is kept.
    const platform::Error error = platform::CopyWhile(source, destination, theirs, m_carry);
    if (!error) m_sent.emplace_back(source, destination);
    return error;
}

}  // namespace remoteservice
