// A field for a path. Other programs and the desktop's dialogs show "/home/anna/films": that becomes
// "Z:\home\anna\films" as it is typed or pasted.
#pragma once

#include <QComboBox>
#include <QLineEdit>

namespace platform {

class PathEdit : public QLineEdit {
public:
    PathEdit();
};

// Makes a list of choices take what is typed, which may be a path.
void TakeTypedPath(QComboBox& choices);

}  // namespace platform
