// Shares of other computers that the system has not mounted, as "\\server\share": a mount of the person's own reaches
// them all, for every program of the suite, until the session ends.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace mirror {

struct Account {
    std::string user;  // "Anna", "SIGNS\Anna"
    std::string password;
};

// Asks the person, from any thread; nothing when the person gives up. `refused` is the user whom the server has just
// refused, with the password that was typed; empty at first.
using SignIn = std::function<std::optional<Account>(const std::string& server, const std::string& refused)>;

// Makes a path on a share reachable. Gives what a person can do about it otherwise; empty when it can be reached.
// Nobody is asked for an account unless the server refuses this user.
std::string Connect(std::string_view path, const SignIn& signIn);

}  // namespace mirror
