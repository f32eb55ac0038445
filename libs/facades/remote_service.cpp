/*
 * Asks the remote service for its lists and its change counter, hands it download lists, and
 * listens for its signal. The queries go through Ask, which runs a call under the lock that the
 * whole process shares, connects if the call fails, and keeps the failure text in the object. List
 * queries reach it by AddList, which cuts the answer into entries. Listening is separate: a thread
 * waits on a named event and runs the owner's callback.
 */
#include "libs/facades/remote_service.h"

#include "platform/base/text.h"

using platform::Guard;
using namespace remoteclient;

platform::Lock CLxCmnRS::m_cs;

std::string CLxCmnRS::GetLastError() const {
    Guard guard(m_cs);
    return m_strLastError;
}

// Connects only when there is no answer over the connection that is open.
template <class Call>
bool CLxCmnRS::Ask(const Call& call, const char* failure) {
    Guard guard(m_cs);
    m_strLastError.clear();
    // A result other than 0 leads to the connect, even a refusal from a service that answers, so
    // one operation may run its call twice.
    if (call() == 0) return true;
    const bool isConnected = lxrsConnect(".") == 0;
    if (isConnected && call() == 0) return true;
    m_strLastError = isConnected ? failure : "Remote service unavailable.";
    return false;
}

template <class Procedure>
bool CLxCmnRS::AddList(const Procedure& procedure, const char* failure, std::vector<std::string>& list) {
    OutBytes text;
    if (!Ask([&] { return procedure(text); }, failure)) return false;
    // Reached only after success, so a failed query leaves the caller's list as it was.
    for (std::string_view entry : platform::Split(text.Text(), "\t\n")) list.emplace_back(entry);
    return true;
}

bool CLxCmnRS::GetChangeFlag(int32_t& changes) {
    return Ask([&] { return lxrsGetChangeFlag(changes); }, "Could not get change flag from service.");
}

bool CLxCmnRS::GetConnectedPhoneEntries(std::vector<std::string>& entries) {
    return AddList(lxrsListConnectedPhoneEntries, "Could not get phone entries list from service.", entries);
}

bool CLxCmnRS::GetRemoteServices(std::vector<std::string>& services) {
    return AddList(lxrsListServices, "Could not get remote sign services list from remote service.", services);
}

bool CLxCmnRS::AddDownLoadEvent(std::string_view list, int32_t time, int32_t date) {
    return Ask([&] { return lxrsAddDownLoadEvent(list, time, date); },
               "The remote service takes no more lists. Too many wait, or its disk is full.");
}

bool CLxCmnRemoteThread::Initialize(std::function<void()> changed) {
    m_event.emplace(kRemoteNotificationEvent);
    if (!m_event->IsShared()) return false;
    m_thread = platform::Thread("remote notification", [this, changed = std::move(changed)] {
        // m_stop stands first, so result 0 means the destructor has set it and the loop ends.
        // m_thread is declared last and therefore destroyed before both events it waits on.
        while (platform::WaitAny({&m_stop, &*m_event}) != 0) {
            m_event->Reset();  // its service may have ended before it could
            changed();
        }
    });
    return true;
}
