/*
 * Ties single buttons to the command table, or to a function of their own. A bound button copies
 * the state of the command's action whenever that changes, and sends its clicks to Commands::Run,
 * which checks the state again before it does anything.
 */
#include "platform/window/command_button.h"

#include "platform/window/controls.h"

namespace platform {

void BindToCommand(QAbstractButton& button, Commands& commands, int command) {
    const QAction* action = commands.Action(command);
    if (button.text().isEmpty()) button.setText(action->text());
    if (button.toolTip().isEmpty()) button.setToolTip(action->toolTip());
    // The reference to the button holds because the button is also the connection's context: when
    // it goes, the connection goes.
    const auto update = [&button, action] {
        button.setEnabled(action->isEnabled());
        button.setChecked(action->isChecked());
    };
    QObject::connect(action, &QAction::changed, &button, update);
    QObject::connect(&button, &QAbstractButton::clicked, &commands, [&commands, command] { commands.Run(command); });
    // The signal reports later changes only, so the present state is taken over here.
    update();
}

QToolButton* MakeToolButton(Commands& commands, int command) {
    auto* button = Make<QToolButton>(command);
    button->setDefaultAction(commands.Action(command));
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}

QPushButton* MakeActionButton(int number, std::string_view text, std::function<void()> act) {
    auto* button = Make<QPushButton>(number, text);
    button->setAutoDefault(false);
    QObject::connect(button, &QPushButton::clicked, button, std::move(act));
    return button;
}

}  // namespace platform
