// The page "Command Fields": the commands that the sign carries out when the frame is due.
#pragma once

#include <optional>

#include "apps/designer/properties/frame_page.h"
#include "apps/designer/properties/line_list.h"
#include "libs/datafile/command_frame.h"

namespace designer {

class CLxPPCommandFields : public FramePage {
public:
    CLxPPCommandFields(CLxeditView& view, CLxCmdFrame& frame);

private:
    void ShowCommands();
    void EnableButtons();
    void CommandsChanged(int current);

    void Add();
    void Insert();
    void Edit();
    void Delete();
    void DeleteAll();

    CLxCmdFrame& m_frame;
    LineList* m_commands;
};

}  // namespace designer
