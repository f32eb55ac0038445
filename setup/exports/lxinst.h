// What a setup program calls, as a shared library that scripts can load, too. The window and the text that is not used
// may be null; where `result` is given, it gets the answer as well.
#pragma once

#include <cstdint>

extern "C" {

int32_t IsWinNT(void* window, int32_t* result, const char* text);
int32_t IsWin95(void* window, int32_t* result, const char* text);
int32_t IsRASInstalled(void* window, int32_t* result, const char* text);              // 0, or -1 without
int32_t RunWinExec(void* window, const int32_t* showState, const char* commandLine);  // above 31 when it was started
int32_t RegisterADLL(void* window, int32_t* result, const char* path);

int32_t LxCopyRegKey(int32_t forUser, const char* base, const char* source, const char* destination);
int32_t LxCopyOldReg(void* window, int32_t* result, const char* newVersion);

int32_t LxUserCommand(void* window, int32_t* result, const char* commandLine);
int32_t AddUser(const char* user, uint32_t flags, const char* comment);
int32_t RemoveUser(const char* user);
int32_t EditGroup(const char* group, const char* user, int32_t remove);
int32_t SetUserPrivilege(const char* account, const char* right, int32_t remove, int32_t removeAll);
}
