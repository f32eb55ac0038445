// The windows on a sign in which other signs are seen.
#pragma once

#include <array>

#include "apps/shell/config/sign_windows.h"
#include "libs/commondlg/signs/window_places.h"
#include "platform/window/lists.h"
#include "platform/window/pages.h"

namespace shell {

struct WindowRow {
    int number;
    SignWindowSettings window;
};

class WindowsPage : public platform::Page {
public:
    enum { kName = 1001, kWindows, kSource, kRow, kColumn, kEnabled };

    explicit WindowsPage(SignDraft& sign);

    void Enter() override;
    bool Leave() override;
    void Accept() override;

private:
    void ShowWindow();  // the selected one in the fields
    void Change(const std::function<void(SignWindowSettings& window)>& change);
    WindowRange Range() const;  // of the selected one

    SignDraft& m_sign;
    std::array<SignWindowSettings, kWindowsOfSign> m_stored;
    std::vector<std::string> m_sources;
    platform::List<WindowRow>* m_list;
    bool m_isShowing = false;
};

}  // namespace shell
