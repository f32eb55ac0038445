#include "apps/viewers/previewer/prevu_doc.h"

#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/file.h"

namespace previewer {

bool CLxPrevuDoc::Open(const std::string& path) {
    m_file.Close();
    m_path = path;
    if (platform::GetInfo(path, m_info)) {
        Warn(platform::Format("The file  %s  does not exist!", path.c_str()));
        return false;
    }
    if (!m_file.Open(path, LxOpenRead)) {
        Warn(path);
        return false;
    }
    m_file.LetOthersSave();
    const CLxFiles folder(path);
    const tag_LX_SOS_FRM& start = *SosData();
    if (folder.GetRows() != start.rows || folder.GetCols() != start.columns || folder.GetColorTech() != start.color)
        platform::Ask({"The file's color technology or sign size does not match the specified sign directory type."});
    return true;
}

bool CLxPrevuDoc::WasSavedAnew() {
    platform::FileInfo now;
    return IsOpen() && !platform::GetInfo(m_path, now) &&
           (now.writeTime != m_info.writeTime || now.size != m_info.size);
}

}  // namespace previewer
