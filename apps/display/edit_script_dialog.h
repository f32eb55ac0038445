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

// How it lies in its file.
struct StoredScript {
    bool isRead = false;
    std::vector<std::string> lines;
    bool isChanged = false;  // since, by the operator
};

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
    // Shows the lines of the file where the list has others, and tells.
    bool CheckAsShown(const StoredScript& stored);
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
