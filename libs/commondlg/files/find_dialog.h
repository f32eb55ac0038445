// Finds data files by name, keywords, size, date and kind of sign, on several file servers at once:
//
//     CLxCmnDlgFind dialog(this);
//     dialog.SetSearchPath(folder);
//     if (dialog.exec() == QDialog::Accepted) Open(dialog.FoundPath());
#pragma once

#include <QPointer>
#include <string>
#include <string_view>

#include "libs/commondlg/files/find_files.h"
#include "libs/commondlg/files/sign_folders.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "libs/commondlg/tabbed_dialog.h"
#include "platform/window/commands.h"
#include "platform/window/lists.h"

class CLxCmnDlgFind : public CLxCmnDlgTabbed {
public:
    explicit CLxCmnDlgFind(QWidget* parent = nullptr);

    void SetFileType(std::string_view extension);  // of a data file: "SDX"
    void SetSearchPath(std::string_view folder);   // an empty one stands for all servers

    const std::string& FoundPath() const { return m_path; }  // that the person has chosen

    void accept() override {}  // by a double click or Enter on a file alone
    void done(int result) override;

private:
    QLayout* MakeNamePage();
    QLayout* MakeSignPage();
    QLayout* MakeSizePage();
    void AddCommands();

    std::string FileType() const;  // its extension
    SignFolder Sign() const;       // that is searched for
    FindCriteria Criteria() const;
    void ShowPlace();
    void Browse();
    void Find();
    void Show(FoundFiles found);

    void Delete();
    void PrintList();
    void ShowProperties();
    void SelectionChanged();

    // Chosen buttons, from 0 on.
    int m_keywordChoice = 0;  // all or one
    int m_dateFilter = 0;     // any, or as the next says
    int m_dateChoice = 0;     // between two days, months, days
    int m_scope = 0;          // a new search, or among what was found

    FilePlace m_place;  // to look in
    std::string m_path;
    platform::Commands m_commands;
    platform::List<FoundFile>* m_files;
    QPointer<CLxCmnDlgFileProp> m_properties;
};
