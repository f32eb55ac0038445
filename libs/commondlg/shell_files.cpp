/*
 * Deletes and copies lists of files, and asks the person wherever something could be lost.
 * Deleting tries the trash first and removes for good only as a second resort. Both go on after a
 * single failure and report at the end whether everything worked; only Cancel breaks off a copy.
 * The versions for one path wrap it in a list. Shutting down is handed to systemctl.
 */
#include "libs/commondlg/shell_files.h"

#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <algorithm>
#include <filesystem>
#include <system_error>

#include <unistd.h>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"

using platform::Format;
using platform::PromptAnswer;
using platform::PromptButtons;

namespace fs = std::filesystem;

namespace {

PromptAnswer AskBefore(std::string text, PromptButtons buttons = PromptButtons::YesNo) {
    return platform::Ask({std::move(text), "", platform::PromptIcon::Question, buttons, PromptAnswer::Yes});
}

// Asks for the file without sharing it, which fails with a sharing violation while someone else
// has it open. Other errors do not count as held. The temporary File is gone at the end of the
// statement.
bool IsHeld(const std::string& path) {
    return platform::File().Open(path, platform::Access::Read, platform::Share::None) ==
           platform::kErrorSharingViolation;
}

// Makes the user's trash when there is none yet. Qt would put the files into the program's current folder.
bool HasTrash() {
    const fs::path data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation).toStdString();
    const fs::path trash = data / "Trash";
    std::error_code error;
    fs::create_directories(data, error);
    // True only when the folder was made just now, so the permissions of an existing trash are
    // left as they are. A new one is for its owner alone.
    if (fs::create_directory(trash, error)) fs::permissions(trash, fs::perms::owner_all, error);
    // Errors above are not looked at one by one; what counts is whether the folder can be written
    // to now.
    return access(trash.c_str(), W_OK) == 0;
}

bool DeleteOne(const std::string& path, bool asks) {
    const auto native = platform::NativePath(path);
    // Linux would remove a file that is still open, so a held one is refused here. One that does
    // not exist counts as a failure, too.
    if (!native || !platform::Exists(path) || IsHeld(path)) return false;
    if (HasTrash() && QFile::moveToTrash(QString::fromStdString(native->string()))) return true;

    // Not every disk has room for a trash.
    const std::string question = path + "\ncannot be moved to the trash.\nDelete it for good?";
    // Without questions, what the trash does not take is deleted for good at once.
    if (asks && AskBefore(question) != PromptAnswer::Yes) return false;
    std::error_code error;
    fs::remove_all(*native, error);
    return !error;
}

}  // namespace

bool lxcmnDeleteFile(const std::vector<std::string>& paths, uint16_t flags) {
    if (paths.empty()) return true;
    const bool asks = !(flags & kDeleteWithoutAsking);
    const std::string what =
        paths.size() == 1 ? std::string(platform::FileName(paths[0])) : Format("these %zu files", paths.size());
    if (asks && AskBefore("Move " + what + " to the trash?") != PromptAnswer::Yes) return false;
    // Goes through the whole list even after a failure. Two of three deleted gives false, and so
    // does a No to the second question.
    return std::ranges::count_if(paths, [&](auto& path) { return DeleteOne(path, asks); }) == std::ssize(paths);
}

bool lxcmnDeleteFile(std::string_view path, uint16_t flags) {
    return lxcmnDeleteFile(std::vector{std::string(path)}, flags);
}

bool lxcmnCopyFile(const std::vector<std::string>& paths, std::string_view folder) {
    bool isComplete = true;
    for (const std::string& path : paths) {
        platform::FileInfo source;
        // Skipped folders do not spoil the result. When the source cannot be examined, the copy is
        // still tried and reports the failure.
        if (platform::GetInfo(path, source) == 0 && source.isFolder) continue;
        const std::string target = platform::Join(folder, platform::FileName(path));
        const bool isThere = platform::Exists(target);
        // A file copied into its own folder is its own target: it is neither asked about nor
        // copied, and the result becomes false.
        bool isWanted = !isThere || platform::NativePath(path) != platform::NativePath(target);
        if (isThere && isWanted) {
            const PromptAnswer answer =
                AskBefore(target + "\nFile already exists.\nReplace it?", PromptButtons::YesNoCancel);
            // Files copied before the Cancel stay where they are.
            if (answer == PromptAnswer::Cancel) return false;
            isWanted = answer == PromptAnswer::Yes;
        }
        // isComplete stands last on purpose: in front, one failure would keep the remaining files
        // from being copied.
        isComplete = isWanted && platform::Copy(path, target, isThere) == 0 && isComplete;
    }
    return isComplete;
}

bool lxcmnCopyFile(std::string_view path, std::string_view folder) {
    return lxcmnCopyFile(std::vector{std::string(path)}, folder);
}

bool lxcmnShutdownSystem(std::string_view question, bool reboot) {
    if (!question.empty() && AskBefore(std::string(question)) != PromptAnswer::Yes) return false;
    // Waits for the command to end. A command that cannot be started gives a negative number, so
    // it counts as refused as well.
    return QProcess::execute(QStringLiteral("systemctl"),
                             {reboot ? QStringLiteral("reboot") : QStringLiteral("poweroff")}) == 0;
}
