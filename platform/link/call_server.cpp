/*
 * Worker threads take connections from Callers, read a message, run the answer set for its
 * procedure number and send the reply. Calls from this very process come in through Handle and run
 * the same code in the calling thread. Both ways pass Enter and Leave, whose count lets Stop wait
 * until nothing runs. The table of answers is read without a lock, so it has to be filled before
 * Start.
 */
#include "platform/link/call_server.h"

#include <atomic>
#include <cerrno>
#include <list>
#include <vector>

#include <poll.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "platform/link/call_handler.h"
#include "platform/link/callers.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace platform {
namespace {

constexpr size_t kFewestThreads = 3;
constexpr size_t kMostThreads = 512;  // more than other machines can keep busy

thread_local const Caller* t_caller = nullptr;

}  // namespace

const Caller* CurrentCaller() {
    return t_caller;
}

std::function<bool()> WatchCaller() {
    if (t_caller && t_caller->isRemote)
        return [program = std::weak_ptr(t_caller->program)] { return program.expired(); };
    const int process = t_caller ? t_caller->process : 0;
    // The descriptor stands for this one process, even if its number is given to another one
    // later. Without a number, as for calls from this very process, it stays -1, which poll skips:
    // such a caller never counts as ended.
    const auto end = std::make_shared<OwnedFd>(process ? static_cast<int>(syscall(SYS_pidfd_open, process, 0)) : -1);
    if (process && !*end && errno == ESRCH) return [] { return true; };
    return [end] {
        pollfd ended = {**end, POLLIN, 0};
        return poll(&ended, 1, 0) > 0;
    };
}

bool CallServer::IncomingCall::Begin(std::span<const Argument> arguments) {
    if (Marshal::Read(Marshal::There, arguments, m_request)) return true;
    // This is already the whole reply, so after false the caller must not call End again.
    End({}, kRpcBadStubData);
    return false;
}

void CallServer::IncomingCall::End(std::span<const Argument> arguments, Error result) {
    m_reply.append(reinterpret_cast<const char*>(&result), sizeof result);
    Marshal::Write(Marshal::Back, arguments, m_reply);
}

// Answers messages, each in the thread that it wakes or, from this very process, in that of its caller.
struct CallServer::State : CallHandler {
    explicit State(const Interface& of) : endpoint(of.endpoint), callers(of) {}

    const char* const endpoint;
    std::vector<std::function<void(IncomingCall&)>> answers = {};
    Callers callers;
    std::atomic<size_t> idleThreads = 0;

    std::mutex lock = {};  // guards what follows
    std::list<Thread> threads = {};
    size_t running = 0;
    bool isOpen = false;
    Event quiet{Event::Manual, true};  // nothing runs

    void AddThread();
    void Work();
    bool Serve(Callers::Connection& connection);

    bool Enter();
    void Answer(std::string_view request, std::string& reply, const Caller& caller);
    void Leave();
    bool Handle(std::string_view request, std::string& reply) override;
};

void CallServer::State::AddThread() {
    std::lock_guard guard(lock);
    if (isOpen && threads.size() < kMostThreads) threads.emplace_back("calls", [this] { Work(); });
}

void CallServer::State::Work() {
    for (;;) {
        ++idleThreads;
        Callers::Connection* const connection = callers.Next();
        // With three threads waiting, the first to wake sees two others idle, the next one, and
        // the third none: that one adds a fourth before it turns to its call.
        const size_t othersIdle = --idleThreads;
        if (!connection) return;
        if (othersIdle == 0) AddThread();  // this one may be away for long
        Serve(*connection) ? callers.PutBack(*connection) : callers.Drop(*connection);
    }
}

// False when the connection is over.
bool CallServer::State::Serve(Callers::Connection& connection) {
    const MessageReader::State state = callers.Read(connection);
    if (state != MessageReader::Complete) return state == MessageReader::Partial;
    if (!Enter()) return false;
    Answer(connection.Message(), connection.BeginReply(), connection.Who());
    // Sent before Leave, so that Stop does not find the server quiet and break the connection
    // under a reply.
    const bool isSent = connection.SendReply();
    Leave();
    return isSent;
}

bool CallServer::State::Enter() {
    // Test and count happen under one lock: once Stop has cleared isOpen, no call can slip in
    // behind its wait.
    std::lock_guard guard(lock);
    if (!isOpen) return false;
    if (running++ == 0) quiet.Reset();
    return true;
}

void CallServer::State::Leave() {
    std::lock_guard guard(lock);
    if (--running == 0) quiet.Set();
}

void CallServer::State::Answer(std::string_view request, std::string& reply, const Caller& caller) {
    const size_t start = reply.size();
    // Kept and put back at the end, since an answer may itself call a service of this process, in
    // this same thread.
    const Caller* former = std::exchange(t_caller, &caller);
    Error failure = kRpcBadStubData;
    ByteReader head(request);
    const bool isKnown = head.Read<uint16_t>() == kCallFormat;
    const size_t procedure = head.Read<uint16_t>();
    if (isKnown && head.Ok() && procedure < answers.size() && answers[procedure]) {
        IncomingCall call(head, reply);
        try {
            answers[procedure](call);
            failure = 0;
        } catch (...) {
            failure = kRpcCallFailed;
        }
        if (reply.size() - start > kLongestMessage) failure = kRpcBadStubData;
    }
    // Whatever the answer had written so far is cut off again, so a failure goes out as its number
    // alone.
    if (failure) {
        reply.resize(start);
        IncomingCall(head, reply).End({}, failure);
    }
    t_caller = former;
}

bool CallServer::State::Handle(std::string_view request, std::string& reply) {
    if (!Enter()) return false;
    Answer(request, reply, {false, geteuid(), {}});
    Leave();
    return true;
}

CallServer::CallServer(const Interface& of) : m_state(std::make_shared<State>(of)) {}

CallServer::~CallServer() {
    Stop(kForever);
}

void CallServer::SetAnswer(uint16_t procedure, std::function<void(IncomingCall&)> answer) {
    // Setting procedure 5 first makes six entries; 0 to 4 stay empty and are refused with
    // kRpcBadStubData until they are set.
    if (m_state->answers.size() <= procedure) m_state->answers.resize(procedure + 1);
    m_state->answers[procedure] = std::move(answer);
}

Error CallServer::Start(std::function<void(const std::string&)> tell) {
    State& state = *m_state;
    if (Error error = state.callers.Open(std::move(tell))) return error;
    {
        std::lock_guard guard(state.lock);
        // Has to come before AddThread, which adds nothing while the server is not open.
        state.isOpen = true;
    }
    for (size_t i = 0; i < kFewestThreads; ++i) state.AddThread();
    SetHandlerHere(state.endpoint, m_state);
    return 0;
}

bool CallServer::IsOpenToOthers() const {
    return m_state->callers.IsOpenToOthers();
}

bool CallServer::Stop(int milliseconds) {
    State& state = *m_state;
    state.callers.Close();
    {
        std::lock_guard guard(state.lock);
        // Only the Stop that closes the server takes its handler away. A second one, as from the
        // destructor, leaves alone what another server may have set there since.
        if (std::exchange(state.isOpen, false)) SetHandlerHere(state.endpoint, {});
    }
    const bool isQuiet = state.quiet.Wait(milliseconds);
    state.callers.SendAway();
    // Needs no lock: AddThread does not touch the list once isOpen is false. While calls still run
    // the threads are kept, and the destructor's Stop clears them.
    if (isQuiet) state.threads.clear();
    return isQuiet;
}

}  // namespace platform
