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

// Asks the person, from any thread; nothing when the person gives up.
using SignIn = std::function<std::optional<Account>(const std::string& server)>;

// Whether the path can be reached. Only for shares is anybody asked, and only when their server refuses this user.
bool Connect(std::string_view path, const SignIn& signIn);

}  // namespace mirror
