/*
 * Gives setup programs plain C functions and hands each call on to the function of the same name
 * in namespace setup. On the way, texts that may be null become empty, numbers become flags, and
 * errors become int32_t. The "setup::" is needed, since without it a function here would find
 * itself.
 */
#include "setup/exports/lxinst.h"

#include "setup/accounts.h"
#include "setup/host.h"
#include "setup/old_settings.h"

namespace {

// A string made from a null pointer would be undefined behaviour.
const char* Given(const char* text) {
    return text ? text : "";
}

int32_t Tell(int32_t* result, int32_t answer) {
    if (result) *result = answer;
    return answer;
}

}  // namespace

int32_t IsWinNT(void*, int32_t* result, const char*) {
    return Tell(result, setup::IsWinNT());
}

int32_t IsWin95(void*, int32_t* result, const char*) {
    return Tell(result, setup::IsWin95());
}

// Turned round against its neighbours: 0 means yes. `result` is not written.
int32_t IsRASInstalled(void*, int32_t*, const char*) {
    return setup::IsRASInstalled() ? 0 : -1;
}

int32_t RunWinExec(void*, const int32_t*, const char* commandLine) {
    // As with WinExec of Windows, callers only test for more than 31; 2 is its code for a missing
    // file.
    constexpr int32_t kStarted = 33, kNotFound = 2;
    return setup::RunWinExec(Given(commandLine)) ? kStarted : kNotFound;
}

int32_t RegisterADLL(void*, int32_t* result, const char* path) {
    return Tell(result, setup::RegisterADLL(Given(path)));
}

int32_t LxCopyRegKey(int32_t forUser, const char* base, const char* source, const char* destination) {
    return setup::LxCopyRegKey(forUser ? platform::Hive::User : platform::Hive::Machine, Given(base), Given(source),
                               Given(destination));
}

int32_t LxCopyOldReg(void*, int32_t* result, const char* newVersion) {
    return Tell(result, setup::LxCopyOldReg(Given(newVersion)));
}

int32_t LxUserCommand(void*, int32_t* result, const char* commandLine) {
    // `result` gets 0 however the command ends; the outcome is in the return value.
    if (result) *result = 0;
    return setup::LxUserCommand(Given(commandLine));
}

// The flags are not used.
int32_t AddUser(const char* user, uint32_t, const char* comment) {
    return static_cast<int32_t>(setup::AddUser(Given(user), Given(comment)));
}

int32_t RemoveUser(const char* user) {
    return static_cast<int32_t>(setup::RemoveUser(Given(user)));
}

int32_t EditGroup(const char* group, const char* user, int32_t remove) {
    return static_cast<int32_t>(setup::EditGroup(Given(group), Given(user), remove));
}

int32_t SetUserPrivilege(const char* account, const char* right, int32_t remove, int32_t removeAll) {
    return static_cast<int32_t>(setup::SetUserPrivilege(Given(account), Given(right), remove, removeAll));
}
