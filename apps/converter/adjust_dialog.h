// How all files are cut and coloured, seen on the one that the main window shows. It stays open beside that.
#pragma once

#include <string_view>

#include "apps/converter/engine/convert_order.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/pictures/pictures.h"

namespace converter {

class CAdjustDialog : public CLxCmnDialog {
public:
    enum Number {
        kSource = 1026,
        kZoomIn = 1027,
        kZoomOut = 1028,
        kSaveAudio = 33080,  // in the menus
        kStillImages,
        kSourceWindow,
    };

    CAdjustDialog(QWidget* parent, CaptureChoice& choice, ConvertSettings& settings);

    void Begin();                          // as soon as there is a picture
    void ShowName(std::string_view name);  // of the file that it is from

    void accept() override;
    void reject() override;  // gives back what was set before

private:
    QLayout* MakeContents();
    void AddCommands();
    void StillImages();

    CaptureChoice& m_choice;
    ConvertSettings& m_settings;
    const CaptureSettings m_formerChoice;
    const ConvertSettings m_formerSettings;
    platform::Commands m_commands{*this};
    bool m_hasBegun = false;
    bool m_savesSettings = false;  // under a name, whenever the dialog closes
    QWidget* m_source;
    SourceView* m_view;
};

}  // namespace converter
