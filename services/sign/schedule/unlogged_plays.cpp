#include "services/sign/schedule/unlogged_plays.h"

#include <fcntl.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "services/sign/events.h"

namespace signservice {

using platform::Format;

namespace {

// A line for each sign, "12 Main". Mostly they wait because the disk is full, so the file has all its room from the
// start. It lies where nothing is copied to other computers, which have lost none of these.
constexpr size_t kFileSize = 8192;

std::map<std::string, uint32_t> ReadWaiting(int file) {
    std::string text(kFileSize, '\0');
    if (pread(file, text.data(), text.size(), 0) <= 0) return {};
    std::map<std::string, uint32_t> plays;
    for (const std::string_view line : platform::Split(text.c_str(), "\n"))
        if (const size_t space = line.find(' '); space != line.npos)
            plays[std::string(line.substr(space + 1))] = static_cast<uint32_t>(platform::LeadingInt(line));
    return plays;
}

std::string LostText(uint32_t plays) {
    return Format("Plays that are missing in the run-time log for good: %u. It could not be written in time.", plays);
}

}  // namespace

void UnloggedPlays::Start() {
    m_file = platform::OpenRootFile(platform::RootFolder() / "waiting.plays", O_RDWR | O_CREAT);
    for (const auto& [sign, plays] : ReadWaiting(*m_file)) AddLost(sign, plays);
    Store();
}

void UnloggedPlays::SetWaiting(const std::map<std::string, WaitingPlays>& plays) {
    std::map<std::string, uint32_t> counts;
    for (const auto& [sign, waiting] : plays) {
        m_events.SetFault(
            sign, SignFault::WaitingPlays,
            Format("Plays that are not in the run-time log yet: %u. %s", waiting.count, waiting.why.c_str()));
        counts[sign] = waiting.count;
    }
    if (counts == m_waiting) return;
    const auto former = std::exchange(m_waiting, counts);
    Store();
    for (const auto& [sign, count] : former) {
        if (counts.contains(sign)) continue;
        m_events.EndFault(sign, SignFault::WaitingPlays);
        // The disk may have been too full to tell it, and nobody is to think that all is well.
        const auto lost = m_lost.Hold();
        if (const auto found = lost->find(sign); found != lost->end()) m_events.Warn(sign, LostText(found->second));
    }
}

void UnloggedPlays::AddLost(const std::string& sign, uint32_t plays) {
    const auto lost = m_lost.Hold();
    m_events.SetFault(sign, SignFault::LostPlays, LostText((*lost)[sign] += plays));
}

void UnloggedPlays::Store() {
    std::string text;
    for (const auto& [sign, count] : m_waiting) text += Format("%u %s\n", count, sign.c_str());
    text.resize(kFileSize);
    [[maybe_unused]] const ssize_t written = pwrite(*m_file, text.data(), text.size(), 0);
}

}  // namespace signservice
