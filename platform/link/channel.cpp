/*
 * Moves messages over sockets, either plainly or through TLS 1.3 with a key that both ends have. A
 * Channel carries bytes; where it has a key, Greet does the handshake before messages go.
 * MessageWriter puts a length of four bytes before each message, and MessageReader collects one
 * from as many reads as it takes, keeping its state in between. All readers of the process share
 * one count of the memory they hold, which limits long messages.
 */
#include "platform/link/channel.h"

#include <algorithm>
#include <atomic>
#include <cerrno>

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/link/parameters.h"
#include "platform/time/clock.h"

namespace platform {

// True only if something happened on the socket, which includes its failure or closing; the next
// read or write then tells which. Time run out and a readable cancel both give false. A negative
// cancel is ignored by poll, and an interrupted wait starts again with the whole time.
bool WaitForSocket(int socket, short what, int milliseconds, int cancel) {
    OutsideWait outside;
    pollfd wanted[] = {{socket, what, 0}, {cancel, POLLIN, 0}};
    int result;
    do result = poll(wanted, 2, milliseconds);
    while (result < 0 && errno == EINTR);
    return result > 0 && wanted[0].revents != 0;
}

namespace {

constexpr int kLongestWrite = 30'000;  // milliseconds without progress
constexpr size_t kMostKept = 1 << 20;  // bytes that a connection keeps of the memory for its messages

// The library's own way to sockets raises a signal where the other end is gone.
int WriteToSocket(BIO* bio, const char* data, int size) {
    int socket = static_cast<int>(reinterpret_cast<intptr_t>(BIO_get_data(bio)));
    ssize_t sent = send(socket, data, size, MSG_NOSIGNAL | MSG_DONTWAIT);
    BIO_clear_retry_flags(bio);
    // Without this mark SSL_get_error would report a full socket as a broken connection, and
    // StepOf would answer Failed instead of WantsWrite.
    if (sent < 0 && (errno == EAGAIN || errno == EINTR)) BIO_set_retry_write(bio);
    return static_cast<int>(sent);
}
int ReadFromSocket(BIO* bio, char* data, int room) {
    int socket = static_cast<int>(reinterpret_cast<intptr_t>(BIO_get_data(bio)));
    ssize_t got = recv(socket, data, room, MSG_DONTWAIT);
    BIO_clear_retry_flags(bio);
    if (got < 0 && (errno == EAGAIN || errno == EINTR)) BIO_set_retry_read(bio);
    return static_cast<int>(got);
}
// The handshake flushes its output and fails if that is not confirmed. Nothing is buffered here,
// so there is nothing else to do.
long ControlSocket(BIO*, int command, long, void*) {
    return command == BIO_CTRL_FLUSH;
}

// Made once, at the first connection with a key, and shared by all later ones; therefore it is not
// freed.
BIO_METHOD* SocketMethod() {
    static BIO_METHOD* method = [] {
        BIO_METHOD* made = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "socket");
        BIO_meth_set_write(made, WriteToSocket);
        BIO_meth_set_read(made, ReadFromSocket);
        BIO_meth_set_ctrl(made, ControlSocket);
        return made;
    }();
    return method;
}

constexpr unsigned char kCipher[] = {0x13, 0x01};  // TLS_AES_128_GCM_SHA256
constexpr char kCipherName[] = "TLS_AES_128_GCM_SHA256";
constexpr unsigned char kIdentity[] = "orvid";

// Wraps the shared key as a TLS session, the form in which the library takes one. The cipher must
// be the one that the context allows. The library takes over the result; null means that it could
// not be made.
SSL_SESSION* SessionOf(SSL* ssl) {
    const auto& key = *static_cast<const CallKey*>(SSL_get_app_data(ssl));
    SSL_SESSION* session = SSL_SESSION_new();
    if (session && SSL_SESSION_set1_master_key(session, key.data(), key.size()) &&
        SSL_SESSION_set_cipher(session, SSL_CIPHER_find(ssl, kCipher)) &&
        SSL_SESSION_set_protocol_version(session, TLS1_3_VERSION))
        return session;
    SSL_SESSION_free(session);
    return nullptr;
}

int OfferKey(SSL* ssl, const EVP_MD*, const unsigned char** identity, size_t* identitySize, SSL_SESSION** session) {
    *identity = kIdentity;
    *identitySize = sizeof kIdentity - 1;
    return (*session = SessionOf(ssl)) != nullptr;
}
int FindKey(SSL* ssl, const unsigned char* identity, size_t identitySize, SSL_SESSION** session) {
    *session = nullptr;
    // Another identity is not an error at this point: 1 with no session means that no key is known
    // for it. The handshake then needs a certificate, and as the service has none, it fails.
    if (!std::equal(identity, identity + identitySize, kIdentity, kIdentity + sizeof kIdentity - 1)) return 1;
    return (*session = SessionOf(ssl)) != nullptr;
}

// What comes in, in all connections of this process. Whoever begins many long messages and ends none must not fill the
// memory.
constexpr size_t kMostHeld = 4 * kLongestMessage;
// Equals the sum of the sizes of m_bytes in all readers, so whatever changes such a size has to
// change this as well.
std::atomic<size_t> s_held = 0;

// Clearing would keep the capacity; only the exchange with an empty object gives the memory back.
// What is large is empty afterwards, the rest keeps its content.
template <class Memory>
void FreeIfLarge(Memory& memory) {
    if (memory.capacity() > kMostKept) Memory().swap(memory);
}

}  // namespace

// The library keeps a pointer to the key in here, so the object must stay where it is; Channel
// holds it by pointer. The order of the members matters too: ssl goes first, then its context,
// then the key.
struct Channel::Tls {
    CallKey key;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context{SSL_CTX_new(TLS_method()), SSL_CTX_free};
    std::unique_ptr<SSL, decltype(&SSL_free)> ssl{nullptr, SSL_free};

    Tls(int socket, const CallKey& sharedKey, bool isCaller) : key(sharedKey) {
        SSL_CTX_set_min_proto_version(context.get(), TLS1_3_VERSION);
        SSL_CTX_set_ciphersuites(context.get(), kCipherName);
        SSL_CTX_set_session_cache_mode(context.get(), SSL_SESS_CACHE_OFF);
        SSL_CTX_set_num_tickets(context.get(), 0);
        // Write goes on after a part was sent, and may repeat a piece from another address.
        SSL_CTX_set_mode(context.get(), SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
        // A service has no certificate, and a caller would believe none: only the key counts.
        if (isCaller) SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
        SSL_CTX_set_psk_use_session_callback(context.get(), OfferKey);
        SSL_CTX_set_psk_find_session_callback(context.get(), FindKey);

        ssl.reset(SSL_new(context.get()));
        SSL_set_app_data(ssl.get(), &key);
        BIO* bio = BIO_new(SocketMethod());
        BIO_set_data(bio, reinterpret_cast<void*>(static_cast<intptr_t>(socket)));
        BIO_set_init(bio, 1);
        // The one BIO serves both directions and now belongs to ssl. Freeing it does not close the
        // socket, which remains the channel's.
        SSL_set_bio(ssl.get(), bio, bio);
        // Callers tell their number in the place of a server's name, which services of former versions ignore.
        if (isCaller) SSL_set_tlsext_host_name(ssl.get(), std::to_string(getpid()).c_str());
        isCaller ? SSL_set_connect_state(ssl.get()) : SSL_set_accept_state(ssl.get());
    }

    // The order counts: Read and Write take everything from Refused on as the end of the
    // connection.
    enum Step { Done, WantsRead, WantsWrite, Refused, Failed };  // refused by what was said, failed by the connection
    Step StepOf(int result) const {
        if (result > 0) return Done;
        switch (SSL_get_error(ssl.get(), result)) {
            case SSL_ERROR_WANT_READ:
                return WantsRead;
            case SSL_ERROR_WANT_WRITE:
                return WantsWrite;
            case SSL_ERROR_SSL:
                return Refused;
            default:
                return Failed;
        }
    }
};

Channel::Channel(OwnedFd socket) : m_socket(std::move(socket)) {}
Channel::Channel(OwnedFd socket, const CallKey& key, bool isCaller)
    : m_socket(std::move(socket)), m_tls(std::make_unique<Tls>(*m_socket, key, isCaller)) {}
// Stands here because Tls is a complete type only in this file.
Channel::~Channel() = default;

// Without a key there is nothing to prove. With one, this turns true when the handshake is
// complete, which takes the same key at both ends.
bool Channel::IsTrusted() const {
    return !m_tls || SSL_is_init_finished(m_tls->ssl.get());
}

// For a service, the number that the caller gave in its handshake; 0 if there was none or the
// channel has no key.
int32_t Channel::Process() const {
    const char* const number = m_tls ? SSL_get_servername(m_tls->ssl.get(), TLSEXT_NAMETYPE_host_name) : nullptr;
    return number ? LeadingInt(number) : 0;
}

Error Channel::Greet(int milliseconds, int cancel) {
    while (m_tls) {
        // SSL_get_error also looks at errors left over in this thread, so one from another
        // connection would be taken for a failure of this one.
        ERR_clear_error();
        Tls::Step step = m_tls->StepOf(SSL_do_handshake(m_tls->ssl.get()));
        if (step == Tls::Done) break;
        if (step == Tls::Refused) return kRpcOtherKey;
        if (step == Tls::Failed) return kRpcServerUnavailable;
        // The time is that of each wait, not of the whole greeting. A cancelled wait ends as a
        // timeout as well.
        if (!WaitForSocket(*m_socket, step == Tls::WantsRead ? POLLIN : POLLOUT, milliseconds, cancel))
            return kErrorTimeout;
    }
    return 0;
}

// Gives the number of bytes, 0 once the connection has ended or failed, and kNothingYet only if it
// was not to wait.
ptrdiff_t Channel::Read(void* data, size_t room, bool wait) {
    if (!m_tls) {
        OutsideWait outside;
        ssize_t got;
        do got = recv(*m_socket, data, room, wait ? 0 : MSG_DONTWAIT);
        while (got < 0 && errno == EINTR);
        if (got >= 0) return got;
        return errno == EAGAIN ? kNothingYet : 0;
    }
    for (;;) {
        ERR_clear_error();
        int got = SSL_read(m_tls->ssl.get(), data, static_cast<int>(std::min<size_t>(room, 1 << 20)));
        Tls::Step step = m_tls->StepOf(got);
        if (step == Tls::Done) return got;
        if (step >= Tls::Refused) return 0;
        // Only missing input ends the call here. If TLS has to send something of its own first, it
        // waits for that even without "wait", though no longer than kLongestWrite.
        if (!wait && step == Tls::WantsRead) return kNothingYet;
        WaitForSocket(*m_socket, step == Tls::WantsRead ? POLLIN : POLLOUT, wait ? -1 : kLongestWrite);
    }
}

// Returns true when all bytes are handed over, in as many pieces as needed. The limit of time
// starts anew with each piece, so a slow receiver is no failure, but one that takes nothing for 30
// seconds is.
bool Channel::Write(std::string_view bytes) {
    while (!bytes.empty()) {
        ptrdiff_t sent = 0;
        bool full = false;
        if (m_tls) {
            ERR_clear_error();
            int result =
                SSL_write(m_tls->ssl.get(), bytes.data(), static_cast<int>(std::min<size_t>(bytes.size(), 1 << 20)));
            Tls::Step step = m_tls->StepOf(result);
            if (step >= Tls::Refused) return false;
            if (step == Tls::WantsRead && !WaitForSocket(*m_socket, POLLIN, kLongestWrite)) return false;
            full = step == Tls::WantsWrite;
            // After a step that wants something, nothing counts as sent and the loop offers the
            // same piece again, as the library demands.
            sent = step == Tls::Done ? result : 0;
        } else {
            sent = send(*m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
            full = sent < 0 && errno == EAGAIN;
            if (sent < 0 && !full && errno != EINTR) return false;
            sent = std::max<ptrdiff_t>(sent, 0);
        }
        if (full && !WaitForSocket(*m_socket, POLLOUT, kLongestWrite)) return false;
        bytes.remove_prefix(sent);
    }
    return true;
}

// True also if the connection was closed or broke, since a read would not have to wait then
// either. The byte stays in the socket. With a key, this sees the encrypted bytes that still lie
// there, not those the library has taken already.
bool Channel::HasUnread() const {
    char byte;
    return recv(*m_socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT) >= 0 || errno != EAGAIN;
}

// After Partial, a later call goes on where this one stopped. The length does not count its own
// four bytes: with a length of 8 the message is complete at 12, and a 13th byte makes it Broken,
// because nothing may follow before Next.
MessageReader::State MessageReader::Read(Channel& channel, bool wait) {
    constexpr size_t kUsual = 4096;
    for (;;) {
        size_t wanted = kUsual;
        if (m_have >= 4) {
            size_t size = Load32(m_bytes.data());
            if (size > kLongestMessage || m_have > size + 4) return Broken;
            if (m_have == size + 4) return Complete;
            // With 4096 bytes here of a claimed 64 MB, the buffer grows to 12,288 and, once those
            // have come, to 28,672.
            wanted = std::min(size + 4, m_have * 2 + kUsual);  // what is claimed costs nothing until it comes
        }
        if (m_bytes.size() < wanted) {
            // Only buffers above kMostKept can be refused, so short messages get through even
            // while long ones use up the limit.
            if (wanted > kMostKept && s_held + wanted > kMostHeld) return Broken;
            s_held += wanted - m_bytes.size();
            m_bytes.resize(wanted);
        }
        // The room is never 0, as wanted is greater than m_have in every case; a read into no room
        // would look like the end of the connection.
        ptrdiff_t got = channel.Read(m_bytes.data() + m_have, m_bytes.size() - m_have, wait);
        if (got == 0) return Broken;
        if (got == Channel::kNothingYet) return Partial;
        m_have += got;
    }
}

MessageReader::~MessageReader() {
    s_held -= m_bytes.size();
}

// To be called when the message is done with: until then Read answers Complete for the same one
// again. The count is taken down and up around FreeIfLarge because that may empty the buffer.
void MessageReader::Next() {
    m_have = 0;
    s_held -= m_bytes.size();
    FreeIfLarge(m_bytes);
    s_held += m_bytes.size();
}

// Leaves four bytes for the length, which is known only in Send; the message is to be appended
// behind them.
std::string& MessageWriter::Begin() {
    return m_bytes.assign(4, '\0');
}

// Needs a Begin before each message, since a large buffer is given up here, whether or not the
// sending succeeded.
bool MessageWriter::Send(Channel& channel) {
    Store32(m_bytes.data(), static_cast<uint32_t>(m_bytes.size() - 4));
    const bool isSent = channel.Write(m_bytes);
    FreeIfLarge(m_bytes);
    return isSent;
}

}  // namespace platform
