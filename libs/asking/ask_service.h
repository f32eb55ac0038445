// How windows ask the services: in the background. No window waits for a service, and none owns a facade.
//
//     AskService(this, m_service,
//                [sign = m_sign](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); },
//                [this](const SignSetup& setup) { ShowSize(setup.rows, setup.columns); },
//                [this](const std::string& failure) { ShowNothing(failure); });
//
// The question runs in another thread, so it holds copies of what it needs and nothing of the window. The facade that
// it gets is connected already: operations go without the server's name. What it fills in, behind the facade and as
// much as it likes, is what the window hears when it succeeded; else the window hears the failure, if it cares. A
// window that has closed meanwhile hears nothing.
//
// A command has nothing to fill in, and the person reads why it failed:
//
//     TellService(this, m_service, [sign = m_sign](CLxCmnSS& signs) { return signs.BlankSign(sign); });
//
// It may have an answer all the same:
//
//     TellService(this, m_service, [unit = m_unit](CLxCmnSS& signs, Settings& refused) { … },
//                 [this](const Settings& refused) { … }, [this](const std::string& failure) { … });
//
// What a window asks and tells one service arrives there in that order, even if the window closes right after, and
// commands even if the program ends; what it hears comes in that order, too. One service that hangs holds up no other,
// and one window with many questions no other window. So that questions don't pile up there, a window that asks again
// and again leaves out a turn:
//
//     if (!AwaitsService(this, m_service)) AskService(this, m_service, …);
//
// Whoever goes on to something else names a topic in place of the window, and doesn't hear answers that came too late:
//
//     m_sign.Change();  // a platform::Topic of the window, see platform/window/posted_calls.h
//     AskService(m_sign, m_service, …);
//
// Whoever shows that a service is silent says after how many milliseconds. The window hears that as a failure, and the
// answer all the same when it comes after all:
//
//     AskService(this, m_service, question, [this](…) { … }, [this](const std::string& why) { … }, 5000);
//
// With CLxCmnRS, CLxCmnGS or CLxCRtdClient in place of CLxCmnSS a window asks the remote, the group or the capture
// service of this computer. These have no name:
//
//     AskService(this, [](CLxCmnRS& remote, int32_t& changes) { return remote.GetChangeFlag(changes); }, …);
#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "libs/asking/question.h"

// `service` is "Local" or a computer, as CLxCmnSS takes it.
template <asking::Question Q, class Answered, class Failed = asking::NobodyCares>
void AskService(const platform::Listener& window, std::string_view service, Q question, Answered answered,
                Failed failed = {}, int patience = 0) {
    asking::Ask(window, service, std::move(question), std::move(answered), std::move(failed), patience);
}
template <asking::Question Q, class Answered, class Failed = asking::NobodyCares>
void AskService(const platform::Listener& window, Q question, Answered answered, Failed failed = {}, int patience = 0) {
    asking::Ask(window, {}, std::move(question), std::move(answered), std::move(failed), patience);
}

// Shows the person why something failed, where there is a reason.
void ShowFailure(const std::string& failure);

template <asking::Question Q, class Failed = decltype(&ShowFailure)>
void TellService(const platform::Listener& window, std::string_view service, Q command, Failed failed = ShowFailure) {
    asking::Ask(
        window, service, std::move(command), [] {}, std::move(failed));
}
template <asking::Question Q, class Answered, class Failed>
void TellService(const platform::Listener& window, std::string_view service, Q command, Answered answered,
                 Failed failed) {
    asking::Ask(window, service, std::move(command), std::move(answered), std::move(failed), 0, true);
}
template <asking::Question Q, class Failed = decltype(&ShowFailure)>
void TellService(const platform::Listener& window, Q command, Failed failed = ShowFailure) {
    asking::Ask(
        window, {}, std::move(command), [] {}, std::move(failed));
}

// Whether the window has not heard yet of something that it asked or told the service.
template <class Facade = CLxCmnSS>
bool AwaitsService(const QObject* window, std::string_view service = {}) {
    return asking::Awaits(window, asking::KeyOf<Facade>(service));
}
