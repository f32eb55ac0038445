/*
 * Makes and removes accounts and edits their groups by running the host's own tools, and turns a
 * command line into such steps. LxUserCommand splits the line and has the account made first; then
 * each option goes through ReadOption and Apply to EditGroup or SetUserPrivilege. Before a tool
 * runs, the user or group database is asked what is there, so a request that is already met gives
 * 0 and runs nothing.
 */
#include "setup/accounts.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <vector>

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/prompt.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/service/account_password.h"
#include "platform/service/host_tools.h"
#include "platform/service/system_services.h"

namespace setup {

using platform::EqualNoCase;
using platform::RunTool;

namespace {

// These are the numbers that Windows has for the same errors.
constexpr Error kErrorNoSuchPrivilege = 1313;
constexpr Error kErrorNoSuchUser = 1317;
constexpr Error kErrorNoSuchGroup = 1319;

struct GroupName {
    const char* keyword;
    const char* group;
    const char* here;  // of this system; empty where there is none
};
// Searched twice: Apply goes from keyword to group, and EditGroup from group to the name here. So
// "Users" stays "users", while "Rep" becomes "Replicators" and then an empty name, which ends in
// kErrorNoSuchGroup.
constexpr GroupName kGroups[] = {
    {"Admin", "Administrators", platform::kAdministratorsGroup},
    {"Power", "Power Users", platform::kServiceAccount},
    {"Backup", "Backup Operators", "backup"},
    {"Rep", "Replicators", ""},
    {"Users", "Users", "users"},
    {"Guests", "Guests", "nogroup"},
};

constexpr char kUsage[] =
    "LxUserCommand /A|M|R user [/G:groups|/-G:groups] [/P:privileges|/-P:privileges]\n\n"
    "Commands:\n"
    "/A -- Add User\n"
    "/M -- Modify User\n\n"
    "/R -- Remove User\n\n"
    "/G:<group names> -- Add user to groups specified. Command = /A|M\n"
    "/-G:<group names> -- Remove user from groups specified. Command = /M\n"
    "<group names> -- separated by commas, no spaces  ie. group1,group2,group3...\n"
    "Use the following string constants for group names:\n"
    "\tAdmin  : for the Administrators group\n"
    "\tPower  : for the Power Users group\n"
    "\tBackup : for the Backup Operators group\n"
    "\tRep    : for the Replicators group\n"
    "\tUsers  : for the Users group\n\n"
    "/P:<privilege names> -- Add user privileges. Command = /A|M\n"
    "/-P:<privilege names> -- Add/remove user privileges. Command = /M\n"
    "Privilege Names must be defined in winnt.h\n"
    "Exception: SeServiceLogonRight\n"
    "<privilege names> -- separated by commas, no spaces  ie. priv1,priv2,priv3...\n\n";

// A lookup that fails gives null as well, and so counts as a missing user.
bool HasUser(const std::string& user) {
    return getpwnam(user.c_str()) != nullptr;
}

// One that others can read or could have written does not count.
std::string Password() {
    const platform::OwnedFd file = platform::OpenRootFile(platform::AccountPasswordFile(), O_RDONLY);
    struct stat about;
    // Asks the open descriptor and not the path, so that the file checked is the very one that is
    // read.
    if (!file || fstat(*file, &about) || !S_ISREG(about.st_mode)) return {};
    // 0077 covers all rights of group and others: 0600 passes, 0640 does not. An empty result
    // means that there is no password.
    if (platform::IsRootShared() && (about.st_uid != 0 || (about.st_mode & 0077))) return {};
    char text[256];
    const ssize_t size = read(*file, text, sizeof text);
    // A failed read gives -1, taken here as no text. Without a line end, find gives npos and the
    // whole text is the password, up to the 256 bytes of the buffer.
    const std::string_view read(text, static_cast<size_t>(std::max<ssize_t>(size, 0)));
    return std::string(read.substr(0, read.find('\n')));
}

// Whatever code the tool ends with, the caller gets the same error.
Error Ran(const std::vector<std::string>& command, const std::string& input = {}) {
    return RunTool(command, input) == 0 ? 0 : platform::kErrorAccessDenied;
}

// "/G:Admin,Users" and "/-G:Admin": what it is for, whether it removes, and its items.
struct Option {
    char kind = 0;
    bool removes = false;
    std::vector<std::string_view> items;
};

// The word must start with a slash, which is dropped unseen. "/-G:Admin,Users" gives removes, kind
// 'G' and two items; without the colon, kind stays 0 and Apply does nothing. The items point into
// the command line, which must outlive them.
Option ReadOption(std::string_view word) {
    Option option;
    word.remove_prefix(1);
    option.removes = word.starts_with('-');
    if (option.removes) word.remove_prefix(1);
    if (word.size() < 2 || word[1] != ':') return option;
    option.kind = platform::UpperChar(word[0]);
    option.items = platform::Split(word.substr(2), ", \t");
    return option;
}

// Tries all items even after a failure, and gives the first error. A group keyword that is not in
// the table is passed over without one.
Error Apply(const Option& option, const std::string& user) {
    Error first = 0;
    for (const std::string_view item : option.items) {
        Error error = 0;
        if (option.kind == 'P') error = SetUserPrivilege(user, item, option.removes);
        if (option.kind == 'G')
            for (const GroupName& name : kGroups)
                if (EqualNoCase(item, name.keyword)) error = EditGroup(name.group, user, option.removes);
        if (!first) first = error;
    }
    return first;
}

int Refuse(const char* text, platform::PromptIcon icon = platform::PromptIcon::Information) {
    platform::Ask({text, "LxUserCommand", icon});
    return -1;
}

}  // namespace

Error AddUser(const std::string& user, const std::string& comment) {
    if (HasUser(user)) return 0;
    // The "--" ends the options, so a name that starts with a dash is still taken as a name.
    if (Error error = Ran({"useradd", "--create-home", "--comment", comment, "--", user})) return error;
    const std::string password = Password();
    // The password goes in as input, since other users could see it among the arguments. Without
    // one this step is left out and still counts as done.
    const Error error = password.empty() ? 0 : Ran({"chpasswd"}, user + ":" + password + "\n");
    if (error) std::ignore = Ran({"userdel", "--remove", "--", user});  // or the next try found it made
    return error;
}

Error RemoveUser(const std::string& user) {
    // Without "--remove" the home folder stays, unlike where AddUser takes back its own work.
    return HasUser(user) ? Ran({"userdel", "--", user}) : 0;
}

Error EditGroup(std::string_view group, const std::string& user, bool remove) {
    std::string here(group);
    // A name that is not in the table is taken as a group of this system.
    for (const GroupName& name : kGroups)
        if (EqualNoCase(group, name.group)) here = name.here;
    const struct group* found = here.empty() ? nullptr : getgrnam(here.c_str());
    if (!found) return kErrorNoSuchGroup;
    bool isMember = false;
    // Lists only those entered in the group itself, not users who have it as their primary group.
    for (char** member = found->gr_mem; *member; ++member) isMember |= user == *member;
    // Adding a member (true, false) or removing a stranger (false, true) differs, and nothing is
    // left to do.
    if (isMember != remove) return 0;
    return Ran({"gpasswd", remove ? "--delete" : "--add", user, here});
}

// Nothing is stored: adding the one right succeeds because it is held already, and taking it away
// is refused.
Error SetUserPrivilege(const std::string& account, std::string_view right, bool remove, bool removeAll) {
    if (!HasUser(account)) return kErrorNoSuchUser;
    return !remove && !removeAll && EqualNoCase(right, "SeServiceLogonRight") ? 0 : kErrorNoSuchPrivilege;
}

int LxUserCommand(std::string_view commandLine) {
    std::vector<std::string_view> words = platform::Split(commandLine, " \t");
    // Words after the fourth are ignored, which leaves room for two options.
    if (words.size() > 4) words.resize(4);
    if (words.empty() || EqualNoCase(words[0], "/?") || EqualNoCase(words[0], "/HELP")) return Refuse(kUsage);
    const char command = words[0].size() == 2 && words[0][0] == '/' ? platform::UpperChar(words[0][1]) : 0;
    // The zero must be tested first, because strchr would find it at the end of the text.
    if (!command || !std::strchr("AMR", command)) {
        std::printf("Bad command : %s\n", std::string(words[0]).c_str());
        return -1;
    }
    if (words.size() < 2) return -1;
    const std::string user(words[1]);
    if (command == 'M') return Refuse("This command is not supported at the present time!");
    if (command == 'R') return static_cast<int>(RemoveUser(user));

    Error error = AddUser(user);
    // Stops at the first error or at a word without a slash. An account made above stays, even if
    // an option fails.
    for (size_t i = 2; i < words.size() && !error && words[i].starts_with('/'); ++i)
        error = Apply(ReadOption(words[i]), user);
    return static_cast<int>(error);
}

}  // namespace setup
