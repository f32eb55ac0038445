#include "platform/base/error.h"

#include <cerrno>

#include "platform/base/text.h"

namespace platform {
namespace {

const char* KnownText(Error error) {
    switch (uint32_t{error}) {
        case 0:
            return "The operation succeeded.";
        case kErrorInvalidFunction:
            return "The device does not know this function.";
        case kErrorFileNotFound:
            return "The file was not found.";
        case kErrorPathNotFound:
            return "The folder was not found.";
        case kErrorTooManyFiles:
            return "Too many files are open.";
        case kErrorAccessDenied:
            return "Access is denied.";
        case kErrorInvalidHandle:
            return "Nothing is open under this handle.";
        case kErrorNotEnoughMemory:
            return "There is not enough memory.";
        case kErrorBadFormat:
            return "The file is cut off, or made for something else.";
        case kErrorInvalidData:
            return "The data is damaged.";
        case kErrorNotSameDevice:
            return "The folder cannot be moved to another disk.";
        case kErrorNoMoreFiles:
            return "There are no more files.";
        case kErrorWriteProtect:
            return "The disk is write-protected.";
        case kErrorNotReady:
            return "The device is not ready.";
        case kErrorWriteFault:
            return "The device could not be written to.";
        case kErrorReadFault:
            return "The device could not be read.";
        case kErrorGeneralFailure:
            return "The device does not work.";
        case kErrorSharingViolation:
            return "The file is in use by another program.";
        case kErrorHandleEof:
            return "The end of the file was reached.";
        case kErrorNoAnswer:
            return "The folder does not answer.";
        case kErrorFileExists:
            return "The file exists.";
        case kErrorInvalidParameter:
            return "A parameter is not valid.";
        case kErrorBrokenPipe:
            return "The other end of the pipe is closed.";
        case kErrorDiskFull:
            return "There is not enough space on the disk.";
        case kErrorInvalidName:
            return "The name is not valid.";
        case kErrorDirNotEmpty:
            return "The folder is not empty.";
        case kErrorAlreadyExists:
            return "A file of this name exists already.";
        case kErrorPipeBusy:
            return "The pipe serves another program.";
        case kErrorMoreData:
            return "More data is available.";
        case kErrorNoMoreItems:
            return "There are no more items.";
        case kErrorOperationAborted:
            return "The operation was cancelled.";
        case kErrorIoIncomplete:
            return "The operation has not ended yet.";
        case kErrorIoPending:
            return "The operation is under way.";
        case kErrorDependentServicesRunning:
            return "Other services that are running need this one.";
        case kErrorServiceAlreadyRunning:
            return "The service is running already.";
        case kErrorServiceDoesNotExist:
            return "The service is not installed.";
        case kErrorServiceCannotAcceptControl:
            return "The service cannot be controlled at this time.";
        case kErrorServiceNotActive:
            return "The service is not running.";
        case kErrorNotStartedAsService:
            return "The program was not started by the service manager.";
        case kErrorProcessAborted:
            return "The process ended unexpectedly.";
        case kErrorServiceDependencyFailed:
            return "A service that this one needs did not start.";
        case kErrorServiceExists:
            return "The service is installed already.";
        case kErrorUserMappedFile:
            return "The file is open in another program that reads from it.";
        case kErrorConnectionRefused:
            return "That computer takes no calls: the service does not run there, or has no key.";
        case kErrorHostUnreachable:
            return "That computer does not answer.";
        case kErrorTimeout:
            return "The time for the operation ran out.";
        case kRpcInvalidBinding:
            return "There is no connection to a service.";
        case kRpcServerUnavailable:
            return "The service is not available.";
        case kRpcCallFailed:
            return "The call to the service failed.";
        case kRpcNoKey:
            return "This computer has no key for calls to others.";
        case kRpcBadStubData:
            return "The service received damaged data.";
        case kRpcOtherKey:
            return "That computer has another key.";
        default:
            return nullptr;
    }
}

}  // namespace

std::string ErrorText(Error error) {
    const char* text = KnownText(error);
    return text ? std::string(text) + "\n" : Format("Error %u.\n", uint32_t{error});
}

Error ErrorFromErrno(int number) {
    switch (number) {
        case 0:
            return 0;
        case ENOENT:
            return kErrorFileNotFound;
        case ENOTDIR:
            return kErrorPathNotFound;
        case EACCES:
        case EPERM:
        case EISDIR:
        case ELOOP:  // a link that is not to be followed
            return kErrorAccessDenied;
        case EXDEV:
            return kErrorNotSameDevice;
        case EROFS:
            return kErrorWriteProtect;
        case EBADF:
            return kErrorInvalidHandle;
        case ENOMEM:
            return kErrorNotEnoughMemory;
        case EMFILE:
        case ENFILE:
            return kErrorTooManyFiles;
        case EEXIST:
            return kErrorAlreadyExists;
        case ENOTEMPTY:
            return kErrorDirNotEmpty;
        case ENOSPC:
        case EDQUOT:
        case EFBIG:
            return kErrorDiskFull;
        case EINVAL:
            return kErrorInvalidParameter;
        case ENAMETOOLONG:
            return kErrorInvalidName;
        case EAGAIN:
        case EBUSY:
        case ETXTBSY:
            return kErrorSharingViolation;
        case ENXIO:
        case ENODEV:
            return kErrorNotReady;
        case EPIPE:
        case ECONNRESET:
            return kErrorBrokenPipe;
        case ETIMEDOUT:
            return kErrorTimeout;
        case ECANCELED:
            return kErrorOperationAborted;
        default:
            return kErrorReadFault;
    }
}

}  // namespace platform
