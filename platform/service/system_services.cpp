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
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/service/host_tools.h"
#include "platform/service/service_record.h"
#include "platform/service/shared_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char kAccounts[] = "/etc/sysusers.d/orvid.conf";
constexpr char kAccountsText[] = "u orvid - \"Orvid sign services\" /var/lib/orvid\n";

constexpr char kRules[] = "/etc/polkit-1/rules.d/50-orvid.rules";
constexpr char kRulesText[] =
    "// The operators of the signs start and stop their services without a password. Units can do more, such as run\n"
    "// other programs, and that is not for operators.\n"
    "polkit.addRule(function(action, subject) {\n"
    "    if (action.id == \"org.freedesktop.systemd1.manage-units\" && subject.isInGroup(\"orvid\") &&\n"
    "        /^Lx[A-Za-z]+\\.service$/.test(action.lookup(\"unit\")) &&\n"
    "        /^(start|stop|restart)$/.test(action.lookup(\"verb\")))\n"
    "        return polkit.Result.YES;\n"
    "});\n"
    "// The remote service dials other sites.\n"
    "polkit.addRule(function(action, subject) {\n"
    "    if (action.id == \"org.freedesktop.NetworkManager.network-control\" && subject.user == \"orvid\")\n"
    "        return polkit.Result.YES;\n"
    "});\n";

// What stands there belongs to running programs. Whatever an operator left in the place of a lock or a socket would
// keep the services from starting.
constexpr char kEmptied[] = "/etc/tmpfiles.d/orvid.conf";
constexpr char kEmptiedText[] =
    "# Emptied when the computer starts\n"
    "R! /var/lib/orvid/locks/*\n"
    "R! /var/lib/orvid/services/*\n"
    "R! /var/lib/orvid/shared/*\n"
    "R! /var/lib/orvid/sockets/*\n";

// Everybody can make folders in memory. This one is the sign service's from the start of the computer on.
std::string MemoryText() {
    const std::string folder = NativeMemoryFolder();
    std::string line = "d ";
    for (const char c : folder) line.append(c == '%' ? 2 : 1, c);
    return line + " 0700 " + kServiceAccount + " " + kServiceAccount + "\n";
}

std::string UnitOf(std::string_view name) {
    return std::string(name) + ".service";
}

fs::path UnitFile(std::string_view name) {
    return "/etc/systemd/system/" + UnitOf(name);
}

// Others than the administrator write the settings that name services.
bool HasUnit(std::string_view name) {
    std::error_code unreadable;
    return name.starts_with("Lx") && name.find('/') == name.npos && fs::exists(UnitFile(name), unreadable);
}

// What systemd can take from a service that needs its cards, its lines and its sound in time, writes sequences and logs
// wherever the operators keep them, and marks its folders as shared ones.
constexpr char kLimits[] =
    "NoNewPrivileges=yes\n"
    "CapabilityBoundingSet=CAP_SYS_TIME\n"
    "ProtectSystem=full\n"
    "ProtectProc=invisible\n"
    "ProtectKernelTunables=yes\n"
    "ProtectKernelModules=yes\n"
    "ProtectKernelLogs=yes\n"
    "ProtectControlGroups=yes\n"
    "ProtectHostname=yes\n"
    "RestrictNamespaces=yes\n"
    "RestrictAddressFamilies=AF_UNIX AF_INET AF_INET6 AF_NETLINK\n"
    "LockPersonality=yes\n"
    "MemoryDenyWriteExecute=yes\n"
    "SystemCallArchitectures=native\n"
    "SystemCallFilter=@system-service @clock\n"
    "SystemCallErrorNumber=EPERM\n";

// An installation that finds no room leaves the former text: the computer would start without its services.
Error WriteText(const fs::path& file, std::string_view text) {
    std::error_code ignored;
    fs::create_directories(file.parent_path(), ignored);
    const std::string next = file.native() + ".next";
    const OwnedFd out(open(next.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
    if (!out) return ErrorFromErrno(errno);
    Error error = WriteAll(*out, text.data(), text.size());
    // Others read it, too, though the administrator's shell may keep new files closed.
    if (!error && (fchmod(*out, 0644) || fsync(*out) || rename(next.c_str(), file.c_str())))
        error = ErrorFromErrno(errno);
    if (error) unlink(next.c_str());
    return error;
}

std::string UnitText(const ServiceEntry& entry) {
    // "Requires" would start this service anew after each crash of one that it needs, and what it holds in memory, such
    // as connected groups, would be lost. A stop may take as long as the service tells of it, and else half a minute.
    std::string needs;
    for (const std::string& name : entry.dependsOn) needs += ' ' + UnitOf(name);
    std::string text = "[Unit]\nDescription=" + ToUtf8(entry.displayName) + "\nAfter=network.target" + needs + "\n";
    if (!needs.empty()) text += "Wants=" + needs.substr(1) + "\n";
    text += "StartLimitIntervalSec=0\n\n[Service]\nType=notify\nUser=" + std::string(kServiceAccount) +
            (entry.setsClock ? "\nAmbientCapabilities=CAP_SYS_TIME" : "") +
            "\nSupplementaryGroups=audio dialout\nEnvironment=" + kServiceRecordVariable + "=" + kRecordOfSystem +
            "\nExecStart=\"" + entry.program +
            "\"\nRestart=on-failure\nRestartSec=1\nKillMode=mixed\nTimeoutStopSec=30\nLimitNICE=-10\nLimitRTPRIO=1\n" +
            kLimits + "\n[Install]\nWantedBy=multi-user.target\n";
    return text;
}

// Opens to all operators what one of them copies into the data folder.
constexpr char kShare[] = "LxShare";

std::string ShareUnitText(const ServiceEntry& entry) {
    // The administrator's links may lead the root or its drive to a larger disk, which lies below /home now and then.
    return "[Unit]\nDescription=Orvid Shared Files\nStartLimitIntervalSec=0\n\n[Service]\nExecStart=\"" +
           (fs::path(entry.program).parent_path() / kShare).string() +
           "\"\nRestart=on-failure\nNoNewPrivileges=yes\n"
           "CapabilityBoundingSet=CAP_CHOWN CAP_FOWNER CAP_FSETID CAP_DAC_READ_SEARCH CAP_DAC_OVERRIDE\n"
           "ProtectSystem=strict\nProtectHome=tmpfs\nPrivateTmp=yes\nPrivateDevices=yes\nPrivateNetwork=yes\n"
           "BindPaths=/var/lib/orvid -/var/lib/orvid/drive_c\n"
           "\n[Install]\nWantedBy=multi-user.target\n";
}

constexpr char kPasswordName[] = "account-password";
constexpr char kSecretsFolder[] = "/etc/orvid";  // which operators cannot read

// One that operators could have written does not count.
std::string ReadFormerPassword(const fs::path& file, uid_t services) {
    const OwnedFd opened = OpenRootFile(file, O_RDONLY);
    struct stat about;
    if (!opened || fstat(*opened, &about) || !S_ISREG(about.st_mode)) return {};
    if (IsRootShared() && ((about.st_mode & 0077) || (about.st_uid != 0 && about.st_uid != services))) return {};
    char text[256];
    const ssize_t size = read(*opened, text, sizeof text);
    return {text, static_cast<size_t>(std::max<ssize_t>(size, 0))};
}

// The password of new accounts leaves the root before operators share that, or with the next version.
Error TakeOutPassword(uid_t services) {
    const fs::path former = RootFolder() / kPasswordName, file = fs::path(kSecretsFolder) / kPasswordName;
    std::error_code error;
    if (const std::string password = ReadFormerPassword(former, services); !password.empty()) {
        fs::create_directories(kSecretsFolder, error);
        const OwnedFd kept(open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        if (!kept && errno != EEXIST) return ErrorFromErrno(errno);
        if (kept)
            if (Error failure = WriteAll(*kept, password.data(), password.size())) return failure;
    }
    fs::remove(former, error);
    return error ? ErrorFromErrno(error.value()) : 0;
}

// What an administrator had there before the installation belongs to the operators, too.
Error ShareRoot() {
    const passwd* user = getpwnam(kServiceAccount);
    if (!user) return kErrorGeneralFailure;
    if (Error error = TakeOutPassword(user->pw_uid)) return error;
    std::string notes;
    const int why = ShareRootFolder(user->pw_uid, user->pw_gid, &notes);
    std::fputs(notes.c_str(), stdout);
    return why ? ErrorFromErrno(why) : 0;
}

}  // namespace

bool IsAdministrator() {
    if (geteuid() == 0 || !IsRootShared()) return true;
    const group* administrators = getgrnam(kAdministratorsGroup);
    std::vector<gid_t> own(static_cast<size_t>(std::max(0, getgroups(0, nullptr))));
    own.resize(static_cast<size_t>(std::max(0, getgroups(static_cast<int>(own.size()), own.data()))));
    return administrators && std::ranges::find(own, administrators->gr_gid) != own.end();
}

fs::path AccountPasswordFile() {
    return (IsRootShared() ? fs::path(kSecretsFolder) : RootFolder()) / kPasswordName;
}

bool InstallsForSystem() {
    std::error_code unreadable;
    const char* root = std::getenv("ORVID_ROOT");
    return geteuid() == 0 && !(root && *root) && fs::exists("/run/systemd/system", unreadable);
}

bool IsAdministratorsOwn(const fs::path& program) {
    const passwd* operators = getpwnam(kServiceAccount);
    std::error_code missing;
    for (fs::path path = fs::canonical(program, missing); !missing; path = path.parent_path()) {
        struct stat about;
        if (stat(path.c_str(), &about) || about.st_uid != 0) return false;
        if ((about.st_mode & S_IWOTH) && !(about.st_mode & S_ISVTX)) return false;
        if ((about.st_mode & S_IWGRP) && operators && about.st_gid == operators->pw_gid) return false;
        if (path == path.root_path()) return true;
    }
    return false;
}

Error AddSystemService(const ServiceEntry& entry) {
    for (const fs::path& program : {fs::path(entry.program), fs::path(entry.program).parent_path() / kShare})
        if (!IsAdministratorsOwn(program)) return kErrorAccessDenied;
    if (Error error = WriteText(kAccounts, kAccountsText)) return error;
    if (RunTool({"systemd-sysusers", kAccounts}) != 0) return kErrorGeneralFailure;
    if (Error error = ShareRoot()) return error;
    if (Error error = WriteText(kRules, kRulesText)) return error;
    if (Error error = WriteText(kEmptied, kEmptiedText + MemoryText())) return error;
    if (Error error = WriteText(UnitFile(entry.name), UnitText(entry))) return error;
    if (Error error = WriteText(UnitFile(kShare), ShareUnitText(entry))) return error;
    if (RunTool({"systemctl", "daemon-reload"}) != 0) return kErrorGeneralFailure;
    if (entry.automatic && RunTool({"systemctl", "--quiet", "enable", UnitOf(entry.name)}) != 0)
        return kErrorGeneralFailure;
    RunTool({"systemctl", "--quiet", "enable", UnitOf(kShare)});
    RunTool({"systemctl", "restart", UnitOf(kShare)});
    sync();  // a power failure from here on finds it all, the programs included
    return 0;
}

Error RemoveSystemService(std::string_view name) {
    const auto remove = [](std::string_view unit, std::error_code& error) {
        RunTool({"systemctl", "--quiet", "disable", "--now", UnitOf(unit)});
        fs::remove(UnitFile(unit), error);
    };
    std::error_code error, ignored;
    remove(name, error);
    const auto isOther = [&](const ServiceEntry& entry) { return entry.name != name && HasUnit(entry.name); };
    if (std::ranges::none_of(AllServiceEntries(), isOther)) remove(kShare, ignored);
    RunTool({"systemctl", "daemon-reload"});
    return error ? ErrorFromErrno(error.value()) : 0;
}

static Error AskSystem(const char* verb, std::string_view name) {
    if (!HasUnit(name)) return kErrorServiceDoesNotExist;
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
    if (address.sun_path[0] == '@') address.sun_path[0] = 0;
    OwnedFd socket(::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    const auto length = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + std::strlen(path));
    sendto(*socket, news.data(), news.size(), MSG_NOSIGNAL, reinterpret_cast<const sockaddr*>(&address), length);
}

}  // namespace platform
