/*
 * Offers the file, library and sign folder commands of a dialog and carries them out. A handler
 * asks the window for its present place and selection, does the work, mostly behind a progress
 * window or in the background, and then has the window show its files or folders again. Cut and
 * copy only fill m_clip; files move when paste runs. The previewer and the properties sheet are
 * kept between commands, so that a second use finds the one that is already open.
 */
#include "libs/commondlg/files/file_commands.h"

#include "libs/commondlg/files/create_folders_dialog.h"
#include "libs/commondlg/files/create_library_dialog.h"
#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/files/file_listing.h"
#include "libs/commondlg/files/file_programs.h"
#include "libs/commondlg/suite_programs.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/placement.h"
#include "platform/window/posted_calls.h"
#include "platform/window/printing.h"

using platform::Ask;
using platform::EnabledIf;

namespace {

// Nothing, after a message, when one of them is no sequence.
std::optional<std::vector<ListedSequence>> ReadAll(const std::vector<std::string>& paths,
                                                   platform::Progress& progress) {
    std::vector<ListedSequence> listed;
    for (const std::string& path : paths) {
        // Report comes before emplace_back, so the size counts finished files: with three paths it
        // is told 0, 1 and 2 of 3. When it returns false, the reading ends without a message.
        if (!progress.Report(std::ssize(listed), std::ssize(paths), path)) return {};
        if (ReadListed(path, listed.emplace_back())) continue;
        Ask({"Error opening Sequence: \n" + path, "", platform::PromptIcon::Error});
        return {};
    }
    return listed;
}

}  // namespace

// The work copies the paths, so it does not depend on the caller's vector. No result at all and an
// empty failure text are both passed over in silence; only a text is shown.
void DeleteFiles(QWidget* parent, const std::vector<std::string>& paths) {
    const auto failure = platform::RunWithProgress(parent, "Delete", [=](platform::Progress& progress) {
        FileWork work{&progress};
        lxcmnDeleteFile(paths, 0, &work);
        return work.failure;
    });
    if (failure && !failure->empty()) Warn(*failure);
}

FileCommands::FileCommands(QWidget& dialog, FileWindow& window, platform::Commands& commands)
    : m_dialog(dialog), m_window(window), m_commands(commands) {
    // The conditions are functions that ask the window when they are called, not values fixed in
    // this constructor.
    const auto hasFiles = EnabledIf([this] { return !m_window.SelectedFiles().empty(); });
    const auto hasOne = EnabledIf([this] { return m_window.SelectedFiles().size() == 1; });
    const auto hasSequence = EnabledIf([this] { return HasOne("SQX"); });
    // With a sign type but no selected files, the clip holds only a place, and PasteHere then
    // reckons with new folders. That is why either one is enough here.
    const auto canCopy =
        EnabledIf([this] { return !m_window.Place().signType.empty() || !m_window.SelectedFiles().empty(); });
    // Preview, Print and Properties take the front of SelectedPaths(), which must not be empty.
    // Their conditions ensure that, so a new way to call them has to check it as well. The library
    // commands have no condition; their handlers explain what is to be selected first.
    commands.Add({
        {kFilePreview, "Pre&view", "", "Play the sequence in a window", [this] { Preview(); }, hasSequence},
        {kFileCut, "Cu&t", "Ctrl+X", "Move to another place with Paste", [this] { Copy(true); }, canCopy},
        {kFileCopy, "&Copy", "Ctrl+C", "Copy to another place with Paste", [this] { Copy(false); }, canCopy},
        {kFilePaste, "&Paste", "Ctrl+V", "Put here what was cut or copied", [this] { PasteHere(); },
         EnabledIf([this] { return m_clip.FitsInto(m_window.Place()); })},
        {kFileRename, "Re&name", "F2", "Change the name of the file", [this] { m_window.EditName(); }, hasOne},
        {kFileDelete, "&Delete", "Del", "Move the files to the trash", [this] { Delete(); }, hasFiles},
        {kCreateLibrary, "Cre&ate Library...", "", "", [this] { CreateLibrary(); }},
        {kRemoveLibrary, "&Remove Library", "", "", [this] { RemoveLibrary(); }},
        {kCreateSignFolder, "Create &Sign Folder...", "", "", [this] { CreateSignFolder(); }},
        {kFilePrint, "Pr&int...", "", "Print what the file says",
         [this] { PrintFile(&m_dialog, SelectedPaths().front()); },
         EnabledIf([this] { return IsPrintable(m_window.Place().extension) && m_window.SelectedFiles().size() == 1; })},
        {kFileListPrint, "Print &File List", "", "Print the sequences of the library with their sizes and times",
         [this] { PrintList(); }, EnabledIf([this] {
             // These comparisons heed case, unlike FindKind, so the place has to give its
             // extension in capitals.
             const std::string extension = m_window.Place().extension;
             return (extension == "SQX" || extension == "SPX") && !m_window.AllFiles().empty();
         })},
        {kFileProperties, "Pr&operties", "Alt+Return", "Show and change what the sequence says about itself",
         [this] { ShowProperties(); }, hasSequence},
    });
}

void FileCommands::AddTo(QWidget& menu) {
    m_commands.AddTo(menu,
                     {kFilePreview, 0, kFileCut, kFileCopy, kFilePaste, kFileRename, kFileDelete, 0, kCreateLibrary,
                      kRemoveLibrary, kCreateSignFolder, kFilePrint, kFileListPrint, 0, kFileProperties});
}

// Completes a bare name with the folder and extension of the present place. A name taken from
// another folder would get a wrong path.
std::string FileCommands::Path(const std::string& name) const {
    FilePlace place = m_window.Place();
    place.name = name;
    return place.Path();
}

std::vector<std::string> FileCommands::SelectedPaths() const {
    std::vector<std::string> paths;
    for (const std::string& name : m_window.SelectedFiles()) paths.push_back(Path(name));
    return paths;
}

bool FileCommands::HasOne(std::string_view extension) const {
    return m_window.Place().extension == extension && m_window.SelectedFiles().size() == 1;
}

void FileCommands::Copy(bool isCut) {
    // A new clip replaces the old one whole. The place goes in first because the loop reads the
    // extension from it: "Intro" in a place of SQX files becomes "Intro.SQX".
    m_clip = {.from = m_window.Place(), .isCut = isCut};
    for (const std::string& name : m_window.SelectedFiles()) m_clip.files.push_back(name + "." + m_clip.from.extension);
}

void FileCommands::PasteHere() {
    const FilePlace place = m_window.Place();
    // The work gets copies of the clip and the place, so it does not touch the members while it
    // runs.
    const auto isDone = platform::RunWithProgress(
        &m_dialog, "Paste", [=, clip = m_clip](platform::Progress& progress) { return Paste(clip, place, &progress); });
    // Has to be settled before the clip is emptied. After two files were cut and pasted into a
    // library this is false and the file list suffices; asked one line later, the emptied clip
    // would make it true.
    const bool mayHaveNewFolders = m_clip.files.empty() || place.library.empty();
    // Only a cut that was pasted with success is forgotten. A copy can be pasted again, and a cut
    // that failed or gave no result stays in the clip.
    if (m_clip.isCut && isDone.value_or(false)) m_clip = {};
    mayHaveNewFolders ? m_window.ShowFolders(place) : m_window.ShowFilesList();
}

void FileCommands::Delete() {
    DeleteFiles(&m_dialog, SelectedPaths());
    m_window.ShowFilesList();
}

// True means only that the renaming has begun; whether it worked is known later, in the background
// call's answer. An unchanged, empty or unacceptable name gives false and starts nothing.
bool FileCommands::Rename(const std::string& from, const std::string& to) {
    if (from == to || to.empty() || !CheckFileName(to)) return false;
    // Both paths are worked out now, while the window still shows the folder of the file. Going
    // elsewhere meanwhile does not change what is moved.
    auto rename = [from = Path(from), to = Path(to)] { return platform::Move(from, to); };
    platform::InBackground(&m_dialog, rename, [this, from, path = Path(from)](platform::Error error) {
        if (error) {
            Warn("Rename failed\n" + path + "\n" + platform::ErrorText(error));
            // Puts the old name back, since the file still has it. The list is read again after
            // success and failure alike.
            m_window.ShowName(from);
        }
        m_window.ShowFilesList();
    });
    return true;
}

void FileCommands::CreateLibrary() {
    const FilePlace place = m_window.Place();
    if (place.signType.empty()) {
        Ask({"Must select server and sign type to create a library."});
        return;
    }
    // The folders are shown at the place the dialog returns; when it returns none, the window
    // stays as it is.
    if (const auto created = CLxCmnDlgCreateLibrary(&m_dialog).DoCreateLibrary(place)) m_window.ShowFolders(*created);
}

void FileCommands::RemoveLibrary() {
    FilePlace place = m_window.Place();
    if (place.library.empty()) {
        Ask({"Must select server, sign type and the library to remove."});
        return;
    }
    // This FileWork has no progress, unlike that of DeleteFiles. The outcome is again read from
    // its failure text.
    const auto failure =
        platform::RunWithProgress(&m_dialog, "Remove Library", [folder = place.Folder()](platform::Progress&) {
            FileWork work;
            lxcmnDeleteFile(folder, 0, &work);
            return work.failure;
        });
    if (failure && !failure->empty()) Warn("Error removing Library\n" + *failure);
    m_window.ShowFolders(place);
}

void FileCommands::CreateSignFolder() {
    if (CLxCmnDlgCreateSignFolders(&m_dialog).exec() == QDialog::Accepted) m_window.ShowFolders(m_window.Place());
}

void FileCommands::PrintList() {
    const FilePlace place = m_window.Place();
    std::vector<std::string> paths;
    for (const std::string& name : m_window.AllFiles()) paths.push_back(Path(name));
    const auto read = platform::RunWithProgress(&m_dialog, "Print File List",
                                                [=](platform::Progress& progress) { return ReadAll(paths, progress); });
    // Two layers can be empty: the outer one when the progress window gave no result, the inner
    // one when ReadAll stopped. Nothing is printed in either case.
    if (!read || !*read) return;
    // FindKind cannot give null here, because the command is enabled only for SQX and SPX, and
    // both are in its table.
    platform::Print(&m_dialog, FileListing(place.Folder(), FindKind(place.extension)->title, **read));
}

// A previewer that runs hears of the file by the settings.
void FileCommands::Preview() {
    // The settings are written before the program is started, so that a new previewer finds the
    // file there too.
    CLxRegistry::SetPreviewOptions({.openFile = SelectedPaths().front(), .playMode = LX_PLAY_CONTINUOUS});
    if (!m_previewer.Runs()) StartSuiteProgram(m_previewer, "LxPrevu.exe");
}

void FileCommands::ShowProperties() {
    // The QPointer turns null when Qt destroys the sheet, and the next call then makes a new one.
    // Otherwise the same sheet is reused, and its saved handler is set only once.
    if (!m_properties) {
        m_properties = new CLxCmnDlgFileProp(&m_dialog);
        m_properties->OnSaved([this] { m_window.ShowFilesList(); });
        m_properties->move(m_dialog.frameGeometry().topRight());  // the list stays in sight
        // Comes after the move, which can put the sheet past the screen's edge when the dialog is
        // far to the right.
        platform::BringOnScreen(*m_properties);
    }
    m_properties->ShowFileProperties(SelectedPaths().front());
}

void FileCommands::SelectionChanged() {
    // With no file, several files or another kind selected, the sheet keeps the sequence it showed
    // last.
    if (m_properties && m_properties->isVisible() && HasOne("SQX"))
        m_properties->ShowFileProperties(SelectedPaths().front());
}

void FileCommands::Close() {
    if (m_properties && m_properties->isVisible()) m_properties->close();
}
