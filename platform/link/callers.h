// Who calls a service: the processes of this machine that may reach its socket, and other machines that have the key.
#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include <sys/socket.h>

#include "platform/base/descriptor.h"
#include "platform/link/call_server.h"
#include "platform/link/channel.h"
#include "platform/link/local_socket.h"
#include "platform/link/machines.h"

namespace platform {

// All connections wait in one set of the system. Each thread takes what is ready next and puts it back: a connection
// without a call costs no thread, and a call is answered by the thread that it wakes.
class Callers {
public:
    class Connection {
    public:
        Connection(std::unique_ptr<Channel> channel, Caller caller);

        const Caller& Who() const { return m_caller; }
        std::string_view Message() const { return m_reader.Message(); }
        std::string& BeginReply() { return m_writer.Begin(); }
        bool SendReply();  // the next message may come then

    private:
        friend class Callers;
        void Break() const { shutdown(m_channel->Socket(), SHUT_RDWR); }

        const std::unique_ptr<Channel> m_channel;
        Caller m_caller;
        MessageReader m_reader;
        MessageWriter m_writer;
        std::mutex m_handover;           // held by a thread that puts it back
        std::atomic<bool> m_isStranger;  // has not proven the key yet
    };

    explicit Callers(const Interface& of);

    Error Open(std::function<void(const std::string&)> tell);  // as CallServer::Start
    bool IsOpenToOthers() const;
    void Close();     // lets nobody in any more
    void SendAway();  // breaks all connections, and ends every Next

    Connection* Next();                                 // waits for one that has something to say; null at the end
    MessageReader::State Read(Connection& connection);  // what there is of its next message
    void PutBack(Connection& connection);
    void Drop(Connection& connection);

private:
    bool IsOpen() const { return m_listener.Socket() >= 0; }
    void Watch(int descriptor, void* what, int how);
    void* NextReady() const;
    void OpenToOthers();
    void LookAtKey();
    void Admit(void* door);
    void Recognise(Connection& connection);
    bool HasPlace(bool isRemote);
    bool IsOneTooMany(const Connection& last) const;  // of the same user, or the same machine
    std::unique_ptr<Connection> FromHere(OwnedFd socket) const;
    std::unique_ptr<Connection> FromElsewhere(OwnedFd socket, const sockaddr_storage& from) const;
    void SetPatience(int seconds) const;
    void EndPatience();

    const Interface& m_interface;
    const OwnedFd m_set;
    const OwnedFd m_end;  // readable once everybody is sent away

    mutable std::mutex m_lock;  // guards what follows
    LocalListener m_listener;
    OwnedFd m_remoteListener;
    bool m_isRemoteFull = false;  // the next one is admitted when somebody is dropped
    OwnedFd m_patience;           // with strangers, or with the port
    OwnedFd m_keyWatch;
    std::optional<CallKey> m_key;
    std::function<void(const std::string&)> m_tell;
    std::list<std::unique_ptr<Connection>> m_connections;  // oldest first
};

}  // namespace platform
