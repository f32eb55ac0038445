// What all fields of a data frame share: its fonts, and the template of each input.
#pragma once

#include <string>

#include "apps/designer/properties/frame_page.h"
#include "libs/datafile/data_frame.h"

namespace designer {

// " 1: Arial  12 Bold   ", with nothing behind the number for a font that is not in use. Fonts count from 0.
std::string FontLine(int number, const platform::FontRecord& font);

class CLxPPDataFrameParams : public FramePage {
public:
    CLxPPDataFrameParams(CLxeditView& view, CLxDataFrame& frame);

    void Enter() override { ShowLists(); }

private:
    void ShowLists();
    void SetFont(const platform::FontRecord& font);
    void SetTemplate(const std::string& name);
    void ChooseFont();
    void ChooseTemplate();
    void UpdateItems();

    CLxDataFrame& m_frame;
};

}  // namespace designer
