#include "services/group/wire/sealed_socket.h"

#include <algorithm>

#include "platform/base/bytes.h"
#include "platform/time/clock.h"

namespace groupservice {

namespace {

using platform::kTicksPerMillisecond;

constexpr uint8_t kStart = 0x16;
constexpr uint8_t kGreeting = 4;

constexpr int64_t kRecent = 500 * kTicksPerMillisecond;
constexpr int64_t kPauseOfGreeting = 20 * kTicksPerMillisecond;
constexpr int64_t kTimeToProve = 10'000 * kTicksPerMillisecond;
constexpr int64_t kTimeOfProof = 60'000 * kTicksPerMillisecond;
constexpr int64_t kBetweenProofs = 1000 * kTicksPerMillisecond;
constexpr size_t kMostUnproven = 200;

// What the seal is made of: the port, and the datagram up to there.
std::string Sealable(uint16_t port, std::string_view bytes) {
    platform::ByteWriter all;
    all.Write(port);
    all.Bytes(bytes);
    return all.Take();
}

bool IsGreeting(std::string_view datagram) {
    return datagram.size() == 27 && datagram[1] == kGreeting;
}

}  // namespace

void SealedSocket::Known::Prove(uint64_t first, int64_t now) {
    m_provenUntil = now + kTimeOfProof;
    m_proveAgainAt = now + kTimeOfProof / 2;
    m_first = std::max(m_first, first);
}

bool SealedSocket::Known::IsToProveAgain(int64_t now) {
    if (now < m_proveAgainAt) return false;
    m_proveAgainAt = now + kBetweenProofs;
    return true;
}

bool SealedSocket::Known::Take(uint64_t count) {
    if (count < m_first || count + kRemembered <= m_newest) return false;
    for (uint64_t skipped = std::max(m_newest + 1, count - std::min(count, kRemembered - 1)); skipped <= count;
         ++skipped)
        m_taken.reset(skipped % kRemembered);
    m_newest = std::max(m_newest, count);
    if (m_taken.test(count % kRemembered)) return false;
    m_taken.set(count % kRemembered);
    return true;
}

void SealedSocket::LetCountsAge() {
    const Sent next = {m_count + 1, platform::Ticks()};
    const int64_t age = next.when - m_recent.when;
    if (age < kRecent) return;
    m_lessRecent = age < 2 * kRecent ? m_recent : next;
    m_recent = next;
}

void SealedSocket::SendTo(std::string_view datagram, uint32_t host) {
    const auto key = m_key.Get();
    if (!key) return Send(datagram, host);
    LetCountsAge();
    platform::ByteWriter sealed;
    sealed.Bytes(datagram);
    sealed.Write(m_number);
    sealed.Write(++m_count);
    sealed.Write(host);
    sealed.Write(platform::SealOf(Sealable(Port(), sealed.Data()), *key));
    Send(sealed.Data(), host);
}

bool SealedSocket::Receive(std::string& datagram, uint32_t& sender) {
    std::string bytes;
    for (uint32_t from = 0; m_ready.empty() && Read(bytes, from);) {
        const auto key = m_key.Get();
        Sealed sealed{.datagram = bytes};
        if (key && !Open(sealed, *key)) {
            m_key.TellRefused(from);
            continue;
        }
        const auto computer = SenderOf(bytes, from);
        if (!computer) continue;
        sealed.sender = *computer;
        if (!key)
            m_ready.push_back(std::move(sealed));
        else if (!IsOneHost(sealed.receiver) || IsOwn(sealed.receiver))
            Take(std::move(sealed));
        else
            m_key.TellRefused(from);
    }
    if (m_ready.empty()) return false;
    datagram = std::move(m_ready.front().datagram);
    sender = m_ready.front().sender;
    m_ready.pop_front();
    return true;
}

bool SealedSocket::Open(Sealed& sealed, const platform::CallKey& key) const {
    if (sealed.datagram.size() < kSealSize) return false;
    const size_t size = sealed.datagram.size() - kSealSize;
    platform::ByteReader behind(std::string_view(sealed.datagram).substr(size));
    sealed.number = behind.Read<uint64_t>();
    sealed.count = behind.Read<uint64_t>();
    sealed.receiver = behind.Read<uint32_t>();
    const auto seal = behind.Read<platform::Seal>();
    sealed.datagram.resize(sealed.datagram.size() - sizeof seal);
    if (!platform::IsSealOf(Sealable(Port(), sealed.datagram), key, seal)) return false;
    sealed.datagram.resize(size);
    return true;
}

void SealedSocket::Take(Sealed sealed) {
    const int64_t now = platform::Ticks();
    for (; !m_unproven.empty() && now - m_unproven.front().came >= kTimeToProve; m_unproven.pop_front())
        if (!m_unproven.front().hasStartedAnew) m_key.TellRefused(m_unproven.front().sender);

    if (IsGreeting(sealed.datagram)) return TakeGreeting(sealed);
    if (sealed.number == m_number) m_known[m_number].Prove(0, now);
    if (const auto known = m_known.find(sealed.number); known != m_known.end() && known->second.IsProven(now)) {
        if (!known->second.Take(sealed.count)) return;
        if (known->second.IsToProveAgain(now)) Greet(sealed, Answer::Wanted);
        m_ready.push_back(std::move(sealed));
        return;
    }
    const auto isGreeted = [&](const Sealed& other) {
        return other.number == sealed.number && now - other.came < kPauseOfGreeting;
    };
    if (std::ranges::none_of(m_unproven, isGreeted)) Greet(sealed, Answer::Wanted);
    if (m_unproven.size() >= kMostUnproven) m_unproven.pop_front();
    sealed.came = now;
    m_unproven.push_back(std::move(sealed));
}

void SealedSocket::Greet(const Sealed& heard, Answer answer) {
    LetCountsAge();
    platform::ByteWriter greeting;
    greeting.Write(kStart);
    greeting.Write(kGreeting);
    greeting.Write(answer == Answer::Wanted);
    greeting.Write(heard.number);
    greeting.Write(heard.count);
    greeting.Write(m_lessRecent.count);
    SendTo(greeting.Data(), heard.sender);
}

void SealedSocket::TakeGreeting(const Sealed& sealed) {
    platform::ByteReader greeting(sealed.datagram);
    greeting.Skip(2);
    const bool isToBeAnswered = greeting.Read<uint8_t>();
    const auto numberHeard = greeting.Read<uint64_t>(), countHeard = greeting.Read<uint64_t>();
    const auto first = greeting.Read<uint64_t>();
    LetCountsAge();
    const int64_t now = platform::Ticks();
    if (numberHeard == m_number && countHeard >= m_lessRecent.count) m_known[sealed.number].Prove(first, now);
    const auto known = m_known.find(sealed.number);
    const bool isProven = known != m_known.end() && known->second.IsProven(now);
    if (isProven) {
        if (!known->second.Take(sealed.count)) return;
        for (Sealed& waiting : m_unproven) waiting.hasStartedAnew |= waiting.sender == sealed.sender;
        std::erase_if(m_unproven, [&](Sealed& waiting) {
            if (waiting.number != sealed.number) return false;
            if (known->second.Take(waiting.count)) m_ready.push_back(std::move(waiting));
            return true;
        });
    }
    if (isToBeAnswered) Greet(sealed, isProven ? Answer::Needless : Answer::Wanted);
}

}  // namespace groupservice
