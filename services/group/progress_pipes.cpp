#include "services/group/progress_pipes.h"

#include "platform/base/bytes.h"

namespace groupservice {

int32_t ProgressPipes::SetUpPipeMessaging(std::string_view name) {
    Channel channel;
    if (channel.server.Create(name, platform::PipeKind::Message)) return -1;
    platform::Guard guard(m_lock);
    m_pipes.emplace(++m_last, std::move(channel));
    return m_last;
}

void ProgressPipes::ClosePipeMessaging(int32_t pipe) {
    platform::Guard guard(m_lock);
    const auto found = m_pipes.find(pipe);
    if (found == m_pipes.end()) return;
    found->second.Write(kPipeCloses, 0, 0);
    m_pipes.erase(found);
}

void ProgressPipes::PostToPipes(ProgressMessage message, uint32_t slot, uint32_t count) {
    platform::Guard guard(m_lock);
    for (auto& [pipe, channel] : m_pipes) channel.Write(message, slot, count);
}

void ProgressPipes::Channel::Write(ProgressMessage message, uint32_t slot, uint32_t count) {
    platform::ByteWriter record;
    record.Write(message);
    record.Write(slot);
    record.Write(count);
    if (!reader.IsOpen() && server.Accept(reader, nullptr, 0)) return;
    if (reader.Write(record.Data().data(), record.Data().size(), nullptr, 0) == platform::kErrorBrokenPipe)
        reader.Close();
}

}  // namespace groupservice
