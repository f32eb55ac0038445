/*
 * Stores pictures of one size one after the other in a temporary file and reads them back by
 * index. Picture n starts at n times the picture size, so what is added must have the size given
 * to the constructor. Add and Picture share one file position and therefore one lock. An error in
 * Add also sets m_isFull, which ends the recording.
 */
#include "apps/designer/import/video_recording.h"

#include <algorithm>

#include "libs/datafile/riff_file.h"

namespace designer {

using namespace platform;

// What the disk bears while others need it, too.
static int MostPictures(int most, size_t size) {
    DiskSpace space;
    // If the disk gives no answer, the number asked for stands.
    if (GetDiskSpace(TempFolder(), space)) return most;
    const double free = static_cast<double>(space.FreeBytes()) / static_cast<double>(size);
    // With room for 100 pictures, up to 40 are granted as asked; more than that is cut to (100 -
    // 5) * 0.4 = 38.
    return most <= free * 0.4 ? most : std::max(1, static_cast<int>((free - 5) * 0.4));
}

VideoRecording::VideoRecording(int width, int height, int most)
    : m_width(width), m_height(height), m_most(MostPictures(most, Bitmap(width, height, 24).Size())) {
    // Under such a name the next start of the designer deletes it if this one is killed.
    Error error = CLxRiffFile::GetTmpLxFile(m_path) ? 0 : kErrorDiskFull;
    if (!error) error = m_file.Open(m_path, Access::ReadWrite, Share::None);
    m_problem = error;
    m_isFull = error != 0;
}

VideoRecording::~VideoRecording() {
    m_file.Close();
    if (!m_path.empty()) std::ignore = Delete(m_path);
}

bool VideoRecording::Add(const Bitmap& picture) {
    const std::lock_guard guard(m_lock);
    if (m_isFull) return false;
    Error error = m_file.Seek(static_cast<uint64_t>(m_count) * picture.Size());
    if (!error) error = m_file.Write(picture.Data(), picture.Size());
    // Counted only after a complete write, so a failed picture is not included.
    if (!error) ++m_count;
    m_problem = error;
    m_isFull = error || m_count >= m_most;
    return !error;
}

Bitmap VideoRecording::Picture(int index) {
    Bitmap picture(m_width, m_height, 24);
    const std::lock_guard guard(m_lock);
    size_t got = 0;
    if (m_file.Seek(static_cast<uint64_t>(index) * picture.Size()) ||
        m_file.Read(picture.Data(), picture.Size(), got) || got < picture.Size())
        return {};
    return picture;
}

}  // namespace designer
