// Shows and changes what decides how bright a sign is.
#pragma once

#include <string>
#include <string_view>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/facades/sign_calls.h"

class CLxCmnDlgDimmingCtrl : public CLxCmnDlgDllBase {
public:
    CLxCmnDlgDimmingCtrl(std::string_view server, std::string_view sign, QWidget* parent = nullptr);

    void accept() override;  // closes when the sign has taken it

private:
    void Show(const SignSetup& setup);
    void Apply(bool closes);

    const std::string m_server;
    const std::string m_sign;
};
