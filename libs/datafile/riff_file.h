// A file of chunks, mapped as a whole, with one object for each chunk at its top.
//
// A file opened for reading is used in place, and its objects are made when they are first asked for. Its setters
// refuse, but the records that it gives out are the file itself, in memory that nobody can write to: only read them.
// A file that is edited lives in a working copy of its bytes. A chunk that was stored has no more room than it needs
// until MakeRoom gives it that, and new ones have it. Update writes a compact file and puts it in the place of the old
// one; what nobody has touched goes into it as it is.
//
// One thread at a time uses a file, reading included; others open it for themselves. Objects, and the records and texts
// that they give out, are views of the file: they are good until it is closed or the object is removed or gets room.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/datafile/open_flags.h"
#include "libs/datafile/riff_string.h"
#include "platform/files/file.h"
#include "platform/files/mapped_file.h"

struct [[gnu::packed]] tag_LX_RIFF_FILE_DATA {
    uint16_t createdByMajor;  // the version of the suite that created the file, and of the one that saved it last
    uint16_t createdByMinor;
    uint16_t savedByMajor;
    uint16_t savedByMinor;
    uint8_t unused[508];
    int32_t compression;  // tag_LX_COMPRESS_TYPE
    int32_t objectCount;  // chunks at the top of the file
    uint8_t unused2[500];
};
static_assert(sizeof(tag_LX_RIFF_FILE_DATA) == 1024);

using CLxRiffHdr = RecordChunk<FourCC("lxhd"), tag_LX_RIFF_FILE_DATA>;

class CLxRiffFile {
public:
    CLxRiffFile() = default;
    virtual ~CLxRiffFile() { Close(); }
    CLxRiffFile(const CLxRiffFile&) = delete;
    CLxRiffFile& operator=(const CLxRiffFile&) = delete;

    // Readers may share a file with one editor. With LxOpenCreate nothing lies at the path until the first Update.
    bool Open(std::string_view path, LxOpenFlags mode, uint32_t formType);
    void Close();  // what was not saved is lost
    // Others can't save a file while it is read here, unless they are let. What is read stays as it is all the same.
    void LetOthersSave() { m_mapping.LetReplace(); }
    void FetchFromShare() { m_mapping.FetchFromShare(); }  // for windows, see there
    bool IsOpen() const { return m_mapping.Base() != nullptr; }
    bool IsWriteable() const { return IsOpen() && m_mode != LxOpenRead; }
    // A damaged file that is edited, of which some chunks could not be read. It can only be saved elsewhere.
    bool LacksChunks() const { return m_lacksChunks; }

    // Saves. Editing goes on afterwards; it does after a failure, too, and the stored file is as it was then.
    [[nodiscard]] virtual bool Update();
    bool SetOriginalPath(std::string_view path);  // where the next Update writes
    // Saves to another path, where editing then goes on. After a failure the file belongs to its former path as before.
    [[nodiscard]] bool UpdateAs(std::string_view path);

    // A save with another compression packs everything anew. After KeepPacked it does so only once: TakePacked puts
    // what it has packed into the place of what was there. What is edited stays; other chunks move in memory, as with
    // MakeRoom.
    void KeepPacked() { m_keepsPacked = true; }
    void TakePacked();

    // Where working copies lie; without it in the temporary folder.
    void WorkIn(std::string_view folder) { m_workFolder = folder; }

    // Hears how far Open and Update are, from any thread. They end with kErrorOperationAborted, nothing opened or
    // saved, when it gives false. A save does so soon, whether or not the disk answers; one that doesn't holds the
    // stored file until it does.
    using ProgressHook = std::function<bool(uint64_t done, uint64_t total)>;
    void SetProgress(ProgressHook hook) { m_progress = std::move(hook); }

    // When Update puts the finished file in its place. Otherwise it does so at once.
    void SetMoment(platform::ChooseMoment moment) { m_moment = std::move(moment); }

    // Why the last Open or Update failed, for the user; empty and 0 after a success.
    const std::string& GetPtrToErrorString() const { return m_errorText; }
    platform::Error GetLastFileError() const { return m_lastError; }

    // The chunks at the top of the file, in order. The file owns the objects.
    CLxRiffChunk* GetObjectA(int index);  // null when there is none
    int GetObjectCount();
    CLxRiffChunk* FindObject(uint32_t kind, int hint = -1);  // the one at `hint`, or the first

    // Add a chunk before the one at `index`, or at the end with -1: an empty one or a copy. They give its index, or -1.
    int AddObject(uint32_t kind, int index);
    int AddObject(const CLxRiffChunk& source, int index);
    bool RemoveObject(int index);

    // Gives a chunk of an edited file all the room that it may need, and unpacks its pictures if asked to.
    bool MakeRoom(int index, bool unpacks = false);

    // An object for chunks of that kind; null for a kind that this file does not know. A file opened for reading ends
    // before such a chunk, and one that is edited leaves it out.
    virtual std::unique_ptr<CLxRiffChunk> CreateChunk(uint32_t kind);

    tag_LX_RIFF_FILE_DATA* RiffHdr();  // null when there is none
    CLxRiffInfo* InfoChunk();

    // Texts are empty in a file that has no list of them; it refuses to set them.
    std::string_view GetPtrToComments() { return InfoText(CLxRiffInfo::kComments); }
    std::string_view GetPtrToKeywords() { return InfoText(CLxRiffInfo::kKeywords); }
    std::string_view GetPtrToSoftware() { return InfoText(CLxRiffInfo::kSoftware); }
    std::string_view GetPtrToCopyright() { return InfoText(CLxRiffInfo::kCopyright); }
    std::string_view GetPtrToCreationDate() { return InfoText(CLxRiffInfo::kCreationDate); }
    bool SetCommentsString(std::string_view text) { return SetInfoText(CLxRiffInfo::kComments, text); }
    bool SetKeywordsString(std::string_view text) { return SetInfoText(CLxRiffInfo::kKeywords, text); }
    bool SetSoftwareString(std::string_view text) { return SetInfoText(CLxRiffInfo::kSoftware, text); }
    bool SetCopyrightString(std::string_view text) { return SetInfoText(CLxRiffInfo::kCopyright, text); }
    bool SetCreationDateString(std::string_view text) { return SetInfoText(CLxRiffInfo::kCreationDate, text); }

    bool GetFileInformation(platform::FileInfo& info) const;  // of the file that is mapped

    static bool GetTmpLxFile(std::string& path);  // makes an empty file of a fresh name in the temporary folder

    // All such files, and working copies of earlier versions. Those in use cannot be deleted; the others are of
    // programs that were killed.
    static std::vector<std::string> FindTmpLxFiles();

protected:
    // A chunk at the top of the file.
    struct Object {
        std::unique_ptr<CLxRiffChunk> chunk;
        bool isAsStored = false;  // its bytes are those that a save would write for it
    };

    // What work on a chunk comes to when the disk has no room for the working copy.
    enum class DiskFull { Refuse, TakeMemory };

    // A finished chunk goes into the working copy, where no object knows it yet. Empty when it is refused.
    std::span<std::byte> Keep(std::span<const std::byte> chunk, DiskFull otherwise);
    void Insert(std::vector<Object> objects, int index);
    void Replace(int index, std::span<std::byte> kept, bool isAsStored);

    int PackingLevel();  // for chunks that are kept: all in the working copy are packed alike

    // The working copy grows by whole pages of this size.
    virtual size_t MappingPageSize() { return kDefaultPageSize; }
    static constexpr size_t kDefaultPageSize = 65536;

    // Keep what GetPtrToErrorString tells, and give the result.
    bool Fail(std::string text, platform::Error error = 0);
    bool Fail(platform::Error error);
    bool Succeed();

private:
    bool OpenToRead();
    bool OpenToEdit();
    bool OpenToCreate();
    platform::Error MakeWorkingCopy(platform::File& file) const;
    bool OpenWorkingCopy();
    bool CopyToTemp();
    bool IsRiff(const ChunkWalk& top) const;

    struct Saving;
    int Level();          // of the compression that the file is to have
    bool IsPackedAnew();  // by the next save
    bool IsWrittenAsItIs(size_t index);
    std::span<const std::byte> SideBySide(size_t first, size_t& count);
    size_t Compact(size_t first, std::vector<std::byte>& bytes);
    std::span<const std::byte> NextPart(size_t& next, std::vector<std::byte>& packed);
    void Keep(size_t first, std::span<std::byte> packed);
    void DropPacked();
    platform::Error ReplaceOriginal();

    std::span<std::byte> Memory() const { return {m_mapping.Base(), m_mapping.Size()}; }
    bool GrowFile(size_t bytes);
    static std::span<std::byte> PlaceOf(const CLxRiffChunk& chunk);
    std::span<std::byte> TakeRoom(size_t bytes, DiskFull otherwise);
    int Add(std::unique_ptr<CLxRiffChunk> object, const CLxRiffChunk& source, int index);
    bool BuildNextObject();
    bool MayGoOn(uint64_t done, uint64_t total) const { return !m_progress || m_progress(done, total); }
    std::string_view InfoText(uint32_t kind);
    bool SetInfoText(uint32_t kind, std::string_view text);

    LxOpenFlags m_mode = LxOpenRead;
    uint32_t m_formType = 0;
    std::string m_originalPath;
    std::string m_workFolder;
    platform::File m_original;  // held while the file is edited, so that nobody else edits it
    platform::MappedFile m_mapping;
    size_t m_end = 0;        // of the chunks in the mapping
    size_t m_parsed = 0;     // when reading: where the first chunk without an object begins
    int m_packedLevel = -1;  // of the pictures in the working copy; below 0 while there are none
    bool m_keepsPacked = false;
    std::vector<std::pair<int, std::span<std::byte>>> m_packed;  // by a save, for the objects at these places
    bool m_lacksChunks = false;
    std::vector<Object> m_objects;
    std::vector<std::span<std::byte>> m_free;            // where chunks were
    std::vector<std::unique_ptr<std::byte[]>> m_memory;  // for what the disk had no room for

    ProgressHook m_progress;
    platform::ChooseMoment m_moment;
    std::string m_errorText;
    platform::Error m_lastError = 0;
};
