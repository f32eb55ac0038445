/*
 * Lets callers in over a local socket and, if the interface has a number and there is a key, over
 * a port, and gives their connections to threads as they become readable. Listeners, connections,
 * key watch and timer share one epoll set, where the pointer of an entry tells Next what is ready.
 * These entries fire once and are armed again when they have been dealt with, so that one thread
 * at a time has each. A connection goes from Admit through Next and Read to PutBack or Drop.
 */
#include "platform/link/callers.h"

#include <algorithm>
#include <cerrno>

#include <netdb.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <sys/timerfd.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/link/remote.h"
#include "platform/time/event.h"
#include "platform/time/folder_news.h"
#include "platform/time/turns.h"

namespace platform {
namespace {

constexpr ptrdiff_t kMostLocal = 512;
constexpr ptrdiff_t kMostRemote = 256;    // leaves the process enough of what it may open
constexpr ptrdiff_t kKeptForOthers = 32;  // whatever one user, or one machine, opens
constexpr ptrdiff_t kMostStrangers = 64;
constexpr int kTimeToProve = 3;       // seconds for another machine to prove its key; callers wait for two
constexpr int kPauseOfPort = 1;       // seconds until one that was not free is tried again
constexpr int kTimeToWriteKey = 200;  // milliseconds: whoever installs a file gives it its owner and rights last

}  // namespace

Callers::Connection::Connection(std::unique_ptr<Channel> channel, Caller caller)
    : m_channel(std::move(channel)), m_caller(std::move(caller)), m_isStranger(m_caller.isRemote) {}

bool Callers::Connection::SendReply() {
    const bool isSent = m_writer.Send(*m_channel);
    // The request was a view that the reader gave out, so the reader moves on only when the answer
    // is done with it.
    m_reader.Next();
    return isSent;
}

Callers::Callers(const Interface& of)
    : m_interface(of),
      m_set(epoll_create1(EPOLL_CLOEXEC)),
      m_end(eventfd(0, EFD_CLOEXEC)),
      m_patience(timerfd_create(CLOCK_MONOTONIC, TFD_NONBLOCK | TFD_CLOEXEC)),
      m_keyWatch(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
    // Unlike the entries of Watch this one is not one-shot, and nobody reads the counter: once
    // written it stays ready, and each thread in Next gets the null pointer.
    epoll_event end = {EPOLLIN, {.ptr = nullptr}};
    epoll_ctl(*m_set, EPOLL_CTL_ADD, *m_end, &end);
}

Error Callers::Open(std::function<void(const std::string&)> tell) {
    m_tell = std::move(tell);
    {
        std::lock_guard guard(m_lock);
        // Only the local socket can make Open fail. Trouble with the key or the port goes to
        // m_tell, and local callers are served all the same.
        if (Error error = m_listener.Open(m_interface.endpoint, SOCK_STREAM)) return error;
        Watch(m_listener.Socket(), &m_listener, EPOLL_CTL_ADD);
    }
    if (!m_interface.number) return 0;
    // The folder is watched, not the file, which may be missing or be replaced by another. The
    // watch starts before the key is first read, so a change in between is not missed.
    inotify_add_watch(*m_keyWatch, RootFolder().c_str(),
                      IN_CLOSE_WRITE | IN_MOVED_TO | IN_MOVED_FROM | IN_DELETE | IN_ATTRIB);
    Watch(*m_keyWatch, &m_keyWatch, EPOLL_CTL_ADD);
    Watch(*m_patience, &m_patience, EPOLL_CTL_ADD);
    OpenToOthers();
    return 0;
}

bool Callers::IsOpenToOthers() const {
    std::lock_guard guard(m_lock);
    return static_cast<bool>(m_remoteListener);
}

void Callers::Close() {
    std::lock_guard guard(m_lock);
    m_listener.Close();
    m_remoteListener.Close();
}

void Callers::SendAway() {
    eventfd_write(*m_end, 1);
    std::lock_guard guard(m_lock);
    // The connections are only shut down, not destroyed: a thread may be using one just now.
    for (const auto& connection : m_connections) connection->Break();
}

void Callers::Watch(int descriptor, void* what, int how) {
    epoll_event event = {EPOLLIN | EPOLLONESHOT, {.ptr = what}};
    epoll_ctl(*m_set, how, descriptor, &event);
}

// Threads wait in the system itself, which saves a call one change of threads; but with a driven clock time would stand
// still as long as they do.
void* Callers::NextReady() const {
    epoll_event event;
    if (Turns::Driven()) {
        DescriptorEvent ready(*m_set);
        // Another thread may have taken what was ready, so an empty look leads to another wait.
        for (; epoll_wait(*m_set, &event, 1, 0) < 1; ready.Arm()) ready.Wait();
    } else {
        while (epoll_wait(*m_set, &event, 1, -1) < 1) {
        }
    }
    return event.data.ptr;
}

Callers::Connection* Callers::Next() {
    while (void* const ready = NextReady()) {
        if (ready == &m_listener || ready == &m_remoteListener) {
            Admit(ready);
        } else if (ready == &m_keyWatch) {
            LookAtKey();
        } else if (ready == &m_patience) {
            EndPatience();
        } else {
            const auto connection = static_cast<Connection*>(ready);
            // PutBack arms the connection while it holds this lock, so a second thread can get it
            // before PutBack has returned. Without waiting here, that thread could drop the
            // connection while the first one still uses its mutex.
            std::lock_guard afterTheLast(connection->m_handover);
            return connection;
        }
    }
    return nullptr;
}

MessageReader::State Callers::Read(Connection& connection) {
    const MessageReader::State state = connection.m_reader.Read(*connection.m_channel, false);
    // The proof may arrive before a whole message does, so this is looked at whatever the state
    // is.
    if (connection.m_isStranger && connection.m_channel->IsTrusted()) Recognise(connection);
    return state;
}

void Callers::Recognise(Connection& connection) {
    std::lock_guard guard(m_lock);
    Caller& caller = connection.m_caller;
    caller.process = connection.m_channel->Process();
    // A second connection with the same address and process number shares the program of the
    // first, and WatchCaller sees the end when the last of them is dropped. The new connection
    // does not find itself, as its program is still null.
    const auto other = std::ranges::find_if(m_connections, [&](const auto& one) {
        const Caller& its = one->m_caller;
        return its.program && its.address == caller.address && its.process == caller.process;
    });
    caller.program = other == m_connections.end() ? std::make_shared<char>() : (*other)->m_caller.program;
    connection.m_isStranger = false;
}

void Callers::PutBack(Connection& connection) {
    std::lock_guard guard(connection.m_handover);
    Watch(connection.m_channel->Socket(), &connection, EPOLL_CTL_MOD);
}

void Callers::Drop(Connection& connection) {
    std::lock_guard guard(m_lock);
    std::erase_if(m_connections, [&](const auto& one) { return one.get() == &connection; });
    // Admit left the listener unarmed while there was no place; now there is one, and those who
    // wait there can be accepted.
    if (std::exchange(m_isRemoteFull, false) && m_remoteListener)
        Watch(*m_remoteListener, &m_remoteListener, EPOLL_CTL_MOD);
}

// By the key that is there now. Whoever came with another one has to come again. Any program that calls others may have
// got the port for its own end of the line, so it is free again sooner or later.
void Callers::OpenToOthers() {
    std::string news;
    {
        std::lock_guard guard(m_lock);
        if (!IsOpen()) return;
        const std::optional<CallKey> former = std::exchange(m_key, ReadCallKey(&news));
        // News about the key file need not mean another key: with the same one and an open port,
        // all connections stay.
        if (m_key && m_key == former && m_remoteListener) return;
        for (const auto& connection : m_connections)
            if (connection->m_caller.isRemote) connection->Break();
        m_remoteListener.Close();
        m_isRemoteFull = false;
        const MachineAddress address = OwnAddress(m_interface.number);
        // If the port is taken at the first try, this is false and the line about it is told. A
        // second later the key is the same and this is true: another failure stays silent, while
        // success is told.
        const bool wasTaken = m_key && m_key == former;  // the port, as was told
        if (m_key) m_remoteListener = ListenRemote(address);
        if (m_remoteListener) {
            Watch(*m_remoteListener, &m_remoteListener, EPOLL_CTL_ADD);
            if (wasTaken) news = "Other computers can call now.";
        } else if (m_key) {
            SetPatience(kPauseOfPort);
            if (!wasTaken)
                news = Format("Other computers cannot call: port %u of \"%s\" is not free.", address.port,
                              address.host.c_str());
        }
    }
    // Called without the lock, so that the function may ask IsOpenToOthers.
    if (m_tell && !news.empty()) m_tell(news);
}

void Callers::LookAtKey() {
    const auto hasChanged = [this] {
        bool isAboutKey = false;
        ReadFolderNews(*m_keyWatch, [&](const FolderNews& news) { isAboutKey |= news.name == kCallKeyFile; });
        return isAboutKey;
    };
    if (hasChanged()) {
        Sleep(kTimeToWriteKey);
        // Throws away what came during the pause, since the key is read afterwards anyway. Later
        // news makes the watch ready again.
        hasChanged();
        OpenToOthers();
    }
    Watch(*m_keyWatch, &m_keyWatch, EPOLL_CTL_MOD);
}

// One caller at a time: others get the lock in between, however many come.
void Callers::Admit(void* door) {
    const bool isRemote = door == &m_remoteListener;
    std::unique_lock guard(m_lock);
    // Asked anew each time, because the listener can be closed or replaced while the lock is given
    // up below.
    const auto socket = [&] { return isRemote ? *m_remoteListener : m_listener.Socket(); };
    if (socket() < 0) return;
    const bool hasPlace = HasPlace(isRemote);
    // Returns without arming the listener again: the newcomer waits in the system's queue until
    // Drop has made a place.
    if (isRemote && m_isRemoteFull) return;

    sockaddr_storage from{};
    socklen_t size = sizeof from;
    OwnedFd accepted(accept4(socket(), reinterpret_cast<sockaddr*>(&from), &size, SOCK_CLOEXEC));
    if (!accepted && (errno == EMFILE || errno == ENFILE)) {  // others have to end first
        // The caller is still in the queue and would wake the next thread at once. The pause keeps
        // threads from spinning, and without the lock others can drop connections meanwhile.
        guard.unlock();
        Sleep(100);
        guard.lock();
    }
    // Without a place the accepted socket is closed on return, which the caller sees as the end of
    // the connection.
    if (accepted && hasPlace) {
        m_connections.push_back(isRemote ? FromElsewhere(std::move(accepted), from) : FromHere(std::move(accepted)));
        Connection& last = *m_connections.back();
        IsOneTooMany(last) ? m_connections.pop_back() : Watch(last.m_channel->Socket(), &last, EPOLL_CTL_ADD);
    }
    Watch(socket(), door, EPOLL_CTL_MOD);
}

// Whoever does not prove the key must not keep those out who can: the one that came first has to go.
bool Callers::HasPlace(bool isRemote) {
    const auto isAlike = [&](const auto& connection) { return connection->m_caller.isRemote == isRemote; };
    const auto isStranger = [](const auto& connection) { return connection->m_isStranger.load(); };
    // A newcomer from another machine finds no place with 256 such connections, or with 64
    // strangers among them, even if there are only 100 in all.
    if (std::ranges::count_if(m_connections, isAlike) < (isRemote ? kMostRemote : kMostLocal) &&
        (!isRemote || std::ranges::count_if(m_connections, isStranger) < kMostStrangers))
        return true;
    const auto stranger = std::ranges::find_if(m_connections, isStranger);
    // When all of them have proven the key nobody is sent away for a newcomer, and Admit closes
    // the new connection instead.
    if (!isRemote || stranger == m_connections.end()) return false;
    (*stranger)->Break();
    // Break only wakes the thread that will drop the stranger; the place is free after that.
    m_isRemoteFull = true;
    return false;
}

bool Callers::IsOneTooMany(const Connection& last) const {
    const auto isOfSame = [&](const auto& one) {
        return one->m_caller.address == last.m_caller.address && one->m_caller.user == last.m_caller.user;
    };
    const ptrdiff_t most = last.m_caller.isRemote ? kMostRemote : kMostLocal;
    // The new connection is in the list already and counts too: one machine gets 224 and its 225th
    // is refused, one local user gets 480. Local callers have no address and remote ones all have
    // user 0, so the one comparison serves both.
    return std::ranges::count_if(m_connections, isOfSame) > most - kKeptForOthers;
}

std::unique_ptr<Callers::Connection> Callers::FromHere(OwnedFd socket) const {
    ucred peer{};
    socklen_t size = sizeof peer;
    // The system noted these numbers when the peer connected; they do not come from its messages.
    getsockopt(*socket, SOL_SOCKET, SO_PEERCRED, &peer, &size);
    return std::make_unique<Connection>(std::make_unique<Channel>(std::move(socket)),
                                        Caller{false, peer.uid, {}, peer.pid});
}

std::unique_ptr<Callers::Connection> Callers::FromElsewhere(OwnedFd socket, const sockaddr_storage& from) const {
    char host[NI_MAXHOST] = "";
    // Only writes the address in digits. Looking up a name could take long, and m_lock is held
    // here.
    getnameinfo(reinterpret_cast<const sockaddr*>(&from), sizeof from, host, sizeof host, nullptr, 0, NI_NUMERICHOST);
    WatchRemote(*socket);
    SetPatience(kTimeToProve);  // the last one has as long, the others had longer
    // There is a key whenever the remote listener is open, as OpenToOthers changes both under the
    // lock that Admit holds.
    return std::make_unique<Connection>(std::make_unique<Channel>(std::move(socket), *m_key, false),
                                        Caller{true, 0, host});
}

void Callers::SetPatience(int seconds) const {
    const itimerspec end = {{}, {seconds, 0}};
    timerfd_settime(*m_patience, 0, &end, nullptr);
}

void Callers::EndPatience() {
    std::unique_lock guard(m_lock);
    uint64_t times;
    // If the timer was set anew after it had woken this thread, there is nothing to read and the
    // strangers keep their time.
    if (read(*m_patience, &times, sizeof times) > 0)
        for (const auto& connection : m_connections)
            if (connection->m_isStranger) connection->Break();
    Watch(*m_patience, &m_patience, EPOLL_CTL_MOD);
    const bool isPortMissed = m_key && !m_remoteListener;
    // OpenToOthers takes the same lock itself.
    guard.unlock();
    if (isPortMissed) OpenToOthers();
}

}  // namespace platform
