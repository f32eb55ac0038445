// The properties of a sequence in a sheet: what it is, the frame that stands for it, and the texts about it. It may
// stay open and go on from file to file:
//
//     m_sheet = new CLxCmnDlgFileProp(this);
//     m_sheet->ShowFileProperties(path);
#pragma once

#include <string>

#include "libs/commondlg/sequence_properties.h"
#include "platform/window/property_sheet.h"

class CLxCmnDlgFileProp : public platform::PropertySheet {
public:
    explicit CLxCmnDlgFileProp(QWidget* parent = nullptr);

    // Saves what was changed in the file before. The sheet opens once the file was read, and closes when it cannot be.
    void ShowFileProperties(const std::string& path);

    void accept() override;  // saves
    void reject() override;  // asks first

private:
    bool TakeChanges();  // out of the page in front; false when it refuses
    void Save();
    void Show(const CLxCmnSeqFileProperties& properties);
    void ShowPicture(int frame);

    platform::Page* MakeGeneral();
    platform::Page* MakeThumbnail();
    platform::Page* MakeAdvanced();

    CLxCmnSeqFileProperties m_properties, m_saved;
    int m_compression = 0;  // its place in the list
    int m_round = 0;        // what was read for a former file is of no use
};
