// Pictures that come faster than they can be worked on: they wait in a file of their own, which is gone with this.
#pragma once

#include <atomic>
#include <mutex>
#include <string>

#include "platform/files/file.h"
#include "platform/picture/bitmap.h"

namespace designer {

class VideoRecording {
public:
    // Of that size, with 24 bits. At most so many, and never more than 40 % of what the disk has left.
    VideoRecording(int width, int height, int most);
    ~VideoRecording();
    VideoRecording(const VideoRecording&) = delete;
    VideoRecording& operator=(const VideoRecording&) = delete;

    // From any thread.
    bool Add(const platform::Bitmap& picture);  // false when there is no room for it
    int Count() const { return m_count; }
    bool IsFull() const { return m_isFull; }
    platform::Error Problem() const { return m_problem.load(); }  // of the disk
    platform::Bitmap Picture(int index);

private:
    const int m_width, m_height;
    int m_most;
    std::string m_path;
    std::mutex m_lock;
    platform::File m_file;
    std::atomic<int> m_count = 0;
    std::atomic<bool> m_isFull = false;
    std::atomic<uint32_t> m_problem = 0;
};

}  // namespace designer
