// The command that makes frames of several pictures each.
#pragma once

#include "apps/designer/view/view_part.h"
#include "platform/window/commands.h"

namespace designer {

class TemplateImport : public ViewPart {
public:
    explicit TemplateImport(CLxeditView& view);

    static void AddCommands(platform::Commands& commands);

private:
    void Import();

    CLxeditView& m_view;
};

}  // namespace designer
