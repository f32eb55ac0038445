// Error numbers as files, calls and messages of the suite carry them, and their texts.
#pragma once

#include <cstdint>
#include <string>
#include <tuple>
#include <type_traits>

namespace platform {

// 0 is success: if (Error error = file.Open(…)) return error;
// Nobody drops one by accident. Where it is of no use to anybody: std::ignore = file.Flush();
class [[nodiscard]] Error {
public:
    constexpr Error(uint32_t number = 0) : m_number(number) {}

    template <class T>
    requires std::is_arithmetic_v<T>
    constexpr explicit(!std::is_same_v<T, uint32_t>) operator T() const { return static_cast<T>(m_number); }

    friend constexpr bool operator==(Error, Error) = default;

    template <class T>
    requires std::is_arithmetic_v<T>
    friend constexpr bool operator==(Error error, T number) { return error.m_number == static_cast<uint32_t>(number); }

private:
    uint32_t m_number;
};

inline constexpr Error kErrorInvalidFunction = 1;
inline constexpr Error kErrorFileNotFound = 2;
inline constexpr Error kErrorPathNotFound = 3;
inline constexpr Error kErrorTooManyFiles = 4;
inline constexpr Error kErrorAccessDenied = 5;
inline constexpr Error kErrorInvalidHandle = 6;
inline constexpr Error kErrorNotEnoughMemory = 8;
inline constexpr Error kErrorBadFormat = 11;
inline constexpr Error kErrorInvalidData = 13;
inline constexpr Error kErrorNotSameDevice = 17;
inline constexpr Error kErrorNoMoreFiles = 18;
inline constexpr Error kErrorWriteProtect = 19;
inline constexpr Error kErrorNotReady = 21;
inline constexpr Error kErrorWriteFault = 29;
inline constexpr Error kErrorReadFault = 30;
inline constexpr Error kErrorGeneralFailure = 31;  // of a device
inline constexpr Error kErrorSharingViolation = 32;
inline constexpr Error kErrorHandleEof = 38;
inline constexpr Error kErrorNoAnswer = 51;  // of a folder, which may lie on another computer
inline constexpr Error kErrorFileExists = 80;
inline constexpr Error kErrorInvalidParameter = 87;
inline constexpr Error kErrorBrokenPipe = 109;
inline constexpr Error kErrorDiskFull = 112;
inline constexpr Error kErrorInvalidName = 123;
inline constexpr Error kErrorDirNotEmpty = 145;
inline constexpr Error kErrorAlreadyExists = 183;
inline constexpr Error kErrorPipeBusy = 231;
inline constexpr Error kErrorMoreData = 234;
inline constexpr Error kErrorNoMoreItems = 259;
inline constexpr Error kErrorOperationAborted = 995;
inline constexpr Error kErrorIoIncomplete = 996;
inline constexpr Error kErrorIoPending = 997;
inline constexpr Error kErrorFileInvalid = 1006;  // another one is in the place of the open file
inline constexpr Error kErrorDependentServicesRunning = 1051;
inline constexpr Error kErrorServiceAlreadyRunning = 1056;
inline constexpr Error kErrorServiceDoesNotExist = 1060;
inline constexpr Error kErrorServiceCannotAcceptControl = 1061;
inline constexpr Error kErrorServiceNotActive = 1062;
inline constexpr Error kErrorNotStartedAsService = 1063;
inline constexpr Error kErrorProcessAborted = 1067;
inline constexpr Error kErrorServiceDependencyFailed = 1068;
inline constexpr Error kErrorServiceExists = 1073;
inline constexpr Error kErrorUserMappedFile = 1224;  // the file is mapped by another process
inline constexpr Error kErrorConnectionRefused = 1225;
inline constexpr Error kErrorHostUnreachable = 1232;
inline constexpr Error kErrorTimeout = 1460;
inline constexpr Error kRpcInvalidBinding = 1702;
inline constexpr Error kRpcServerUnavailable = 1722;
inline constexpr Error kRpcCallFailed = 1726;
inline constexpr Error kRpcNoKey = 1749;  // here, for calls to other machines
inline constexpr Error kRpcBadStubData = 1783;
inline constexpr Error kRpcOtherKey = 1825;  // on the other machine

// The system's text for the number: "Access is denied."
std::string ErrorSentence(Error error);
std::string ErrorText(Error error);  // with a line end, for sentences that follow

Error ErrorFromErrno(int number);

// Whether there is no such file or folder. With any other error nobody can tell.
bool IsMissing(Error error);

}  // namespace platform
