// Files by stored path, with the share modes that processes of the suite rely on: a sequence open for editing refuses a
// second editor but admits readers; calibration and script files are exclusive; a mapped file refuses its replacement.
// They hold between all open files, of one process, too, and end with their holder, however it ends.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

enum class Access { Read, ReadWrite };
enum class Share { ReadWrite, Read, None };  // what others may do while the file is open
enum class Disposition { OpenExisting, OpenAlways, CreateNew, CreateAlways };

class File;
// Puts the contents of a file that is written whole into the new one, which is still empty.
using WriteContents = std::function<Error(File& next)>;
// Is given the last step, in which the new file takes the place of the old one, and calls it when its time has come.
using ChooseMoment = std::function<Error(const std::function<Error()>& replace)>;

class File {
public:
    File() = default;
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    // Refusals: 2 and 3 not found, 5 read-only or no right, 32 held by somebody else (in this process, too), 80 exists.
    Error Open(std::string_view path, Access access, Share share, Disposition disposition = Disposition::OpenExisting);

    // A new one to work with, on the disk of that folder. It has no name, so nobody else can open it, and it is gone
    // with its last user, however he ends.
    Error OpenUnnamed(std::string_view folder);
    void Close();
    bool IsOpen() const { return m_descriptor >= 0; }
    const std::string& Path() const { return m_path; }  // as given to Open

    Error Read(void* data, size_t size, size_t& got);  // fewer bytes than asked for only at the end
    Error Write(const void* data, size_t size);        // all or an error
    Error Seek(uint64_t position);
    uint64_t Position() const;
    uint64_t Size() const;
    Error SetSize(uint64_t size);  // leaves the position alone; 5 on a file opened for reading, 1224 instead of
                                   // cutting one that is mapped
    Error Flush();                 // to the disk

    int Descriptor() const { return m_descriptor; }

private:
    friend class MappedFile;
    friend Error Replace(std::string_view newFile, File& target);
    friend Error WriteWhole(File& target, const WriteContents& write, const ChooseMoment& moment);
    friend Error WriteWhole(std::string_view path, const WriteContents& write, const ChooseMoment& moment);

    // Lets somebody write to a file that is open elsewhere, and stays so.
    static Error Lend(int descriptor, const std::function<Error(File&)>& write);

    int m_descriptor = -1;
    uint32_t m_marks = 0;  // what it does and denies, see share_marks.h
    std::string m_path;
};

struct FileInfo {
    std::string name;  // without its folder
    uint64_t size = 0;
    int64_t writeTime = 0;  // 100 ns since 1601, UTC
    bool isFolder = false;
    bool isReadOnly = false;
    int64_t changeTime = 0;  // also of its name and rights: nobody can set it
};

bool Exists(std::string_view path);
bool IsSameFile(std::string_view path, std::string_view other);  // also where a folder is reached in two ways
Error GetInfo(std::string_view path, FileInfo& info);
Error SetWriteTime(std::string_view path, int64_t writeTime);

// Whether a clock was wrong when one of two copies was written, so that it isn't the newer one: its time is more than a
// month ahead. Where that of the other one is, too, the clock of this computer is behind, and nobody knows.
bool IsFromWrongClock(int64_t writeTime, int64_t other);

// The read-only attribute binds everybody, the superuser, too: such a file is not opened for writing, replaced or
// deleted. It is the missing write right of the file's owner. On a folder it is a mere mark, the set-user-ID bit that
// has no other meaning there: files in it can be made and deleted as before.
Error SetReadOnly(std::string_view path, bool readOnly);

Error MakeFolder(std::string_view path);                 // one level; 183 when it exists
Error RemoveFolder(std::string_view path);               // 145 unless empty
Error Delete(std::string_view path);                     // 5 when read-only, 32 when held
Error Move(std::string_view from, std::string_view to);  // 183 when the target exists, 32 when held

// Keeps the time of the last write and the read-only attribute. 80 when the target exists and may not be overwritten,
// 996 for a database of which a change isn't done within ten seconds.
Error Copy(std::string_view from, std::string_view to, bool overwrite = false);

// Puts a finished file in the place of another, in one step: a crash leaves the old or the new one. The target's owner
// and rights stay. 5 when it is read-only, 32 when somebody holds it for writing or denies that, 1224 when somebody has
// it mapped, this process included. Whoever only reads the old file goes on with it.
Error Replace(std::string_view newFile, std::string_view target);

// The same for a file that the caller itself holds open. It stays open, at the start of the new content, and nobody
// else gets hold of it in between.
Error Replace(std::string_view newFile, File& target);

// Writes a file as a whole: beside the old one, flushed, then as Replace does.
Error WriteWhole(std::string_view path, std::string_view bytes);
Error WriteWhole(File& target, std::string_view bytes);  // the caller's own open file, which stays open and held

// The same for contents that come piece by piece, and for those who write many files side by side but want them to
// appear in an order. Until `moment` calls its step nothing has changed, and without that nothing will.
Error WriteWhole(std::string_view path, const WriteContents& write, const ChooseMoment& moment = {});
Error WriteWhole(File& target, const WriteContents& write, const ChooseMoment& moment = {});
Error ReadWhole(std::string_view path, std::string& bytes, uint64_t limit = 256u << 20);
Error ReadWhole(File& source, std::string& bytes, uint64_t limit = 256u << 20);

// Reads a file, empty if missing, lets `change` edit its bytes, and writes it whole, unless `change` returns false.
// Whoever else changes it so waits meanwhile, and `change` must not do that itself. It is called anew when somebody has
// written the file all the same.
Error ChangeWhole(std::string_view path, const std::function<bool(std::string& bytes)>& change);

// Matches of the last component, "*" and "?" without regard to case ("*.*" is everything), in the folder's order,
// without "." and "..". A folder that cannot be read has none.
enum class FindWhat { Files, Folders, Both };
std::vector<FileInfo> Find(std::string_view pattern, FindWhat what = FindWhat::Both);

// All that lies in a folder. With an error, some of it may be missing. What no stored path leads to is left out;
// `foreign` gets those names as they are on the disk, in UTF-8.
Error ReadFolder(std::string_view folder, std::vector<FileInfo>& entries, std::vector<std::string>* foreign = nullptr);
bool MatchesPattern(std::string_view name, std::string_view pattern);

std::string TempFolder();  // "C:\Temp\", with its last backslash; made when missing
// One in memory, for small files that are needed though disks are full or write-protected: this user's own, and gone
// with the computer's power. Empty where there is none.
std::string MemoryFolder();
Error MakeTempFile(std::string_view prefix, std::string& path, std::string_view folder = {});  // created empty

struct DiskSpace {
    uint32_t bytesPerSector = 512;
    uint32_t sectorsPerCluster = 8;
    uint64_t freeClusters = 0;
    uint64_t FreeBytes() const { return freeClusters * sectorsPerCluster * bytesPerSector; }
};
Error GetDiskSpace(std::string_view path, DiskSpace& space);

}  // namespace platform
