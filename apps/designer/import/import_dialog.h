// A picture, a film or a scan becomes frames: the person chooses the part, the levels and the effects, sees the frame
// as the sign will show it, and captures as many as wanted.
#pragma once

#include <memory>
#include <string>

#include "apps/designer/import/film_panel.h"
#include "apps/designer/import/made_frames.h"
#include "apps/designer/settings.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/pictures/pictures.h"

namespace designer {

// A file for the dialog, beginning where the last one was. Empty after Cancel.
std::string AskForPicture(QWidget* parent);

class CDlgImportControl : public CLxCmnDialog {
public:
    enum Number {
        kBrowse = 113,
        kZoomIn = 1058,
        kZoomOut = 1059,
        kAccept = 2528,
        kCapture = 2530,
        kCount = 2669,
    };

    // The frames go into `made`, at most so many.
    CDlgImportControl(QWidget* parent, CLxTempSequence& made, int most, const EditorSettings& settings);

    // One of them before the dialog opens. A file that cannot be read is told, and the person may choose others; false
    // when there is none in the end.
    bool Open(std::string path);
    void Open(platform::Bitmap scan);

    int DoModal() { return exec(); }

    // After OK.
    bool IsFilm() const { return m_source->IsFilm(); }
    const std::string& SavedSound() const { return m_savedSound; }  // for a transmit frame; empty when none is wanted

    void accept() override {}  // what Enter asks for
    void reject() override;

protected:
    void showEvent(QShowEvent* event) override;

private:
    QLayout* MakeContents();
    void AddHandlers();
    void Take(std::shared_ptr<ImportSource> source, const std::shared_ptr<const platform::Bitmap>& picture,
              std::string_view name);
    void ShowNumber(uint32_t number);
    bool Capture();
    void Accept();
    bool ConvertFilm();
    void SaveSound();
    void ShowCount();
    void TakeNextPane();

    const EditorSettings& m_settings;
    CaptureChoice m_choice;
    platform::Commands m_commands{*this};
    MadeFrames m_made;
    std::string m_path;  // of the file; empty for a scan
    std::shared_ptr<ImportSource> m_source;
    NewestWork m_decoding{this};
    uint32_t m_number = 0;  // of the picture on show
    uint32_t m_wanted = 0;
    bool m_savesSettings;
    std::string m_savedSound;
    SourceView* m_view;
    FramePreview* m_preview;
    CapturePanel* m_panel;
    FilmPanel* m_film;
};

}  // namespace designer
