/*
 * Sends progress records to programs through numbered message pipes. A reader is accepted only
 * when a record is to be written, so records posted before it connects are lost to it. One lock
 * guards the pipes and their numbers.
 */
#include "services/group/progress_pipes.h"

namespace groupservice {

namespace {

constexpr size_t kMostPipes = 20;  // programs that end otherwise than they should leave theirs behind

}  // namespace

int32_t ProgressPipes::SetUpPipeMessaging(std::string_view name) {
    Channel channel;
    if (channel.server.Create(name, platform::PipeKind::Message)) return -1;
    platform::Guard guard(m_lock);
    // Numbers rise, so the first entry is the oldest pipe. It goes without a closing record.
    if (m_pipes.size() >= kMostPipes) m_pipes.erase(m_pipes.begin());
    m_pipes.emplace(++m_last, std::move(channel));
    return m_last;
}

void ProgressPipes::ClosePipeMessaging(int32_t pipe) {
    platform::Guard guard(m_lock);
    const auto found = m_pipes.find(pipe);
    if (found == m_pipes.end()) return;
    found->second.Write(LX_GROUP_PIPE_CLOSES, 0, 0);
    m_pipes.erase(found);
}

void ProgressPipes::PostToPipes(LxGroupProgress message, uint32_t slot, uint32_t count) {
    platform::Guard guard(m_lock);
    for (auto& [pipe, channel] : m_pipes) channel.Write(message, slot, count);
}

void ProgressPipes::Channel::Write(LxGroupProgress message, uint32_t slot, uint32_t count) {
    const tag_LX_GRP_PIPE_MSG record{message, slot, count};
    if (!reader.IsOpen() && server.Accept(reader, nullptr, 0)) return;
    // A reader that has gone makes room: the next record accepts another one. Other errors only
    // lose this record.
    if (reader.Write(&record, sizeof record, nullptr, 0) == platform::kErrorBrokenPipe) reader.Close();
}

}  // namespace groupservice
