/*
 * Keeps the key for groups up to date with its file and tells about computers that were refused.
 * LookAtFile runs once in the constructor, so Get has an answer from the start, and then on the
 * thread, after each pause or when TellRefused has news. The lock guards the key, the refused
 * hosts and the news, but is held neither while reading the file nor while telling.
 */
#include "services/group/wire/group_key.h"

#include <utility>

#include "platform/base/bytes.h"
#include "platform/link/seal.h"
#include "platform/time/clock.h"
#include "services/group/wire/network.h"

namespace groupservice {

namespace {

constexpr int kPause = 1000;  // milliseconds between two looks at the file
constexpr int64_t kTimeOfRefusal = 3600 * platform::kTicksPerSecond;
constexpr size_t kMostRefused = 50;  // that are told of in that time, whatever addresses somebody pretends to have

platform::CallKey KeyOfNobody() {
    platform::CallKey key;
    // Stores eight bytes at a time, so the size of a key must be a multiple of eight.
    for (size_t i = 0; i < key.size(); i += sizeof(uint64_t)) platform::Store64(&key[i], platform::DrawNumber());
    return key;
}

}  // namespace

GroupKey::GroupKey(Tell tell, ReadFile read) : m_read(std::move(read)), m_tell(std::move(tell)) {
    LookAtFile();
    m_thread = platform::Thread("group key", [this] { Run(); });
}

GroupKey::~GroupKey() {
    m_stop.Set();
    m_thread = {};
}

void GroupKey::Run() {
    // 0 is the position of the stop event; news and the end of the pause both lead to another
    // look.
    while (platform::WaitAny({&m_stop, &m_hasNews}, kPause) != 0) {
        LookAtFile();
        std::vector<std::string> news;
        {
            platform::Guard guard(m_lock);
            news.swap(m_news);
        }
        // Needs no check of m_tell, since TellRefused adds no news without it.
        for (const std::string& text : news) m_tell(text);
    }
}

void GroupKey::LookAtFile() {
    std::string refusal;  // who takes calls tells it
    const auto key = m_read(&refusal);
    // No key and no refusal means that there is no file; a refusal means that there is one which
    // cannot be used.
    const State former = std::exchange(m_state, key ? Usable : refusal.empty() ? Missing : Unusable);
    // While the file stays unusable, the key drawn first is kept instead of a new one each second.
    if (m_state != Unusable || former != Unusable) {
        platform::Guard guard(m_lock);
        m_key = m_state == Unusable ? KeyOfNobody() : key;
    }
    if (m_state == Missing && former != Missing && m_tell)
        m_tell("There is no key \"calls.key\", so anybody in the network can command the signs through groups.");
}

std::optional<platform::CallKey> GroupKey::Get() const {
    platform::Guard guard(m_lock);
    return m_key;
}

void GroupKey::TellRefused(uint32_t host) {
    platform::Guard guard(m_lock);
    const int64_t now = platform::Ticks();
    // Goes first, since entries that have run out would otherwise use up the 50 places and silence
    // their hosts for good.
    std::erase_if(m_refused, [now](const auto& refused) { return refused.second <= now; });
    if (m_refused.size() >= kMostRefused || !m_refused.emplace(host, now + kTimeOfRefusal).second || !m_tell) return;
    m_news.push_back(HostText(host) +
                     " takes no part in groups: it lacks the key \"calls.key\", repeats what others said, or cannot be "
                     "reached from here.");
    m_hasNews.Set();
}

}  // namespace groupservice
