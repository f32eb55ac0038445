// What AskService finds out about a question by the parameters of its function, and how the answer gets to the window.
#pragma once

#include <QObject>
#include <QPointer>
#include <functional>
#include <memory>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>

#include "libs/facades/capture_service.h"
#include "libs/facades/group_service.h"
#include "libs/facades/remote_service.h"
#include "libs/facades/sign_service.h"
#include "platform/base/text.h"
#include "platform/link/calls.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

namespace asking {

// Whom it asks, and what it fills in. It is a function, or a lambda that is not mutable.
template <class F, class... A>
struct Shape {
    using Facade = F;
    using Answers = std::tuple<A...>;
};
template <class F, class... A>
Shape<F, A...> ShapeOf(bool (*)(F&, A&...));
template <class Lambda, class F, class... A>
Shape<F, A...> ShapeOf(bool (Lambda::*)(F&, A&...) const);
template <class Lambda>
auto ShapeOf(const Lambda&) -> decltype(ShapeOf(&Lambda::operator()));

template <class F>
concept Question = requires(F question) {
    ShapeOf(question);
};

template <Question Q>
using AnswersTo = typename decltype(ShapeOf(std::declval<Q>()))::Answers;

// What the window does when it hears the answer.
using Hearing = std::function<void()>;

// Runs `ask` aside when all that the window asked that service before is done. Both are to be used in the thread of the
// windows.
void Ask(QObject* window, const std::string& service, std::function<Hearing()> ask);
bool Awaits(const QObject* window, const std::string& service);

template <class Facade>
constexpr std::string_view NameOf() {
    if (std::is_same_v<Facade, CLxCmnSS>) return "sign service";
    if (std::is_same_v<Facade, CLxCRtdClient>) return "capture service";
    return std::is_same_v<Facade, CLxCmnGS> ? "group service" : "remote service";
}

// Tells services apart.
template <class Facade>
std::string KeyOf(std::string_view server) {
    const std::string name(NameOf<Facade>());
    if constexpr (std::is_same_v<Facade, CLxCmnSS>) return name + " " + platform::Lower(CLxCmnSS::MachineOf(server));
    return name;
}

// Rings once when an answer takes too long. It belongs to the window, and to its thread.
class Patience : public QObject {
public:
    Patience(QObject* window, int milliseconds, std::function<void()> ring);
    bool IsOver() const { return m_isOver; }

private:
    bool m_isOver = false;
    platform::WindowTimer m_timer;
};

template <class Facade>
bool IsReached(Facade& facade, std::string_view server) {
    if constexpr (std::is_same_v<Facade, CLxCmnSS>) return facade.ConnectService(server);
    return true;
}

template <class Facade>
std::string FailureOf(const Facade& facade) {
    if constexpr (requires { facade.GetLastError(); }) return facade.GetLastError();
    return {};
}

// A command reaches its service, too, when the program ends right after.
template <Question Q, class Answered, class Failed>
void Ask(const platform::Listener& listener, std::string_view server, Q question, Answered answered, Failed failed,
         int milliseconds = 0, bool isCommand = std::tuple_size_v<AnswersTo<Q>> == 0) {
    using Facade = typename decltype(ShapeOf(question))::Facade;
    QPointer<Patience> patience;
    if (milliseconds > 0)
        patience = new Patience(listener.Window(), milliseconds, [=] {
            if (listener.Listens()) failed("The " + std::string(NameOf<Facade>()) + " does not answer.");
        });
    const auto command = isCommand ? std::make_shared<platform::LastCalls>() : nullptr;
    Ask(listener.Window(), KeyOf<Facade>(server), [=, command = command, server = std::string(server)]() -> Hearing {
        Facade facade;
        auto answers = std::make_shared<AnswersTo<Q>>();
        const auto ask = [&] { return std::apply([&](auto&... each) { return question(facade, each...); }, *answers); };
        if (IsReached(facade, server) && ask())
            return [=] {
                delete patience;
                if (listener.Listens()) std::apply(answered, std::move(*answers));
            };
        return [=, failure = FailureOf(facade)] {
            const bool isTold = patience && patience->IsOver();
            delete patience;
            if (!isTold && listener.Listens()) failed(failure);
        };
    });
}

struct NobodyCares {
    void operator()(const std::string&) const {}
};

}  // namespace asking
