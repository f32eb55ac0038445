// What all sockets between group services do with the key of their computer. With one, a seal stands behind each
// datagram of n bytes:
//
//     offset  size
//          n  u64   the sender's number, which it drew when it opened the socket
//      n + 8  u64   count of its datagrams
//     n + 16  u32   whom it is for: the address of one computer, of a group, or of all
//     n + 20   16   made with the key, of the port (u16) and all that stands before
//
// So what comes from strangers is refused, and so is what was for other computers or ports. Recordings are refused,
// too: a count is taken once, and a number only from an address that its sender has proven within the last minute to
// be its own. For that it is greeted there, and answers what only the computer with that address takes. Until then,
// when two computers hear each other for the first time or after a silence, what came is kept. While they go on
// speaking they prove it again in good time, and nothing waits.
//
//     offset  size
//          0   u8   0x16
//          1   u8   4, which is no PacketType
//          2   u8   1: who gets this is to greet, too
//          3  u64   number that was heard from whom it is for
//         11  u64   count that was heard with it
//         19  u64   count of the first datagram that is not too old for whoever has just started
#pragma once

#include <bitset>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/link/seal.h"
#include "services/group/wire/group_key.h"
#include "services/group/wire/network.h"

namespace groupservice {

inline constexpr size_t kSealSize = 36;

class SealedSocket : public GroupSocket {
public:
    void SendTo(std::string_view datagram, uint32_t host) final;
    bool Receive(std::string& datagram, uint32_t& sender) final;

protected:
    explicit SealedSocket(GroupKey& key) : m_key(key) {}

    virtual uint16_t Port() const = 0;
    virtual bool IsOwn(uint32_t host) const = 0;  // an address of this computer

    virtual void Send(std::string_view bytes, uint32_t host) = 0;

    // The same for one that has still to prove its address, which may be anybody's or nobody's: nothing waits for that.
    virtual void SendToUnproven(std::string_view bytes, uint32_t host) { Send(bytes, host); }

    virtual bool Read(std::string& bytes, uint32_t& from) = 0;  // false when nothing is there

    // The computer to which the address belongs. Without a key that shows in what comes from several addresses; nothing
    // for what has come already, by another way. With one, both addresses are proven.
    virtual std::optional<uint32_t> SenderOf(std::string_view, uint32_t from) { return from; }
    virtual uint32_t ComputerAt(uint32_t address) const { return address; }
    virtual void AreOne(uint32_t /*known*/, uint32_t /*address*/) {}

private:
    // A sender, its addresses, and which of its datagrams were taken already.
    class Known {
    public:
        void Prove(uint32_t address, uint64_t first, int64_t now);  // what counts lower is too old from now on
        bool IsProven(uint32_t address, int64_t now) const;
        bool IsToProveAgain(uint32_t address, int64_t now);  // once a second
        bool IsForgotten(int64_t now) const;
        uint32_t FirstAddress() const { return m_firstAddress; }

        bool Take(uint64_t count, int64_t now);  // false for the second time, and for what is too old
        bool HasJustTaken(uint64_t count, int64_t now) const;

    private:
        static constexpr uint64_t kRemembered = 1024;
        struct Proof {
            int64_t until = 0;
            int64_t againAt = 0;
        };
        bool IsNew(uint64_t count) const;

        std::map<uint32_t, Proof> m_proofs;  // by address
        uint32_t m_firstAddress = 0;
        uint64_t m_first = 0;
        uint64_t m_newest = 0;
        int64_t m_last = 0;                // when one was taken
        std::bitset<kRemembered> m_taken;  // of the newest ones
    };
    struct Sealed {
        std::string datagram = {};
        uint64_t number = 0;  // of its sender
        uint64_t count = 0;
        uint32_t receiver = 0;
        uint32_t from = 0;
        int64_t came = 0;
        bool hasStartedAnew = false;  // its sender, before it could prove to be there
    };
    struct Sent {
        uint64_t count = 0;
        int64_t when = 0;
    };

    struct Greeted {
        uint32_t address = 0;
        int64_t when = 0;
    };

    bool Open(Sealed& sealed, const platform::CallKey& key) const;  // false when the key did not make its seal
    std::string Seal(std::string_view datagram, uint32_t host, const platform::CallKey& key);
    bool IsProven(const Sealed& sealed) const;
    void Take(Sealed sealed);
    void TakeGreeting(const Sealed& sealed);
    enum class Answer { Wanted, Needless };
    void Greet(const Sealed& heard, Answer answer);
    void LetCountsAge();

    GroupKey& m_key;
    const uint64_t m_number = platform::DrawNumber();
    uint64_t m_count = 0;
    Sent m_recent, m_lessRecent;  // from the latter on, nothing is too old

    std::map<uint64_t, Greeted> m_greeted;  // lately, by the counts of the greetings
    std::map<uint64_t, Known> m_known;      // by the numbers of those that have proven to be there
    std::deque<Sealed> m_unproven;
    std::deque<Sealed> m_ready;
};

}  // namespace groupservice
