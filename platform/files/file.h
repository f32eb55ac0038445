// Files by stored path, with the share modes that processes of the suite rely on: a sequence open for editing refuses a
// second editor but admits readers; calibration and script files are exclusive; a mapped file refuses its replacement.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

enum class Access { Read, ReadWrite };
enum class Share { ReadWrite, Read, None };  // what others may do while the file is open
enum class Disposition { OpenExisting, OpenAlways, CreateNew, CreateAlways };

class File {
public:
    File() = default;
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    // Refusals: 2 and 3 not found, 5 read-only or no right, 32 held by somebody else (in this process, too), 80 exists.
    Error Open(std::string_view path, Access access, Share share, Disposition disposition = Disposition::OpenExisting);
    void Close();
    bool IsOpen() const { return m_descriptor >= 0; }
    const std::string& Path() const { return m_path; }  // as given to Open

    Error Read(void* data, size_t size, size_t& got);  // fewer bytes than asked for only at the end
    Error Write(const void* data, size_t size);        // all or an error
    Error Seek(uint64_t position);
    uint64_t Position() const;
    uint64_t Size() const;
    Error SetSize(uint64_t size);  // leaves the position alone; 5 on a file opened for reading
    Error Flush();                 // to the disk

    int Descriptor() const { return m_descriptor; }

private:
    friend class MappedFile;

    int m_descriptor = -1;
    std::string m_path;
};

struct FileInfo {
    std::string name;  // without its folder
    uint64_t size = 0;
    int64_t writeTime = 0;  // 100 ns since 1601, UTC
    bool isFolder = false;
    bool isReadOnly = false;
};

bool Exists(std::string_view path);
Error GetInfo(std::string_view path, FileInfo& info);
Error SetReadOnly(std::string_view path, bool readOnly);  // a mark, not a right: files in a marked folder can be made
Error SetWriteTime(std::string_view path, int64_t writeTime);

Error MakeFolder(std::string_view path);                                         // one level; 183 when it exists
Error RemoveFolder(std::string_view path);                                       // 145 unless empty
Error Delete(std::string_view path);                                             // 5 when read-only, 32 when held
Error Move(std::string_view from, std::string_view to);                          // 183 when the target exists
Error Copy(std::string_view from, std::string_view to, bool overwrite = false);  // keeps the time of the last write

// Puts a finished file in the place of another, in one step: a crash leaves the old or the new one. 5 when the target
// is read-only, 32 when somebody holds it for writing, 1224 when another process has it mapped. Both lie in one folder,
// or the new one is copied beside the target first.
Error Replace(std::string_view newFile, std::string_view target);

// Writes a file as a whole: beside the old one, flushed, then Replace.
Error WriteWhole(std::string_view path, std::string_view bytes);
Error ReadWhole(std::string_view path, std::string& bytes, uint64_t limit = 256u << 20);

// Matches of the last component, "*" and "?" without regard to case ("*.*" is everything), in the folder's order,
// without "." and "..". A folder that cannot be read has none.
enum class FindWhat { Files, Folders, Both };
std::vector<FileInfo> Find(std::string_view pattern, FindWhat what = FindWhat::Both);
bool MatchesPattern(std::string_view name, std::string_view pattern);

std::string TempFolder();  // "C:\Temp\", with its last backslash; made when missing
Error MakeTempFile(std::string_view prefix, std::string& path, std::string_view folder = {});  // created empty

struct DiskSpace {
    uint32_t bytesPerSector = 512;
    uint32_t sectorsPerCluster = 8;
    uint64_t freeClusters = 0;
    uint64_t FreeBytes() const { return freeClusters * sectorsPerCluster * bytesPerSector; }
};
Error GetDiskSpace(std::string_view path, DiskSpace& space);

}  // namespace platform
