#include "libs/mirror/disk_side.h"

#include <algorithm>
#include <array>

#include <sys/stat.h>

#include "platform/base/text.h"
#include "platform/files/disk_kind.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/settings.h"

namespace mirror {

namespace {

const std::string kMounts = std::string(platform::kProductKey) + "\\LxMirror\\Mounts";

bool IsMountNow(const std::string& folder) {
    const auto native = platform::NativePath(folder);
    return native && platform::IsMountPoint(*native);
}

bool IsEmpty(const std::string& folder) {
    std::vector<platform::FileInfo> entries;
    return platform::ReadFolder(folder, entries) == 0 &&
           std::ranges::all_of(entries, [](const auto& entry) { return entry.name == kFolderOfDisks; });
}

}  // namespace

DiskSide::DiskSide(std::string folder, const char* name, bool hasSubfolders)
    : m_folder(std::move(folder)), m_name(name), m_hasSubfolders(hasSubfolders) {
    Watch();
}

std::string DiskSide::Invalid(platform::Error error) const {
    const std::string why =
        error == platform::kErrorNotReady ? "Its disk or share is not mounted." : platform::ErrorText(error);
    return platform::Format("Invalid %s  ( Error Code:%d )\n%s   %s", m_name, static_cast<int>(error), m_folder.c_str(),
                            std::string(platform::Trim(why)).c_str());
}

void DiskSide::RecallMount() {
    m_isMount = platform::ReadNumber(platform::Hive::User, kMounts, m_folder).value_or(0) != 0;
}

std::string DiskSide::TakeUp(const SignIn& signIn) {
    if (m_folder.starts_with("\\\\")) {
        const SignIn ask = [&](const std::string& server, const std::string& refused) {
            auto account = m_isRefused ? std::nullopt : signIn(server, refused);
            m_isRefused = !account;
            return account;
        };
        if (const std::string why = Connect(m_folder, signIn ? ask : SignIn()); !why.empty())
            return "Could not open network connection\n" + m_folder + "   " + why;
    }
    std::vector<platform::FileInfo> entries;
    if (const platform::Error error = platform::ReadFolder(m_folder, entries)) return Invalid(error);
    const bool isMount = IsMountNow(m_folder);
    if (m_isMount && !isMount) return Invalid(platform::kErrorNotReady);

    RecallMount();
    if (isMount != m_isMount)
        std::ignore =
            platform::WriteSettings(platform::Hive::User, kMounts,
                                    std::array{platform::Setting::Number(m_folder, isMount)}, platform::OnDisk::Now);
    m_isMount = isMount;
    m_isShare = platform::DiskKindOf(*platform::NativePath(m_folder)) != platform::DiskKind::Own;
    m_isBlank = IsEmpty(m_folder);
    m_isAway = false;
    Watch();
    return {};
}

// Some shares seem to be there for ever, but cannot tell what lies in them while they are away.
bool DiskSide::IsThere() const {
    const auto native = platform::NativePath(m_folder);
    struct stat status;
    if (m_isAway || !native || stat(native->c_str(), &status) != 0 || !S_ISDIR(status.st_mode)) return false;
    if (m_isShare && stat((*native / "\u2192").c_str(), &status) != 0 && errno != ENOENT) return false;
    return platform::IsMountPoint(*native) == m_isMount;
}

bool DiskSide::IsBlank() {
    return m_isBlank = m_isBlank && IsEmpty(m_folder);
}

void DiskSide::Watch() {
    m_watch.emplace(platform::NativePath(m_folder).value_or(std::filesystem::path()), m_hasSubfolders, true);
}

DiskSide::Changes DiskSide::TakeChanges() {
    const auto told = m_watch->Changes();
    const auto native = platform::NativePath(m_folder);
    m_watch->Arm();
    Changes changes;
    changes.isAll = !told || !native;
    if (changes.isAll) return changes;
    const std::filesystem::path folder = *native / "";
    for (const std::filesystem::path& change : *told) {
        std::string name;
        for (const auto& part : change.lexically_relative(*native))
            name += (name.empty() ? "" : "\\") + platform::FromUtf8(part.native());
        const bool isStored = platform::ToUtf8(name).size() == change.native().size() - folder.native().size();
        if (isStored)
            changes.names.insert(std::move(name));
        else if (platform::HasForeignName(change))
            changes.foreign.insert(std::move(name));
    }
    return changes;
}

}  // namespace mirror
