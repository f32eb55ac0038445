#include "apps/shell/config/file_paths_page.h"

#include <QLineEdit>
#include <QPushButton>

#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/root.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/service/opening_notes.h"
#include "platform/window/path_edit.h"
#include "platform/window/progress.h"
#include "platform/window/prompts.h"

namespace shell {

using namespace platform;

namespace {

constexpr size_t kLongestPath = 255;

constexpr char kMissing[] = "does not exist.";

// Empty when it does for all who work with it.
std::string FaultOf(const std::string& folder, bool isWritten) {
    const auto native = NativePath(folder);
    if (!native || !Exists(folder)) return kMissing;
    const bool isOpen = !isWritten || !IsRootShared() || CanOperatorsWorkIn(*native);
    return isOpen ? "" : "is closed to other operators, and to the services of the signs.";
}

}  // namespace

FilePathsPage::FilePathsPage() : ConfigPage(112) {
    CLxRegistry::GetExePath(m_storedPrograms);
    CLxRegistry::GetDataPath(m_storedData);
    m_programs = m_storedPrograms;
    m_data = m_storedData;
    SetContents(
        Column({Form({{"&Program Folder:",
                       Row({{Make<PathEdit>(kPrograms), 1}, Make<QPushButton>(kBrowsePrograms, "&Browse")})},
                      {"&Data Folder:", Row({{Make<PathEdit>(kData), 1}, Make<QPushButton>(kBrowseData, "B&rowse")})}}),
                Stretch()}));
    Bind(kPrograms, m_programs, kLongestPath);
    Bind(kData, m_data, kLongestPath);
    OnClick(kBrowsePrograms, [this] { BrowseForFolder(*Control<QLineEdit>(kPrograms), "Select Program Folder"); });
    OnClick(kBrowseData, [this] { BrowseForFolder(*Control<QLineEdit>(kData), "Select Data Folder"); });
    AddAdminControls({kPrograms, kBrowsePrograms, kData, kBrowseData});
}

bool FilePathsPage::Leave() {
    const std::string formerPrograms = m_programs, formerData = m_data;
    if (!ConfigPage::Leave()) return false;
    // Signs lack the files of their cards without the one, and their sequences without the other.
    return MayUse("program folder", m_programs, formerPrograms, kPrograms) &&
           MayUse("data folder", m_data, formerData, kData);
}

// Asks before a folder is taken that doesn't do, and puts the former one back after a "No".
bool FilePathsPage::MayUse(const std::string& what, std::string& path, const std::string& former, int control) {
    if (path == former) return true;
    const auto look = [folder = path, isWritten = control == kData](Progress& progress) {
        return progress.Report(0, 0, folder) ? FaultOf(folder, isWritten) : kMissing;
    };
    const std::string fault = RunWithProgress(this, "File Paths", look).value_or(kMissing);
    if (fault.empty() || SaysYes("The " + what + "\n" + path + "\n" + fault + "\nDo you wish to use it all the same?",
                                 "", PromptIcon::Question, PromptAnswer::No))
        return true;
    path = former;
    FocusAndSelect(*Control<QWidget>(control));
    return false;
}

void FilePathsPage::Accept() {
    if (m_programs == m_storedPrograms && m_data == m_storedData) return;
    // Somebody else may have stored the folder that is left alone here.
    if (m_programs == m_storedPrograms) CLxRegistry::GetExePath(m_programs);
    if (m_data == m_storedData) CLxRegistry::GetDataPath(m_data);
    ReportWriting(CLxRegistry::SetFileLocations(m_programs, m_data), "File Locations");
    OutdateSignService();
}

}  // namespace shell
