// Commands in tables: how people see them, and what is called for them.
#pragma once

#include <initializer_list>
#include <span>
#include <type_traits>

#include "platform/window/commands.h"

namespace designer {

struct CommandRow {  // standard commands have texts, keys and icons of their own
    int number;
    const char* text = "";
    const char* key = "";
    const char* tip = "";     // in the status bar
    const char* barTip = "";  // on the bars, with the key
    const char* icon = "";    // the shapes of a LineIcon
};

void AddRows(platform::Commands& commands, std::span<const CommandRow> rows);

template <class Owner>
struct CommandMethod {
    int command;
    void (Owner::*run)();
    platform::CommandUpdate update = {};
};

// The target has them carried out by `owner`, which lives as long.
template <class Owner>
void Handle(platform::CommandTarget& target, Owner& owner,
            std::initializer_list<CommandMethod<std::type_identity_t<Owner>>> methods) {
    for (const auto& [command, run, update] : methods)
        target.Handle(
            command, [&owner, run = run] { (owner.*run)(); }, update);
}

}  // namespace designer
