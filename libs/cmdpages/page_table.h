// Which pages a command has, in the wizard of each program.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "libs/cmdpages/wizard_page.h"
#include "libs/commands/rows.h"

using CommandPages = std::vector<std::unique_ptr<CLxCmnPPCmdWizard>>;

// A command frame mostly means the sign that plays it; then no page asks for one.
bool AsksForSign(commands::Dialect dialect, commands::Id id);

// In the order in which their texts follow the command's name. `interfaceName` is the data interface that the operator
// works with.
CommandPages PagesOf(commands::Dialect dialect, commands::Id id, const std::string& interfaceName = {});
