// Edits a script line by line, with a wizard for its commands. Every change is in the file at once. Others may edit the
// file as well: what they have changed is shown before anything is written over it.
#pragma once

#include <string>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/script_file.h"
#include "platform/window/commands.h"

class QListWidget;

namespace display {

class CLxDsplyDlgEditScript : public CLxCmnDialog {
public:
    // An empty path is asked for first. The wizard offers the requests of the interface, if there is one.
    explicit CLxDsplyDlgEditScript(std::string path, QWidget* parent = nullptr, std::string interface = {});

    int exec() override;

private:
    std::vector<int> SelectedLines() const;
    int CurrentLine() const;  // -1 for none

    void Open(const std::string& path);
    void OpenOther();
    void SaveAs();
    // Holds the file, if it has the lines that the list shows. Otherwise it shows those of the file, and tells.
    bool OpenAsShown(CLxFileScript& script);
    void Change(std::vector<std::string> lines, int current);
    void Show(const std::string& path, const std::vector<std::string>& lines, int current);

    // What the operator makes of a line; empty when it is cancelled.
    std::string RunWizard(const std::string& line = {});
    void AddLine(int before);
    void EditLine();
    void DeleteLine();
    bool Copy();
    void Cut();
    void Paste();

    const std::string m_interface;
    std::string m_path;
    std::vector<std::string> m_lines;
    QListWidget* m_list;
    platform::Commands m_commands;
};

}  // namespace display
