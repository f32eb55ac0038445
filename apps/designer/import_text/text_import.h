// The command that makes frames of a text.
#pragma once

#include "apps/designer/view/view_part.h"
#include "platform/window/commands.h"

namespace designer {

class TextImport : public ViewPart {
public:
    explicit TextImport(CLxeditView& view);

    static void AddCommands(platform::Commands& commands);

private:
    void Import();

    CLxeditView& m_view;
};

}  // namespace designer
