#include "platform/service/system_services.h"

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>

#include <pwd.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/service/host_tools.h"
#include "platform/service/service_record.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char kAccounts[] = "/etc/sysusers.d/orvid.conf";
constexpr char kAccountsText[] = "u orvid - \"Orvid sign services\" /var/lib/orvid\n";

constexpr char kRules[] = "/etc/polkit-1/rules.d/50-orvid.rules";
constexpr char kRulesText[] =
    "// The operators of the signs start and stop their services without a password.\n"
    "polkit.addRule(function(action, subject) {\n"
    "    if (action.id == \"org.freedesktop.systemd1.manage-units\" && subject.isInGroup(\"orvid\") &&\n"
    "        /^Lx[A-Za-z]+\\.service$/.test(action.lookup(\"unit\")))\n"
    "        return polkit.Result.YES;\n"
    "});\n"
    "// The remote service dials other sites.\n"
    "polkit.addRule(function(action, subject) {\n"
    "    if (action.id == \"org.freedesktop.NetworkManager.network-control\" && subject.user == \"orvid\")\n"
    "        return polkit.Result.YES;\n"
    "});\n";

std::string UnitOf(std::string_view name) {
    return std::string(name) + ".service";
}

fs::path UnitFile(std::string_view name) {
    return "/etc/systemd/system/" + UnitOf(name);
}

Error WriteText(const fs::path& file, std::string_view text) {
    std::error_code error;
    fs::create_directories(file.parent_path(), error);
    std::ofstream out(file, std::ios::binary);
    out << text;
    return out.flush() ? 0 : kErrorAccessDenied;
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
            "\"\nRestart=on-failure\nRestartSec=1\nKillMode=mixed\nTimeoutStopSec=30\nLimitNICE=-10\nLimitRTPRIO=1\n"
            "\n[Install]\nWantedBy=multi-user.target\n";
    return text;
}

// What an administrator had there before the installation belongs to the operators, too.
Error ShareRoot() {
    const passwd* user = getpwnam(kServiceAccount);
    if (!user) return kErrorGeneralFailure;
    const int why = ShareRootFolder(user->pw_uid, user->pw_gid);
    return why ? ErrorFromErrno(why) : 0;
}

}  // namespace

bool InstallsForSystem() {
    std::error_code unreadable;
    const char* root = std::getenv("ORVID_ROOT");
    return geteuid() == 0 && !(root && *root) && fs::exists("/run/systemd/system", unreadable);
}

Error AddSystemService(const ServiceEntry& entry) {
    if (Error error = WriteText(kAccounts, kAccountsText)) return error;
    if (RunTool({"systemd-sysusers", kAccounts}) != 0) return kErrorGeneralFailure;
    if (Error error = ShareRoot()) return error;
    if (Error error = WriteText(kRules, kRulesText)) return error;
    if (Error error = WriteText(UnitFile(entry.name), UnitText(entry))) return error;
    if (RunTool({"systemctl", "daemon-reload"}) != 0) return kErrorGeneralFailure;
    if (entry.automatic && RunTool({"systemctl", "--quiet", "enable", UnitOf(entry.name)}) != 0)
        return kErrorGeneralFailure;
    return 0;
}

Error RemoveSystemService(std::string_view name) {
    RunTool({"systemctl", "--quiet", "disable", UnitOf(name)});
    std::error_code error;
    fs::remove(UnitFile(name), error);
    RunTool({"systemctl", "daemon-reload"});
    return error ? ErrorFromErrno(error.value()) : 0;
}

Error StartSystemService(std::string_view name) {
    return RunTool({"systemctl", "--no-ask-password", "--no-block", "start", UnitOf(name)}) == 0 ? 0
                                                                                                 : kErrorAccessDenied;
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
