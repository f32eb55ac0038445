// The service's side of an interface: answers the procedures of its table, many at once, for callers of this machine
// and for those of others that have the key.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <tuple>
#include <type_traits>

#include "platform/link/calls.h"

namespace platform {

// Who made the call that this thread answers.
struct Caller {
    bool isRemote = false;  // a holder of the key on another machine
    uint32_t user = 0;      // the user's number, for callers of this machine
    std::string address;    // the other machine's
    int32_t process = 0;    // on its machine; 0 for those of another one with a former version

    // The same for all connections of a program at another machine, and gone with the last. Those with a former version
    // count as one program there.
    std::shared_ptr<const void> program = {};
};
const Caller* CurrentCaller();  // null outside a call

// For what is kept as long as the caller's program runs: tells at any later time whether that has ended. A program at
// another machine has when it is no longer connected.
std::function<bool()> WatchCaller();

class CallServer {
public:
    explicit CallServer(const Interface& of);
    ~CallServer();  // stops, and waits for every call that still runs
    CallServer(const CallServer&) = delete;
    CallServer& operator=(const CallServer&) = delete;

    // Sets what a procedure answers, before Start. The function takes the parameters of the table and gives an Error,
    // or a bool whose "false" is the refusal of the table, or nothing, which is always 0.
    template <class... P, class Function>
    void Answer(const Procedure<Error(P...)>& procedure, Function function) {
        SetAnswer(procedure.Number(), [function, refusal = procedure.Refusal()](IncomingCall& call) {
            std::tuple<typename Parameter<P>::Kept...> kept;
            std::apply(
                [&](auto&... value) {
                    const std::array<Argument, sizeof...(P)> arguments{Parameter<P>::Of(value)...};
                    if (!call.Begin(arguments)) return;
                    call.End(arguments, ResultOf(refusal, function, static_cast<P>(value)...));
                },
                kept);
        });
    }

    // The same where the first parameter names an object: `find` gives a pointer to it, or null for 87; `function` is a
    // member of it, or takes it as its first parameter.
    template <class Name, class... P, class Find, class Function>
    void Answer(const Procedure<Error(Name, P...)>& procedure, Find find, Function function) {
        Answer(procedure, [find, function, refusal = procedure.Refusal()](Name name, P... values) -> Error {
            auto object = find(name);
            if (!object) return kErrorInvalidParameter;
            return ResultOf(refusal, function, *object, static_cast<P>(values)...);
        });
    }

    // What a function for Answer makes of its parameters.
    template <class Function, class... V>
    static Error ResultOf(Error refusal, const Function& function, V&&... values) {
        using Result = std::invoke_result_t<const Function&, V...>;
        static_assert(std::is_void_v<Result> || std::is_same_v<Result, bool> || std::is_same_v<Result, Error>);
        if constexpr (std::is_void_v<Result>) {
            std::invoke(function, std::forward<V>(values)...);
            return 0;
        } else if constexpr (std::is_same_v<Result, bool>) {
            return std::invoke(function, std::forward<V>(values)...) ? 0 : refusal;
        } else {
            return std::invoke(function, std::forward<V>(values)...);
        }
    }

    // 231 when somebody else answers under this name. Calls of other machines are taken as long as there is a key, and
    // the port is free. Where only one of them is so, `tell` gets a line for a person, from any thread.
    Error Start(std::function<void(const std::string&)> tell = {});
    bool IsOpenToOthers() const;

    // Takes no more calls and gives those that run time to end; then the connections are closed. False when some still
    // run: they keep what they use until the server is destroyed.
    bool Stop(int milliseconds);

private:
    // A message that came, and the one that goes back.
    class IncomingCall {
    public:
        IncomingCall(ByteReader request, std::string& reply) : m_request(request), m_reply(reply) {}
        bool Begin(std::span<const Argument> arguments);  // false for damaged data, which is then the answer
        void End(std::span<const Argument> arguments, Error result);

    private:
        ByteReader m_request;
        std::string& m_reply;
    };

    void SetAnswer(uint16_t procedure, std::function<void(IncomingCall&)> answer);

    struct State;
    std::shared_ptr<State> m_state;
};

}  // namespace platform
