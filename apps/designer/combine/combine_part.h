// The commands that lay two sequences over each other.
#pragma once

#include <QMenu>
#include <memory>

#include "apps/designer/view/view_part.h"
#include "platform/window/commands.h"

class CLxSequenceFile;

namespace designer {

class CombinePart : public ViewPart {
public:
    explicit CombinePart(CLxeditView& view);

    static void AddCommands(platform::Commands& commands);
    static void FillMenu(QMenu& menu, platform::Commands& commands);

private:
    void CombineFromThis();
    void Combine(std::shared_ptr<CLxSequenceFile> snapshot = {});

    CLxeditView& m_view;
};

}  // namespace designer
