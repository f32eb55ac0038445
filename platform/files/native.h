// Native files, for this folder and for whoever else works with them.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include <sys/stat.h>

#include "platform/base/error.h"

namespace platform {

// What NativePath gives, or why it gives nothing: 3, 51 in a thread that mustn't wait for the folder, or what the disk
// says.
Error FindNativePath(std::string_view path, std::filesystem::path& native);

// An open native file. Its share marks go before it is closed: a process that is just being started may hold a copy of
// the descriptor for a moment longer.
class NativeFile {
public:
    explicit NativeFile(int number = -1) : m_number(number) {}
    NativeFile(NativeFile&& other) noexcept : m_number(other.Release()) {}
    NativeFile& operator=(NativeFile&& other) noexcept {
        Close();
        m_number = other.Release();
        return *this;
    }
    ~NativeFile() { Close(); }

    explicit operator bool() const { return m_number >= 0; }
    int Number() const { return m_number; }
    int Release() { return std::exchange(m_number, -1); }
    void Close();

private:
    int m_number;
};

// Leads to what is open, whatever lies under its name by now.
std::filesystem::path PathOfOpen(int descriptor);

inline bool IsSameFile(const struct stat& one, const struct stat& other) {
    return one.st_ino == other.st_ino && one.st_dev == other.st_dev;
}

// Makes a folder for this user alone. False when somebody else has put something there before.
bool MakeOwnFolder(const std::filesystem::path& folder);

// A link as it was at one moment, however often others replace it.
struct LinkRead {
    std::filesystem::path target;
    bool isOthers;  // made by somebody else than this user and the administrator
};
std::optional<LinkRead> ReadLink(int folder, const std::string& name);  // nothing for what is none

// How often a file may be replaced between finding and opening it before it counts as held.
inline constexpr int kMostReplacements = 100;

Error WriteAll(int descriptor, const void* data, size_t size);

// From the start. `goesOn` is asked after each piece, with its size; where it refuses, the copy ends with 995.
Error CopyAll(int from, int to, const std::function<bool(size_t bytes)>& goesOn = {});

// Makes the file shorter or longer; 1224 instead of shorter while somebody has it mapped, whom it would crash.
Error SetLength(int descriptor, uint64_t size);

// The read-only attribute, as SetReadOnly leaves it in the mode.
inline bool IsReadOnly(const struct stat& status) {
    return S_ISDIR(status.st_mode) ? status.st_mode & S_ISUID : !(status.st_mode & S_IWUSR);
}

// Whether so many bytes go onto the disk of a file or folder, and leave that much of it free.
bool HasRoom(const std::filesystem::path& there, uint64_t bytes, double freePart = 0);

// By which files get their times, whatever drives the clock of a test.
int64_t FileClockNow();

struct FileInfo;
FileInfo InfoOf(const struct stat& status, std::string name = {});

// The stored form of one native name. Nothing for a name that no stored path can reach: one with characters that the
// code page lacks, or with a "\".
std::optional<std::string> StoredName(std::string_view native);

std::filesystem::path NativeMemoryFolder();  // that MemoryFolder leads to

// Where a file's next content is written until it is complete: beside it, under a name without a stored form. Each of
// those who write it at the same time has a number.
std::string UnfinishedName(const std::string& target, int writer = 0);
bool IsUnfinished(std::string_view native);

}  // namespace platform
