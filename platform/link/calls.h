// Calls between processes, of one machine or of two. An interface is a table of procedures; each row is the client's
// function and tells the service what to answer:
//
//     inline platform::Binding SignServiceBinding;
//     inline constexpr platform::Interface kSignService{"lxssrpc", 250, SignServiceBinding};
//     #define CALL(...) ORVID_CALL(kSignService, __VA_ARGS__)
//
//     CALL(3, lxssSelectFrame, (Text sign, Long frame));
//
//     Error error = lxssSelectFrame("Main", 4);                            // a client of one service
//     Error error = lxssSelectFrame(binding, "Main", 4);                   // of several
//     server.Answer(lxssSelectFrame, FindSign, &CSign::SelectFrame);       // the service, see call_server.h
//
// What fails on the way comes back as a number, too: 1702 bound to nobody, 1722 nobody answers, 1726 the connection
// broke during the call (which may have been carried out), 1783 damaged data. On the way to another machine 1749 tells
// that this one has no key, 1825 that the other has another one, 1225 that it takes no calls, 1232 that it is silent.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>

#include "platform/base/error.h"
#include "platform/link/marshal.h"
#include "platform/link/parameters.h"
#include "platform/time/lock.h"

namespace platform {

class Binding;

struct Interface {
    const char* endpoint;  // the service's name on its own machine
    uint16_t number;       // its place among the ports that other machines call; 0 is none for them
    Binding& binding;      // what the functions of the table call over
};

// The way to one service. Any number of threads may call over it at once. It opens connections as they are needed, and
// again after the service was restarted. Bindings to the same service share its connections, which outlast them for a
// while, so a binding for a single call costs nothing.
//
// Other machines are reached by the address that the settings give them, and only with the key that both have (see
// machines.h). One that does not answer is refused at once from then on, while it is tried again in the background.
class Binding {
public:
    constexpr Binding() = default;
    Binding(const Binding&) = delete;
    Binding& operator=(const Binding&) = delete;

    // "." is this machine. Nothing is opened yet: only a call can tell whether somebody answers.
    void Bind(std::string_view machine, const Interface& to);
    void Release();
    bool IsBound() const;
    std::string Machine() const;  // as given to Bind, or to another binding to that service

    // For a series of calls to the service that nobody else of this process may interrupt. Calls themselves take no
    // notice of it.
    std::shared_ptr<Lock> SeriesLock() const;

    Error Call(uint16_t procedure, std::span<const Argument> arguments);

private:
    friend class EndOfCalls;
    struct Way;
    struct Ways;
    struct Turn;

    std::shared_ptr<Way> GetWay() const;

    mutable std::mutex m_lock;
    std::shared_ptr<Way> m_way;
};

// While one exists, a service has still to be told something that must not be lost. Programs that end wait for it, for
// some seconds.
class LastCalls {
public:
    LastCalls();
    ~LastCalls();
    static bool AreHeard();  // no longer once the program ends all calls
    LastCalls(const LastCalls&) = delete;
    LastCalls& operator=(const LastCalls&) = delete;
};

// While one exists, nobody waits for a service: calls on their way end with 1726, though their services may still carry
// them out, and new ones are refused. It is for programs that end, and lets last calls go first.
class EndOfCalls {
public:
    EndOfCalls();
    ~EndOfCalls();
    EndOfCalls(const EndOfCalls&) = delete;
    EndOfCalls& operator=(const EndOfCalls&) = delete;
};

template <class Signature>
class Procedure;

template <class... P>
class Procedure<Error(P...)> {
public:
    constexpr Procedure(const Interface& of, uint16_t number, Error refusal = kErrorInvalidParameter)
        : m_interface(of), m_number(number), m_refusal(refusal) {}

    Error operator()(P... values) const { return (*this)(m_interface.binding, values...); }

    // The same over another binding than the process's own.
    Error operator()(Binding& binding, P... values) const {
        const std::array<Argument, sizeof...(P)> arguments{Parameter<P>::Of(values)...};
        return binding.Call(m_number, arguments);
    }

    uint16_t Number() const { return m_number; }
    Error Refusal() const { return m_refusal; }

private:
    const Interface& m_interface;
    uint16_t m_number;
    Error m_refusal;
};

// A row of a table: the procedure's number, name and parameters in the order in which they travel. The caller gets 87
// where the service's function answers "false", or another error that ends the row.
#define ORVID_CALL(interface, number, name, parameters, ...)                \
    inline constexpr platform::Procedure<platform::Error parameters> name { \
        interface, number __VA_OPT__(, ) __VA_ARGS__                        \
    }

}  // namespace platform
