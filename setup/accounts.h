// Accounts of the computer for those who run and operate signs, by the names under which setup programs know them.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/error.h"

namespace setup {

using platform::Error;

// One that exists already counts as made. The password is the first line of AccountPasswordFile(); without it nobody
// can log on with the account. Where the system refuses the password there is no account.
Error AddUser(const std::string& user, const std::string& comment = {});
Error RemoveUser(const std::string& user);  // one that is missing counts as removed

// "Administrators", "Backup Operators" and the like lead to the groups of this system that may do the same.
Error EditGroup(std::string_view group, const std::string& user, bool remove);

// Every account of this system may run services, so "SeServiceLogonRight" can be added and nothing else.
Error SetUserPrivilege(const std::string& account, std::string_view right, bool remove, bool removeAll = false);

// "/A North /G:Admin,Users /P:SeServiceLogonRight" adds a user; "/?" tells all. 0, an error, or -1 for a line that
// nothing was done for.
int LxUserCommand(std::string_view commandLine);

}  // namespace setup
