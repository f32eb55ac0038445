/*
 * Collects the files that fit a set of criteria, with a separate work for each place, and can
 * filter a list of found files again without listing folders. Run starts the works and waits until
 * the last has counted itself done. A work turns its place into folders with FoldersIn, passes the
 * files through FitsPattern and then Fits, and moves the rows of a finished folder into the shared
 * State under its lock. Found copies that result. Narrow reuses Fits on rows that are already
 * there, with a looser match of the name.
 */
#include "libs/commondlg/files/find_files.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "libs/commondlg/files/file_branches.h"
#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/sequences/sequence_properties.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"
#include "platform/time/event.h"
#include "platform/window/posted_calls.h"

using platform::EqualNoCase;

namespace {

// Drops the dot, so ".SQX" becomes "SQX", the form that FindKind and the criteria use. The empty
// case has to be kept apart: substr(1) of an empty view throws.
std::string_view ExtensionOf(std::string_view name) {
    const std::string_view extension = platform::ExtensionOf(name);
    return extension.empty() ? extension : extension.substr(1);
}

bool FitsSize(const FoundFile& file, const FindCriteria& criteria) {
    const auto limit = static_cast<uint64_t>(criteria.kilobytes);
    if (criteria.size == FindCriteria::AtLeast) return file.Kilobytes() >= limit;
    return criteria.size == FindCriteria::AnySize || file.Kilobytes() <= limit;
}

// A month that has begun counts as a whole one. From 10 January to 10 March it is 2, to 11 March
// 3. Within the same month it is 0, whatever the days.
int MonthsAgo(const std::tm& file, const std::tm& now) {
    if (file.tm_year > now.tm_year) return 0;
    const int months = (now.tm_year - file.tm_year) * 12 + now.tm_mon - file.tm_mon;
    return months > 0 && now.tm_mday > file.tm_mday ? months + 1 : months;
}

// Good only for comparing. Every month is given 31 days, so the numbers have gaps but keep their
// order: 31 January gives 31 and 1 February 32, on top of the share of the year.
int DayNumber(const std::tm& time) {
    return (time.tm_year * 12 + time.tm_mon) * 31 + time.tm_mday;
}

bool FitsDate(const FoundFile& file, const FindCriteria& criteria) {
    const std::tm time = platform::LocalTimeOf(file.writeTime);
    constexpr int64_t kDay = 24 * 3600 * platform::kTicksPerSecond;
    switch (criteria.date) {
        case FindCriteria::AnyDate:
            break;
        case FindCriteria::Between:
            return DayNumber(time) >= DayNumber(criteria.firstDay) && DayNumber(time) <= DayNumber(criteria.lastDay);
        case FindCriteria::LastMonths:
            return MonthsAgo(time, platform::LocalTimeNow()) <= criteria.count;
        case FindCriteria::LastDays:
            // The division drops the part of a day, so with a count of 2 a file fits until it is
            // three full days old.
            return (platform::FileTimeNow() - file.writeTime) / kDay <= criteria.count;
    }
    return true;
}

bool FitsKeywords(const std::string& stored, const FindCriteria& criteria) {
    const auto words = KeyWords(stored), wanted = KeyWords(criteria.keywords);
    auto isThere = [&](std::string_view word) {
        return std::ranges::any_of(words, [=](std::string_view other) { return EqualNoCase(word, other); });
    };
    // Needed because all_of is true for an empty list: keywords made of separators alone would
    // otherwise fit every sequence.
    if (wanted.empty()) return false;
    return criteria.needsAllKeywords ? std::ranges::all_of(wanted, isThere) : std::ranges::any_of(wanted, isThere);
}

// Everything but the name. The keywords come last: the file has to be opened for them.
bool Fits(const FoundFile& file, const FindCriteria& criteria, std::vector<std::string>& unreadable) {
    // The extension counts only without a pattern; with one, the pattern alone decides about names
    // and kinds.
    if (criteria.pattern.empty() && !EqualNoCase(ExtensionOf(file.path), criteria.extension)) return false;
    if (criteria.signType && !EqualNoCase(FilePlace::Parse(file.path).signType, *criteria.signType)) return false;
    if (!FitsSize(file, criteria) || !FitsDate(file, criteria)) return false;
    // Wanted keywords shut out no files of other kinds: those fit here without being opened.
    if (criteria.keywords.empty() || !EqualNoCase(ExtensionOf(file.path), "SQX")) return true;
    CLxSequenceFile sequence;
    if (sequence.Open(file.path, LxOpenRead)) return FitsKeywords(std::string(sequence.GetPtrToKeywords()), criteria);
    // Kept apart from the files that do not fit, so that the caller can tell that their keywords
    // are unknown.
    unreadable.push_back(file.path);
    return false;
}

bool FitsPattern(std::string_view name, const std::string& pattern) {
    // The pattern may fit the name with or without its extension, so "goal" finds "Goal.SQX" as
    // well as "goal.sqx" does.
    const std::string_view title = name.substr(0, name.size() - platform::ExtensionOf(name).size());
    return pattern.empty() || platform::MatchesPattern(name, pattern) || platform::MatchesPattern(title, pattern);
}

// The pieces of the pattern one after another, with anything around them.
bool ContainsPieces(std::string_view name, std::string_view pattern) {
    size_t from = 0;
    for (const std::string_view piece : platform::Split(pattern, "*?")) {
        const size_t at = platform::FindNoCase(name, piece, from);
        if (at == name.npos) return false;
        // The next piece has to begin after the start of this one. For "AB*CD", "XABYCD" has AB at
        // 1 and CD at 4, while in "CDAB" the AB at 2 leaves no CD behind it.
        from = at + 1;
    }
    return true;
}

// Without a pattern the kind of file decides: one that lies in the server's own folder needs that
// folder alone, another one the libraries alone. A pattern may mean either, so both are searched.
// A place below the server leaves out the server's folder.
std::vector<FilePlace> FoldersIn(const FilePlace& place, const FindCriteria& criteria) {
    std::vector<FilePlace> folders;
    const FileKind* kind = FindKind(criteria.extension);
    const bool hasLibraries = !criteria.pattern.empty() || !kind || !kind->isInServer;
    if (place.signType.empty() && (!hasLibraries || !criteria.pattern.empty())) folders.push_back({place.server});
    if (!hasLibraries) return folders;

    std::vector<Branch> signs = {{place.signType, {}}};
    if (place.signType.empty()) signs = AllSignFolders(place.server);
    for (const Branch& sign : signs) {
        // Checked before Libraries is called, so that folders of other sign types are not even
        // listed.
        if (criteria.signType && !EqualNoCase(sign.name, *criteria.signType)) continue;
        std::vector<Branch> libraries = {{place.library, {}}};
        if (place.library.empty()) libraries = Libraries(place.server, sign.name);
        for (const Branch& library : libraries) folders.push_back({place.server, sign.name, library.name});
    }
    return folders;
}

}  // namespace

std::string_view FoundFile::Type() const {
    const FileKind* kind = FindKind(ExtensionOf(path));
    return kind ? kind->type : "Unknown";
}

// Shared by FileSearch and its works, each of which holds a pointer to it. The lock guards
// `found`; placesAll is set before the first work starts and only read afterwards.
struct FileSearch::State {
    void Search(const FilePlace& place, const FindCriteria& criteria, platform::Progress& progress);

    std::mutex lock;
    FoundFiles found;
    std::atomic<int64_t> placesDone = 0;
    int64_t placesAll = 0;
    platform::Event isOver;
};

void FileSearch::State::Search(const FilePlace& place, const FindCriteria& criteria, platform::Progress& progress) {
    for (const FilePlace& folder : FoldersIn(place, criteria)) {
        const std::string path = folder.Folder();
        // Gathered here first, so that the lock is held only for moving the rows and not while a
        // slow server is read.
        FoundFiles here;
        for (const platform::FileInfo& file : platform::Find(platform::Join(path, "*.*"), platform::FindWhat::Files)) {
            // Cancelling drops the rows of the folder being read; folders finished before it are
            // already in `found`.
            if (!progress.Report(placesDone, placesAll, path)) return;
            const FileKind* kind = FindKind(ExtensionOf(file.name));
            // In the server's own folder only the kinds that belong there count, even if the
            // pattern fits others.
            if (folder.signType.empty() && !(kind && kind->isInServer)) continue;
            if (!FitsPattern(file.name, criteria.pattern)) continue;
            FoundFile row;
            row.name = file.name.substr(0, file.name.size() - platform::ExtensionOf(file.name).size());
            row.size = file.size;
            row.writeTime = file.writeTime;
            row.path = platform::Join(path, file.name);
            if (Fits(row, criteria, here.unreadable)) here.files.push_back(std::move(row));
        }
        std::lock_guard guard(lock);
        std::ranges::move(here.files, std::back_inserter(found.files));
        std::ranges::move(here.unreadable, std::back_inserter(found.unreadable));
    }
}

FileSearch::FileSearch() : m_state(std::make_shared<State>()) {}

// Meant for one call per object: neither `found` nor placesDone is reset, so another search needs
// a new FileSearch.
void FileSearch::Run(const std::vector<FilePlace>& places, const FindCriteria& criteria,
                     platform::Progress& progress) const {
    // With no work to set isOver, the wait below would not end.
    if (places.empty()) return;
    m_state->placesAll = std::ssize(places);
    for (const FilePlace& place : places) {
        // Place and criteria are copied into the work, but `progress` is a reference and has to
        // outlive it.
        platform::StartWork([=, state = m_state, &progress] {
            state->Search(place, criteria, progress);
            // The increment is atomic and yields a different number to each work, so exactly one
            // of them sees the total and sets the event. A cancelled search counts too, as it
            // simply returns.
            if (++state->placesDone == state->placesAll) state->isOver.Set();
        });
    }
    m_state->isOver.Wait();
}

FoundFiles FileSearch::Found() const {
    std::lock_guard guard(m_state->lock);
    return m_state->found;
}

FoundFiles Narrow(const std::vector<FoundFile>& files, const FilePlace& place, const FindCriteria& criteria) {
    FoundFiles narrowed;
    // An empty part of the place accepts anything, so an empty FilePlace stands for all servers.
    auto isIn = [](const std::string& part, const std::string& wanted) {
        return wanted.empty() || EqualNoCase(part, wanted);
    };
    for (const FoundFile& file : files) {
        const FilePlace own = FilePlace::Parse(file.path);
        if (isIn(own.server, place.server) && isIn(own.signType, place.signType) && isIn(own.library, place.library) &&
            ContainsPieces(platform::FileName(file.path), criteria.pattern) &&
            Fits(file, criteria, narrowed.unreadable))
            narrowed.files.push_back(file);
    }
    return narrowed;
}
