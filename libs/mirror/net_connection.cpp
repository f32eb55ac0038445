/*
 * Makes a share readable through a smbnetfs mount of the person's own. Connect looks at the path
 * first and is done if it can be read; otherwise it sees to the mount, and as long as the server
 * refuses, it asks for an account, writes it to a file beside the mount and signals the process.
 * The mount and the files beside it are guarded by g_lock, while a lock for each server is held
 * during the asking.
 */
#include "libs/mirror/net_connection.h"

#include <csignal>
#include <fstream>
#include <map>
#include <mutex>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include "platform/base/descriptor.h"
#include "platform/base/spawn.h"
#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace mirror {

namespace {

namespace fs = std::filesystem;

constexpr int kPatience = 5'000;  // milliseconds for the mount to appear
constexpr int kLook = 20;
constexpr int kSettled = 200;  // until a refusal is forgotten

// Beside the mount, in a folder that nobody else can enter.
fs::path FileBeside(const char* name) {
    return platform::PersonalShares().parent_path() / name;
}

// O_NOFOLLOW refuses a link in place of the file, and a new file is for its owner alone, as
// passwords are written here. A text that is written only in part counts as a failure.
bool WriteOwn(const fs::path& path, const std::string& text) {
    const platform::OwnedFd file(open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW | O_CLOEXEC, 0600));
    return file && write(*file, text.data(), text.size()) == static_cast<ssize_t>(text.size());
}

// A file that is missing gives an empty text, the same as an empty one.
std::string ReadOwn(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

// 0 when the folder can be read, otherwise a number of errno.
int Look(std::string_view path) {
    const auto native = platform::NativePath(path);
    std::error_code error;
    if (!native) return ENOENT;
    fs::directory_iterator(*native, error);
    return error.value();
}

bool IsMounted() {
    return platform::IsMountPoint(platform::PersonalShares());
}

// Taken for short steps inside the lock of a server, and never held while waiting for one, so the
// two cannot block each other.
std::mutex g_lock;  // of the mount and what lies beside it

// The lock is held until the mount is there, so that two threads do not start two processes. A new
// mount begins with an empty file of accounts.
bool Mount() {
    std::lock_guard guard(g_lock);
    if (IsMounted()) return true;
    const fs::path mount = platform::PersonalShares(), own = mount.parent_path(), settings = FileBeside("settings");
    if (!platform::MakeOwnFolder(own)) return false;
    mkdir(mount.c_str(), 0700);
    // Without these the mount hides files of some names, looks for servers all the time and keeps refusals.
    if (!WriteOwn(settings,
                  "smb_query_browsers \"false\"\n"
                  "use_libsecret \"false\"\n"
                  "neg_cache_timeout 100\n"
                  "local_charset \"utf-8\"\n"
                  "stat_workaround_enable_default_entries \"false\"\n"
                  "stat_workaround_depth 0\n"
                  "include \"accounts\"\n") ||
        !WriteOwn(FileBeside("accounts"), ""))
        return false;
    pid_t process;
    // "-f" keeps the program in the foreground, so that the number got here is that of the process
    // that serves the mount.
    if (platform::Spawn({"smbnetfs", "-f", mount.string(), "-o", "auto_unmount,config=" + settings.string()}, {},
                        process))
        return false;
    WriteOwn(FileBeside("process"), std::to_string(process));
    // waitpid gives 0 while the process runs, so the wait ends early when it has died. Otherwise
    // there are 5000 / 20 = 250 looks.
    for (int waited = 0; waited < kPatience && waitpid(process, nullptr, WNOHANG) == 0; waited += kLook) {
        if (IsMounted()) return true;
        platform::Sleep(kLook);
    }
    return false;
}

std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (const char c : text) {
        if (c == '"' || c == '\\') quoted += '\\';
        quoted += c;
    }
    return platform::ToUtf8(quoted) + '"';
}

// Replaces what was typed for that server before.
void Remember(const std::string& server, const Account& account) {
    std::lock_guard guard(g_lock);
    const std::string head = "auth " + Quoted(server) + " ";
    const std::string former = ReadOwn(FileBeside("accounts"));
    std::string user = account.user, accounts;
    if (const size_t domain = user.find('\\'); domain != user.npos) user[domain] = '/';
    // The file has one account to a line, so a line break in a name or password would begin
    // another entry. Nothing is stored then, and Connect asks again if the server still refuses.
    if ((user + account.password).find_first_of(std::string_view("\n\r\0", 3)) != user.npos) return;
    for (const std::string_view line : platform::Split(former, "\n"))
        if (!line.starts_with(head)) accounts += std::string(line) + "\n";
    WriteOwn(FileBeside("accounts"), accounts + head + Quoted(user) + " " + Quoted(account.password) + "\n");

    const std::string process = ReadOwn(FileBeside("process"));
    // The number may come from a process that is long gone and belong to another program by now,
    // so the signal is sent only if the name fits.
    if (ReadOwn("/proc/" + process + "/comm") == "smbnetfs\n") kill(platform::LeadingInt(process), SIGHUP);
}

// For each server one at a time asks the person: the others find it open afterwards.
std::mutex& SignInLock(const std::string& server) {
    // A std::map leaves its elements where they are when others are added, so the reference stays
    // valid after g_lock is released.
    static std::map<std::string, std::mutex> locks;
    std::lock_guard guard(g_lock);
    return locks[server];
}

}  // namespace

std::string Connect(std::string_view path, const SignIn& signIn) {
    int error = Look(path);
    if (error == 0) return {};
    const auto native = platform::NativePath(path);
    if (native && !native->native().starts_with(platform::PersonalShares().native()))
        return "Nothing is mounted at " + platform::FromUtf8(native->native()) + ", where this computer has the share.";

    if (!signIn || !Mount()) return "Shares need the package \"smbnetfs\", or have to be mounted by an administrator.";
    // "\\NAS\Films" gives "nas": in small letters, so that each spelling shares one lock and one
    // line in the file.
    const std::string server = platform::Lower(path.substr(2, path.find('\\', 2) - 2));
    std::lock_guard asking(SignInLock(server));
    std::string refused;
    // Looks again under the lock, since another thread may have signed in to this server
    // meanwhile; then nobody is asked.
    while ((error = Look(path)) == EACCES) {
        const auto account = signIn(server, refused);
        if (!account) return "It needs a user and a password. Start the mirrors again to type them.";
        refused = account->user;
        Remember(server, *account);
        platform::Sleep(kSettled);
    }
    if (error == 0) return {};
    return "Is that computer on, and does it share the folder under this name?";
}

}  // namespace mirror
