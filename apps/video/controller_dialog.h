// The window of LXRXR: what the video unit of a sign is set to, and all that a technician changes there. The unit is
// reached through the sign service, in the background.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "apps/video/sign_box.h"
#include "apps/video/unit_settings.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/posted_calls.h"
#include "platform/window/spin_box.h"
#include "platform/window/window_timer.h"

class QFormLayout;
class QLabel;

namespace video {

class PresetBox;

class CRxControllerDlg : public CLxCmnDialog {
public:
    enum Number {
        kSign = 1001,
        kSignType,
        kState,
        kApply,
        kDefaults,
        kGetStatus,
        kGetConfig,
        kSaveConfig,
        kSendConfig,
        kDetails,
        kAbout,
        kWindowBottom,  // how the last two numbers of the window are called
        kWindowRight,
        // The controls of a setting; those of its other numbers follow.
        kFirstSetting = 1100,
    };
    static constexpr int ControlOf(Setting setting, int place = 0) { return kFirstSetting + 4 * setting + place; }

    CRxControllerDlg();
    ~CRxControllerDlg() override;

protected:
    void changeEvent(QEvent* event) override;

private:
    struct SettingControl {
        QWidget* widget;
        Setting setting;
        int place;
    };
    struct Reading {
        int32_t changes = 0;  // of the unit's settings so far; 0 until the unit has answered for the first time
        SignSetup sign;
        UnitSettings unit;
        bool hasUnit = true;
    };

    QLayout* MakePicture();
    QLayout* MakeColors();
    QLayout* MakeDetails();
    QLayout* MakeCommands();
    template <class Type, class Signal>
    Type* Offer(Setting setting, int place, Signal changed);
    QLayout* MakeSlider(Setting setting, int place, int highest, int tick);
    QWidget* MakeNumber(Setting setting, int place, int highest, std::vector<platform::SpinBox::Acceleration> steps);
    QWidget* MakeChoice(Setting setting, const std::vector<std::pair<std::string, int>>& rows, int place = 0);
    QWidget* MakeCheck(Setting setting, std::string_view text);

    void SignChosen();
    void Look();
    void Show(const Reading& reading);
    void ShowUnit();
    void ShowSign();
    void ShowDetails(bool areShown);
    void Edited(const SettingControl& control);
    void Change(Settings settings);

    void Apply();
    void Default();
    void ShowAnswer(bool isConfig);
    bool SavePosition(const std::string& name) const;
    bool LoadPosition(const std::string& name);
    bool SaveColors(const std::string& name) const;
    bool LoadColors(const std::string& name);

    SignBox* const m_signs;
    PresetBox* m_positions = nullptr;
    PresetBox* m_colors = nullptr;
    QWidget* m_details = nullptr;
    QLabel* m_windowLabel = nullptr;
    QFormLayout* m_levels = nullptr;
    std::vector<SettingControl> m_controls;
    bool m_isShowing = false;

    platform::Topic m_topic{this};  // the sign
    platform::Topic m_text{this};   // what was asked for last, however often somebody has clicked
    SignSetup m_sign;
    UnitSettings m_unit;
    Settings m_changed;                // by the person, and not sent yet
    Settings m_sent;                   // and the unit hasn't answered yet
    std::optional<int32_t> m_changes;  // as they were read last
    platform::WindowTimer m_timer{[this] { Look(); }};
};

}  // namespace video
