// The commands that fetch frames of other sequences and of this one, and write it for the older generation of signs.
#pragma once

#include <QMenu>

#include "apps/designer/fetch/fetch_source.h"
#include "apps/designer/view/view_part.h"
#include "platform/window/commands.h"

namespace designer {

class FetchPart : public ViewPart {
public:
    explicit FetchPart(CLxeditView& view);

    static void AddCommands(platform::Commands& commands);
    static void FillMenu(QMenu& menu, platform::Commands& commands);

private:
    void FetchFromThis();
    void Fetch(const std::string& path);  // nothing for an empty one
    void Fetch(FetchSource source);
    void ExportOlder();

    CLxeditView& m_view;
};

}  // namespace designer
