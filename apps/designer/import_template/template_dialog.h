// Several pictures become one frame, as a template says; templates are edited here, too.
#pragma once

#include <string>

#include "apps/designer/import/made_frames.h"
#include "apps/designer/import_template/template_grid.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/commands.h"

class QComboBox;

namespace designer {

class CDlgImportTemplate : public CLxCmnDialog {
public:
    // Fills `made`, the newest frame first, with `most` at the most.
    CDlgImportTemplate(CLxTempSequence& made, int most, QWidget* parent);

    void accept() override;
    void reject() override;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void AddCommands();

    bool MayDropEntries();  // asks whether to save them
    void NewTemplate();
    void OpenTemplate();
    void LoadTemplate(const std::string& name);
    bool SaveTemplate();
    bool SaveTemplateAs();
    void ShowName();

    void SetAutoPosition(AutoPosition position);
    void ImportFrames();
    void ShowCount();

    const SignSize m_sign;
    MadeFrames m_made;
    std::string m_name;    // of the template, "Template1.TIX"; empty until it has one
    std::string m_stored;  // its file, as it was read or written here last
    QComboBox* m_names;
    CTemplateGridCtrl* m_grid;
    platform::Commands m_commands;
};

}  // namespace designer
