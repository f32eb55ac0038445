// The picture that the suite's programs show in title bars and task lists until they set one of their own.
#pragma once

#include <QIcon>

namespace platform {

QIcon ProgramIcon();

}  // namespace platform
