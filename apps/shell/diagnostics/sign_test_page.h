// A page on which a person tests a sign by pictures of the page's own. He chooses the sign; when the page is left, or
// another sign chosen, it goes on with what it played.
#pragma once

#include <optional>
#include <string>

#include "libs/commondlg/signs/known_services.h"
#include "libs/facades/sign_service.h"
#include "libs/signpicture/held_sign.h"
#include "libs/signpicture/sign_canvas.h"
#include "platform/service/other_program.h"
#include "platform/window/pages.h"
#include "platform/window/posted_calls.h"

namespace shell {

class SignTestPage : public platform::Page {
public:
    enum { kSign = 1001, kSignType, kTrouble, kMonitor, kOwnControls };

    enum class Signs { OfThisComputer, OfAllServices };

    explicit SignTestPage(int number, Signs signs = Signs::OfThisComputer) : Page(number), m_signs(signs) {}

    void Enter() override;
    bool Leave() override;

    bool HasSign() const { return m_held.has_value(); }
    bool IsOfThisComputer() const { return CLxCmnSS::MachineOf(m_service) == "."; }
    const std::string& SignName() const { return m_name; }
    const SignSetup& Setup() const { return m_setup; }

protected:
    QLayout* SignControls();  // for the top of the page

    virtual bool MayChangeSign() { return true; }  // asks the person where something would be lost
    virtual void SignChanged() = 0;                // to another one, which is dark, or to none
    virtual void SignTold(const HeldSign::News&) {}

    HeldSign& Sign() { return *m_held; }
    SignCanvas& Canvas() { return m_canvas; }
    void ShowCanvas() { m_held->Show(m_canvas.Bulbs()); }

private:
    void ShowSigns();
    void ChooseSign();
    int RowOfSign() const;
    void LoadSign();
    void TakeSign(const SignSetup& setup);
    void LetGo();

    const Signs m_signs;
    bool m_isInFront = false;
    ServiceSearch m_search{[this] { ShowSigns(); }};
    platform::Topic m_choice{this};
    std::string m_service;
    std::string m_name;  // stays while another page is in front
    SignSetup m_setup;
    SignCanvas m_canvas;
    std::optional<HeldSign> m_held;
    platform::OtherProgram m_monitor;
};

}  // namespace shell
