/*
 * Builds two dialogs that edit the ConvertSettings they are given. Each constructor first makes
 * and lays out its controls, then refers to them by number: Bind ties a control to a setting, and
 * EnableWith lets a check box decide whether others can be used.
 */
#include "apps/converter/question_dialogs.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "libs/commondlg/files/file_place.h"
#include "platform/files/path.h"
#include "platform/window/path_edit.h"
#include "platform/window/prompts.h"

namespace converter {

using namespace platform;

CSaveAudioDialog::CSaveAudioDialog(QWidget* parent, ConvertSettings& settings)
    : CLxCmnDialog(142, "Save AVI Audio", parent) {
    auto* folder = Make<PathEdit>(kFolder);
    // Room for about 50 characters of average width in the font of the field.
    folder->setMinimumWidth(folder->fontMetrics().averageCharWidth() * 50);
    auto* note = new QLabel(ToQt(
        "Note: WAV files for the converted AVIs will be saved in this directory with the same name as the AVI except "
        "with an extension of .wav instead of .avi."));
    note->setWordWrap(true);
    SetContents(Column({
        Make<QCheckBox>(kSavesAudio, "&Save AVI Audio to WAV File"),
        Make<QCheckBox>(kAddsTxd, "&Add TXD Frame with Saved WAV for Chimewave"),
        Form({{"&WAV Path:", Row({{folder, 1}, Make<QPushButton>(kBrowse, "...")})}}),
        note,
    }));
    Bind(kSavesAudio, settings.savesAudio);
    Bind(kAddsTxd, settings.addsTxd);
    Bind(kFolder, settings.wavFolder);
    // Without a WAV file there is nothing for a TXD frame to name and no folder to choose.
    EnableWith(kSavesAudio, {kAddsTxd, kFolder, kBrowse});
    OnClick(kBrowse, [this] { Browse(); });
}

void CSaveAudioDialog::Browse() {
    // Asks the box itself, which shows what is chosen at this moment.
    if (Control<QCheckBox>(kAddsTxd)->isChecked()) {
        // Only a reminder: its answer is not used, and the choice of the folder follows in any
        // case.
        platform::Ask(
            {"Since you have chosen to add a TXD frame to use with Chimewave,\nyou must save this WAV file in a "
             "\\Chimewave\\Sounds directory.",
             "Reminder", PromptIcon::Information});
    }
    BrowseForFolder(*Control<QLineEdit>(kFolder), "Select WAV Path");
}

CStillImagesDialog::CStillImagesDialog(QWidget* parent, ConvertSettings& settings)
    : CLxCmnDialog(141, "Still Images", parent) {
    SetContents(Column({
        Make<QCheckBox>(kJoins, "&Convert Still Images (*.bmp, *jpg, etc...)  to Single Sequence"),
        Form({{"Lx Sequence &Name:", Make<QLineEdit>(kName)}}),
    }));
    Bind(kJoins, settings.joinsStills);
    Check([this] {
        // The name is checked only when pictures are joined; with the box off, whatever the field
        // holds cannot keep the dialog from closing.
        return !Control<QCheckBox>(kJoins)->isChecked() || CheckFileName(FromQt(Control<QLineEdit>(kName)->text()));
    });
    Bind(kName, settings.stillName);
    EnableWith(kJoins, {kName});
}

}  // namespace converter
