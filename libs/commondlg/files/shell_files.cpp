/*
 * Deletes and copies lists of files, asking the person through prompts, and shuts the computer
 * down. Deleting takes one path after the other through DeleteOne, which looks for users of the
 * file, tries the trash and then removes for good; one failure does not stop the rest. Copying
 * first plans all targets with CopiesOf, asks once about those that exist, and stops at the first
 * error. Both report progress and failures through a FileWork, their own if the caller passes
 * none.
 */
#include "libs/commondlg/files/shell_files.h"

#include <QProcess>
#include <algorithm>
#include <filesystem>
#include <system_error>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/place.h"
#include "platform/files/trash.h"

using platform::Format;
using platform::PromptAnswer;
using platform::PromptButtons;

namespace fs = std::filesystem;

namespace {

// Tries to open the file while sharing it with nobody, which fails with a sharing violation if it
// is open elsewhere. Other errors, a missing file among them, count as not held.
bool IsHeld(const std::string& path) {
    return platform::File().Open(path, platform::Access::Read, platform::Share::None) ==
           platform::kErrorSharingViolation;
}

bool IsLink(const std::string& path) {
    const auto native = platform::NativePath(path);
    std::error_code error;
    // symlink_status looks at the link itself, where status would follow it and never report one.
    // If it fails, the answer is false.
    return native && fs::is_symlink(fs::symlink_status(*native, error));
}

// The path, or a file in the folder, that somebody uses; empty when nobody does. Folders to which links in it lead stay
// where they are.
std::string FindHeld(const std::string& path) {
    if (IsHeld(path)) return path;
    for (const platform::FileInfo& file : platform::Find(platform::Join(path, "*.*"))) {
        const std::string inner = platform::Join(path, file.name);
        // Besides sparing files that will not be deleted, this keeps the search finite: a link to
        // a folder above it would lead round in circles.
        const std::string held = file.isFolder && IsLink(inner) ? std::string() : FindHeld(inner);
        if (!held.empty()) return held;
    }
    return {};
}

bool DeleteOne(const std::string& path, bool asks, FileWork& work) {
    const auto native = platform::NativePath(path);
    if (!native || !platform::Exists(path)) return work.Check(path, platform::kErrorFileNotFound);
    // Comes before the move, because Linux lets an open file be renamed or removed. One held file
    // deep inside a folder keeps the whole folder.
    if (const std::string held = FindHeld(path); !held.empty())
        return work.Check(held, platform::kErrorSharingViolation);
    if (platform::MoveToTrash(*native)) return true;

    // Not every disk has room for a trash.
    const std::string question = path + "\ncannot be moved to the trash.\nDelete it for good?";
    // A refusal returns false without Check, so no failure is noted for it.
    if (asks && !platform::SaysYes(question)) return false;
    platform::Place place;
    if (const platform::Error unfound = place.Find(path, platform::Place::LastLink::Kept))
        return work.Check(path, unfound);
    if (!place.MayChange()) return work.Check(path, platform::kErrorAccessDenied);
    std::error_code error;
    // Links inside the folder are removed as links; what they lead to stays. A path without an
    // error gives 0, which Check turns into true.
    fs::remove_all(place.Path(), error);
    return work.Check(path, platform::ErrorFromErrno(error.value()));
}

struct FileCopy {
    std::string from, to;
    bool replaces = false;
    bool isSame = false;  // the path leads to the file itself
};

// Folders are left out.
std::vector<FileCopy> CopiesOf(const std::vector<std::string>& paths, std::string_view folder) {
    std::vector<FileCopy> copies;
    for (const std::string& path : paths) {
        platform::FileInfo source;
        // A path whose info cannot be read stays in the list, so that the copying meets it and
        // notes its error.
        if (platform::GetInfo(path, source) == 0 && source.isFolder) continue;
        const std::string target = platform::Join(folder, platform::FileName(path));
        const bool isSame = platform::IsSameFile(path, target);
        // A file that would land on itself does not count as replaced, so nobody is asked about
        // it.
        copies.push_back({path, target, !isSame && platform::Exists(target), isSame});
    }
    return copies;
}

PromptAnswer AskToReplace(const std::vector<FileCopy>& copies, std::string_view folder) {
    const auto count = std::ranges::count_if(copies, &FileCopy::replaces);
    // With nothing to replace the answer is Yes, which lxcmnCopyFile needs for its result to be
    // true.
    if (count == 0) return PromptAnswer::Yes;
    const std::string text =
        count == 1
            ? std::ranges::find_if(copies, &FileCopy::replaces)->to + "\nFile already exists.\nReplace it?"
            : Format("%td of these files exist already in\n%s\nReplace them?", count, std::string(folder).c_str());
    return platform::Ask({text, "", platform::PromptIcon::Question, PromptButtons::YesNoCancel, PromptAnswer::Yes});
}

}  // namespace

bool FileWork::Report(int64_t done, int64_t total, std::string_view path) {
    // Without a progress object nobody can cancel, so the work goes on.
    return !progress || progress->Report(done, total, path);
}

bool FileWork::Check(std::string_view path, platform::Error error) {
    if (error && failure.empty()) failure = std::string(path) + "\n" + platform::ErrorText(error);
    return error == 0;
}

bool lxcmnDeleteFile(const std::vector<std::string>& paths, uint16_t flags, FileWork* work) {
    if (paths.empty()) return true;
    const bool asks = !(flags & kDeleteWithoutAsking);
    const std::string what =
        paths.size() == 1 ? std::string(platform::FileName(paths[0])) : Format("these %zu files", paths.size());
    if (asks && !platform::SaysYes("Move " + what + " to the trash?")) return false;
    FileWork untold;
    if (!work) work = &untold;
    int64_t done = 0, gone = 0;
    for (const std::string& path : paths) {
        // Cancelling before the third of three files leaves gone at 2 at most, so the result is
        // false. Files already moved are not brought back.
        if (!work->Report(done++, std::ssize(paths), path)) break;
        if (DeleteOne(path, asks, *work)) ++gone;
    }
    return gone == std::ssize(paths);
}

bool lxcmnDeleteFile(std::string_view path, uint16_t flags, FileWork* work) {
    return lxcmnDeleteFile(std::vector{std::string(path)}, flags, work);
}

bool lxcmnCopyFile(const std::vector<std::string>& paths, std::string_view folder, FileWork* work) {
    FileWork untold;
    if (!work) work = &untold;
    const std::vector<FileCopy> copies = CopiesOf(paths, folder);
    const PromptAnswer replace = AskToReplace(copies, folder);
    if (replace == PromptAnswer::Cancel) return false;
    for (int64_t done = 0; const FileCopy& copy : copies) {
        if (!work->Report(done++, std::ssize(copies), copy.from)) return false;
        // After No, the files that are new in the folder are still copied and just the existing
        // ones are skipped.
        if (copy.isSame || (copy.replaces && replace != PromptAnswer::Yes)) continue;
        if (!work->Check(copy.from, platform::Copy(copy.from, copy.to, copy.replaces))) return false;
    }
    // Reached after No as well: the sources are then not all copied, so the result has to be false
    // even though nothing failed.
    return replace == PromptAnswer::Yes && std::ranges::none_of(copies, &FileCopy::isSame);
}

bool lxcmnCopyFile(std::string_view path, std::string_view folder, FileWork* work) {
    return lxcmnCopyFile(std::vector{std::string(path)}, folder, work);
}

bool lxcmnShutdownSystem(std::string_view question, bool reboot) {
    if (!question.empty() && !platform::SaysYes(question)) return false;
    // Waits for the program to end. A program that cannot be started or crashes gives a negative
    // number, so it counts as a refusal too.
    return QProcess::execute(QStringLiteral("systemctl"),
                             {reboot ? QStringLiteral("reboot") : QStringLiteral("poweroff")}) == 0;
}
