/*
 * Lets the user edit the monitor's preferences in a modal dialog. The controls are bound to a
 * copy, which replaces the caller's preferences only when the dialog is accepted. The background
 * colour is chosen in a second dialog on top, and its result goes into the same copy, so
 * cancelling the outer dialog drops it too.
 */
#include "apps/viewers/monitor/preferences_dialog.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QLabel>
#include <QPushButton>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/spin_box.h"

namespace monitor {

using namespace platform;

namespace {

constexpr int kNarrowest = 100, kWidest = 16384;  // pixels

SpinBox* MakeLength(int number) {
    auto* length = Make<SpinBox>(number);
    length->SetStepRange(kNarrowest, kWidest);
    return length;
}

QComboBox* MakeColors(int number) {
    auto* colors = Make<QComboBox>(number);
    for (const char* color : {"White", "Red", "Green", "Blue", "Yellow"}) colors->addItem(ToQt(color));
    return colors;
}

// Only the Window role changes, which a label fills in only with autoFillBackground on;
// EditPreferences sets that.
void ShowColor(QLabel& sample, const QColor& color) {
    QPalette palette = sample.palette();
    palette.setColor(QPalette::Window, color);
    sample.setPalette(palette);
}

bool SelectBackground(MonitorPreferences& preferences, QWidget* parent) {
    // Qt keeps the custom colours for the whole application, not for each dialog, so they are put
    // in before and fetched after.
    for (int i = 0; i < 16; ++i) QColorDialog::setCustomColor(i, preferences.customColors[i]);
    const QColor chosen = QColorDialog::getColor(preferences.background, parent);
    // An invalid colour means the user cancelled; custom colours changed meanwhile are then not
    // taken over either.
    if (!chosen.isValid()) return false;
    preferences.background = chosen;
    for (int i = 0; i < 16; ++i) preferences.customColors[i] = QColorDialog::customColor(i);
    return true;
}

}  // namespace

bool EditPreferences(MonitorPreferences& preferences, QWidget* parent) {
    MonitorPreferences edited = preferences;
    bool sound = false;
    auto* background = new QLabel;
    background->setFrameShape(QFrame::StyledPanel);
    background->setAutoFillBackground(true);
    ShowColor(*background, edited.background);

    CLxCmnDialog dialog(210, "Preferences", parent);
    dialog.SetContents(Column({
                           Form({
                               {"&Horizontal Dimension:", MakeLength(kPrefWidth)},
                               {"&Vertical Dimension:", MakeLength(kPrefHeight)},
                               {"&Monochrome ON Color:", MakeColors(kPrefMonoColor)},
                           }),
                           Make<QCheckBox>(kPrefGrid, "&Grid"),
                           Make<QCheckBox>(kPrefSnapOnZoom, "&Snap on Zoom"),
                           Make<QCheckBox>(kPrefSound, "Sound"),
                           Row({Make<QPushButton>(kPrefBackground, "S&elect Background Color..."), {background, 1}}),
                           Stretch(),
                       }),
                       {{1, "O&K"}, {2, "&Cancel"}});
    // rwidth() and rheight() give references into the copy, so the controls are tied to its
    // fields; width() would give only a value.
    dialog.Bind(kPrefWidth, edited.smallestImage.rwidth(), kNarrowest, kWidest);
    dialog.Bind(kPrefHeight, edited.smallestImage.rheight());
    dialog.Bind(kPrefMonoColor, edited.monoColor);
    dialog.Bind(kPrefGrid, edited.hasGrid);
    dialog.Bind(kPrefSnapOnZoom, edited.snapsOnZoom);
    dialog.Bind(kPrefSound, sound);
    // Capturing by reference holds because exec() returns before these locals go.
    dialog.OnClick(kPrefBackground, [&] {
        if (SelectBackground(edited, &dialog)) ShowColor(*background, edited.background);
    });
    if (dialog.exec() != QDialog::Accepted) return false;
    preferences = edited;
    return true;
}

}  // namespace monitor
