// The dialog in which a person picks a sign, or a sign service as a whole:
//
//     CLxCmnDlgSelectSign dialog(this);
//     dialog.m_strService = service;
//     dialog.m_strSign = sign;
//     if (dialog.exec() == QDialog::Accepted) Watch(dialog.m_strService, dialog.m_strSign);
//
// It stays usable while a service on another computer is asked, or went silent.
#pragma once

#include <string>
#include <vector>

#include "libs/commondlg/branch_tree.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/signs/sign_branches.h"

class CLxCmnDlgSelectSign : public CLxCmnDlgDllBase {
public:
    // With `dialUp`, services that are reached by dialling just now are listed, too. Without `askService` there is only
    // the service "Local", and its signs are those that this computer is configured for.
    explicit CLxCmnDlgSelectSign(QWidget* parent = nullptr, bool dialUp = false, bool askService = true);

    // What is selected at first, and after OK what the person chose; both are empty when that was nothing.
    std::string m_strService;  // "Local", a computer, or a service and its phone-book entry with a line feed between
    std::string m_strSign;

    bool m_bServiceOnly = false;  // a service was chosen, not a sign

    void ShowData() override;
    bool SaveData() override;

protected:
    virtual std::vector<TreeLevel> Levels() const;
    virtual void DoubleClicked() { accept(); }

    const SignSource m_source;
    BranchTree* const m_tree;

private:
    const bool m_dialUp;
};

// Leads on to the sign's files: a file server and one of the sign's libraries there.
class CLxCmnDlgSelectSignFolder : public CLxCmnDlgSelectSign {
public:
    explicit CLxCmnDlgSelectSignFolder(QWidget* parent = nullptr, bool dialUp = false, bool askService = true);

    // After OK, as far down as the person went.
    std::string m_strServer;
    std::string m_strLibrary;  // without ".Lib"

    bool SaveData() override;

protected:
    std::vector<TreeLevel> Levels() const override;
    void DoubleClicked() override;  // opens rows, and chooses a library
};
