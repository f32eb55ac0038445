/*
 * Opens a RIFF file for reading, editing or creation, keeps its chunks as a list of objects, and
 * saves that list in place of the stored file. Reading maps the stored file and builds objects on
 * demand; editing works on an unnamed copy while m_original holds the stored file against other
 * writers. New or grown chunks take freed room or room at m_end, so the order of the sequence is
 * that of m_objects, not of the bytes. Update hands the list to a Saving, which may run on its own
 * thread and reads it under a lock.
 */
#include "libs/datafile/riff_file.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <functional>
#include <thread>
#include <utility>

#include "libs/datafile/chunk_writer.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/files/write_behind.h"
#include "platform/time/clock.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"

namespace {

constexpr size_t kTopSize = 12;  // of the head and the kind of the "RIFF" chunk; its chunks follow
constexpr uint16_t kMajorVersion = 5;
constexpr uint16_t kMinorVersion = 16;
constexpr char kTempPrefix[] = "SQX";
constexpr size_t kCopySize = 1 << 20;        // read at once
constexpr size_t kWriteSize = 16 << 20;      // written at once
constexpr size_t kWorthAThread = 256 << 10;  // bytes to compress

constexpr platform::Error kErrorFileTooLarge = 223;
constexpr platform::Error kErrorFileCorrupt = 1392;

// Why a file could not be saved.
std::string SaveErrorText(platform::Error error) {
    switch (uint32_t{error}) {
        case platform::kErrorDiskFull:
            return "There is not enough space on the disk.\n"
                   "Please save to another location.\n";
        case platform::kErrorUserMappedFile:
            return "Sequence is running.  Could not save.\n"
                   "Either stop the sequence and try again\n"
                   "     or save to a different name.\n";
        case kErrorFileTooLarge:
            return "A file cannot hold more than 4 GB.  Could not save.\n"
                   "Please remove some frames.\n";
        case kErrorFileCorrupt:
            return "The stored file is damaged.  Could not save:\n"
                   "what could not be read of it would be lost.\n"
                   "Please save to another location.\n";
        default:
            return platform::ErrorText(error) +
                   "Could not save.\n"
                   "Please save to another location.\n";
    }
}

// Others may read the stored file while it is edited here, but not edit it.
platform::Error Hold(platform::File& file, std::string_view path) {
    return file.Open(path, platform::Access::ReadWrite, platform::Share::Read);
}

// Calls work(0) … work(count - 1) on that many threads, or on fewer when the system has no more.
void ForAll(size_t count, size_t threads, const std::function<void(size_t)>& work) {
    // The threads draw indices from one counter, so a slow item does not hold up the rest. The
    // caller takes part as well, which is why 0 or 1 threads start none and the work is still
    // done.
    std::atomic<size_t> next = 0;
    auto takePart = [&] {
        for (size_t i = next++; i < count; i = next++) work(i);
    };
    std::vector<platform::Thread> others;
    while (others.size() + 1 < threads) others.emplace_back("Compact", takePart);
    takePart();
}

}  // namespace

// ---- Opening and closing

bool CLxRiffFile::Open(std::string_view path, LxOpenFlags mode, uint32_t formType) {
    Close();
    m_mode = mode;
    m_formType = formType;
    m_originalPath = path;

    bool opened = false;
    switch (mode) {
        case LxOpenRead:
            opened = OpenToRead();
            break;
        case LxOpenEdit:
            opened = OpenToEdit();
            break;
        case LxOpenCreate:
            opened = OpenToCreate();
            break;
        default:
            Fail(platform::kErrorInvalidParameter);
    }
    if (opened) return Succeed();
    Close();
    return false;
}

void CLxRiffFile::Close() {
    // The objects point into the mapping and into m_memory, so they go first.
    m_objects.clear();
    m_packed.clear();
    m_free.clear();
    m_memory.clear();
    m_parsed = m_end = 0;
    m_packedLevel = -1;
    m_lacksChunks = false;
    m_mapping.Unmap();
    m_original.Close();
}

bool CLxRiffFile::OpenToRead() {
    platform::File file;
    platform::Error error = file.Open(m_originalPath, platform::Access::Read, platform::Share::ReadWrite);
    if (!error) error = m_mapping.Map(file, 0, false);
    if (error) return Fail(error);

    ChunkWalk top(Memory());
    if (!IsRiff(top)) return Fail("No RIFF chunk");
    m_parsed = kTopSize;
    m_end = top.Chunk().size();
    return true;
}

bool CLxRiffFile::OpenToEdit() {
    // Held before it is copied, so that nobody edits it in between.
    if (platform::Error error = Hold(m_original, m_originalPath)) return Fail(error);
    if (!CopyToTemp()) return false;
    ChunkWalk top(Memory());
    if (!IsRiff(top)) return Fail("No RIFF chunk");
    // New chunks go here. Without rounding, the first of them could lie on the pad byte of an odd
    // last chunk.
    m_end = RoundUpToEven(top.Chunk().size());

    for (ChunkWalk walk(top.Chunk().subspan(kTopSize)); walk.AtChunk(); walk.Next()) {
        std::unique_ptr<CLxRiffChunk> chunk = CreateChunk(walk.Kind());
        // A chunk of an unknown kind, or one that refuses to attach, is left out of the list and
        // so out of the next save; the count below notices it.
        if (!chunk || !chunk->AttachToFile(walk.Memory())) continue;
        // PlaceOf counts the pad byte, so a chunk of 13 bytes needs 14 to be written as it lies.
        // If the memory ends before that, it is packed anew instead.
        const bool isWhole = RoundUpToEven(walk.Chunk().size()) <= walk.Memory().size();
        m_objects.push_back({std::move(chunk), isWhole});
    }
    // Compared before INFO or lxhd is added, which would raise the count and hide a loss. When
    // set, ReplaceOriginal refuses to overwrite the held file.
    m_lacksChunks = RiffHdr() && RiffHdr()->objectCount > GetObjectCount();

    // Chunks that every file has.
    if (InfoChunk() ? !MakeRoom(0) : AddObject(FourCC("INFO"), 0) < 0) return false;
    // Place 1, behind INFO, because RiffHdr looks at places 1 and 0 and nowhere else.
    if (!RiffHdr()) AddObject(FourCC("lxhd"), 1);
    if (!RiffHdr()) return false;
    m_packedLevel = Level();
    return true;
}

bool CLxRiffFile::OpenToCreate() {
    if (!OpenWorkingCopy() || AddObject(FourCC("INFO"), -1) < 0 || AddObject(FourCC("lxhd"), -1) < 0) return false;
    RiffHdr()->createdByMajor = kMajorVersion;
    RiffHdr()->createdByMinor = kMinorVersion;
    std::tm now = platform::LocalTimeNow();
    SetCreationDateString(platform::Format("%04d-%02d-%02d", now.tm_year + 1900, now.tm_mon + 1, now.tm_mday));
    return true;
}

// Others can write in the temporary folder. Who cut this file there would end the program, with all that is not saved.
platform::Error CLxRiffFile::MakeWorkingCopy(platform::File& file) const {
    return file.OpenUnnamed(m_workFolder.empty() ? platform::TempFolder() : m_workFolder);
}

bool CLxRiffFile::OpenWorkingCopy() {
    platform::File file;
    platform::Error error = MakeWorkingCopy(file);
    if (!error) error = m_mapping.Map(file, kDefaultPageSize, true);
    if (error) return Fail(error);
    m_end = kTopSize;
    return true;
}

// Whatever happens to the stored file afterwards, nothing of the sequence is lost.
bool CLxRiffFile::CopyToTemp() {
    platform::File file;
    platform::Error error = MakeWorkingCopy(file);
    const uint64_t size = m_original.Size();
    std::vector<std::byte> piece(kCopySize);
    for (uint64_t copied = 0; !error && copied < size;) {
        size_t got = 0;
        error = m_original.Read(piece.data(), piece.size(), got);
        // The shorter copy is judged in OpenToEdit: IsRiff fails when the top chunk no longer fits
        // in it.
        if (!error && got == 0) break;  // somebody has cut it
        if (!error) error = file.Write(piece.data(), got);
        copied += got;
        if (!MayGoOn(copied, size)) error = platform::kErrorOperationAborted;
    }
    if (!error) error = m_mapping.Map(file, 0, true);
    return error == 0 || Fail(error);
}

bool CLxRiffFile::IsRiff(const ChunkWalk& top) const {
    return top.AtChunk() && platform::Load32(top.Memory().data()) == FourCC("RIFF") && top.Kind() == m_formType;
}

bool CLxRiffFile::GetTmpLxFile(std::string& path) {
    return platform::MakeTempFile(kTempPrefix, path) == 0;
}

std::vector<std::string> CLxRiffFile::FindTmpLxFiles() {
    const std::string folder = platform::TempFolder();
    std::vector<std::string> paths;
    for (const platform::FileInfo& file : platform::Find(folder + kTempPrefix + "*.tmp", platform::FindWhat::Files))
        paths.push_back(folder + file.name);
    return paths;
}

bool CLxRiffFile::GetFileInformation(platform::FileInfo& info) const {
    return IsOpen() && m_mapping.GetInfo(info) == 0;
}

// ---- Saving

bool CLxRiffFile::Update() {
    if (!IsWriteable()) return Fail("File is not writeable");
    if (!RiffHdr()) return Fail("Update error");
    // The header is one of the chunks to be saved, so it is filled in before the save begins; it
    // keeps these values when the save fails.
    RiffHdr()->objectCount = GetObjectCount();
    RiffHdr()->savedByMajor = kMajorVersion;
    RiffHdr()->savedByMinor = kMinorVersion;

    if (const platform::Error error = ReplaceOriginal()) return Fail(SaveErrorText(error), error);
    m_lacksChunks = false;
    return Succeed();
}

bool CLxRiffFile::UpdateAs(std::string_view path) {
    if (!IsWriteable()) return Fail("File is not writeable");
    if (platform::IsSameInTime(path, m_originalPath)) return Update();
    const std::string formerPath = std::exchange(m_originalPath, path);
    // With m_original closed, the Saving holds or creates the new path itself, and the refusal for
    // lost chunks in ReplaceOriginal does not apply, because the damaged file is not the one
    // replaced.
    platform::File former = std::exchange(m_original, platform::File());
    if (Update()) return true;
    m_originalPath = formerPath;
    m_original = std::move(former);
    return false;
}

// A save, perhaps to a share that stops answering. Whoever no longer waits for it leaves it behind with all that it
// touches; it looks at the sequence only while somebody waits.
struct CLxRiffFile::Saving {
    // What Run needs is copied or moved here, so that it can go on without the sequence. The
    // sequence has no open original until ReplaceOriginal gives it back.
    explicit Saving(CLxRiffFile& saved)
        : path(saved.m_originalPath),
          formType(saved.m_formType),
          moment(saved.m_moment),
          original(std::exchange(saved.m_original, platform::File())),
          sequence(&saved) {}

    void Run();
    platform::Error Write(platform::File& next);
    bool IsAwaited();

    const std::string path;
    const uint32_t formType;
    const platform::ChooseMoment moment;
    platform::File original;  // open where it is held already
    platform::Error error = 0;

    platform::Lock lock;    // for the rest
    CLxRiffFile* sequence;  // null once nobody waits
    size_t next = 0;        // of its chunks
};

// A file that is there is held first, so that nobody else gets hold of it while it is replaced.
void CLxRiffFile::Saving::Run() {
    const auto write = [this](platform::File& file) { return Write(file); };
    const auto replace = [this](const std::function<platform::Error()>& put) {
        // Asked once more before the new file takes the place of the stored one, as the last
        // moment to give up.
        if (!IsAwaited()) return platform::kErrorOperationAborted;
        return moment ? moment(put) : put();
    };
    error = original.IsOpen() ? 0 : Hold(original, path);
    if (!error) {
        error = platform::WriteWhole(original, write, replace);
    } else if (error == platform::kErrorFileNotFound) {
        error = platform::WriteWhole(path, write, replace);
        // The save is done by now, so failing to hold the new file does not turn it into an error.
        if (!error) std::ignore = Hold(original, path);
    }
}

bool CLxRiffFile::Saving::IsAwaited() {
    // Write calls this while it holds the lock itself, so the lock has to admit the same thread
    // twice. Once `sequence` is null, nothing sets it again, and the save stays given up.
    const platform::Guard guard(lock);
    if (sequence && !sequence->MayGoOn(next, sequence->m_objects.size())) sequence = nullptr;
    return sequence;
}

platform::Error CLxRiffFile::Saving::Write(platform::File& file) {
    std::byte top[kTopSize]{};  // the size comes last
    platform::Store32(&top[0], FourCC("RIFF"));
    platform::Store32(&top[8], formType);
    if (platform::Error error = file.Write(top, sizeof top)) return error;

    // The size field covers the 4 bytes of the form type but not the 8 of the head: 12 - 8 = 4 to
    // begin with.
    uint64_t size = sizeof top - kChunkHeadSize;
    std::vector<std::byte> packed;
    platform::WriteBehind disk(file);
    for (std::span<const std::byte> part;; size += part.size()) {
        {
            // Locked just while the list is read. Writing happens outside, so that a share that
            // stalls does not keep the waiting thread from giving up.
            const platform::Guard guard(lock);
            if (!IsAwaited()) return platform::kErrorOperationAborted;
            if (next == sequence->m_objects.size()) break;
            part = sequence->NextPart(next, packed);
        }
        // The size field has 32 bits: at 4294967000, a part of 400 bytes is refused before it is
        // written. The sum is made in 64 bits and does not wrap.
        if (size + part.size() > UINT32_MAX) return kErrorFileTooLarge;
        if (platform::Error error = file.Write(part.data(), part.size())) return error;
        if (platform::Error error = disk.GoOn()) return error;
    }
    if (platform::Error error = file.Seek(4)) return error;
    auto size32 = static_cast<uint32_t>(size);
    return file.Write(&size32, sizeof size32);
}

platform::Error CLxRiffFile::ReplaceOriginal() {
    if (m_original.IsOpen() && m_lacksChunks) return kErrorFileCorrupt;
    DropPacked();
    const auto saving = std::make_shared<Saving>(*this);
    platform::Thread thread;
    if (m_progress) thread = platform::Thread("Save", [saving] { saving->Run(); });
    if (!thread.Exists()) saving->Run();
    // Each turn waits a moment and then has IsAwaited ask MayGoOn, so the caller can give up a
    // save that is stuck in a write.
    while (!thread.Join(platform::kFolderMoment) && saving->IsAwaited()) {
    }
    // After giving up, the thread still gets some time to finish. If it does not, it keeps the
    // handle of the stored file, and m_original stays closed.
    if (!thread.Join(platform::kFolderPatience)) {
        platform::LeaveBehind(std::move(thread));
        return platform::kErrorOperationAborted;
    }
    m_original = std::move(saving->original);
    return saving->error;
}

int CLxRiffFile::Level() {
    return std::max(0, int{RiffHdr()->compression});  // a copy: the record may lie anywhere
}

int CLxRiffFile::PackingLevel() {
    // A new file has no level until it is first asked for here; later changes are measured against
    // it.
    if (m_packedLevel < 0) m_packedLevel = Level();
    return m_packedLevel;
}

// When another compression was chosen, everything is packed anew.
bool CLxRiffFile::IsPackedAnew() {
    // Opened at level 10 and now set to 30, the stored chunks no longer match and are not written
    // as they are.
    return m_packedLevel >= 0 && m_packedLevel != Level();
}

bool CLxRiffFile::IsWrittenAsItIs(size_t index) {
    return m_objects[index].isAsStored && !IsPackedAnew();
}

// Some of the chunks from that one on as they are to be stored, and which comes after them.
std::span<const std::byte> CLxRiffFile::NextPart(size_t& next, std::vector<std::byte>& packed) {
    size_t count = 0;
    if (IsWrittenAsItIs(next)) {
        const std::span<const std::byte> part = SideBySide(next, count);
        next += count;
        return part;
    }
    count = Compact(next, packed);
    if (m_keepsPacked && IsPackedAnew()) Keep(next, packed);
    next += count;
    return packed;
}

void CLxRiffFile::Keep(size_t first, std::span<std::byte> packed) {
    for (ChunkWalk walk(packed); walk.AtChunk(); walk.Next(), ++first) {
        if (!m_objects[first].isAsStored) continue;  // somebody edits it
        const std::span<std::byte> kept =
            Keep(walk.Memory().first(RoundUpToEven(walk.Chunk().size())), DiskFull::Refuse);
        // TakePacked declares the whole list packed at the new level, so an incomplete set must
        // not remain: its room is given back and keeping is switched off.
        if (kept.empty()) return m_keepsPacked = false, DropPacked();
        m_packed.emplace_back(static_cast<int>(first), kept);
    }
}

void CLxRiffFile::DropPacked() {
    for (const auto& [index, place] : m_packed) m_free.push_back(place);
    m_packed.clear();
}

void CLxRiffFile::TakePacked() {
    if (m_packed.empty()) return;
    // The indices are those of the save, so no chunk may be added or removed between the two.
    for (const auto& [index, place] : m_packed) Replace(index, place, true);
    m_packed.clear();
    m_packedLevel = Level();
}

// The chunks from that one on that are written as they are and lie one behind the other.
std::span<const std::byte> CLxRiffFile::SideBySide(size_t first, size_t& count) {
    const auto placeOf = [this](size_t index) { return PlaceOf(*m_objects[index].chunk); };
    std::span<const std::byte> bytes = placeOf(first);
    for (count = 1; first + count < m_objects.size() && bytes.size() < kWriteSize; ++count) {
        const std::span<std::byte> next = placeOf(first + count);
        if (!IsWrittenAsItIs(first + count) || next.data() != bytes.data() + bytes.size()) break;
        bytes = {bytes.data(), bytes.size() + next.size()};
    }
    return bytes;
}

// Puts the chunks from that one on into `bytes` as they are stored, up to the next that is written as it is, and gives
// their number.
size_t CLxRiffFile::Compact(size_t first, std::vector<std::byte>& bytes) {
    const int level = Level();
    const int compression = level == 0 ? 1 : -level;
    std::vector<size_t> starts{0};  // with room for each, however it comes to be packed
    size_t count = 0;
    for (; first + count < m_objects.size() && starts.back() < kWriteSize; ++count) {
        if (count > 0 && IsWrittenAsItIs(first + count)) break;
        const CLxRiffChunk& chunk = *m_objects[first + count].chunk;
        // Room for the larger of the two forms. With 100 and 60 bytes, the starts are 0, 100 and
        // 160.
        starts.push_back(starts.back() + std::max(chunk.BytesRequired(-1, 0), chunk.BytesRequired(-1, 1)));
    }
    bytes.resize(starts.back());

    std::vector<size_t> sizes(count);
    // One thread for each 256 KB of room, within what the hardware has: 600 KB give 2. Less than
    // 256 KB gives 0, and ForAll then works on this thread alone.
    const size_t threads =
        level ? std::min<size_t>(std::thread::hardware_concurrency(), bytes.size() / kWorthAThread) : 1;
    ForAll(count, threads, [&](size_t i) {
        std::span<std::byte> room = std::span(bytes).subspan(starts[i], starts[i + 1] - starts[i]);
        // CopyEx gives the address after the copy, so the difference is the stored size. It would
        // mean nothing for null, hence the generous room.
        sizes[i] = m_objects[first + i].chunk->CopyEx(room, -1, compression) - room.data();
    });

    size_t end = 0;
    // Closes the gaps: if 40 and 50 bytes were used of rooms at 0 and 100, the second goes to 40
    // and the end is 90. Chunks move towards the front in order, so none is overwritten before it
    // has moved; memmove allows for overlap.
    for (size_t i = 0; i < count; end += sizes[i++]) std::memmove(&bytes[end], &bytes[starts[i]], sizes[i]);
    bytes.resize(end);
    return count;
}

// No file is held from here until the next save, which holds or creates the one at the new path.
bool CLxRiffFile::SetOriginalPath(std::string_view path) {
    if (!IsWriteable()) return false;
    m_originalPath = path;
    m_original.Close();
    return true;
}

// ---- Chunks

CLxRiffChunk* CLxRiffFile::GetObjectA(int index) {
    if (index < 0) return nullptr;
    while (static_cast<size_t>(index) >= m_objects.size() && BuildNextObject()) {
    }
    return static_cast<size_t>(index) < m_objects.size() ? m_objects[index].chunk.get() : nullptr;
}

bool CLxRiffFile::BuildNextObject() {
    if (IsWriteable() || m_parsed == m_end) return false;
    ChunkWalk walk(Memory().first(m_end).subspan(m_parsed));
    std::unique_ptr<CLxRiffChunk> object = walk.AtChunk() ? CreateChunk(walk.Kind()) : nullptr;
    if (!object || !object->AttachToFile(walk.Memory(), false)) {
        // This ends the parsing for good: unlike OpenToEdit, which skips such a chunk, reading
        // stops at the first one it cannot view.
        m_parsed = m_end;
        return false;
    }
    walk.Next();
    // Worked out from what is left: with m_end 100, a chunk of 28 bytes at 12 leaves 60, so the
    // next begins at 40.
    m_parsed = m_end - walk.Memory().size();
    m_objects.push_back({std::move(object)});
    return true;
}

int CLxRiffFile::GetObjectCount() {
    if (IsWriteable()) return static_cast<int>(m_objects.size());
    // Never more than there is room for.
    const int32_t count = RiffHdr() ? RiffHdr()->objectCount : 0;
    // A negative count becomes 0, and 800 bytes allow for 100 chunks at most.
    return static_cast<int>(std::clamp<int64_t>(count, 0, static_cast<int64_t>(m_end / kChunkHeadSize)));
}

CLxRiffChunk* CLxRiffFile::FindObject(uint32_t kind, int hint) {
    CLxRiffChunk* object = GetObjectA(hint);
    for (int i = 0; !object || object->Type() != kind; ++i) {
        object = GetObjectA(i);
        if (!object) return nullptr;
    }
    return object;
}

std::unique_ptr<CLxRiffChunk> CLxRiffFile::CreateChunk(uint32_t kind) {
    switch (kind) {
        case FourCC("INFO"):
            return std::make_unique<CLxRiffInfo>();
        case FourCC("lxhd"):
            return std::make_unique<CLxRiffHdr>();
        default:
            return nullptr;
    }
}

int CLxRiffFile::AddObject(uint32_t kind, int index) {
    std::unique_ptr<CLxRiffChunk> object = CreateChunk(kind);
    // Taken before the move. An object that views nothing writes an empty chunk of its kind, so it
    // serves as its own source.
    const CLxRiffChunk* empty = object.get();
    return empty ? Add(std::move(object), *empty, index) : -1;
}

int CLxRiffFile::AddObject(const CLxRiffChunk& source, int index) {
    std::unique_ptr<CLxRiffChunk> object = CreateChunk(source.Type());
    return object ? Add(std::move(object), source, index) : -1;
}

int CLxRiffFile::Add(std::unique_ptr<CLxRiffChunk> object, const CLxRiffChunk& source, int index) {
    const int count = static_cast<int>(m_objects.size());
    if (!IsWriteable() || index > count) return -1;
    std::span<std::byte> room = TakeRoom(source.BytesRequired(1, 1), DiskFull::Refuse);
    // The copy comes before attaching, as `object` may be the source itself. A refused room is
    // empty, and CopyEx gives null for it.
    if (!source.CopyEx(room, 1, 1) || !object->AttachToFile(room)) return -1;
    if (index < 0) index = count;
    m_objects.insert(m_objects.begin() + index, Object{std::move(object)});
    return index;
}

bool CLxRiffFile::RemoveObject(int index) {
    if (!IsWriteable() || index < 0 || static_cast<size_t>(index) >= m_objects.size()) return false;
    m_free.push_back(PlaceOf(*m_objects[index].chunk));
    m_objects.erase(m_objects.begin() + index);
    return true;
}

bool CLxRiffFile::MakeRoom(int index, bool unpacks) {
    CLxRiffChunk* chunk = GetObjectA(index);
    if (!IsWriteable() || !chunk) return false;
    const size_t size = chunk->BytesRequired(1, unpacks);
    // With enough room the chunk stays where it is. Unpacking copies in any case, because the
    // pictures must be expanded.
    if (size <= PlaceOf(*chunk).size() && !unpacks) return true;
    // An edit goes on in ordinary memory when the file cannot grow, while Add refuses.
    std::span<std::byte> room = TakeRoom(size, DiskFull::TakeMemory);
    if (!chunk->CopyEx(room, 1, unpacks)) return false;
    Replace(index, room, false);
    return true;
}

std::span<std::byte> CLxRiffFile::Keep(std::span<const std::byte> chunk, DiskFull otherwise) {
    std::span<std::byte> room = TakeRoom(chunk.size(), otherwise);
    if (!room.empty()) std::memcpy(room.data(), chunk.data(), chunk.size());
    return room;
}

void CLxRiffFile::Insert(std::vector<Object> objects, int index) {
    m_objects.insert(m_objects.begin() + index, std::make_move_iterator(objects.begin()),
                     std::make_move_iterator(objects.end()));
}

void CLxRiffFile::Replace(int index, std::span<std::byte> kept, bool isAsStored) {
    Object& object = m_objects[static_cast<size_t>(index)];
    // The former place is known until the chunk is attached elsewhere. `kept` must hold the whole
    // chunk already.
    m_free.push_back(PlaceOf(*object.chunk));
    object.chunk->AttachToFile(kept);
    object.isAsStored = isAsStored;
}

std::span<std::byte> CLxRiffFile::PlaceOf(const CLxRiffChunk& chunk) {
    return {chunk.StartOfChunkPtr(), RoundUpToEven(kChunkHeadSize + chunk.GetSize())};
}

// Where chunks were that are gone, or behind all others.
std::span<std::byte> CLxRiffFile::TakeRoom(size_t bytes, DiskFull otherwise) {
    // Takes the first room that is large enough: of 100 bytes, a request for 60 leaves 40 in the
    // list.
    const auto former = std::ranges::find_if(m_free, [&](const auto& room) { return room.size() >= bytes; });
    if (former != m_free.end()) {
        const std::span<std::byte> room = former->first(bytes);
        *former = former->subspan(bytes);
        if (former->empty()) m_free.erase(former);
        return room;
    }
    if (!GrowFile(bytes)) {
        if (otherwise == DiskFull::Refuse) return {};
        return {m_memory.emplace_back(std::make_unique<std::byte[]>(bytes)).get(), bytes};
    }
    const std::span<std::byte> room = Memory().subspan(m_end, bytes);
    m_end += bytes;
    return room;
}

bool CLxRiffFile::GrowFile(size_t bytes) {
    constexpr size_t kSpare = 5;  // stays free at the end
    const size_t needed = m_end + bytes + kSpare;
    if (m_mapping.Size() > needed) return true;
    const size_t page = MappingPageSize();
    // Rounded up to whole pages. With pages of 65536, 1000 bytes at 65000 need 66005, which gives
    // 2 pages.
    platform::Error error = m_mapping.Resize(page * ((needed + kSpare) / page + 1));
    return error == 0 || Fail(error);
}

// ---- Records that describe the file

tag_LX_RIFF_FILE_DATA* CLxRiffFile::RiffHdr() {
    // Only the list of texts comes before it.
    auto header = dynamic_cast<CLxRiffHdr*>(GetObjectA(1));
    if (!header) header = dynamic_cast<CLxRiffHdr*>(GetObjectA(0));
    // The record lies in the chunk, so a pointer kept from before a Replace shows the former
    // place.
    return header ? header->Get() : nullptr;
}

CLxRiffInfo* CLxRiffFile::InfoChunk() {
    return dynamic_cast<CLxRiffInfo*>(GetObjectA(0));
}

std::string_view CLxRiffFile::InfoText(uint32_t kind) {
    return InfoChunk() ? InfoChunk()->Text(kind).GetPtrToString() : std::string_view();
}

bool CLxRiffFile::SetInfoText(uint32_t kind, std::string_view text) {
    return InfoChunk() && InfoChunk()->Text(kind).SetString(text);
}

bool CLxRiffFile::Fail(std::string text, platform::Error error) {
    m_errorText = std::move(text);
    m_lastError = error;
    return false;
}

bool CLxRiffFile::Fail(platform::Error error) {
    return Fail(platform::ErrorText(error), error);
}

bool CLxRiffFile::Succeed() {
    // Clears the text of an earlier failure; the false that Fail gives is dropped.
    Fail("");
    return true;
}
