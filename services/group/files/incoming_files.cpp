/*
 * Collects files that arrive in pieces, each in a temporary file, and moves them to their place
 * when the last piece is there. Announce decides whether a version is still the latest for its
 * path, Begin opens the file or joins a transfer to one that is already coming, and Write fills in
 * pieces in whatever order they come. Transfers that fail or are overtaken wait in a list until
 * TakeLost fetches them for their group. One lock guards the files, the announcements and that
 * list.
 */
#include "services/group/files/incoming_files.h"

#include <algorithm>
#include <optional>

#include "libs/datafile/file_names.h"
#include "libs/datafile/sequence_file.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/time/clock.h"
#include "services/group/wire/transport.h"

namespace groupservice {

namespace {

constexpr char kPrefix[] = "Grp";
constexpr size_t kMostFiles = 100;
constexpr size_t kMostAnnounced = 1000;
constexpr int64_t kTimeToRemind = 24 * 3600 * platform::kTicksPerSecond;
constexpr int kMostBehind = 1000;                               // transfers; who counts lower has sent very many since
constexpr int64_t kPatience = 300 * platform::kTicksPerSecond;  // several files share a slow line

constexpr int kTimeToPut = 30'000;  // milliseconds for the way to a share, while signs wait for what they are told

// False also for what can't be opened as a sequence, so other kinds of files never count as made
// for a sign.
bool IsFor(const SignSize& sign, const std::string& path) {
    CLxSequenceFile file;
    if (!file.Open(path, LxOpenRead)) return false;
    const SignSize own = file.Sign();
    return own.rows == sign.rows && own.columns == sign.columns && own.FrameBytes() == sign.FrameBytes();
}

// A sign that got another size stays in its group, and has sequences of its own under the same names.
bool IsForOtherSign(const std::string& sequence, const std::string& place) {
    const CLxFiles folder(place);
    const SignSize here{static_cast<uint32_t>(folder.GetRows()), static_cast<uint32_t>(folder.GetCols()),
                        folder.GetColorTech()};
    // Refuses only where the present file suits the sign and the new one doesn't. If there is none
    // yet, or the present one doesn't fit either, nothing is lost by replacing it.
    return IsFor(here, place) && !IsFor(here, sequence);
}

}  // namespace

IncomingFiles::~IncomingFiles() {
    while (!m_files.empty()) Drop(m_files.begin());
}

// Goes by the name alone and doesn't look at m_files, so it belongs before the first Begin.
void IncomingFiles::DeleteLeftFiles() {
    const std::string folder = platform::TempFolder();
    for (const platform::FileInfo& left : platform::Find(folder + kPrefix + "????????.tmp", platform::FindWhat::Files))
        std::ignore = platform::Delete(folder + left.name);
}

void IncomingFiles::Drop(Files::iterator at) {
    // Closed first, as it was opened without sharing and could not be deleted otherwise.
    at->file.Close();
    std::ignore = platform::Delete(at->collected);
    m_files.erase(at);
}

// Leaves an entry for each transfer, so that every group that waited for the file hears of it.
// With isReplaced another version has taken its place; otherwise it failed or stopped coming.
void IncomingFiles::Lose(Files::iterator at, bool isReplaced) {
    for (const auto& [transfer, group] : at->transfers) m_lost.push_back({group, {transfer, at->path, isReplaced}});
    Drop(at);
}

IncomingFiles::Files::iterator IncomingFiles::Find(Transfer transfer) {
    return std::ranges::find_if(m_files, [&](const Incoming& file) { return file.transfers.contains(transfer); });
}

IncomingFiles::Files::iterator IncomingFiles::Find(std::string_view path) {
    return std::ranges::find_if(m_files, [&](const Incoming& file) { return platform::EqualNoCase(file.path, path); });
}

// Strangers may fill half of what is free.
bool IncomingFiles::HasSpaceFor(uint64_t size) const {
    // Files under way count with their full size, whatever has arrived of them. With two of 30 MB
    // coming, one of 40 MB needs 200 MB free.
    for (const Incoming& incoming : m_files) size += incoming.version.size;
    platform::DiskSpace space;
    return platform::GetDiskSpace(platform::TempFolder(), space) == 0 && size <= space.FreeBytes() / 2;
}

void IncomingFiles::KeepIn(const std::string& path, const KeptFile::Tell& tell) {
    platform::Guard guard(m_lock);
    const std::string bytes =
        m_file.Open(path, "Older versions of files may replace those that were sent before a restart", tell);
    for (platform::ByteReader from(bytes); from.Left() > 0;) {
        const Transfer transfer{from.Read<uint32_t>(), from.Read<uint16_t>()};
        const std::string file = ReadText(from);
        const FileVersion version{from.Read<uint32_t>(), from.Read<int64_t>()};
        const Moment asked = ReadMoment(from);
        if (!from.Ok()) break;
        // Appended as they stand in the file, since the order of the list says which announcement
        // is the later one.
        m_announced.push_back({transfer, file, version, asked});
    }
}

void IncomingFiles::Save() {
    platform::ByteWriter to;
    {
        platform::Guard guard(m_lock);
        if (!m_file.TakeChanges()) return;
        for (const Announcement& announcement : m_announced) {
            to.Write(announcement.transfer.first);
            to.Write(announcement.transfer.second);
            WriteText(to, announcement.path);
            to.Write(announcement.version.size);
            to.Write(announcement.version.writeTime);
            WriteMoment(to, announcement.asked);
        }
    }
    m_file.Write(to.Data());
}

// Puts the announcement into a list that runs from old to new, and says whether its version is the
// last one for the path. Packets may come late or twice: a repeated one finds its old place, a
// late one is inserted before the newer ones, and false then tells the caller that the file is out
// of date.
bool IncomingFiles::Announce(Transfer transfer, std::string_view path, const FileVersion& version, int64_t asked) {
    platform::Guard guard(m_lock);
    // Moments are told in steps, so the transfers of a computer say more, until it begins to count anew.
    const auto isOfOneCount = [&](const Announcement& other) {
        // An earlier announcement counts with this one unless it is at least a step older; beyond
        // that, the computer may have restarted and begun its numbers again.
        return other.transfer.first == transfer.first && other.asked + kStepOfMoments > asked;
    };
    const auto isSame = [&](const Announcement& other) {
        return other.transfer == transfer && isOfOneCount(other) && other.version == version &&
               platform::EqualNoCase(other.path, path);
    };
    const auto isNewer = [&](const Announcement& other) {
        if (other.transfer.first != transfer.first) return other.asked > asked;
        // The difference is taken in 16 bits, so the order holds when the numbers wrap: transfer 2
        // is 3 ahead of 65535.
        const int behind = static_cast<int16_t>(other.transfer.second - transfer.second);
        return isOfOneCount(other) && behind > 0 && behind < kMostBehind;
    };
    const auto isOther = [&](const Announcement& other) {
        return other.version != version && platform::EqualNoCase(other.path, path);
    };
    const int64_t now = platform::Ticks();
    std::erase_if(m_announced, [now](const Announcement& other) { return now - other.asked > kTimeToRemind; });
    auto place = std::ranges::find_if(m_announced, isSame);
    if (place == m_announced.end())
        place = m_announced.insert(std::ranges::find_if(m_announced, isNewer),
                                   {transfer, std::string(path), version, asked});
    m_file.Change();
    // Must come before the oldest is removed, as that may be the very one that place points to.
    const bool isLast = std::none_of(place, m_announced.end(), isOther);
    if (m_announced.size() > kMostAnnounced) m_announced.pop_front();
    if (!isLast) return false;
    // A file that is still coming in another version is given up at once, for nobody needs the
    // rest of it.
    if (const auto known = Find(path); known != m_files.end() && known->version != version) Lose(known, true);
    return true;
}

// Several senders or groups may bring the same version; they then share one file and its pieces.
// Returning 0 means that pieces can come, or that an empty file is already in place.
platform::Error IncomingFiles::Begin(Transfer transfer, std::string_view path, const FileVersion& version,
                                     uint16_t group) {
    platform::Guard guard(m_lock);
    auto known = Find(path);
    if (known != m_files.end() && known->version != version) {
        Lose(known, true);
        known = m_files.end();
    }
    // The number may still belong to another file, which must not get the pieces of this one.
    // Cancel takes m_lock again, so the lock has to allow that to its holder.
    if (Find(transfer) != known) Cancel(transfer);  // a sender that starts anew counts from 0 again
    if (known != m_files.end()) {
        known->transfers[transfer] = group;
        return 0;  // what came so far counts
    }
    if (m_files.size() >= kMostFiles) return platform::kErrorNotEnoughMemory;
    if (!HasSpaceFor(version.size)) return platform::kErrorDiskFull;

    Incoming incoming;
    incoming.path = path;
    incoming.version = version;
    incoming.transfers[transfer] = group;
    // Rounded up, so that a rest gets a piece of its own: one byte more than two pieces makes
    // three.
    incoming.missing = (version.size + kPieceSize - 1) / kPieceSize;
    incoming.pieces.resize(incoming.missing);
    incoming.last = platform::Ticks();
    if (const platform::Error error = platform::MakeTempFile(kPrefix, incoming.collected)) return error;
    const platform::Error error =
        incoming.file.Open(incoming.collected, platform::Access::ReadWrite, platform::Share::None);
    if (error) {
        std::ignore = platform::Delete(incoming.collected);
        return error;
    }
    // An empty file has no pieces, so no Write would ever complete it.
    if (incoming.missing == 0) return PutInPlace(incoming);
    m_files.push_back(std::move(incoming));
    return 0;
}

IncomingFiles::Result IncomingFiles::Write(Transfer transfer, uint32_t piece, std::string_view data) {
    platform::Guard guard(m_lock);
    const auto found = Find(transfer);
    if (found == m_files.end()) return {};
    Incoming& incoming = *found;
    // Repeated pieces are dropped here, so that missing goes down once for each piece and reaches
    // 0 only when all are there.
    if (piece >= incoming.pieces.size() || incoming.pieces[piece]) return {};
    const uint64_t start = uint64_t{piece} * kPieceSize;
    // Each piece but the last must be full, and the last must be exactly the rest: of two and a
    // half pieces, piece 2 has half the size.
    if (data.size() != std::min<uint64_t>(incoming.version.size - start, kPieceSize)) return {};

    incoming.last = platform::Ticks();
    platform::Error error = incoming.file.Seek(start);
    if (!error) error = incoming.file.Write(data.data(), data.size());
    // Copied, because the entry is gone by the time the result is made.
    const std::string path = incoming.path;
    incoming.pieces[piece] = true;
    if (!error && --incoming.missing > 0) return {};
    if (!error) error = PutInPlace(incoming);
    if (error) {
        // The caller learns of the failure from the result, so its own transfer is taken out
        // first; the others find it through TakeLost.
        incoming.transfers.erase(transfer);
        Lose(found, false);
    } else {
        // Erased without Drop, since the temporary file has already moved to its place.
        m_files.erase(found);
    }
    const auto isIt = [&](const Announcement& other) { return platform::EqualNoCase(other.path, path); };
    // Searched from the end, as the latest announcement of the path says when it was asked for.
    // Without one, the present moment is given.
    const auto last = std::find_if(m_announced.rbegin(), m_announced.rend(), isIt);
    return {error ? Result::Failed : Result::Done, path, error,
            last == m_announced.rend() ? Moment(platform::Ticks()) : last->asked};
}

// A file that keeps its own time has arrived all the same.
platform::Error IncomingFiles::PutInPlace(Incoming& incoming) {
    // Nothing can move the file while it is open without sharing.
    incoming.file.Close();
    // Has copies of the paths and the time, and so doesn't depend on incoming, which the caller
    // erases afterwards.
    const auto put = [from = incoming.collected, to = incoming.path,
                      time = incoming.version.writeTime]() -> std::optional<platform::Error> {
        if (IsForOtherSign(from, to)) return platform::kErrorBadFormat;
        const platform::Error error = platform::Replace(from, to);
        if (!error) std::ignore = platform::SetWriteTime(to, time);
        return error;
    };
    const platform::Error error =
        platform::ReadInTime(incoming.path, put, kTimeToPut).value_or(platform::kErrorNoAnswer);
    if (error) std::ignore = platform::Delete(incoming.collected);
    return error;
}

bool IncomingFiles::IsComing(std::string_view path) {
    platform::Guard guard(m_lock);
    return Find(path) != m_files.end();
}

// The file goes on for other transfers that share it, and is dropped with the last one. Nothing is
// noted for TakeLost, as whoever cancels knows of it.
bool IncomingFiles::Cancel(Transfer transfer) {
    platform::Guard guard(m_lock);
    const auto found = Find(transfer);
    if (found == m_files.end()) return false;
    found->transfers.erase(transfer);
    if (found->transfers.empty()) Drop(found);
    return true;
}

std::vector<IncomingFiles::Lost> IncomingFiles::TakeLost(uint16_t group) {
    platform::Guard guard(m_lock);
    for (auto at = m_files.begin(); at != m_files.end();) {
        // Taken before Lose, which erases the entry at this place.
        const auto next = std::next(at);
        // The time runs from the last piece that was accepted, not from the beginning. Files of
        // other groups are given up here too; their entries stay until those groups ask.
        if (platform::Ticks() - at->last >= kPatience) Lose(at, false);
        at = next;
    }
    std::vector<Lost> lost;
    std::erase_if(m_lost, [&](const auto& entry) {
        if (entry.first == group) lost.push_back(entry.second);
        return entry.first == group;
    });
    return lost;
}

// Stays true for losses that were not fetched yet, so that a group doesn't take itself for
// finished before it has called TakeLost.
bool IncomingFiles::HasAny(uint16_t group) {
    platform::Guard guard(m_lock);
    const auto isOfGroup = [group](const Incoming& file) {
        return std::ranges::any_of(file.transfers, [group](const auto& transfer) { return transfer.second == group; });
    };
    return std::ranges::any_of(m_files, isOfGroup) ||
           std::ranges::any_of(m_lost, [group](const auto& entry) { return entry.first == group; });
}

// Forgets the group without noting losses, since nobody will ask for them. Files that other groups
// also wait for keep coming.
void IncomingFiles::EndGroup(uint16_t group) {
    platform::Guard guard(m_lock);
    std::erase_if(m_lost, [group](const auto& entry) { return entry.first == group; });
    for (auto at = m_files.begin(); at != m_files.end();) {
        const auto next = std::next(at);
        std::erase_if(at->transfers, [group](const auto& transfer) { return transfer.second == group; });
        if (at->transfers.empty()) Drop(at);
        at = next;
    }
}

}  // namespace groupservice
