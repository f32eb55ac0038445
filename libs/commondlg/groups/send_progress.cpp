/*
 * Counts files that are sent one after another. m_current is the one under way, and an end message
 * moves it on, whether that file was sent or failed.
 */
#include "libs/commondlg/groups/send_progress.h"

#include <algorithm>
#include <utility>

int64_t SendProgress::StartOf(size_t file) const {
    int64_t start = 0;
    for (size_t i = 0; i < file; ++i) start += KilobytesOf(m_files[i].size);
    return start;
}

void SendProgress::Begin(uint32_t slot) {
    m_slot = slot;
    if (!HasSentAll()) m_files[0].state = Sending;
    // m_slot is set by now, so Take handles these messages instead of keeping them again.
    for (const tag_LX_GRP_PIPE_MSG& told : std::exchange(m_early, {})) Take(told);
}

void SendProgress::Take(const tag_LX_GRP_PIPE_MSG& told) {
    if (told.message == LX_GROUP_PACKETS_QUEUED) {
        m_queued = told.count;
        return;
    }
    if (m_slot < 0) return m_early.push_back(told);
    if (told.slot != m_slot || HasSentAll()) return;
    File& file = m_files[m_current];
    switch (told.message) {
        case LX_GROUP_SEND_PROGRESS:
            // Pieces are rounded one by one: 1000 and 500 bytes count as 2 K, but their file of
            // 1500 as 1 K. The limit keeps them from running into the next file.
            m_sent = std::min(m_sent + KilobytesOf(told.count), StartOf(m_current + 1));
            break;
        case LX_GROUP_SEND_ERROR:
            file.state = Failed;
            file.error = told.count;
            break;
        case LX_GROUP_SEND_END:
            if (file.state != Failed) file.state = Done;
            // Puts right what rounding has left out.
            m_sent = StartOf(++m_current);
            if (!HasSentAll()) m_files[m_current].state = Sending;
            break;
        default:
            break;
    }
}

void SendProgress::GiveUp() {
    while (!HasSentAll()) m_files[m_current++].state = Failed;
    m_queued = 0;
}
