// The command that makes frames of a text.
#pragma once

#include <QMenu>

#include "apps/designer/view/view_part.h"
#include "platform/window/commands.h"

namespace designer {

class TextImport : public ViewPart {
public:
    explicit TextImport(CLxeditView& view);

    static void AddCommands(platform::Commands& commands);
    static void FillMenu(QMenu& menu, platform::Commands& commands);  // "Import"

private:
    void Import();

    CLxeditView& m_view;
};

}  // namespace designer
