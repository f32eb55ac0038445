// Lists and trees that share a window, each with commands of its own. Their keys count in the pane that has the focus.
#pragma once

#include <QAction>
#include <QPushButton>
#include <vector>

#include "platform/window/commands.h"

inline void KeepKeysInside(const QWidget& pane) {
    for (QAction* action : pane.actions()) action->setShortcutContext(Qt::WidgetWithChildrenShortcut);
}

// What a click of the right button offers; 0 is a line between groups.
inline void SetPaneMenu(QWidget& pane, platform::Commands& commands, const std::vector<int>& numbers) {
    commands.AddTo(pane, numbers);
    KeepKeysInside(pane);
    pane.setContextMenuPolicy(Qt::ActionsContextMenu);
}

// For dialogs whose panes have a use of their own for Enter: it presses no button then.
inline void LeaveEnterToPanes(const QWidget& dialog) {
    for (auto* button : dialog.findChildren<QPushButton*>()) {
        button->setAutoDefault(false);
        button->setDefault(false);
    }
}
