#include "platform/service/system_files.h"

#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/service/service_record.h"
#include "platform/service/system_services.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr char kRulesText[] =
    "// The operators of the signs start and stop their services without a password. Units can do more, such as run\n"
    "// other programs, and that is not for operators: they could start one of their own under a name that is free.\n"
    "polkit.addRule(function(action, subject) {\n"
    "    var unit = action.lookup(\"unit\");\n"
    "    if (action.id == \"org.freedesktop.systemd1.manage-units\" && subject.isInGroup(\"orvid\") &&\n"
    "        /^Lx[A-Za-z]+\\.service$/.test(unit) && /^(start|stop|restart)$/.test(action.lookup(\"verb\"))) {\n"
    "        polkit.spawn([\"/usr/bin/test\", \"-f\", \"/etc/systemd/system/\" + unit]);  // refuses where it fails\n"
    "        return polkit.Result.YES;\n"
    "    }\n"
    "});\n"
    "// The remote service dials other sites.\n"
    "polkit.addRule(function(action, subject) {\n"
    "    if (action.id == \"org.freedesktop.NetworkManager.network-control\" && subject.user == \"orvid\")\n"
    "        return polkit.Result.YES;\n"
    "});\n";

// For what belongs to running programs: see kRunFolder.
constexpr char kRunText[] =
    "d /run/orvid 0750 orvid orvid\n"
    "d /run/orvid/locks 2770 orvid orvid\n"
    "d /run/orvid/services 2770 orvid orvid\n"
    "d /run/orvid/shared 2770 orvid orvid\n"
    "d /run/orvid/sockets 2770 orvid orvid\n"
    "a+ /run/orvid/* - - - - default:user::rwx,default:group::rwx,default:other::---\n";

// With a limit of its own, so that no operator fills the memory in which the system keeps what it needs to run.
constexpr char kRunMountText[] =
    "[Unit]\nDescription=Orvid Running Programs\n\n[Mount]\nWhat=tmpfs\nWhere=/run/orvid\nType=tmpfs\n"
    "Options=nosuid,nodev,noexec,mode=0750,size=64M,nr_inodes=100k\n"
    "\n[Install]\nWantedBy=local-fs.target\n";

// Everybody can make folders in memory. This one is the sign service's from the start of the computer on.
std::string MemoryText() {
    const std::string folder = NativeMemoryFolder();
    std::string line = "d ";
    for (const char c : folder) line.append(c == '%' ? 2 : 1, c);
    return line + " 0700 " + kServiceAccount + " " + kServiceAccount + "\n";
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

// A disk with the data may take a while to come. What it covers would be played meanwhile, and kept open.
constexpr char kMounts[] = "var-lib-orvid.mount var-lib-orvid-drive_c.mount";

std::string UnitText(const ServiceEntry& entry) {
    // "Requires" would start this service anew after each crash of one that it needs, and what it holds in memory, such
    // as connected groups, would be lost. A stop may take as long as the service tells of it, and else half a minute.
    // The first two also come back with a service after somebody has stopped all units of the suite at once.
    std::string needs = ' ' + UnitOf(kShareService) + ' ' + UnitOf(kAwakeService);
    for (const std::string& name : entry.dependsOn) needs += ' ' + UnitOf(name);
    return "[Unit]\nDescription=" + ToUtf8(entry.displayName) + "\nAfter=network.target " + kMounts + needs +
           "\nWants=" + needs.substr(1) +
           "\nStartLimitIntervalSec=0\n\n[Service]\nType=notify\nUser=" + kServiceAccount +
           (entry.setsClock ? "\nAmbientCapabilities=CAP_SYS_TIME" : "") +
           "\nSupplementaryGroups=audio dialout\nEnvironment=" + kServiceRecordVariable + "=" + kRecordOfSystem +
           "\nExecStart=\"" + entry.program +
           "\"\nRestart=on-failure\nRestartSec=1\nKillMode=mixed\nTimeoutStopSec=30\nLimitNICE=-10\nLimitRTPRIO=1\n"
           "LimitNOFILE=4096\n" +
           kLimits + "\n[Install]\nWantedBy=multi-user.target\n";
}

std::string ShareUnitText(const ServiceEntry& entry) {
    // The administrator's links may lead the root or its drive to a larger disk, which lies below /home now and then.
    return "[Unit]\nDescription=Orvid Shared Files\nAfter=" + std::string(kMounts) +
           "\nStartLimitIntervalSec=0\n\n[Service]\nExecStart=\"" +
           (fs::path(entry.program).parent_path() / kShareService).string() +
           "\"\nRestart=on-failure\nRestartSec=1\nNoNewPrivileges=yes\n"
           "CapabilityBoundingSet=CAP_CHOWN CAP_FOWNER CAP_FSETID CAP_DAC_READ_SEARCH CAP_DAC_OVERRIDE\n"
           "ProtectSystem=strict\nProtectHome=tmpfs\nPrivateTmp=yes\nPrivateDevices=yes\nPrivateNetwork=yes\n"
           "BindPaths=/var/lib/orvid -/var/lib/orvid/drive_c\n"
           "\n[Install]\nWantedBy=multi-user.target\n";
}

constexpr char kAwakeUnitText[] =
    "[Unit]\nDescription=Orvid Keeps Awake\n\n[Service]\n"
    "ExecStart=systemd-inhibit --what=sleep --who=Orvid \"--why=Signs play\" sleep infinity\n"
    "\n[Install]\nWantedBy=multi-user.target\n";

}  // namespace

std::vector<SystemFile> SystemFilesOf(const ServiceEntry& entry) {
    return {{"/etc/polkit-1/rules.d/50-orvid.rules", kRulesText},
            {kFoldersFile, kRunText + MemoryText()},
            {fs::path("/etc/systemd/system") / kRunMount, kRunMountText},
            {UnitFile(entry.name), UnitText(entry)},
            {UnitFile(kShareService), ShareUnitText(entry)},
            {UnitFile(kAwakeService), kAwakeUnitText}};
}

std::string UnitOf(std::string_view name) {
    return std::string(name) + ".service";
}

fs::path UnitFile(std::string_view name) {
    return "/etc/systemd/system/" + UnitOf(name);
}

}  // namespace platform
