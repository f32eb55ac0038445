// How other programs are started. They get what is given here and nothing else that this one has open, and run in a
// session of their own: the keys that end this program on a console are not for them.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

#include <sys/types.h>

#include "platform/base/error.h"

namespace platform {

// One of our descriptors, and the number under which the program finds it.
struct GivenFile {
    int own;
    int its;
};

// `command` is the program, by its native path or by a name that the system looks up, with its arguments: no shell
// reads them. Without an `environment` of its own, as "NAME=value", it has ours. What is not given of the standard
// input and outputs leads nowhere. Somebody has to ask the system for the result of the process.
Error Spawn(std::vector<std::string> command, std::initializer_list<GivenFile> files, pid_t& process,
            std::optional<std::vector<std::string>> environment = {});

}  // namespace platform
