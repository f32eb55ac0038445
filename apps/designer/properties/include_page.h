// The page "Include Params": the sequences that play in place of the frame.
#pragma once

#include <QPointer>

#include "apps/designer/properties/frame_page.h"
#include "apps/designer/properties/line_list.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "libs/datafile/include_frame.h"

namespace designer {

class CLxPPIncParams : public FramePage {
public:
    CLxPPIncParams(CLxeditView& view, CLxIncFrame& frame);

    void Enter() override;

private:
    void ShowEntries();
    void EnableButtons();
    void EntriesChanged(int current);

    std::vector<std::string> ChooseFiles(std::string_view start);   // as the frame stores them; none after Cancel
    bool Insert(int place, bool isEnabled, std::string_view path);  // false when there is no room

    void AddFiles(int place, std::string_view start);
    void Edit();
    void Delete(std::vector<int> entries);
    void Toggle();
    void Copy() const;
    void Paste();
    void ShowProperties();
    void ShowFileOf(int entry);

    CLxIncFrame& m_frame;
    LineList* m_entries;
    QPointer<CLxCmnDlgFileProp> m_properties;  // open beside the sheet
};

}  // namespace designer
