/*
 * Installs services as systemd units, removes them, and passes start and stop requests to
 * systemctl. An installation checks who can change the programs, then makes the account, shares
 * the root, writes the files and has systemd read them, each step relying on those before it.
 * Later requests go by the unit files on disk. A running service reports back to systemd through a
 * datagram socket.
 */
#include "platform/service/system_services.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <vector>

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/files/native.h"
#include "platform/service/account_password.h"
#include "platform/service/host_tools.h"
#include "platform/service/service_record.h"
#include "platform/service/shared_root.h"
#include "platform/service/system_files.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// Others than the administrator write the settings that name services.
bool HasUnit(std::string_view name) {
    std::error_code unreadable;
    // The prefix and the ban on slashes keep a name from the settings within the unit folder:
    // "Lx/../../a" is refused before the disk is asked.
    return name.starts_with("Lx") && name.find('/') == name.npos && fs::exists(UnitFile(name), unreadable);
}

// An installation that finds no room leaves the former text: the computer would start without its services.
Error Write(const SystemFile& file) {
    std::error_code ignored;
    fs::create_directories(file.path.parent_path(), ignored);
    // In the same folder, so that the rename replaces the old file in one step. Systemd and polkit
    // pass over files with this ending.
    const std::string next = file.path.native() + ".next";
    const OwnedFd out(open(next.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
    if (!out) return ErrorFromErrno(errno);
    // The chain below stops at its first failure, which leaves errno to that step. The fsync has
    // to come before the rename, or a power failure could leave an empty file under the final
    // name.
    Error error = WriteAll(*out, file.text.data(), file.text.size());
    // Others read it, too, though the administrator's shell may keep new files closed.
    if (!error && (fchmod(*out, 0644) || fsync(*out) || rename(next.c_str(), file.path.c_str())))
        error = ErrorFromErrno(errno);
    if (error) unlink(next.c_str());
    return error;
}

// What an administrator had there before the installation belongs to the operators, too.
Error ShareRoot() {
    const passwd* user = getpwnam(kServiceAccount);
    if (!user) return kErrorGeneralFailure;
    if (Error error = TakeOutAccountPassword(user->pw_uid)) return error;
    std::string notes;
    // Gives an errno value, not an Error, hence the conversion at the end.
    const int why = ShareRootFolder(user->pw_uid, user->pw_gid, &notes);
    if (why == EPERM) notes = "The disk with " + RootFolder().string() + " has to be formatted for Linux, as ext4.\n";
    std::fputs(notes.c_str(), stdout);
    return why ? ErrorFromErrno(why) : 0;
}

}  // namespace

bool IsAdministrator() {
    if (geteuid() == 0 || !IsRootShared()) return true;
    const group* administrators = getgrnam(kAdministratorsGroup);
    std::vector<gid_t> own(static_cast<size_t>(std::max(0, getgroups(0, nullptr))));
    // The first call only counts the groups, this one fetches them. If the list has grown in
    // between, the call gives -1, the vector ends up empty and the answer is no.
    own.resize(static_cast<size_t>(std::max(0, getgroups(static_cast<int>(own.size()), own.data()))));
    return administrators && std::ranges::find(own, administrators->gr_gid) != own.end();
}

bool InstallsForSystem() {
    std::error_code unreadable;
    const char* root = std::getenv("ORVID_ROOT");
    // This folder exists only where systemd runs the computer.
    return geteuid() == 0 && !(root && *root) && fs::exists("/run/systemd/system", unreadable);
}

bool IsAdministratorsOwn(const fs::path& program) {
    const passwd* operators = getpwnam(kServiceAccount);
    std::error_code missing;
    // Whoever can write to a folder can swap what is in it, so each folder up to the root has to
    // pass: for /opt/a/b these are b, /opt/a, /opt and /. Links are resolved first. A missing
    // program skips the loop and gives false.
    for (fs::path path = fs::canonical(program, missing); !missing; path = path.parent_path()) {
        struct stat about;
        if (stat(path.c_str(), &about) || about.st_uid != 0) return false;
        // In a folder with the sticky bit, others can't rename or remove what root owns.
        if ((about.st_mode & S_IWOTH) && !(about.st_mode & S_ISVTX)) return false;
        if ((about.st_mode & S_IWGRP) && operators && about.st_gid == operators->pw_gid) return false;
        if (path == path.root_path()) return true;
    }
    return false;
}

Error AddSystemService(const ServiceEntry& entry) {
    // Checked before anything is changed. The unit of the second program names no user, so it runs
    // as root.
    for (const fs::path& program : {fs::path(entry.program), fs::path(entry.program).parent_path() / kShareService})
        if (!IsAdministratorsOwn(program)) return kErrorAccessDenied;
    // ShareRoot looks this account up, and the units and folder rules name it.
    if (RunTool({"systemd-sysusers", "--inline", kAccountLine}) != 0) return kErrorGeneralFailure;
    if (Error error = ShareRoot()) return error;
    for (const SystemFile& file : SystemFilesOf(entry))
        if (Error error = Write(file)) return error;
    if (RunTool({"systemctl", "daemon-reload"}) != 0) return kErrorGeneralFailure;
    // Mounted before the folders are made, since a later mount would hide them. Where it fails,
    // the installation goes on and they are made in the plain /run/orvid.
    RunTool({"systemctl", "--quiet", "enable", "--now", kRunMount});
    if (RunTool({"systemd-tmpfiles", "--create", kFoldersFile}) != 0) return kErrorGeneralFailure;
    ForgetRootFolder();  // some of its folders are in memory from now on
    if (entry.automatic && RunTool({"systemctl", "--quiet", "enable", UnitOf(entry.name)}) != 0)
        return kErrorGeneralFailure;
    RunTool({"systemctl", "--quiet", "enable", UnitOf(kShareService), UnitOf(kAwakeService)});
    // Unlike "enable", this also starts them now, and brings new unit text to those that run
    // already.
    RunTool({"systemctl", "restart", UnitOf(kShareService), UnitOf(kAwakeService)});
    // What a version without these folders has started isn't found there, and has to begin again.
    const auto runs = [](const ServiceEntry& each) {
        return ServiceRun::Read(each.name).state != ServiceState::Stopped;
    };
    // With "try-restart" only running units begin again. As long as one service has a record of
    // its run, all are left alone.
    if (std::ranges::none_of(AllServiceEntries(), runs)) RunTool({"systemctl", "try-restart", "Lx*.service"});
    sync();  // a power failure from here on finds it all, the programs included
    return 0;
}

Error RemoveSystemService(std::string_view name) {
    const auto remove = [](std::string_view unit, std::error_code& error) {
        // Has to come before the file is removed, because systemctl reads from it what to disable.
        RunTool({"systemctl", "--quiet", "disable", "--now", UnitOf(unit)});
        fs::remove(UnitFile(unit), error);
    };
    std::error_code error, ignored;
    remove(name, error);
    // The entry being removed may still be in the list, so it doesn't count. The two helper units
    // go with the last service that has a unit file; the mount, the folder rules and the polkit
    // rules stay.
    const auto isOther = [&](const ServiceEntry& entry) { return entry.name != name && HasUnit(entry.name); };
    if (std::ranges::none_of(AllServiceEntries(), isOther))
        for (const char* unit : {kShareService, kAwakeService}) remove(unit, ignored);
    RunTool({"systemctl", "daemon-reload"});
    return error ? ErrorFromErrno(error.value()) : 0;
}

static Error AskSystem(const char* verb, std::string_view name) {
    if (!HasUnit(name)) return kErrorServiceDoesNotExist;
    // Returns as soon as systemd has queued the job, so 0 doesn't mean that the service has
    // started or stopped. Without a password prompt, a refusal fails at once; other failures give
    // the same error.
    const bool isDone = RunTool({"systemctl", "--no-ask-password", "--no-block", verb, UnitOf(name)}) == 0;
    return isDone ? 0 : kErrorAccessDenied;
}

Error StartSystemService(std::string_view name) {
    return AskSystem("start", name);
}

Error StopSystemService(std::string_view name) {
    return AskSystem("stop", name);
}

void TellSystem(std::string_view news) {
    const char* path = std::getenv("NOTIFY_SOCKET");
    sockaddr_un address{AF_UNIX, {}};
    if (!path || !*path || std::strlen(path) >= sizeof address.sun_path) return;
    std::strcpy(address.sun_path, path);
    // A leading @ stands for the zero byte of an abstract socket name. The length is therefore
    // taken from the variable, as the copy now looks empty: "@abc" counts 4 bytes, without a
    // terminator, which would become part of the name.
    if (address.sun_path[0] == '@') address.sun_path[0] = 0;
    OwnedFd socket(::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    const auto length = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + std::strlen(path));
    sendto(*socket, news.data(), news.size(), MSG_NOSIGNAL, reinterpret_cast<const sockaddr*>(&address), length);
}

}  // namespace platform
