#include "services/remote/site_files.h"

#include <vector>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/copy_while.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/clock.h"

namespace remoteservice {

namespace {

using platform::Join;

constexpr std::string_view kSignEnd = ".Sign", kLibraryEnd = ".Lib";

std::vector<std::string> Names(const std::string& pattern, bool folders) {
    std::vector<std::string> names;
    CLxFiles::FindFiles(names, pattern, folders);
    return names;
}

std::string WithoutEnd(const std::string& name, std::string_view end) {
    return name.substr(0, name.size() - end.size());
}

// Shares of other sites may keep whole seconds only.
bool IsOlder(const platform::FileInfo& theirs, const platform::FileInfo& ours) {
    const bool isWhole = theirs.writeTime % platform::kTicksPerSecond == 0;
    return theirs.writeTime < ours.writeTime - (isWhole ? ours.writeTime % platform::kTicksPerSecond : 0);
}

}  // namespace

// The first of each ending counts, and what stands between it and the "\" before it.
UpdatePath ParseUpdatePath(std::string_view path) {
    const std::string capitals = platform::Upper(path);
    struct Part {
        size_t start = std::string::npos, end = std::string::npos;
        explicit operator bool() const { return start != std::string::npos; }
    };
    const auto find = [&](std::string_view ending) {
        const size_t end = capitals.find(ending);
        const size_t separator = end == capitals.npos ? end : capitals.rfind('\\', end);
        return separator == capitals.npos ? Part() : Part{separator + 1, end};
    };
    const auto cut = [](const auto& from, const Part& part) {
        return part ? std::string(from.substr(part.start, part.end - part.start)) : std::string();
    };

    UpdatePath parts;
    const Part sign = find(".SIGN");
    if (!sign) {
        if (capitals.find(".SIGN") == capitals.npos) parts.share = path;
        return parts;
    }
    parts.share = path.substr(0, sign.start - 1);
    parts.sign = cut(capitals, sign);
    if (parts.share.empty() || parts.sign.empty()) return {parts.share, {}, {}, {}};
    parts.library = cut(path, find(".LIB"));
    if (parts.library.empty()) return parts;
    for (const char* ending : {".SQX", ".SDX"}) {
        const Part file = find(ending);
        if (!file) continue;
        parts.file = cut(path, file) + ending;
        break;
    }
    return parts;
}

std::string SitePath(std::string_view root, const UpdatePath& path) {
    std::string place(root);
    if (!path.sign.empty()) place = Join(place, path.sign + std::string(kSignEnd));
    if (!path.library.empty()) place = Join(place, path.library + std::string(kLibraryEnd));
    if (!path.file.empty()) place = Join(place, path.file);
    return place;
}

void Failures::Add(std::string_view what, platform::Error error) {
    Add(std::string(what) + ": " + std::string(platform::Trim(platform::ErrorText(error))));
}

void SiteFiles::SendItem(std::string_view source, std::string_view root, std::string_view option) {
    platform::FileInfo info;
    if (const platform::Error error = platform::GetInfo(source, info)) return m_failures.Add(source, error);
    const UpdatePath from = ParseUpdatePath(source);
    const bool always = option == "ALWAYS";
    if (!from.file.empty()) {
        if (EnsureLibraryFolder(from, root)) CopyUpdateFile(std::string(source), SitePath(root, from), always);
    } else if (!from.library.empty()) {
        CopyLibrary(from, source, root, always);
    } else if (!from.sign.empty()) {
        CopySign(from, source, root, always);
    } else {
        CopyShare(from, root, always);
    }
}

// Scripts lie beside the signs.
void SiteFiles::CopyShare(const UpdatePath& from, std::string_view root, bool always) {
    for (const std::string& name : Names(Join(from.share, "*.Sign"), true))
        CopySign({from.share, WithoutEnd(name, kSignEnd), {}, {}}, Join(from.share, name), root, always);
    for (const std::string& name : Names(Join(from.share, "*.SCX"), false))
        CopyUpdateFile(Join(from.share, name), Join(root, name), always);
}

void SiteFiles::CopySign(const UpdatePath& from, std::string_view folder, std::string_view root, bool always) {
    for (const std::string& name : Names(Join(folder, "*.Lib"), true))
        CopyLibrary({from.share, from.sign, WithoutEnd(name, kLibraryEnd), {}}, Join(folder, name), root, always);
}

void SiteFiles::CopyLibrary(const UpdatePath& from, std::string_view folder, std::string_view root, bool always) {
    if (!EnsureLibraryFolder(from, root)) return;
    for (const std::string& name : Names(Join(folder, "*"), false))
        CopyUpdateFile(Join(folder, name), Join(SitePath(root, from), name), always);
}

bool SiteFiles::EnsureLibraryFolder(const UpdatePath& path, std::string_view root) {
    if (m_isStopped) return false;
    for (const UpdatePath& folder : {UpdatePath{{}, path.sign, {}, {}}, UpdatePath{{}, path.sign, path.library, {}}}) {
        const std::string place = SitePath(root, folder);
        if (platform::Exists(place)) continue;
        if (const platform::Error error = platform::MakeFolder(place)) {
            m_failures.Add(place, error);
            return false;
        }
    }
    return true;
}

void SiteFiles::CopyUpdateFile(const std::string& source, const std::string& destination, bool always) {
    if (m_isStopped) return;
    platform::FileInfo ours, theirs;
    platform::Error error = m_carry(0) ? platform::GetInfo(source, ours) : platform::kErrorOperationAborted;
    if (error == 0) {
        const bool isMissing = platform::GetInfo(destination, theirs) != 0;
        if (!always && !isMissing && !IsOlder(theirs, ours)) return;
        error = platform::CopyWhile(source, destination, m_carry);
    }
    m_isStopped = error == platform::kErrorOperationAborted;
    if (error) m_failures.Add(source, error);
}

}  // namespace remoteservice
