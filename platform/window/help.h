// The help of the programs: a page for each, and one for the dialogs that they share. The pages lie in the folder
// "help", and HelpFolder says where an installed suite and the build folder have them.
#pragma once

#include <QString>
#include <QWidget>
#include <functional>

namespace platform {

struct HelpTopic {
    QString page = {};  // empty for that of the program
    int dialog = 0;     // that the section is about; 0 for the beginning
};

// In a window that stays readable while dialogs wait for their answers.
void OpenHelp(const HelpTopic& topic = {});

// Says beside the control what it is for: its tip, or what the help has on it. Where there is neither, the help opens.
// Part of a control will do, or the label that stands before it.
void Explain(QWidget& control);
void ExplainNextClick();  // on whatever it falls; Esc ends the waiting

// F1 and Shift+F1 in windows that have no command for them.
void TakeHelpKeys();

QString HelpFolder();

// Replaces what opens the help, and gives back the former hook.
using HelpHook = std::function<void(const HelpTopic&)>;
HelpHook SetHelpHook(HelpHook hook);

}  // namespace platform
