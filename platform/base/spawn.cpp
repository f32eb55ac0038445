/*
 * Starts a program in a session of its own, with chosen files under chosen descriptor numbers.
 * Spawn collects file actions, which the child carries out in the order they were added, then
 * attributes, then the pointer arrays for arguments and environment. The outcome is the return
 * value of posix_spawnp, which does not report through errno.
 */
#include "platform/base/spawn.h"

#include <algorithm>
#include <csignal>

#include <fcntl.h>
#include <spawn.h>
#include <unistd.h>

namespace platform {
namespace {

// The pointers lead into the strings, so the vector must stay alive and unchanged while they are
// used. The null marks the end of the array.
std::vector<char*> PointersTo(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts) pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

}  // namespace

Error Spawn(std::vector<std::string> command, std::initializer_list<GivenFile> files, pid_t& process,
            std::optional<std::vector<std::string>> environment) {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    int last = STDERR_FILENO;
    for (const GivenFile& file : files) {
        posix_spawn_file_actions_adddup2(&actions, file.own, file.its);
        last = std::max(last, file.its);
    }
    // Standard descriptors nobody assigned lead to /dev/null, so the program neither uses the
    // caller's nor finds them closed.
    for (int standard : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        if (std::ranges::find(files, standard, &GivenFile::its) == files.end())
            posix_spawn_file_actions_addopen(&actions, standard, "/dev/null", O_RDWR, 0);
    // Has to come after the dup2 actions, whose sources it may close. With 4 as the highest number
    // given, everything from 5 on is closed.
    posix_spawn_file_actions_addclosefrom_np(&actions, last + 1);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);
    // A signal mask is inherited; without an empty one the program would start with the caller's
    // signals blocked.
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);

    const std::vector<char*> arguments = PointersTo(command);
    const std::vector<char*> variables = environment ? PointersTo(*environment) : std::vector<char*>();
    const int why = posix_spawnp(&process, arguments[0], &actions, &attributes, arguments.data(),
                                 environment ? variables.data() : environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return why ? ErrorFromErrno(why) : 0;
}

}  // namespace platform
