// A text becomes frames: it is cut into pages, which can be looked at one by one, and captured.
#pragma once

#include <QPlainTextEdit>
#include <QPointer>
#include <array>
#include <span>
#include <string>
#include <vector>

#include "apps/designer/document/sequence_doc.h"
#include "apps/designer/import/made_frames.h"
#include "apps/designer/import_text/page_frames.h"
#include "apps/designer/import_text/text_settings_dialog.h"
#include "apps/designer/text/letter_bar.h"
#include "apps/designer/workbench.h"
#include "libs/bulbview/bulb_view.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

class CPaletteButton;

// The text of a file that the person chooses. Nothing, and they have been told why, when it cannot be read.
struct SourceText {
    std::string path;
    QString text;
};
std::optional<SourceText> AskForText(QWidget* parent);

class CDlgTextImportControl : public CLxCmnDialog {
public:
    // Fills `captured` with as many frames as the document can take.
    CDlgTextImportControl(const SourceText& source, const Workbench& bench, const CLxeditDoc& document,
                          CLxTempSequence& captured, QWidget* parent);

    void accept() override;  // takes all pages, unless some were captured
    void reject() override;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    QLayout* MakeColors();
    QLayout* MakePages();

    void Load(const SourceText& source);
    void OnBrowse();
    void ShowMenu(QPoint place);

    // --- Pages

    std::vector<std::string> Split(const QString& text);
    bool MayDropGrabs();
    void RefreshFrames();
    void GrabToFrame();
    void UndoGrab();
    void ClearFrames();
    void ShowPages(int current);
    void ShowUnknownLetters();
    void WarnOfLimit();

    // --- Looks

    void ShowSettings();
    void SettingsChanged(const TextImportSettings& former);
    void ChooseColors();
    void SwapColors();
    PageLook Look() const;
    void ShowCurrentFrame();

    bool CaptureFrames(std::span<const std::string> pages);

    const Workbench& m_bench;
    MadeFrames m_captured;
    const SLxBulbLayout m_sign;

    TextStyle m_style;
    std::array<BulbPattern, 2> m_colors;  // by PaletteSide
    std::array<int, 2> m_slots;
    TextImportSettings m_settings;

    std::vector<std::string> m_pages;
    std::vector<size_t> m_grabs;  // how many pages each has added
    bool m_hasWarned = false;     // that there are too many

    LetterBar* m_letters;
    QPlainTextEdit* m_text;
    std::array<CPaletteButton*, 2> m_cells;
    BulbView* m_preview;
    FramePicture m_picture;
    QPointer<CDlgImportTextSettings> m_settingsDialog;
};

}  // namespace designer
