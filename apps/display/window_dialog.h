// Opens, closes and moves the sixteen windows of a sign.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/facades/sign_service.h"
#include "platform/window/grid_list.h"
#include "platform/window/lists.h"

namespace display {

// One line of the grid: the state of a window together with its number, by which it is written
// back.
struct WindowRow : SignWindow {
    int number = 0;  // from 1

    // Compares the number along with the state, so windows 3 and 4 stay different even if they
    // show the same.
    bool operator==(const WindowRow&) const = default;
};

class CWindowListCtrl : public platform::List<WindowRow, platform::CGridListCtrl> {
public:
    explicit CWindowListCtrl(int number);

    void SetModified(bool isModified);
    bool IsModified() const { return m_bModified; }
    // There is one listener: a second call replaces the first. It hears of each SetModified, even
    // when the mark stays the same.
    void OnModified(std::function<void(bool isModified)> heard) { m_heard = std::move(heard); }

protected:
    void EditCell(int item, int column) override;
    void EndEditCell(int item, int column, const std::optional<std::string>& text) override;

private:
    bool m_bModified = false;
    std::function<void(bool)> m_heard;
};

class CLxDsplyDlgWindowControl : public CLxCmnDialog {
public:
    CLxDsplyDlgWindowControl(std::string service, std::string sign, QWidget* parent = nullptr);

    void accept() override;  // closes when the sign has taken it

private:
    // With closes, the dialog ends when the sign has taken the changes, or at once if there are
    // none.
    void Apply(bool closes);

    const std::string m_service;
    const std::string m_sign;
    CWindowListCtrl* m_windows;
    // Replaced only after a successful write.
    std::vector<WindowRow> m_known;  // as the sign had them
};

}  // namespace display
