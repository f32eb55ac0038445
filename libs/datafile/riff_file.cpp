#include "libs/datafile/riff_file.h"

#include <algorithm>
#include <utility>

#include "common/sign_types.h"
#include "libs/datafile/chunk_writer.h"
#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace {

constexpr size_t kTopSize = 12;  // of the head and the kind of the "RIFF" chunk; its chunks follow
constexpr uint16_t kVersion[] = {5, 16};
constexpr char kTempPrefix[] = "SQX";
constexpr size_t kWriteSize = 1 << 20;

// Why a file could not be saved.
std::string SaveErrorText(platform::Error error) {
    switch (error) {
        case platform::kErrorDiskFull:
            return "There is not enough space on the disk.\n"
                   "Please save to another location.\n";
        case platform::kErrorUserMappedFile:
            return "Sequence is running.  Could not save.\n"
                   "Either stop the sequence and try again\n"
                   "     or save to a different name.\n";
        default:
            return platform::ErrorText(error) +
                   "Could not save.\n"
                   "Please save to another location.\n";
    }
}

}  // namespace

// ---- Opening and closing

bool CLxRiffFile::Open(std::string_view path, LxOpenFlags mode, uint32_t formType) {
    Close();
    m_mode = mode;
    m_formType = formType;
    m_originalPath = path;
    m_errorText.clear();
    m_lastError = 0;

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
            Fail(platform::ErrorText(platform::kErrorInvalidParameter), platform::kErrorInvalidParameter);
    }
    if (!opened) Close();
    return opened;
}

void CLxRiffFile::Close() {
    m_objects.clear();
    m_mapping.Unmap();
    if (m_mode != LxOpenRead && !m_workingPath.empty()) platform::Delete(m_workingPath);
    m_workingPath.clear();
    m_original.Close();
}

bool CLxRiffFile::OpenToRead() {
    m_workingPath = m_originalPath;
    platform::File file;
    platform::Error error = file.Open(m_workingPath, platform::Access::Read, platform::Share::ReadWrite);
    if (!error) error = m_mapping.Map(file, 0, false);
    if (error) return Fail(platform::ErrorText(error), error);

    ChunkWalk top(Memory());
    if (!IsRiff(top)) return Fail("No RIFF chunk");
    m_parsed = kTopSize;
    m_end = top.Chunk().size();
    return true;
}

bool CLxRiffFile::OpenToEdit() {
    platform::MappedFile stored;
    platform::Error error = HoldOriginal();
    if (!error) error = stored.Map(m_original, 0, false);
    if (error) return Fail(platform::ErrorText(error), error);

    ChunkWalk top({stored.Base(), stored.Size()});
    if (!IsRiff(top)) return Fail("No RIFF chunk");
    if (!OpenWorkingCopy() || !CopyToTemp(top.Chunk().subspan(kTopSize))) return false;

    // Chunks that every file has.
    if (!InfoChunk()) AddObject(FourCC("INFO"), 0);
    if (!RiffHdr()) AddObject(FourCC("lxhd"), 1);
    return InfoChunk() && RiffHdr();
}

bool CLxRiffFile::OpenToCreate() {
    if (!OpenWorkingCopy() || AddObject(FourCC("INFO"), -1) < 0 || AddObject(FourCC("lxhd"), -1) < 0) return false;
    std::ranges::copy(kVersion, RiffHdr()->createdBy);
    std::tm now = platform::LocalTimeNow();
    SetCreationDateString(platform::Format("%04d-%02d-%02d", now.tm_year + 1900, now.tm_mon + 1, now.tm_mday));
    return true;
}

bool CLxRiffFile::OpenWorkingCopy() {
    platform::File file;
    platform::Error error = platform::MakeTempFile(kTempPrefix, m_workingPath);
    if (!error) error = file.Open(m_workingPath, platform::Access::ReadWrite, platform::Share::None);
    if (!error) error = m_mapping.Map(file, kDefaultPageSize, true);
    if (error) return Fail(platform::ErrorText(error), error);
    m_end = kTopSize;
    return true;
}

bool CLxRiffFile::CopyToTemp(std::span<std::byte> chunks) {
    for (ChunkWalk walk(chunks); walk.AtChunk(); walk.Next()) {
        std::unique_ptr<CLxRiffChunk> chunk = CreateChunk(walk.Kind());
        if (chunk && chunk->AttachToFile(walk.Memory(), false) && AddObject(*chunk, -1) < 0) return false;
    }
    return true;
}

bool CLxRiffFile::IsRiff(const ChunkWalk& top) const {
    return top.AtChunk() && platform::Load32(top.Memory().data()) == FourCC("RIFF") && top.Kind() == m_formType;
}

bool CLxRiffFile::GetTmpLxFile(std::string& path) {
    return platform::MakeTempFile(kTempPrefix, path) == 0;
}

bool CLxRiffFile::GetFileInformation(platform::FileInfo& info) const {
    return IsOpen() && platform::GetInfo(m_workingPath, info) == 0;
}

// ---- Saving

bool CLxRiffFile::Update() {
    if (!IsWriteable()) return Fail("File is not writeable");
    if (!RiffHdr()) return Fail("Update error");
    RiffHdr()->objectCount = GetObjectCount();
    std::ranges::copy(kVersion, RiffHdr()->savedBy);

    // The new file may lie on another disk; taking its place is all or nothing nevertheless. A file that is there is
    // held from before, so that nobody else gets hold of it in between.
    std::string newPath;
    platform::Error error = platform::MakeTempFile(kTempPrefix, newPath);
    if (!error) error = WriteCompact(newPath);
    if (!error && !m_original.IsOpen()) error = HoldOriginal();
    if (error == platform::kErrorFileNotFound) {
        error = platform::Replace(newPath, m_originalPath);
        if (!error) HoldOriginal();
    } else if (!error) {
        error = platform::Replace(newPath, m_original);
    }
    if (error) {
        platform::Delete(newPath);
        return Fail(SaveErrorText(error), error);
    }
    m_errorText.clear();
    m_lastError = 0;
    return true;
}

// Others may read the stored file while it is edited here, but not edit it.
platform::Error CLxRiffFile::HoldOriginal() {
    return m_original.Open(m_originalPath, platform::Access::ReadWrite, platform::Share::Read);
}

platform::Error CLxRiffFile::WriteCompact(const std::string& path) {
    platform::File file;
    if (platform::Error error = file.Open(path, platform::Access::ReadWrite, platform::Share::None)) return error;

    std::vector<std::byte> buffer(kWriteSize);
    size_t used = kTopSize;
    platform::Store32(&buffer[0], FourCC("RIFF"));
    platform::Store32(&buffer[8], m_formType);
    uint64_t written = 0;
    auto flush = [&] {
        platform::Error error = file.Write(buffer.data(), used);
        written += used;
        used = 0;
        return error;
    };

    const int compression = IsFileCompressionOn() ? -std::max(0, RiffHdr()->compression) : 0;
    for (const std::unique_ptr<CLxRiffChunk>& object : m_objects) {
        const size_t most = object->BytesRequired(-1, 0);
        if (buffer.size() - used < most) {
            if (platform::Error error = flush()) return error;
            if (buffer.size() < most) buffer.resize(most);
        }
        used = object->CopyEx(std::span(buffer).subspan(used), -1, compression) - buffer.data();
    }
    if (platform::Error error = flush()) return error;

    const uint64_t size = written - kChunkHeadSize;
    if (size > UINT32_MAX) return platform::kErrorWriteFault;
    if (platform::Error error = file.Seek(4)) return error;
    auto size32 = static_cast<uint32_t>(size);
    return file.Write(&size32, sizeof size32);
}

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
    return static_cast<size_t>(index) < m_objects.size() ? m_objects[index].get() : nullptr;
}

bool CLxRiffFile::BuildNextObject() {
    if (IsWriteable() || m_parsed == m_end) return false;
    ChunkWalk walk(Memory().first(m_end).subspan(m_parsed));
    std::unique_ptr<CLxRiffChunk> object = walk.AtChunk() ? CreateChunk(walk.Kind()) : nullptr;
    if (!object || !object->AttachToFile(walk.Memory(), false)) {
        m_parsed = m_end;
        return false;
    }
    walk.Next();
    m_parsed = m_end - walk.Memory().size();
    m_objects.push_back(std::move(object));
    return true;
}

int CLxRiffFile::GetObjectCount() {
    if (IsWriteable()) return static_cast<int>(m_objects.size());
    const int most = static_cast<int>(std::min<size_t>(m_end / kChunkHeadSize, INT32_MAX));
    return RiffHdr() ? std::clamp(RiffHdr()->objectCount, 0, most) : 0;
}

CLxRiffChunk* CLxRiffFile::FindObject(uint32_t kind, int hint, int* index) {
    CLxRiffChunk* object = GetObjectA(hint);
    for (int i = 0; !object || object->Type() != kind; ++i) {
        object = GetObjectA(i);
        if (!object) return nullptr;
        hint = i;
    }
    if (index) *index = hint;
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
    const size_t size = source.BytesRequired(1, 1);
    if (!GrowFile(size)) return -1;
    std::span<std::byte> room = Memory().subspan(m_end, size);
    if (!source.CopyEx(room, 1, 1) || !object->AttachToFile(room)) return -1;
    m_end += size;
    if (index < 0) index = count;
    m_objects.insert(m_objects.begin() + index, std::move(object));
    return index;
}

bool CLxRiffFile::RemoveObject(int index) {
    if (!IsWriteable() || index < 0 || static_cast<size_t>(index) >= m_objects.size()) return false;
    m_objects.erase(m_objects.begin() + index);
    return true;
}

bool CLxRiffFile::GrowFile(size_t bytes) {
    constexpr size_t kSpare = 5;  // stays free at the end
    const size_t needed = m_end + bytes + kSpare;
    if (m_mapping.Size() > needed) return true;
    const size_t page = MappingPageSize();
    platform::Error error = m_mapping.Resize(page * ((needed + kSpare) / page + 1));
    return error == 0 || Fail(platform::ErrorText(error), error);
}

// ---- Records that describe the file

tag_LX_RIFF_FILE_DATA* CLxRiffFile::RiffHdr() {
    // Only the list of texts comes before it.
    auto header = dynamic_cast<CLxRiffHdr*>(GetObjectA(1));
    if (!header) header = dynamic_cast<CLxRiffHdr*>(GetObjectA(0));
    return header ? header->Get() : nullptr;
}

bool CLxRiffFile::IsFileCompressionOn() {
    return RiffHdr() && RiffHdr()->compression != LX_COMPRESS_OFF;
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
