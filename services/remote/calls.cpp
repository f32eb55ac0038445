/*
 * Ties the calls of remoteclient to the updater. The lists and the change counter are read from
 * the updater's Reached anew with each call, and a new download list is handed on to it. The
 * handlers keep a reference to the updater, so it must outlive the server's answering.
 */
#include "services/remote/calls.h"

#include "libs/remoteclient/remoteclient.h"

namespace remoteservice {

using namespace remoteclient;

namespace {

// The list ends where the caller's buffer does.
bool SetLines(OutBytes& text, const std::vector<std::string>& lines) {
    // A buffer without any room fails the call; one that fills up halfway does not.
    if (text.Room() == 0) return false;
    text.SetText({});
    // Empty names are passed over and do not end the list; the first line that does not fit does.
    for (const std::string& line : lines)
        if (!line.empty() && !text.AddLine(line)) break;
    return true;
}

}  // namespace

void AnswerRemoteCalls(platform::CallServer& server, CLxRsUpdater& updater) {
    server.Answer(lxrsPing, [] {});
    server.Answer(lxrsCheckAccess,
                  [] {});  // who gets here may: the server has looked at the socket's rights or the key
    server.Answer(lxrsListServices, [&](OutBytes& services) { return SetLines(services, updater.Reached().services); });
    server.Answer(lxrsGetChangeFlag, [&](Long& changes) { changes = updater.Reached().changes; });
    server.Answer(lxrsListConnectedPhoneEntries,
                  [&](OutBytes& entries) { return SetLines(entries, updater.Reached().phoneEntries); });
    server.Answer(lxrsAddDownLoadEvent, [&](Text list, Long time, Long date) {
        return updater.AddDownLoadEvent(list, static_cast<uint32_t>(time), static_cast<uint32_t>(date));
    });
    // Code 1 alone is answered with true.
    server.Answer(lxrsGenericCommand, [](Long code, Bytes, OutBytes&) { return code == 1; });
    server.Answer(lxrsGenericCommandOut2, [](Long code, Bytes, OutBytes&, OutBytes&) { return code == 1; });
    server.Answer(lxrsGenericCommandIn2, [](Long code, Bytes, OutBytes&, Bytes) { return code == 1; });
}

}  // namespace remoteservice
