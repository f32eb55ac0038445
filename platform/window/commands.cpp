/*
 * Keeps one QAction for each command number and looks up who carries it out at the moment it is
 * needed. Offered targets are asked first, in the order in which they were offered, then the
 * table's own handlers. The handler's update function fills a CommandState, from which Update sets
 * the actions. States are worked out on request and not stored, so Run decides by the present one
 * even while an action still looks as it did at the last update.
 */
#include "platform/window/commands.h"

#include <QApplication>
#include <QEvent>

#include "platform/window/controls.h"
#include "platform/window/icons.h"
#include "platform/window/qt_text.h"
#include "platform/window/standard_commands.h"

namespace platform {
namespace {

constexpr int kIdleMilliseconds = 100;

}  // namespace

CommandUpdate EnabledIf(std::function<bool()> isEnabled) {
    return [isEnabled = std::move(isEnabled)](CommandState& state) { state.isEnabled = isEnabled(); };
}

// Leaves isEnabled as State has set it: such a command is enabled as long as somebody handles it.
CommandUpdate CheckedIf(std::function<bool()> isChecked) {
    return [isChecked = std::move(isChecked)](CommandState& state) {
        state.isCheckable = true;
        state.isChecked = isChecked();
    };
}

void CommandTarget::Handle(int number, std::function<void()> run, CommandUpdate update) {
    m_handlers[number] = {std::move(run), std::move(update)};
}

void CommandTarget::Handle(std::vector<HandledCommand> commands) {
    for (HandledCommand& command : commands) Handle(command.number, std::move(command.run), std::move(command.update));
}

// The pointer leads into the map and outlasts the adding of other numbers, since a std::map
// doesn't move its entries.
const CommandHandler* CommandTarget::FindHandler(int number) const {
    auto found = m_handlers.find(number);
    return found == m_handlers.end() ? nullptr : &found->second;
}

Commands::Commands(QWidget& window)
    : QObject(&window), m_window(window), m_idle([this] {
          // Beside the window in use its bars are seen, too. Behind a dialog that has to be answered they can wait.
          const bool isSeen = m_window.isVisible() && !m_window.window()->isMinimized();
          if (m_window.isActiveWindow() || (isSeen && !QApplication::activeModalWidget())) Update();
      }) {
    // The filter sits on the application because key events go to the widget with the focus, not
    // to the window.
    qApp->installEventFilter(this);
    m_idle.Start(kIdleMilliseconds);
}

void Commands::Add(std::vector<Command> commands) {
    for (Command& command : commands) {
        const StandardCommand* standard = FindStandardCommand(command.number);
        if (Has(command.number) && !standard) qFatal("There are two commands %d", command.number);
        // A standard command that comes again keeps its action, so menus and bars that hold it
        // show the new texts.
        QAction* action = Has(command.number) ? Action(command.number) : MakeAction(command.number);
        if (standard) {
            // What is empty comes from the standard command, not from an earlier Add: after a key
            // "F3", adding the same number without a key brings the standard key back.
            if (command.text.empty()) command.text = standard->text;
            if (command.key.empty()) command.key = standard->key;
            if (command.tip.empty()) command.tip = standard->tip;
            if (!standard->icon.empty()) action->setIcon(LineIcon(standard->icon));
        }
        action->setText(ToQt(command.text));
        // Update may replace the text for a while. The table's text is kept as the action's data
        // so that it can return.
        action->setData(action->text());
        SetKeys(*action, command.key);
        action->setToolTip(ToQt(command.tip));
        action->setStatusTip(ToQt(command.tip));
        // Without a run function an earlier handler stays in place, and an update given alone is
        // not used.
        if (command.run) Handle(command.number, std::move(command.run), std::move(command.update));
    }
}

// Qt does neither of two commands with the same key.
void Commands::SetKeys(QAction& action, const std::string& keys) {
    action.setShortcuts(QKeySequence::listFromString(ToQt(keys)));
    // Each single key is compared: "F5; G" collides with "Ctrl+Alt+O; G" because of G. The action
    // itself is passed over, so adding it again with its own keys is no collision.
    for (const QKeySequence& key : action.shortcuts())
        for (const auto& [number, other] : m_actions)
            if (other != &action && !key.isEmpty() && other->shortcuts().contains(key))
                qFatal("%s is the key of \"%s\" and of \"%s\"", qPrintable(key.toString()), qPrintable(other->text()),
                       qPrintable(action.text()));
}

QAction* Commands::MakeAction(int number) {
    auto* action = new QAction(this);
    // Only the number is captured, so the handler is chosen when the action is triggered.
    connect(action, &QAction::triggered, this, [this, number] { Run(number); });
    // This makes the keys work in the window even when no menu or bar holds the action.
    m_window.addAction(action);
    return m_actions[number] = action;
}

void Commands::Offer(std::function<const CommandTarget*()> target) {
    m_targets.push_back(std::move(target));
}

const CommandHandler* Commands::Handler(int number) const {
    for (const auto& target : m_targets) {
        const CommandTarget* asked = target();
        if (const CommandHandler* handler = asked ? asked->FindHandler(number) : nullptr) return handler;
    }
    return FindHandler(number);
}

CommandState Commands::State(int number) const {
    CommandState state;
    const CommandHandler* handler = Handler(number);
    // No handler means disabled. With a handler but no update function the command stays enabled.
    state.isEnabled = handler;
    if (handler && handler->update) handler->update(state);
    return state;
}

bool Commands::Run(int number) {
    const bool isEnabled = State(number).isEnabled;
    if (isEnabled) {
        // An enabled state implies a handler, so the pointer isn't null here.
        const auto run = Handler(number)->run;  // a copy: the command may close the view that handles it
        run();
    }
    // Also after a refusal, so that an action that still looked enabled is put right.
    Update();
    return isEnabled;
}

QAction* Commands::Action(int number) const {
    auto found = m_actions.find(number);
    if (found == m_actions.end()) qFatal("There is no command %d", number);
    return found->second;
}

QMenu* Commands::MakeMenu(int number) {
    auto* menu = new QMenu(&m_window);
    Action(number)->setMenu(menu);
    return menu;
}

void Commands::AddTo(QWidget& menuOrBar, const std::vector<int>& numbers) {
    for (int number : numbers) {
        if (number) {
            menuOrBar.addAction(Action(number));
        } else {
            // addAction takes no ownership, so the line gets the menu or bar as its parent. The
            // commands' actions belong to the table.
            auto* line = new QAction(&menuOrBar);
            line->setSeparator(true);
            menuOrBar.addAction(line);
        }
    }
    if (auto* menu = qobject_cast<QMenu*>(&menuOrBar)) connect(menu, &QMenu::aboutToShow, this, &Commands::Update);
}

void Commands::Update() {
    for (const auto& [number, action] : m_actions) {
        const CommandState state = State(number);
        action->setEnabled(state.isEnabled);
        // Nothing here takes the box away again: a command that was checked once keeps it while it
        // is off.
        if (state.isCheckable || state.isChecked) action->setCheckable(true);
        action->setChecked(state.isChecked);
        action->setText(state.text.empty() ? action->data().toString() : ToQt(state.text));
    }
}

bool Commands::eventFilter(QObject* object, QEvent* event) {
    // Sent before Qt looks for a command with the key.
    auto* widget = event->type() == QEvent::ShortcutOverride ? qobject_cast<QWidget*>(object) : nullptr;
    // Qt gives a key to enabled actions only. Without this, a command that has just become
    // possible would miss its key until the next update. WindowOf lets keys typed in a floating
    // panel count, too.
    if (widget && WindowOf(*widget) == m_window.window()) Update();
    return false;
}

}  // namespace platform
