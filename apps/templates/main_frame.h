// The template editor's window: templates side by side.
#pragma once

#include <string>
#include <vector>

#include "platform/window/document_window.h"

namespace templates {

class CMainFrame : public platform::MultiDocumentWindow {
public:
    CMainFrame();

private:
    void AddCommands();
    void AddMenus();

    std::vector<std::string> AskFilesToOpen() override;
    std::string Choose(platform::FileQuestion question);
};

}  // namespace templates
