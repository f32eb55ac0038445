/*
 * Turns error numbers into sentences for people, and errno values into the Error numbers of the
 * suite. Two constant tables hold the pairs and are searched from the front; as no key occurs
 * twice in either, the order of rows is free. What has no row still gives a result: a sentence
 * with the bare number, or a read fault. RootRefusal shows the whole path, from errno through
 * ErrorFromErrno to ErrorSentence.
 */
#include "platform/base/error.h"

#include <algorithm>
#include <cerrno>
#include <iterator>

#include "platform/base/text.h"

namespace platform {
namespace {

// Each text is a whole sentence with its full stop, since callers such as RootRefusal put it
// behind a sentence of their own. A constant added to the header needs a row here too, or people
// see only its number.
constexpr struct {
    Error error;
    const char* text;
} kTexts[] = {
    {0, "The operation succeeded."},
    {kErrorInvalidFunction, "The device does not know this function."},
    {kErrorFileNotFound, "The file was not found."},
    {kErrorPathNotFound, "The folder was not found."},
    {kErrorTooManyFiles, "Too many files are open."},
    {kErrorAccessDenied, "Access is denied."},
    {kErrorInvalidHandle, "Nothing is open under this handle."},
    {kErrorNotEnoughMemory, "There is not enough memory."},
    {kErrorBadFormat, "The file is cut off, or made for something else."},
    {kErrorInvalidData, "The data is damaged."},
    {kErrorNotSameDevice, "The folder cannot be moved to another disk."},
    {kErrorNoMoreFiles, "There are no more files."},
    {kErrorWriteProtect, "The disk is write-protected."},
    {kErrorNotReady, "The device is not ready."},
    {kErrorWriteFault, "The device could not be written to."},
    {kErrorReadFault, "The device could not be read."},
    {kErrorGeneralFailure, "The device does not work."},
    {kErrorSharingViolation, "The file is in use by another program."},
    {kErrorHandleEof, "The end of the file was reached."},
    {kErrorNoAnswer, "The folder does not answer."},
    {kErrorFileExists, "The file exists."},
    {kErrorInvalidParameter, "A parameter is not valid."},
    {kErrorBrokenPipe, "The other end of the pipe is closed."},
    {kErrorDiskFull, "There is not enough space on the disk."},
    {kErrorInvalidName, "The name is not valid."},
    {kErrorDirNotEmpty, "The folder is not empty."},
    {kErrorAlreadyExists, "A file of this name exists already."},
    {kErrorPipeBusy, "The pipe serves another program."},
    {kErrorMoreData, "More data is available."},
    {kErrorNoMoreItems, "There are no more items."},
    {kErrorOperationAborted, "The operation was cancelled."},
    {kErrorIoIncomplete, "The operation has not ended yet."},
    {kErrorIoPending, "The operation is under way."},
    {kErrorFileInvalid, "The file was replaced or removed. Open it again."},
    {kErrorDependentServicesRunning, "Other services that are running need this one."},
    {kErrorServiceAlreadyRunning, "The service is running already."},
    {kErrorServiceDoesNotExist, "The service is not installed."},
    {kErrorServiceCannotAcceptControl, "The service cannot be controlled at this time."},
    {kErrorServiceNotActive, "The service is not running."},
    {kErrorNotStartedAsService, "The program was not started by the service manager."},
    {kErrorProcessAborted, "The process ended unexpectedly."},
    {kErrorServiceDependencyFailed, "A service that this one needs did not start."},
    {kErrorServiceExists, "The service is installed already."},
    {kErrorUserMappedFile, "The file is open in another program that reads from it."},
    {kErrorConnectionRefused, "That computer takes no calls: the service does not run there, or has no key."},
    {kErrorHostUnreachable, "That computer does not answer."},
    {kErrorTimeout, "The time for the operation ran out."},
    {kRpcInvalidBinding, "There is no connection to a service."},
    {kRpcServerUnavailable, "The service is not available."},
    {kRpcCallFailed, "The call to the service failed."},
    {kRpcNoKey, "This computer has no key for calls to others."},
    {kRpcBadStubData, "The service received damaged data."},
    {kRpcOtherKey, "That computer has another key."},
};

// Several errno values share one Error, so the way back is lost: EACCES, EPERM, EISDIR and ELOOP
// all become kErrorAccessDenied. Code that must tell them apart looks at errno itself, as
// OpenLockFile does. The row for 0 keeps success a success; without it the fallback of
// ErrorFromErrno would make it a read fault.
constexpr struct {
    // An errno value, not an Error, though the ranges overlap: on Linux 13 is EACCES here, while
    // as an Error it is kErrorInvalidData. An int converts to Error silently, so the compiler does
    // not catch a mix-up.
    int number;
    Error error;
} kErrors[] = {
    {0, 0},
    {ENOENT, kErrorFileNotFound},
    {ENOTDIR, kErrorPathNotFound},
    {EACCES, kErrorAccessDenied},
    {EPERM, kErrorAccessDenied},
    {EISDIR, kErrorAccessDenied},
    {ELOOP, kErrorAccessDenied},  // a link that is not to be followed
    {EXDEV, kErrorNotSameDevice},
    {EROFS, kErrorWriteProtect},
    {EBADF, kErrorInvalidHandle},
    {ENOMEM, kErrorNotEnoughMemory},
    {EMFILE, kErrorTooManyFiles},
    {ENFILE, kErrorTooManyFiles},
    {EEXIST, kErrorAlreadyExists},
    {ENOTEMPTY, kErrorDirNotEmpty},
    {ENOSPC, kErrorDiskFull},
    {EDQUOT, kErrorDiskFull},
    {EFBIG, kErrorDiskFull},
    {EINVAL, kErrorInvalidParameter},
    {ENAMETOOLONG, kErrorInvalidName},
    {EAGAIN, kErrorSharingViolation},
    {EBUSY, kErrorSharingViolation},
    {ETXTBSY, kErrorSharingViolation},
    {ENXIO, kErrorNotReady},
    {ENODEV, kErrorNotReady},
    {EPIPE, kErrorBrokenPipe},
    {ECONNRESET, kErrorBrokenPipe},
    {ETIMEDOUT, kErrorTimeout},
    {ECANCELED, kErrorOperationAborted},
};

}  // namespace

// The projection compares the number of each row alone. 5 gives "Access is denied."; 9 has no row
// and gives "Error 9."
std::string ErrorSentence(Error error) {
    const auto known = std::ranges::find(kTexts, error, [](const auto& one) { return one.error; });
    return known == std::end(kTexts) ? Format("Error %u.", uint32_t{error}) : known->text;
}

// The line end comes after the fallback sentence as well, so a caller can append further text
// without looking at what it got.
std::string ErrorText(Error error) {
    return ErrorSentence(error) + "\n";
}

// ENOSPC gives kErrorDiskFull, for example. An errno without a row, such as EIO, becomes
// kErrorReadFault whatever the failed call was doing, so a failure is not taken for success. Pass
// errno before another call can change it.
Error ErrorFromErrno(int number) {
    const auto known = std::ranges::find(kErrors, number, [](const auto& one) { return one.number; });
    return known == std::end(kErrors) ? kErrorReadFault : known->error;
}

// Both numbers are needed because ErrorFromErrno gives the first for ENOENT and the second for
// ENOTDIR, where a part of the path is no folder.
bool IsMissing(Error error) {
    return error == kErrorFileNotFound || error == kErrorPathNotFound;
}

}  // namespace platform
