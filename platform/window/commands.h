// What a program can be told to do, by number. Menus, tool bars, keys and tests all go through one table, so what is
// disabled in one place is disabled everywhere.
//
//     m_commands.Add({{kAdd, "&Add...", "Ins", "Add a holiday", [this] { Add(); }},
//                     {kDelete, "&Delete", "Del", "Delete the holiday", [this] { Delete(); }, EnabledIf(hasRow)}});
//     m_commands.AddTo(*menuBar()->addMenu(ToQt("&Edit")), {kAdd, 0, kDelete});
#pragma once

#include <QAction>
#include <QMenu>
#include <QObject>
#include <QToolBar>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/window/qt_text.h"
#include "platform/window/window_timer.h"

namespace platform {

// How a command looks at the moment.
struct CommandState {
    bool isEnabled = true;
    bool isCheckable = false;  // shows a box also while it is off
    bool isChecked = false;
    std::string text;  // in place of the table's, unless empty
};

using CommandUpdate = std::function<void(CommandState&)>;

struct CommandHandler {
    std::function<void()> run;
    CommandUpdate update;  // none for a command that is always possible
};

struct HandledCommand {
    int number;
    std::function<void()> run;
    CommandUpdate update = {};
};

// What updates most commands.
CommandUpdate EnabledIf(std::function<bool()> isEnabled);
CommandUpdate CheckedIf(std::function<bool()> isChecked);

// Somebody who carries out commands: a window, its view, its document.
class CommandTarget {
public:
    virtual ~CommandTarget() = default;

    void Handle(int number, std::function<void()> run, CommandUpdate update = {});
    void Handle(std::vector<HandledCommand> commands);
    virtual const CommandHandler* FindHandler(int number) const;  // null when it leaves the command to others

private:
    std::map<int, CommandHandler> m_handlers;
};

// What a standard command leaves empty is as standard_commands.h has it.
struct Command {
    int number;
    std::string text = {};  // with its mnemonic, as in a menu
    std::string key = {};   // "Ctrl+Alt+F9"; several are separated by "; "
    std::string tip = {};
    std::function<void()> run = {};  // none when a view or document handles it
    CommandUpdate update = {};
};

class Commands : public QObject, public CommandTarget {
public:
    // The keys work while the window, or a part of it, has the focus.
    explicit Commands(QWidget& window);

    // A standard command that is there already gets the new texts, and the new handler if there is one. Any other
    // number that comes for the second time is a fault of the program, and so is a key that another command has: it
    // ends there.
    void Add(std::vector<Command> commands);
    bool Has(int number) const { return m_actions.contains(number); }

    // A view or a document can carry out commands, too. Whenever one is to be done, `target` gives the one that is
    // active now, or null. Its handlers go before those of the table, and before targets that were offered later.
    void Offer(std::function<const CommandTarget*()> target);

    // Does the command as a click would: false, and nothing done, when it is disabled or nobody handles it.
    bool Run(int number);
    CommandState State(int number) const;

    QAction* Action(int number) const;                                // the same one for every menu and bar
    void AddTo(QWidget& menuOrBar, const std::vector<int>& numbers);  // 0 is a line between groups
    QMenu* MakeMenu(int number);                                      // that the command opens wherever it stands
    void SetIcon(int number, const QIcon& icon) { Action(number)->setIcon(icon); }
    // For the help: keys that the window takes by itself.
    void NameKeys(int number, std::string_view keys) { Action(number)->setProperty(kOwnKeys, ToQt(keys)); }
    static constexpr char kOwnKeys[] = "keys";

    // Brings menus, bars and keys up to date. Happens by itself before a menu opens, before a key counts, after each
    // command, and ten times a second while the window is seen.
    void Update();

private:
    bool eventFilter(QObject* object, QEvent* event) override;
    const CommandHandler* Handler(int number) const;
    QAction* MakeAction(int number);
    void SetKeys(QAction& action, const std::string& keys);

    QWidget& m_window;
    std::map<int, QAction*> m_actions;
    std::vector<std::function<const CommandTarget*()>> m_targets;
    WindowTimer m_idle;
};

}  // namespace platform
