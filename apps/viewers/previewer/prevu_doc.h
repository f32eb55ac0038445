// The sequence that the previewer shows.
#pragma once

#include <string>

#include "libs/datafile/sequence_file.h"
#include "platform/files/file_inquiry.h"

namespace previewer {

class CLxPrevuDoc {
public:
    // Says itself what is wrong with the file. False, and there is none, when it cannot be read.
    bool Open(const std::string& path);
    bool IsOpen() { return SosData() != nullptr; }
    const std::string& Path() const { return m_path; }
    bool WasSavedAnew() { return m_savedAnew.TakeYes(); }  // somebody has changed the file since it was opened

    CLxSequenceFile& File() { return m_file; }
    tag_LX_SOS_FRM* SosData() { return m_file.SosData(); }  // null when there is no file
    CLxFrame* Frame(int number) { return m_file.Frame(number); }
    int FrameCount() { return IsOpen() ? m_file.FrameCount() : 0; }

private:
    std::string m_path;
    platform::FileInquiry m_savedAnew;
    CLxSequenceFile m_file;
};

}  // namespace previewer
