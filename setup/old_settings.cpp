/*
 * Copies settings from the key of one version to that of another. LxCopyRegKey builds both paths
 * and turns the store's error into a CopyResult, by which LxCopyOldReg decides whether to try the
 * next older version.
 */
#include "setup/old_settings.h"

#include "platform/base/text.h"

namespace setup {

using platform::Hive;

namespace {

constexpr char kSuite[] = "Software\\Tavrion\\Orvid";

}  // namespace

CopyResult LxCopyRegKey(Hive hive, std::string_view base, std::string_view source, std::string_view destination) {
    if (source.empty() || destination.empty()) return kBadArguments;
    const std::string above = base.empty() ? std::string() : std::string(base) + '\\';
    // Any error but a missing source is put down to the destination.
    switch (uint32_t{platform::CopySettings(hive, above + std::string(source), above + std::string(destination))}) {
        case 0:
            return kCopied;
        case platform::kErrorFileNotFound:
            return kNoSource;
        default:
            return kNoDestination;
    }
}

CopyResult LxCopyOldReg(std::string_view newVersion) {
    CopyResult result = kNoSource;
    // Tries V4.0 down to V1.0. An existing destination ends the search too, since no older version
    // could be copied there either.
    for (int version = 4; version >= 1 && result == kNoSource; --version) {
        const std::string old = platform::Format("V%x.0", version);
        result = LxCopyRegKey(Hive::Machine, kSuite, old, newVersion);
        // Its result is dropped: a user may have no settings.
        if (result == kCopied) LxCopyRegKey(Hive::User, kSuite, old, newVersion);
    }
    return result;
}

}  // namespace setup
