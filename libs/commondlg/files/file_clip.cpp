/*
 * Pastes cut or copied files, libraries and whole sign folders on a server. Paste() starts from
 * the clip's own place, puts in the selected server and hands the work down: a sign folder goes
 * library by library, and a library goes as the list of its files. PasteFiles makes missing
 * folders, copies, and deletes cut sources only after the whole copy has succeeded. A false result
 * ends the steps above it, so a folder is not removed while something of it has stayed behind.
 */
#include "libs/commondlg/files/file_clip.h"

#include <algorithm>

#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/sql_journals.h"

using platform::Ask;
using platform::EqualNoCase;
using platform::Join;
using platform::PromptAnswer;

namespace {

// The result is false in every case, so callers can put it after || and return both the outcome
// and the message at once.
bool Fail(const std::string& message, const FileWork& work) {
    Warn(message + "\n" + work.failure);
    return false;
}

bool ReadFolder(const std::string& folder, std::vector<platform::FileInfo>& entries) {
    FileWork work;
    return work.Check(folder, platform::ReadFolder(folder, entries)) || Fail("Paste failed", work);
}

// `kind` is a sign type or a library.
bool FindOrMake(const std::string& kind, const std::string& folder) {
    if (platform::Exists(folder)) return true;
    const platform::Prompt question{"Create " + kind + ": \n" + folder + "\\?", "", platform::PromptIcon::Question,
                                    platform::PromptButtons::OkCancel};
    if (Ask(question) != PromptAnswer::Ok) {
        Ask({"Cannot paste files -- " + kind + " not specified"});
        return false;
    }
    const platform::Error error = platform::MakeFolder(folder);
    if (error) Warn("Error Creating: " + folder + "\n" + platform::ErrorText(error));
    return error == 0;
}

// Where a folder of the same name and type lies for what is pasted.
bool FindOrMake(const FilePlace& place) {
    // Files that belong to no sign type lie in the server's folder itself, so there is nothing to
    // make.
    if (place.signType.empty()) return true;
    const FilePlace sign{.server = place.server, .signType = place.signType};
    // The sign folder comes first because the library lies in it. If the person agrees to the
    // first and refuses the second, the new sign folder stays.
    return FindOrMake("Sign Type", sign.Folder()) && (place.library.empty() || FindOrMake("Library", place.Folder()));
}

// Also where a server has two names, or is reached in two ways: what is written to the one folder is in the other.
bool IsSameFolder(const std::string& one, const std::string& other) {
    if (platform::IsSameFile(one, other)) return true;
    std::string probe;
    // Writes a probe into one folder and looks for it in the other, so the probe must still be
    // there when Exists() runs. Where none can be written, the folders count as different.
    if (platform::MakeTempFile("Lx", probe, other)) return false;
    const bool isSame = platform::Exists(Join(one, platform::FileName(probe)));
    std::ignore = platform::Delete(probe);
    return isSame;
}

bool PasteFiles(const std::string& from, const std::vector<std::string>& names, const FilePlace& to, bool isCut,
                platform::Progress* progress) {
    if (!FindOrMake(to)) return false;
    // Has to come after FindOrMake, as the probe needs an existing folder. Without this check a
    // cut would delete the only copy of the files.
    if (IsSameFolder(from, to.Folder())) return true;  // there already
    std::vector<std::string> paths;
    for (const std::string& name : names) paths.push_back(Join(from, name));
    FileWork work{progress};
    // A copy that stops without a failure text, as when the person declines to replace files,
    // gives false without a message.
    if (!lxcmnCopyFile(paths, to.Folder(), &work)) return !work.failure.empty() && Fail("Paste failed", work);
    if (!isCut) return true;
    // One file that cannot be deleted does not keep the others from going; the failure is reported
    // at the end.
    for (const std::string& path : paths) work.Check(path, platform::Delete(path));
    return work.failure.empty() || Fail("Paste failed", work);
}

bool RemoveEmptied(const std::string& folder) {
    FileWork work;
    return work.Check(folder, platform::RemoveFolder(folder)) || Fail("Error removing Library", work);
}

bool PasteLibrary(const FilePlace& from, const FilePlace& to, bool isCut, platform::Progress* progress) {
    std::vector<platform::FileInfo> entries;
    if (!ReadFolder(from.Folder(), entries)) return false;
    std::vector<std::string> names;
    // Subfolders and SQLite's journals are not pasted as files of their own.
    for (const platform::FileInfo& file : entries)
        if (!file.isFolder && !platform::IsSqlJournal(file.name)) names.push_back(file.name);
    if (!PasteFiles(from.Folder(), names, to, isCut, progress)) return false;
    // If both are one folder, nothing has moved, and removing it would take the library away.
    return !isCut || IsSameFolder(from.Folder(), to.Folder()) || RemoveEmptied(from.Folder());
}

}  // namespace

bool FileClip::FitsInto(const FilePlace& selected) const {
    auto fits = [](const std::string& chosen, const std::string& own) {
        return chosen.empty() || EqualNoCase(chosen, own);
    };
    if (IsEmpty() || selected.server.empty() || !fits(selected.signType, from.signType)) return false;
    // Files may go into any library of their sign type, but a library fits only where none is
    // selected or one of its own name.
    return !files.empty() || fits(selected.library, from.library);
}

bool Paste(const FileClip& clip, const FilePlace& selected, platform::Progress* progress) {
    FilePlace to = clip.from;
    to.server = selected.server;
    if (!clip.files.empty()) {
        if (!selected.library.empty()) to.library = selected.library;
        return PasteFiles(clip.from.Folder(), clip.files, to, clip.isCut, progress);
    }
    if (!clip.from.library.empty()) return PasteLibrary(clip.from, to, clip.isCut, progress);

    std::vector<platform::FileInfo> entries;
    if (!ReadFolder(clip.from.Folder(), entries)) return false;
    FilePlace library = clip.from;
    for (const platform::FileInfo& entry : entries) {
        // Source and target step to the same library together. For an entry that is no library the
        // name comes out empty, and it is skipped.
        library.library = to.library = FilePlace::Parse(Join(clip.from.Folder(), entry.name)).library;
        const bool isLibrary = entry.isFolder && !library.library.empty();
        // Libraries that were pasted before a failure stay where they have arrived.
        if (isLibrary && !PasteLibrary(library, to, clip.isCut, progress)) return false;
    }
    // Takes off the last library of the loop, so that to.Folder() is the sign folder again for the
    // comparison below.
    to.library.clear();
    return !clip.isCut || IsSameFolder(clip.from.Folder(), to.Folder()) || RemoveEmptied(clip.from.Folder());
}
