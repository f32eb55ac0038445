/*
 * Holds a descriptor on the file itself, so that /proc can tell its path after a rename; the path
 * given first serves whenever that yields nothing.
 */
#include "libs/commondlg/sequences/file_track.h"

#include <filesystem>

#include <fcntl.h>
#include <sys/stat.h>

#include "platform/files/path.h"

FileTrack::FileTrack(std::string path)
    : m_path(std::move(path)), m_file(open(platform::NativePath(m_path).value_or("").c_str(), O_PATH | O_CLOEXEC)) {}

std::string FileTrack::Path() const {
    struct stat file;
    // For a deleted file /proc would give the old name with " (deleted)" behind it.
    if (!m_file || fstat(*m_file, &file) != 0 || file.st_nlink == 0) return m_path;
    std::error_code error;
    const auto native = std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(*m_file), error);
    if (error || native == platform::NativePath(m_path)) return m_path;
    return platform::StoredPath(native).value_or(m_path);
}
