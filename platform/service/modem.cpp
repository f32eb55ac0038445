#include "platform/service/modem.h"

#include <algorithm>
#include <vector>

#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/service/other_program.h"

namespace platform {
namespace {

// What NetworkManager's program ends with.
enum : int { kDone = 0, kNotRunning = 8, kUnknown = 10, kNotInstalled = 127 };

int TellModem(const char* what, const PhoneEntry& entry, Event* stop = nullptr, const std::string& passwords = {}) {
    // "id" keeps a name from being taken for an option.
    std::vector<std::string> arguments = {"nmcli", "connection", what, "id", ToUtf8(entry.Get("Modem"))};
    if (!passwords.empty()) arguments.insert(arguments.end(), {"passwd-file", passwords});
    OtherProgram program;
    if (program.StartNative("/usr/bin/env", arguments)) return kNotInstalled;
    if (WaitAny({stop, &program.Ended()}) == 0) program.AskToEnd();
    return program.Result();
}

}  // namespace

// Operators cannot read the services' passwords: their desktop asks them.
std::string DialModem(const PhoneEntry& entry, Event* stop) {
    std::string passwords = ToUtf8(entry.Get("Passwords"));
    struct stat status;
    if (stat(passwords.c_str(), &status) || access(passwords.c_str(), R_OK))
        passwords.clear();
    else if (status.st_mode & 077)
        return "Others may read the passwords of \"" + entry.name + "\".";
    switch (TellModem("up", entry, stop, passwords)) {
        case kDone:
            return {};
        case kNotRunning:
        case kNotInstalled:
            return "This computer cannot dial: NetworkManager does not run.";
        case kUnknown:
            return "NetworkManager does not know the modem of \"" + entry.name + "\".";
        default:
            HangUpModem(entry);  // or it goes on dialling, and the line is opened for nobody
            return "\"" + entry.name + "\" does not answer.";
    }
}

// One that it does not know has been closed by somebody else, or with the computer.
bool HangUpModem(const PhoneEntry& entry) {
    const int result = TellModem("down", entry);
    return result == kDone || result == kUnknown || result == kNotRunning || result == kNotInstalled;
}

ModemState StateOfModem(const PhoneEntry& entry) {
    const OwnedFd answer(memfd_create("state", MFD_CLOEXEC));
    const std::vector<std::string> question = {"nmcli", "--get-values", "GENERAL.STATE",           "connection",
                                               "show",  "id",           ToUtf8(entry.Get("Modem"))};
    OtherProgram program;
    if (!answer || program.StartNative("/usr/bin/env", question, -1, *answer) || program.Result())
        return ModemState::Changes;
    char text[40];
    const ssize_t size = pread(*answer, text, sizeof text, 0);
    const std::string_view state = Trim({text, static_cast<size_t>(std::max<ssize_t>(size, 0))});
    return state.empty() ? ModemState::Down : state == "activated" ? ModemState::Open : ModemState::Changes;
}

}  // namespace platform
