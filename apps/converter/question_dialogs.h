// What the converter asks beside its two windows.
#pragma once

#include "apps/converter/engine/convert_order.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/overwrite_question.h"

namespace converter {

class COverwriteDialog : public OverwriteQuestion {
public:
    enum Number { kForAll = 1022 };

    COverwriteDialog(QWidget* parent, std::string_view question)
        : OverwriteQuestion(132, "Overwrite File?", kForAll, question, parent) {
        RememberPlace();
    }
};

// The sound of films.
class CSaveAudioDialog : public CLxCmnDialog {
public:
    enum Number { kBrowse = 1023, kFolder = 1042, kSavesAudio = 2858, kAddsTxd = 2860 };

    CSaveAudioDialog(QWidget* parent, ConvertSettings& settings);

private:
    void Browse();
};

// All pictures in one sequence.
class CStillImagesDialog : public CLxCmnDialog {
public:
    enum Number { kJoins = 1030, kName = 1031 };

    CStillImagesDialog(QWidget* parent, ConvertSettings& settings);
};

}  // namespace converter
