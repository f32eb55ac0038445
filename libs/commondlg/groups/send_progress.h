// How far files are on their way to a group, by what the group service tells of them. Sizes count in kilobytes, of
// which each file and each piece of one has at least one.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "common/group_progress.h"

constexpr int64_t KilobytesOf(uint64_t bytes) {
    return bytes <= 1024 ? 1 : static_cast<int64_t>(bytes / 1024);
}

class SendProgress {
public:
    enum State { Waiting, Sending, Done, Failed };
    struct File {
        std::string path;
        uint64_t size = 0;
        State state = Waiting;
        uint32_t error = 0;  // why it has failed; 0 where nobody told
    };
    explicit SendProgress(std::vector<File> files) : m_files(std::move(files)) {}

    const std::vector<File>& Files() const { return m_files; }
    int64_t Total() const { return StartOf(m_files.size()); }
    int64_t Sent() const { return m_sent; }

    void Begin(uint32_t slot);  // before that, what is told is kept for it
    void Take(const tag_LX_GRP_PIPE_MSG& told);
    void GiveUp();  // nothing more is told

    bool HasSentAll() const { return m_current == m_files.size(); }
    bool IsOver() const { return HasSentAll() && m_queued == 0; }  // nothing waits in the network either

private:
    int64_t StartOf(size_t file) const;

    std::vector<File> m_files;
    std::vector<tag_LX_GRP_PIPE_MSG> m_early;
    int64_t m_slot = -1;
    size_t m_current = 0;
    int64_t m_sent = 0;
    uint32_t m_queued = 0;  // packets
};
