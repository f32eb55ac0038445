#include "apps/viewers/previewer/prevu_doc.h"

#include <cstdlib>

#include "libs/commondlg/warn.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"

namespace previewer {

namespace {

constexpr int kPeriod = 50;  // milliseconds between two looks at the file

// Whoever copies another file over it empties it first, and may take a while.
bool IsSavedAnew(const std::string& path, const platform::FileInfo& former) {
    constexpr int64_t kPause = platform::kTicksPerSecond / 2;
    platform::FileInfo now;
    if (platform::GetInfo(path, now) || now.size == 0) return false;
    const bool isOther = now.writeTime != former.writeTime || now.size != former.size;
    return isOther && std::abs(platform::FileTimeNow() - now.writeTime) > kPause;
}

}  // namespace

bool CLxPrevuDoc::Open(const std::string& path) {
    m_file.Close();
    m_savedAnew.Drop();
    m_path = path;
    platform::FileInfo info;
    if (const platform::Error error = platform::GetInfo(path, info)) {
        Warn(error == platform::kErrorNoAnswer ? path + "\n" + platform::ErrorSentence(error)
                                               : platform::Format("The file  %s  does not exist!", path.c_str()));
        return false;
    }
    if (!m_file.Open(path, LxOpenRead)) {
        Warn(path);
        return false;
    }
    m_file.LetOthersSave();
    m_file.FetchFromShare();
    m_savedAnew.Ask([=] { return IsSavedAnew(path, info); }, kPeriod);
    const CLxFiles folder(path);
    const tag_LX_SOS_FRM& start = *SosData();
    if (folder.GetRows() != start.rows || folder.GetCols() != start.columns || folder.GetColorTech() != start.color)
        platform::Ask({"The file's color technology or sign size does not match the specified sign directory type."});
    return true;
}

}  // namespace previewer
