/*
 * Turns a sign and a date into a wildcard pattern, finds the files in the data folder that match
 * it, and records in the signs' settings which file a face uses. UsedCalibrationFiles reads those
 * settings once, when it is made, and answers from that copy. FaceFileChanges writes each change
 * at once and logs it, so that TakeBack can undo the log from its end.
 */
#include "libs/commondlg/calibration/calibration_files.h"

#include <algorithm>
#include <utility>

#include "libs/datafile/calibration_file.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"

// Names are "<sign>.<date>.F<face>.R<revision>.CAX".
std::string CalibrationFilter::Pattern() const {
    std::string folder;
    CLxRegistry::GetDataPath(folder);
    // With neither sign nor date the pattern is "*.CAX". The date "25Dec26" alone gives
    // "*.25Dec26*.CAX", where "*." takes the place of the sign.
    const std::string start = sign.empty() ? date.empty() ? "" : "*." : CLxFileCalibration::StartOfNames(sign);
    return platform::Join(folder, start + date + "*.CAX");
}

std::vector<std::string> CalibrationFilter::Find() const {
    const std::string pattern = Pattern();
    std::vector<platform::FileInfo> files = platform::Find(pattern, platform::FindWhat::Files);
    if (!sign.empty()) DropFilesOfOthers(sign, files);
    std::vector<std::string> paths;
    for (const platform::FileInfo& file : files)
        paths.push_back(platform::Join(platform::FolderOf(pattern), file.name));
    return paths;
}

std::vector<std::string> CalibrationFilter::FindWhole() const {
    std::vector<std::string> paths = Find();
    // A file whose details cannot be read is left out like an empty one.
    std::erase_if(paths, [](const std::string& path) {
        platform::FileInfo file;
        return platform::GetInfo(path, file) != 0 || file.size == 0;
    });
    return paths;
}

void DropFilesOfOthers(std::string_view sign, std::vector<platform::FileInfo>& files) {
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    const std::string own = CLxFileCalibration::StartOfNames(sign);
    std::vector<std::string> others;
    // Only a longer start that begins with the own one counts, so the sign itself never gets among
    // the others and its files stay.
    for (const std::string& other : signs)
        if (const std::string start = CLxFileCalibration::StartOfNames(other);
            start.size() > own.size() && platform::StartsWithNoCase(start, own))
            others.push_back(start);
    std::erase_if(files, [&](const platform::FileInfo& file) {
        return std::ranges::any_of(
            others, [&](const std::string& start) { return platform::StartsWithNoCase(file.name, start); });
    });
}

UsedCalibrationFiles::UsedCalibrationFiles() {
    std::vector<std::string> signs;
    CLxRegistry::GetLocalSignList(signs);
    for (const std::string& sign : signs) {
        SignCalibrationFiles files;
        CLxRegistry::GetSignCalibration(sign, files);
        for (const std::string& path : files.paths) m_files.push_back({path, sign});
    }
}

std::string UsedCalibrationFiles::SignOf(std::string_view path) const {
    const auto found =
        std::ranges::find_if(m_files, [&](const File& file) { return platform::IsSameInTime(file.path, path); });
    return found == m_files.end() ? std::string() : found->sign;
}

namespace {

bool Store(const std::string& sign, const SignCalibrationFiles& files) {
    if (CLxRegistry::SetSignCalibration(sign, files)) return true;
    platform::Ask({"The settings of the sign " + sign + " cannot be written.", "", platform::PromptIcon::Error});
    return false;
}

}  // namespace

// Reads the settings afresh and replaces one path in them, so the other faces keep theirs. A face
// out of range makes at() throw before anything is written.
bool FaceFileChanges::Set(const std::string& sign, int face, const std::string& path) {
    SignCalibrationFiles files;
    const bool isThere = CLxRegistry::GetSignCalibration(sign, files);
    Change change{sign, static_cast<size_t>(face - 1), path, path};
    std::swap(files.paths.at(change.face), change.former);
    if (isThere && change.former == path) return true;
    if (!Store(sign, files)) return false;
    // Logged only once it is stored, so TakeBack deals with nothing that was never written.
    m_changes.push_back(std::move(change));
    return true;
}

void FaceFileChanges::Add(const FaceFileChanges& later) {
    // Later changes must stay behind the earlier ones, as TakeBack starts at the end.
    m_changes.insert(m_changes.end(), later.m_changes.begin(), later.m_changes.end());
}

std::set<std::pair<std::string, int>> FaceFileChanges::Faces() const {
    std::set<std::pair<std::string, int>> faces;
    for (const Change& change : m_changes) faces.emplace(change.sign, static_cast<int>(change.face) + 1);
    return faces;
}

void FaceFileChanges::TakeBack() {
    // Newest first: after A to B and B to C, a face goes from C back to B, then to A. The other
    // way round, the first step would find C instead of B and skip it.
    for (; !m_changes.empty(); m_changes.pop_back()) {
        const Change& last = m_changes.back();
        SignCalibrationFiles files;
        const bool isThere = CLxRegistry::GetSignCalibration(last.sign, files);  // nobody has removed the sign
        if (isThere && std::exchange(files.paths.at(last.face), last.former) == last.path) Store(last.sign, files);
    }
}
