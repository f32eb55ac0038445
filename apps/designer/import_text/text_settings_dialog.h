// How a text that is imported becomes frames.
#pragma once

#include <functional>

#include "libs/commondlg/cmn_dialog.h"

namespace designer {

enum class TextOutput { GraphicFrames, TextFrames };
enum class LineCount { AsManyAsFit, AsChosen };

struct TextImportSettings {
    bool wrapsWords = true;
    bool clipsSelection = false;  // one frame for what is grabbed, whatever has no room in it
    bool fillsGround = false;
    bool hasOutline = false;
    int outline = 1;  // bulbs
    LineCount lineCount = LineCount::AsManyAsFit;
    int lines = 1;  // of a frame
    int lineSpacing = 0;
    TextOutput output = TextOutput::TextFrames;

    bool operator==(const TextImportSettings&) const = default;
};

// Stays open beside the import. What is chosen counts at once.
class CDlgImportTextSettings : public CLxCmnDialog {
public:
    // Hears of each change, with the settings as they were before.
    using Changed = std::function<void(const TextImportSettings& former)>;

    CDlgImportTextSettings(TextImportSettings& settings, Changed changed, QWidget* parent);

    void reject() override;  // words stay wrapped, and frames of their kind, as chosen last

protected:
    void DataChanged() override;

private:
    TextImportSettings& m_settings;
    const TextImportSettings m_former = m_settings;
    const Changed m_changed;
};

}  // namespace designer
