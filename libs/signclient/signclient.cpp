/*
 * Binds this process to the sign service of one computer and pings it, so that connecting also
 * tells whether the service answers.
 */
#include "libs/signclient/signclient.h"

#include "platform/base/text.h"

namespace signclient {

Error lxssConnectSign(Text server) {
    SignServiceBinding.Bind(server, kSignService);
    Error error = lxssPing();
    // Another computer stays bound despite the error.
    if (error && server == ".") lxssDisconnectSign();
    return error;
}

Error lxssConnectSignAsUser(Text server, Text, Text, Text) {
    return lxssConnectSign(server);
}

void lxssDisconnectSign() {
    SignServiceBinding.Release();
}

bool lxssIsServer(Text server) {
    return SignServiceBinding.IsBound() && platform::EqualNoCase(server, SignServiceBinding.Machine());
}

}  // namespace signclient
