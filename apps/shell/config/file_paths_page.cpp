#include "apps/shell/config/file_paths_page.h"

#include <QLineEdit>
#include <QPushButton>

#include "libs/datafile/registry.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"

namespace shell {

using namespace platform;

namespace {

constexpr size_t kLongestPath = 255;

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
    const auto takes = [this](std::string_view what, std::string& path, const std::string& former, int control,
                              mode_t right) {
        if (path == former || MayUse(what, path, right)) return true;
        path = former;
        FocusAndSelect(*Control<QWidget>(control));
        return false;
    };
    // Signs lack the files of their cards without the one, and their sequences without the other.
    return takes("program folder", m_programs, formerPrograms, kPrograms, S_IROTH) &&
           takes("data folder", m_data, formerData, kData, S_IWOTH);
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
