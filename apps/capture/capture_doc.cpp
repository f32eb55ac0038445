/*
 * Reads and writes a capture file and keeps the transmission indexes of four input lines right.
 * Whoever changes the list of transmissions must report it with the matching first and count.
 */
#include "apps/capture/capture_doc.h"

#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/files/file.h"
#include "platform/store/archive.h"

namespace captureeditor {

using platform::Ask;

bool CLxCRtdDoc::Open(const std::string& path) {
    std::string bytes;
    // Reading the bytes first yields the system's error, so a later failure of ReadFile can be put
    // down to the content.
    if (const platform::Error error = platform::ReadWhole(path, bytes)) {
        platform::TellFailure(path, error);
        return false;
    }
    const bool isRead = file.ReadFile(path);
    if (!isRead) Warn(path + "\nis damaged, or no capture file of this version.");
    return isRead;
}

bool CLxCRtdDoc::Save(const std::string& path) {
    platform::ArchiveWriter archive;
    file.Serialize(archive);
    const platform::Error error = platform::WriteWhole(path, archive.Data());
    if (error)
        platform::TellFailure(path, error);
    else
        m_saved();
    return error == 0;
}

void CLxCRtdDoc::MoveLineTransmissions(const std::function<int(int)>& place) {
    CLxFileCRtdPort& input = *file.GetInputPtr();
    input.SetCTSTrans(place(input.GetCTSTrans()));
    input.SetDSRTrans(place(input.GetDSRTrans()));
    input.SetRLSDTrans(place(input.GetRLSDTrans()));
    input.SetRINGTrans(place(input.GetRINGTrans()));
}

void CLxCRtdDoc::TransmissionsInserted(int first, int count) {
    // Two inserted at 3 move index 3 to 5.
    MoveLineTransmissions([=](int place) { return place >= first ? place + count : place; });
}

void CLxCRtdDoc::TransmissionsRemoved(int first, int count) {
    MoveLineTransmissions([=](int place) {
        if (place < first) return place;
        // Two removed from 3 on: 3 and 4 become -1, for none, and 5 becomes 3.
        return place < first + count ? -1 : place - count;
    });
}

}  // namespace captureeditor
