#include "apps/viewers/previewer/prevu_doc.h"

#include <cstdlib>

#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"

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

// Whoever copies another file over it empties it first, and may take a while.
bool CLxPrevuDoc::WasSavedAnew() {
    constexpr int64_t kPause = platform::kTicksPerSecond / 2;
    platform::FileInfo now;
    if (!IsOpen() || platform::GetInfo(m_path, now) || now.size == 0) return false;
    const bool isOther = now.writeTime != m_info.writeTime || now.size != m_info.size;
    return isOther && std::abs(platform::FileTimeNow() - now.writeTime) > kPause;
}

}  // namespace previewer
