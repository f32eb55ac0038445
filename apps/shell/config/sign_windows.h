// Windows on a sign that show other signs, and where they may stand.
#pragma once

#include <string>
#include <vector>

#include "apps/shell/config/sign_draft.h"
#include "libs/commondlg/signs/window_places.h"

namespace shell {

WindowRange RangeOfWindow(const SignSettings& sign, std::string_view source);

// The signs with colours that this one can show.
std::vector<std::string> WindowSources(const SignDraft& sign);

// What is wrong with a window, for the person to read; empty when nothing is.
std::string WindowFault(const SignWindowSettings& window, const SignSettings& sign);

}  // namespace shell
