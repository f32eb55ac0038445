// A field for a path. Other programs and the desktop's dialogs show "/home/anna/films": that becomes
// "Z:\home\anna\films" as it is typed or pasted.
#pragma once

#include <QLineEdit>

namespace platform {

class PathEdit : public QLineEdit {
public:
    PathEdit();
};

}  // namespace platform
