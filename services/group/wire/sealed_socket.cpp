/*
 * Seals what goes out and sorts what comes in. Receive reads datagrams, Open checks their seals,
 * and Take puts them into m_ready or keeps them in m_unproven until their sender has shown by a
 * greeting that it is at its address. On first contact the hearer greets, the sender greets back
 * and names the count of that greeting, which proves it, and a last greeting proves the hearer in
 * turn. Counts stop repeats in Known and tell, through LetCountsAge, what is too old for a
 * newcomer. No timer runs here: old entries go when something else is sent or taken.
 */
#include "services/group/wire/sealed_socket.h"

#include <algorithm>

#include "platform/base/bytes.h"
#include "platform/time/clock.h"

namespace groupservice {

namespace {

using platform::kTicksPerMillisecond;

constexpr uint8_t kStart = 0x16;
constexpr uint8_t kGreeting = 4;

constexpr int64_t kTimeOfNetwork = 100 * kTicksPerMillisecond;
constexpr int64_t kRecent = 500 * kTicksPerMillisecond;
constexpr int64_t kPauseOfGreeting = 20 * kTicksPerMillisecond;
constexpr int64_t kTimeToProve = 10'000 * kTicksPerMillisecond;
constexpr int64_t kTimeOfProof = 60'000 * kTicksPerMillisecond;
constexpr int64_t kBetweenProofs = 1000 * kTicksPerMillisecond;
constexpr size_t kMostUnproven = 200;
constexpr size_t kMostGreeted = 5000;  // in kTimeToProve, whatever addresses recordings come from

// What the seal is made of: the port, and the datagram up to there.
std::string Sealable(uint16_t port, std::string_view bytes) {
    // The port does not travel. Both ends add their own, so a seal made for port 7001 fails at
    // 7002.
    platform::ByteWriter all;
    all.Write(port);
    all.Bytes(bytes);
    return all.Take();
}

bool IsGreeting(std::string_view datagram) {
    // Three bytes and three u64 make 27. A packet with 5 bytes of payload is as long, but its type
    // is at most 3.
    return datagram.size() == 27 && datagram[1] == kGreeting;
}

}  // namespace

void SealedSocket::Known::Prove(uint32_t address, uint64_t first, int64_t now) {
    if (m_proofs.empty()) m_firstAddress = address;
    // The proof holds for 60 s and is to be renewed from 30 s on, which leaves half a minute for
    // greetings that get lost.
    m_proofs[address] = {now + kTimeOfProof, now + kTimeOfProof / 2};
    m_first = std::max(m_first, first);
}

bool SealedSocket::Known::IsProven(uint32_t address, int64_t now) const {
    const auto proof = m_proofs.find(address);
    return proof != m_proofs.end() && now < proof->second.until;
}

bool SealedSocket::Known::IsToProveAgain(uint32_t address, int64_t now) {
    Proof& proof = m_proofs[address];
    if (now < proof.againAt) return false;
    proof.againAt = now + kBetweenProofs;
    return true;
}

// Nothing that it said so long ago is taken from whoever proves itself anew.
bool SealedSocket::Known::IsForgotten(int64_t now) const {
    return std::ranges::all_of(m_proofs, [now](const auto& proof) { return now - proof.second.until > kTimeToProve; });
}

bool SealedSocket::Known::IsNew(uint64_t count) const {
    // With 2000 as the newest, 976 is too old and 977 is the lowest that can still be new. These
    // 1024 counts have a bit each, so no two of them share one.
    if (count < m_first || count + kRemembered <= m_newest) return false;
    return count > m_newest || !m_taken.test(count % kRemembered);
}

bool SealedSocket::Known::Take(uint64_t count, int64_t now) {
    if (!IsNew(count)) return false;
    // The bits of counts that were jumped over still speak of counts 1024 or more lower and must
    // be cleared. From 10 to 5000 this starts at 3977 and so goes round the bits once. The inner
    // min keeps a low count from wrapping below 0, and for a late count the loop does nothing.
    for (uint64_t skipped = std::max(m_newest + 1, count - std::min(count, kRemembered - 1)); skipped <= count;
         ++skipped)
        m_taken.reset(skipped % kRemembered);
    m_newest = std::max(m_newest, count);
    m_taken.set(count % kRemembered);
    m_last = now;
    return true;
}

bool SealedSocket::Known::HasJustTaken(uint64_t count, int64_t now) const {
    return now - m_last < kTimeOfNetwork && !IsNew(count);
}

void SealedSocket::LetCountsAge() {
    const Sent next = {m_count + 1, platform::Ticks()};
    const int64_t age = next.when - m_recent.when;
    if (age < kRecent) return;
    // Greetings name m_lessRecent as the first count that is not too old. What counts lower went
    // out at least half a second ago, and by the time a greeting is written, what is older than
    // 1.5 s does count lower.
    m_lessRecent = age < 2 * kRecent ? m_recent : next;
    m_recent = next;
    std::erase_if(m_greeted, [&](const auto& greeted) { return next.when - greeted.second.when >= kTimeToProve; });
}

void SealedSocket::SendTo(std::string_view datagram, uint32_t host) {
    const auto key = m_key.Get();
    Send(key ? Seal(datagram, host, *key) : std::string(datagram), host);
}

std::string SealedSocket::Seal(std::string_view datagram, uint32_t host, const platform::CallKey& key) {
    // This must come before ++m_count, so that after a silence the datagram about to be sealed is
    // itself the first that is not too old.
    LetCountsAge();
    platform::ByteWriter sealed;
    sealed.Bytes(datagram);
    sealed.Write(m_number);
    sealed.Write(++m_count);
    sealed.Write(host);
    sealed.Write(platform::SealOf(Sealable(Port(), sealed.Data()), key));
    return sealed.Take();
}

bool SealedSocket::Receive(std::string& datagram, uint32_t& sender) {
    std::string bytes;
    // One greeting can release several datagrams, so those go out first, one with each call. False
    // may also mean that something came and waits for proof.
    for (uint32_t from = 0; m_ready.empty() && Read(bytes, from);) {
        const auto key = m_key.Get();
        if (!key) {
            if (const auto computer = SenderOf(bytes, from)) m_ready.push_back({.datagram = bytes, .from = *computer});
            continue;
        }
        Sealed sealed{.datagram = bytes, .from = from};
        if (Open(sealed, *key) && (!IsOneHost(sealed.receiver) || IsOwn(sealed.receiver)))
            Take(std::move(sealed));
        else
            m_key.TellRefused(from);
    }
    if (m_ready.empty()) return false;
    datagram = std::move(m_ready.front().datagram);
    sender = ComputerAt(m_ready.front().from);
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
    // The seal covers number, count and receiver too, so it is cut off alone for the check, and
    // those 20 bytes after it. The fields are filled in before the check and mean nothing when
    // this returns false.
    sealed.datagram.resize(sealed.datagram.size() - sizeof seal);
    if (!platform::IsSealOf(Sealable(Port(), sealed.datagram), key, seal)) return false;
    sealed.datagram.resize(size);
    return true;
}

void SealedSocket::Take(Sealed sealed) {
    const int64_t now = platform::Ticks();
    // The oldest stand in front. Whoever has not proven itself after 10 s is reported, unless its
    // address has answered for itself in the meantime.
    for (; !m_unproven.empty() && now - m_unproven.front().came >= kTimeToProve; m_unproven.pop_front())
        if (!m_unproven.front().hasStartedAnew) m_key.TellRefused(m_unproven.front().from);

    if (IsGreeting(sealed.datagram)) return TakeGreeting(sealed);
    // What it sends to a group may come back to it. This proof keeps it from greeting itself.
    if (sealed.number == m_number && IsOwn(sealed.from)) m_known[m_number].Prove(sealed.from, 0, now);
    if (const auto found = m_known.find(sealed.number); found != m_known.end()) {
        Known& known = found->second;
        if (known.IsProven(sealed.from, now)) {
            if (!known.Take(sealed.count, now)) return;
            if (known.IsToProveAgain(sealed.from, now)) Greet(sealed, Answer::Wanted);
            // A copy that came from another card may wait under an address that is not proven.
            // Left there, it would be reported after 10 s.
            std::erase_if(m_unproven, [&](const Sealed& other) {
                return other.number == sealed.number && other.count == sealed.count;
            });
            m_ready.push_back(std::move(sealed));
            return;
        }
        // It leaves by each card of its computer, and some may not be reached from here.
        if (known.HasJustTaken(sealed.count, now)) return;
    }
    // This must look before the new one joins the queue, or it would find itself. A burst within
    // 20 ms thus gets one greeting.
    const auto isGreeted = [&](const Sealed& other) {
        return other.number == sealed.number && other.from == sealed.from && now - other.came < kPauseOfGreeting;
    };
    if (std::ranges::none_of(m_unproven, isGreeted)) Greet(sealed, Answer::Wanted);
    if (m_unproven.size() >= kMostUnproven) m_unproven.pop_front();
    sealed.came = now;
    m_unproven.push_back(std::move(sealed));
}

bool SealedSocket::IsProven(const Sealed& sealed) const {
    const auto known = m_known.find(sealed.number);
    return known != m_known.end() && known->second.IsProven(sealed.from, platform::Ticks());
}

void SealedSocket::Greet(const Sealed& heard, Answer answer) {
    const auto key = m_key.Get();
    const bool isProven = IsProven(heard);
    if (!key || (!isProven && m_greeted.size() >= kMostGreeted)) return;
    LetCountsAge();
    platform::ByteWriter greeting;
    greeting.Write(kStart);
    greeting.Write(kGreeting);
    greeting.Write(answer == Answer::Wanted);
    greeting.Write(heard.number);
    greeting.Write(heard.count);
    greeting.Write(m_lessRecent.count);
    const std::string sealed = Seal(greeting.Data(), heard.from, *key);
    isProven ? Send(sealed, heard.from) : SendToUnproven(sealed, heard.from);
    // Seal has just raised m_count to the count of this greeting, which is what the answer will
    // name.
    m_greeted[m_count] = {heard.from, platform::Ticks()};
}

void SealedSocket::TakeGreeting(const Sealed& sealed) {
    platform::ByteReader greeting(sealed.datagram);
    greeting.Skip(2);
    const bool isToBeAnswered = greeting.Read<uint8_t>();
    const auto numberHeard = greeting.Read<uint64_t>(), countHeard = greeting.Read<uint64_t>();
    const auto first = greeting.Read<uint64_t>();
    LetCountsAge();
    const int64_t now = platform::Ticks();
    std::erase_if(m_known, [&](const auto& known) { return known.first != m_number && known.second.IsForgotten(now); });

    // Who has taken a greeting has the address to which it went, wherever the answer comes from. Slow lines and busy
    // computers bring that after seconds.
    const auto greeted = m_greeted.find(countHeard);
    // The count must be that of a greeting. Naming another datagram proves nothing, as that may
    // have gone to a whole group.
    if (numberHeard == m_number && greeted != m_greeted.end()) {
        const uint32_t address = greeted->second.address;
        Known& known = m_known[sealed.number];
        known.Prove(address, first, now);
        AreOne(known.FirstAddress(), address);
    }
    const auto known = m_known.find(sealed.number);
    const bool isProven = IsProven(sealed);
    if (isProven) {
        if (!known->second.Take(sealed.count, now)) return;
        for (Sealed& waiting : m_unproven) waiting.hasStartedAnew |= waiting.from == sealed.from;
    }
    std::erase_if(m_unproven, [&](Sealed& waiting) {
        if (waiting.number != sealed.number || known == m_known.end()) return false;
        if (!known->second.IsProven(waiting.from, now)) return false;
        // What counts lower than first, or was taken by another way, is dropped without a report.
        // The rest become ready in the order in which they came.
        if (known->second.Take(waiting.count, now)) m_ready.push_back(std::move(waiting));
        return true;
    });
    // Needless ends the exchange once the other is proven. If both went on asking, greetings would
    // never stop.
    if (isToBeAnswered) Greet(sealed, isProven ? Answer::Needless : Answer::Wanted);
}

}  // namespace groupservice
