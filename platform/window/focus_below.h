// How dialogs run, one upon the other.
#pragma once

#include <QDialog>
#include <QPointer>
#include <functional>

namespace platform {

// Gives what `exec` does, the dialog's own. Windows that stay on top don't hide it meanwhile, or the program would look
// frozen.
int RunBeforeOthers(QDialog& dialog, const std::function<int()>& exec);

// Whether whoever runs a dialog is still waiting for it. Clicks that came while the program was busy are carried out
// together: one may close the dialog, and the next one the window that it belongs to.
bool IsDialogRunning();

// Whether the last one has closed, and whoever runs it has yet to hear of it.
bool IsDialogEnding();

// Where a dialog has closed, the window manager gives the focus to the dialog below. Were that to close, too, before
// the focus arrives, no window would have it, and keys would do nothing until a click. Made before a dialog is run,
// this waits at its end until the dialog below has the focus again.
class FocusBelow {
public:
    FocusBelow();
    ~FocusBelow();
    FocusBelow(const FocusBelow&) = delete;
    FocusBelow& operator=(const FocusBelow&) = delete;

private:
    const QPointer<QWidget> m_below;
};

}  // namespace platform
