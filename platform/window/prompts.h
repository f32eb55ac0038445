// What a program asks the person before it, beside its own dialogs. Every question goes through a hook that tests can
// replace; platform::Ask of platform/base/prompt.h shows a message box as soon as there is a Program.
#pragma once

#include <QDialog>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/prompt.h"

class QLineEdit;

namespace platform {

// That a message or dialog without a window of its own belongs to. While windows come and go none may be active, and
// what belonged to none would lie behind them. The help is never it: it can be closed while dialogs wait, and they with
// it. Nor is a window that has just closed and is still to be deleted.
QWidget* AskingWindow();

// What a program with windows answers platform::Ask with, from any thread.
PromptAnswer ShowMessageBox(const Prompt& prompt);

// A question for which nothing waits: a window beside the others, to be shown with ShowAside. `answered` hears the
// answer, unless the window is deleted before.
QDialog* MakeQuestion(QWidget* parent, const Prompt& prompt, std::function<void(PromptAnswer)> answered);

struct FileQuestion {
    enum Kind { Open, OpenOrNew, Save, Folder };

    Kind kind = Open;
    std::string title = {};
    std::string path = {};       // where to begin: a folder, or a file to suggest; the data folder without one
    std::string extension = {};  // added to a name typed without one
    struct Filter {
        std::string name;     // "Pictures"
        std::string pattern;  // "*.bmp;*.pcx"
    };
    std::vector<Filter> filters = {};
};

// The path, or nothing when the person cancelled. An existing file is asked about before it is chosen to be saved to.
// With OpenOrNew there may be no such file yet.
std::optional<std::string> AskForFile(const FileQuestion& question, QWidget* parent = nullptr);

// The path of a file that the person has chosen. Nothing, once the person has been told, when it has letters that the
// code page lacks.
std::optional<std::string> ChosenPath(const QString& native);

// Has the person choose the folder that a field names. With an empty one it begins at `start`.
void BrowseForFolder(QLineEdit& field, std::string_view title, std::string_view start = {});

// Before a file is saved that is no longer what was opened: whether the changes of others may go.
bool MayReplaceChanges(const std::string& path);

using FileHook = std::function<std::optional<std::string>(const FileQuestion&)>;
FileHook SetFileHook(FileHook hook);  // gives back the former one

}  // namespace platform
