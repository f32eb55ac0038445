// Where a dialog has closed, the window manager gives the focus to the dialog below. Were that to close, too, before
// the focus arrives, no window would have it, and keys would do nothing until a click.
#pragma once

#include <QDialog>
#include <QPointer>

namespace platform {

// Before a dialog is run: windows that stay on top would hide it, and the program look frozen.
void PutBeforeOthers(QDialog& dialog);

// Made before a dialog is run, it waits at its end until the dialog below has the focus again.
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
