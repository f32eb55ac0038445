/*
 * Asks for the name of a library and makes its folder below a given sign folder. DoCreateLibrary
 * fills m_place and runs the dialog, and accept() adds the name to it. The dialog ends as accepted
 * only after the folder was made, so a returned place is one that was created.
 */
#include "libs/commondlg/files/create_library_dialog.h"

#include <QLabel>
#include <QLineEdit>

#include "platform/base/prompt.h"
#include "platform/files/file.h"

using platform::Ask;
using platform::Make;
using platform::PromptAnswer;

namespace {

enum Control { kName = 1011, kFolder = 1014 };

}  // namespace

CLxCmnDlgCreateLibrary::CLxCmnDlgCreateLibrary(QWidget* parent) : CLxCmnDlgDllBase(136, "Create Library", parent) {
    auto* name = Make<QLineEdit>(kName);
    name->setMinimumWidth(name->fontMetrics().averageCharWidth() * 40);
    SetContents(platform::Form({{"Folder:", Make<QLabel>(kFolder)}, {"Create &Library:", name}}));
    Bind(kName, m_place.library, 32);
}

std::optional<FilePlace> CLxCmnDlgCreateLibrary::DoCreateLibrary(const FilePlace& signFolder) {
    // Without a library, Folder() is the sign folder that the label shows, and a name from an
    // earlier run is dropped.
    m_place = {.server = signFolder.server, .signType = signFolder.signType};
    Control<QLabel>(kFolder)->setText(platform::ToQt(m_place.Folder()));
    return exec() == Accepted ? std::optional(m_place) : std::nullopt;
}

void CLxCmnDlgCreateLibrary::accept() {
    // Each early return from here on leaves the dialog open, so the person can change the name or
    // cancel.
    if (!SaveData()) return;
    m_place.library = WithoutEndBlanks(m_place.library);
    if (m_place.library.empty() || !CheckFileName(m_place.library)) return;
    const std::string folder = m_place.Folder();
    const platform::Prompt question = {"Create Library: \n" + folder + "?", "", platform::PromptIcon::Question,
                                       platform::PromptButtons::OkCancel};
    if (Ask(question) != PromptAnswer::Ok) return;
    if (platform::MakeFolder(folder)) {
        Ask({"Error Creating: " + folder});
        return;
    }
    QDialog::accept();
}
