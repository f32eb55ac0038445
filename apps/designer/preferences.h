// The dialogs in which people choose how the designer works, and whether to save now.
#pragma once

#include <QWidget>
#include <string>

#include "apps/designer/settings.h"

namespace designer {

bool EditPreferences(EditorSettings& settings, QWidget* parent);  // false when nothing changed

struct SaveAnswer {
    bool isSaved = false;       // now
    uint32_t postponement = 0;  // minutes until the next question; 0 for the usual time
};
SaveAnswer AskWhetherToSave(const std::string& path, uint32_t minutes, QWidget* parent);

}  // namespace designer
