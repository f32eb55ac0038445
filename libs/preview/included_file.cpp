/*
 * Reads the frames of an included file on other threads, so that a slow folder cannot hold up the
 * caller for long. OpenInTime opens the file, and IncludedFile then fetches frame after frame. The
 * two sides share an OpenFile, which lives until the last of them lets go. Once a read fails to
 * finish in time, the file is given up and only end frames follow.
 */
#include "libs/preview/included_file.h"

#include <string>
#include <utility>
#include <vector>

#include "platform/files/slow_folders.h"

namespace {

// A thread that still waits for the share keeps all that it touches.
struct OpenFile {
    OpenFile(std::string_view path, const SignSize& sign, uint32_t maxFrameRate)
        : memory(MaxChunkBytes(sign)), source(FrameSource::OpenForPreview(path, sign, memory, maxFrameRate)) {}

    void Read(uint32_t number) {
        frame = source->Frame(number);
        if (frame.empty() || frame.data() == memory.data()) return;
        // Copied while still on the thread that may wait, so the caller later touches only this
        // memory.
        std::ranges::copy(frame, memory.begin());
        frame = std::span(memory).first(frame.size());
    }

    std::vector<std::byte> memory;
    const std::unique_ptr<FrameSource> source;
    FrameChunk frame;
};

class IncludedFile : public FrameSource {
public:
    IncludedFile(std::string_view path, std::shared_ptr<OpenFile> file, std::span<std::byte> memory)
        : m_path(path), m_file(std::move(file)), m_lastFrame(m_file->source->LastFrame()), m_memory(memory) {}
    ~IncludedFile() override { Close(); }

    uint32_t LastFrame() const override { return m_lastFrame; }
    bool StaysOpen() const override { return true; }

    FrameChunk Frame(uint32_t number) override {
        // The thread holds its own reference, so a late read still has its memory after Close. The
        // file is not tried again.
        if (m_file && !platform::DoInFolder(m_path, [file = m_file, number] { file->Read(number); })) Close();
        return m_file ? m_file->frame : MakeEnd(m_memory, number);
    }

private:
    // It may take as long as reading.
    void Close() {
        // Takes the reference out of m_file, so that letting go of it happens on the new thread.
        platform::Thread closing("files", [file = std::exchange(m_file, nullptr)]() mutable { file.reset(); });
        if (!closing.Join(platform::kFolderMoment)) platform::LeaveBehind(std::move(closing));
    }

    const std::string m_path;
    std::shared_ptr<OpenFile> m_file;
    // Kept apart because LastFrame must still answer when m_file is empty.
    const uint32_t m_lastFrame;
    const std::span<std::byte> m_memory;
};

}  // namespace

std::unique_ptr<FrameSource> OpenInTime(std::string_view path, const SignSize& sign, std::span<std::byte> memory,
                                        uint32_t maxFrameRate) {
    // The path is copied because the thread may outlast the caller's text. The caller's memory
    // stays out of it for the same reason.
    auto file = platform::ReadInTime(
        path, [=, path = std::string(path)] { return std::make_shared<OpenFile>(path, sign, maxFrameRate); });
    return file && file->source ? std::make_unique<IncludedFile>(path, std::move(file), memory) : nullptr;
}
