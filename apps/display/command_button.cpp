/*
 * Ties a button to a command: the action fills in an empty text or tooltip and sets the button's
 * state, and a click runs the command by its number.
 */
#include "apps/display/command_button.h"

namespace display {

void BindToCommand(QAbstractButton& button, platform::Commands& commands, int command) {
    const QAction* action = commands.Action(command);
    if (button.text().isEmpty()) button.setText(action->text());
    if (button.toolTip().isEmpty()) button.setToolTip(action->toolTip());
    const auto update = [&button, action] {
        button.setEnabled(action->isEnabled());
        button.setChecked(action->isChecked());
    };
    QObject::connect(action, &QAction::changed, &button, update);
    QObject::connect(&button, &QAbstractButton::clicked, &commands, [&commands, command] { commands.Run(command); });
    // The signal tells only of later changes.
    update();
}

}  // namespace display
