// The password that new accounts get, which the administrator has written into a file.
#pragma once

#include <filesystem>

#include <sys/types.h>

#include "platform/base/error.h"

namespace platform {

// "account-password" in the root or, where operators share that, in /etc/orvid, which they cannot read.
std::filesystem::path AccountPasswordFile();

// It leaves the root before operators share that, or with the next version. `services` is the user that these run as.
Error TakeOutAccountPassword(uid_t services);

}  // namespace platform
