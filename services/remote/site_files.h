// Brings the folders of another site up to date: single files, libraries, the libraries of a sign, or all signs of a
// folder. Both sides are laid out alike,
//
//     C:\Orvid\Data \ 16x80.Mono1.I.Sign \ Default.Lib \ Intro.SQX
//
// and the other one gets the folders that it lacks.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/files/file.h"

namespace remoteservice {

// The names are without the ends of their folders, but for the file's, which is what lies below the others. What a path
// lacks is empty.
struct UpdatePath {
    std::string share = {};
    std::string sign = {};
    std::string library = {};
    std::string file = {};
};
UpdatePath ParseUpdatePath(std::string_view path);

// Where that lies below the data folder of the other site.
std::string SitePath(std::string_view root, const UpdatePath& path);

// What could not be done, for people to read: how much, and the first of it.
struct Failures {
    int count = 0;
    std::string first;

    void Add(std::string text) {
        if (++count == 1) first = std::move(text);
    }
    void Add(std::string_view what, platform::Error error);
};

class SiteFiles {
public:
    // `carry` gets the size of each piece that was sent, and 0 for each file that is looked at. Once it gives false,
    // nothing more is sent.
    SiteFiles(std::function<bool(size_t bytes)> carry, Failures& failures)
        : m_carry(std::move(carry)), m_failures(failures) {}

    // A file goes when the other site has none or an older one, with "ALWAYS" in any case. One that cannot be sent
    // stays there as it was, and the others go on.
    void SendItem(std::string_view source, std::string_view root, std::string_view option);

    // At the end: no share keeps another office from putting an older version in the place of a file at the same
    // moment.
    void LookAgainAtSent();

private:
    // Tells of names that match the pattern and cannot be sent.
    std::vector<platform::FileInfo> Read(std::string_view folder, const char* pattern);
    void CopyShare(const UpdatePath& from);
    void CopySign(const UpdatePath& from, std::string_view folder);
    void CopyLibrary(const UpdatePath& from, std::string_view folder);
    bool EnsureFolder(std::string_view folder);
    void CopyUpdateFile(const std::string& source, const std::string& destination);
    platform::Error CopyNow(const std::string& source, const std::string& destination);

    std::function<bool(size_t bytes)> m_carry;
    Failures& m_failures;
    bool m_isStopped = false;
    std::vector<std::pair<std::string, std::string>> m_sent = {};  // the files here and there

    // Of the item that is sent
    std::string m_root = {};  // the data folder of the other site
    bool m_isAlways = false;
    bool m_hasFound = false;  // anything to send
};

}  // namespace remoteservice
