// How a sequence leaves the suite: as a film or as pictures.
#pragma once

#include <QMenu>

#include "apps/designer/view/view_part.h"
#include "platform/window/commands.h"

class ServiceData;

namespace designer {

class ExportPart : public ViewPart {
public:
    explicit ExportPart(CLxeditView& view);

    static void AddCommands(platform::Commands& commands);
    static void FillMenu(QMenu& menu, platform::Commands& commands);

private:
    ServiceData& LiveData();
    void ExportFilm();

    CLxeditView& m_view;
};

}  // namespace designer
