// Opens, closes and moves the first eight windows of a sign.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/signs/window_places.h"
#include "libs/facades/sign_service.h"

class CLxCmnDlgWindowControl : public CLxCmnDlgDllBase {
public:
    CLxCmnDlgWindowControl(std::string_view service, std::string_view sign, QWidget* parent = nullptr);

    void accept() override;  // closes when the sign has taken it

private:
    // The control numbers leave room for eight of a kind: 1015 + 8 is 1023, which already belongs
    // to the first sign box.
    static constexpr int kWindows = 8;
    // Read fills it as a whole and Show takes it over as a whole. Index i in both arrays is window
    // i + 1 of the sign.
    struct State {
        SignSetup sign = {};
        std::array<SignWindow, kWindows> windows = {};
        std::array<WindowRange, kWindows> ranges = {};
    };
    static bool Read(CLxCmnSS& signs, const std::string& sign, State& state);
    [[nodiscard]] static bool Write(CLxCmnSS& signs, const std::string& sign,
                                    const std::array<SignWindow, kWindows>& windows);

    void Show(const State& state);
    bool CheckPlaces();
    void Apply(bool closes);

    const std::string m_service;
    const std::string m_sign;
    State m_state;
};
