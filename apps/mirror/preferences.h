// What a person chooses for the program as a whole.
#pragma once

#include <QWidget>

namespace mirror {

struct Preferences {
    bool hidesWhenMinimized = true;
    bool keepsLogFile = true;
    bool animatesIcon = true;
    bool usesFatTolerance = false;

    void Load();
    void Save() const;
};

// Fonts and colours are written to the settings at once.
bool EditPreferences(Preferences& preferences, QWidget* parent);

void ShowLogFile(const std::string& path, QWidget* parent);

}  // namespace mirror
