/*
 * Tells where the password for new accounts is kept and moves a former one out of the root. The
 * move reads the old file, writes it to the secrets folder if it counts, and only then removes it,
 * so that a failure to write leaves the old one in place.
 */
#include "platform/service/account_password.h"

#include <algorithm>
#include <cerrno>
#include <string>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/files/native.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

constexpr char kPasswordName[] = "account-password";
constexpr char kSecretsFolder[] = "/etc/orvid";

// One that operators could have written does not count.
std::string ReadFormerPassword(const fs::path& file, uid_t services) {
    const OwnedFd opened = OpenRootFile(file, O_RDONLY);
    struct stat about;
    if (!opened || fstat(*opened, &about) || !S_ISREG(about.st_mode)) return {};
    // In a shared root, the file must belong to root or the services and give no rights to group
    // or others: 0600 passes, 0640 does not.
    if (IsRootShared() && ((about.st_mode & 0077) || (about.st_uid != 0 && about.st_uid != services))) return {};
    char text[256];
    const ssize_t size = read(*opened, text, sizeof text);
    // A failed read gives -1, which becomes an empty text and so no password.
    return {text, static_cast<size_t>(std::max<ssize_t>(size, 0))};
}

}  // namespace

fs::path AccountPasswordFile() {
    return (IsRootShared() ? fs::path(kSecretsFolder) : RootFolder()) / kPasswordName;
}

Error TakeOutAccountPassword(uid_t services) {
    const fs::path former = RootFolder() / kPasswordName, file = fs::path(kSecretsFolder) / kPasswordName;
    std::error_code error;
    if (const std::string password = ReadFormerPassword(former, services); !password.empty()) {
        fs::create_directories(kSecretsFolder, error);
        // O_EXCL lets a password that is already there win: EEXIST is no failure, and the former
        // file still goes.
        const OwnedFd kept(open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        if (!kept && errno != EEXIST) return ErrorFromErrno(errno);
        if (kept)
            if (Error failure = WriteAll(*kept, password.data(), password.size())) return failure;
    }
    // Also removes one that did not count. A missing file is no error here, and the call resets
    // what create_directories left in `error`.
    fs::remove(former, error);
    return error ? ErrorFromErrno(error.value()) : 0;
}

}  // namespace platform
