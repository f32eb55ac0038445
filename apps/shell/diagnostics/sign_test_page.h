// A page on which a person tests a sign of this computer by pictures of the page's own. He chooses the sign; when the
// page is left, or another sign chosen, it is dark.
#pragma once

#include <optional>
#include <string>

#include "libs/facades/sign_calls.h"
#include "libs/signpicture/held_sign.h"
#include "libs/signpicture/sign_canvas.h"
#include "platform/service/other_program.h"
#include "platform/window/pages.h"
#include "platform/window/posted_calls.h"

namespace shell {

class SignTestPage : public platform::Page {
public:
    enum { kSign = 1001, kSignType, kTrouble, kMonitor, kOwnControls };

    explicit SignTestPage(int number);

    void Enter() override;
    bool Leave() override;

    bool HasSign() const { return m_held.has_value(); }
    const std::string& SignName() const { return m_name; }
    const SignSetup& Setup() const { return m_setup; }

protected:
    QLayout* SignControls();  // for the top of the page

    virtual bool MayChangeSign() { return true; }  // asks the person where something would be lost
    virtual void SignChanged() = 0;                // to another one, which is dark, or to none

    HeldSign& Sign() { return *m_held; }
    SignCanvas& Canvas() { return m_canvas; }
    void ShowCanvas() { m_held->Show(m_canvas.Bulbs()); }

private:
    void ShowSigns(const std::vector<std::string>& names);
    void ChooseSign();
    void LoadSign(const std::string& name);
    void TakeSign(const SignSetup& setup);
    void LetGo();

    platform::Topic m_choice{this};
    std::string m_name;  // stays while another page is in front
    SignSetup m_setup;
    SignCanvas m_canvas;
    std::optional<HeldSign> m_held;
    platform::OtherProgram m_monitor;
};

}  // namespace shell
