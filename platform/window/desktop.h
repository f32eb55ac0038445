// Hands links and files to the programs that the desktop has for them.
#pragma once

#include <QObject>
#include <functional>
#include <string>

#include "platform/base/error.h"

namespace platform {

inline constexpr Error kNoProgramForIt = 31;

// A link ("https://…", "mailto:…") or the path of a file. `done` is called among the events of the windows, unless the
// owner is gone by then: 0 when it opened, 2, 3 or 5 for a file out of reach, 31 when no program takes it.
void OpenWithDesktop(QObject* owner, const std::string& target, std::function<void(Error)> done);

}  // namespace platform
