// A folder that a person chooses, and the files in it, as dialogs show them.
#pragma once

#include <QHBoxLayout>
#include <QListWidget>
#include <functional>
#include <vector>

#include "platform/files/file.h"
#include "platform/window/posted_calls.h"

namespace calibration {

// An edit line for its path, and a button to look for it.
QHBoxLayout* MakeFolderRow(int path, int browse);

// Lists what `find` gives, and selects the first. That runs aside: folders may lie on a machine that does not answer.
// The topic is the list's own, so that it shows what it was last asked for.
void ShowFiles(QListWidget* list, platform::Topic& topic, std::function<std::vector<platform::FileInfo>()> find);

}  // namespace calibration
