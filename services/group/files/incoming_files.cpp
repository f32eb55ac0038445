#include "services/group/files/incoming_files.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace groupservice {

namespace {

constexpr char kPrefix[] = "Grp";
constexpr size_t kMostFiles = 100;
constexpr int64_t kPatience = 60 * platform::kTicksPerSecond;

// Nobody holds the file, and it is not read-only. A missing one can be made where its folder is there.
platform::Error TryToReplace(std::string_view path) {
    platform::File file;
    const platform::Error error = file.Open(path, platform::Access::ReadWrite, platform::Share::None);
    const bool isNew = error == platform::kErrorFileNotFound && platform::Exists(platform::FolderOf(path));
    return isNew ? platform::Error() : error;
}

}  // namespace

IncomingFiles::~IncomingFiles() {
    while (!m_files.empty()) Drop(m_files.begin());
}

void IncomingFiles::DeleteLeftFiles() {
    const std::string folder = platform::TempFolder();
    for (const platform::FileInfo& left : platform::Find(folder + kPrefix + "????????.tmp", platform::FindWhat::Files))
        std::ignore = platform::Delete(folder + left.name);
}

void IncomingFiles::Drop(Files::iterator at) {
    at->second.file.Close();
    std::ignore = platform::Delete(at->second.collected);
    m_files.erase(at);
}

// Strangers may fill half of what is free.
bool IncomingFiles::HasSpaceFor(uint64_t size) const {
    for (const auto& [transfer, incoming] : m_files) size += incoming.version.size;
    platform::DiskSpace space;
    return platform::GetDiskSpace(platform::TempFolder(), space) == 0 && size <= space.FreeBytes() / 2;
}

platform::Error IncomingFiles::Begin(Transfer transfer, std::string_view path, const FileVersion& version) {
    // It is announced again to those who may have missed something: what came so far counts.
    const auto known = std::ranges::find_if(m_files, [&](const auto& file) {
        return file.first.first == transfer.first && file.second.path == path &&
               file.second.version.size == version.size && file.second.version.writeTime == version.writeTime;
    });
    if (known != m_files.end()) {
        auto incoming = m_files.extract(known);
        Cancel(transfer);  // a sender that starts anew counts from 0 again
        incoming.key() = transfer;
        m_files.insert(std::move(incoming));
        return 0;
    }

    for (auto at = m_files.begin(); at != m_files.end();) {
        const auto next = std::next(at);
        const bool isReplaced = at->first == transfer ||
                                (at->first.first == transfer.first && platform::EqualNoCase(at->second.path, path));
        if (isReplaced) Drop(at);
        at = next;
    }
    if (m_files.size() >= kMostFiles) return platform::kErrorNotEnoughMemory;
    if (const platform::Error error = TryToReplace(path)) return error;
    if (!HasSpaceFor(version.size)) return platform::kErrorDiskFull;

    Incoming incoming;
    incoming.path = path;
    incoming.version = version;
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
    if (incoming.missing == 0) return PutInPlace(incoming);
    m_files.emplace(transfer, std::move(incoming));
    return 0;
}

IncomingFiles::Result IncomingFiles::Write(Transfer transfer, uint32_t piece, std::string_view data) {
    const auto found = m_files.find(transfer);
    if (found == m_files.end()) return {};
    Incoming& incoming = found->second;
    if (piece >= incoming.pieces.size() || incoming.pieces[piece]) return {};
    const uint64_t start = uint64_t{piece} * kPieceSize;
    if (data.size() != std::min<uint64_t>(incoming.version.size - start, kPieceSize)) return {};

    incoming.last = platform::Ticks();
    platform::Error error = incoming.file.Seek(start);
    if (!error) error = incoming.file.Write(data.data(), data.size());
    const std::string path = incoming.path;
    if (error) {
        Drop(found);
        return {Result::Failed, path, error};
    }
    incoming.pieces[piece] = true;
    if (--incoming.missing > 0) return {};
    error = PutInPlace(incoming);
    m_files.erase(found);
    return {error ? Result::Failed : Result::Done, path, error};
}

// A file that keeps its own time has arrived all the same.
platform::Error IncomingFiles::PutInPlace(Incoming& incoming) {
    incoming.file.Close();
    if (const platform::Error error = platform::Replace(incoming.collected, incoming.path)) {
        std::ignore = platform::Delete(incoming.collected);
        return error;
    }
    std::ignore = platform::SetWriteTime(incoming.path, incoming.version.writeTime);
    return 0;
}

bool IncomingFiles::Cancel(Transfer transfer) {
    const auto found = m_files.find(transfer);
    if (found == m_files.end()) return false;
    Drop(found);
    return true;
}

std::vector<IncomingFiles::Lost> IncomingFiles::DropSilent() {
    std::vector<Lost> lost;
    for (auto at = m_files.begin(); at != m_files.end();) {
        const auto next = std::next(at);
        if (platform::Ticks() - at->second.last >= kPatience) {
            lost.push_back({at->first, at->second.path});
            Drop(at);
        }
        at = next;
    }
    return lost;
}

}  // namespace groupservice
