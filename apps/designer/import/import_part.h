// The commands that make frames of pictures: of files, scanners and cameras.
#pragma once

#include <functional>

#include "apps/designer/view/view_part.h"
#include "platform/window/commands.h"

namespace designer {

class CDlgImportControl;

class ImportPart : public ViewPart {
public:
    explicit ImportPart(CLxeditView& view);

    // The commands for the window that the view is in, and where they stand in the menu "Import".
    static void AddCommands(platform::Commands& commands);

private:
    void ImportImage();
    void ImportScan();
    void ImportVideo();
    void Import(const std::function<bool(CDlgImportControl&)>& open);

    CLxeditView& m_view;
};

}  // namespace designer
