#include "platform/service/dial_up.h"

#include "platform/base/text.h"
#include "platform/service/other_program.h"

namespace platform {
namespace {

std::string Tell(const char* what, const std::string& phoneEntry) {
    OtherProgram program;
    // "id" keeps an entry from being taken for an option.
    if (program.StartNative("/usr/bin/env", {"nmcli", "connection", what, "id", ToUtf8(phoneEntry)}))
        return "The desktop cannot dial.";
    switch (program.Result()) {
        case 0:
            return {};
        case 8:
        case 127:
            return "The desktop cannot dial: NetworkManager does not run.";
        case 10:
            return "The phone book has no entry \"" + phoneEntry + "\".";
        default:
            return "The other site does not answer.";
    }
}

}  // namespace

std::string Dial(const std::string& phoneEntry) {
    return Tell("up", phoneEntry);
}

std::string HangUp(const std::string& phoneEntry) {
    return Tell("down", phoneEntry);
}

}  // namespace platform
