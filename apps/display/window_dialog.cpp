/*
 * Shows the windows of one sign in a grid and sends back those that were edited. AskService
 * fetches the rows when the dialog is made, and they are kept twice: in the grid to be edited and
 * in m_known to compare with. An edit marks the grid as modified, which enables Apply. Apply then
 * sends the rows that differ from m_known, which moves on only when the sign has taken them.
 */
#include "apps/display/window_dialog.h"

#include <QPushButton>
#include <algorithm>
#include <utility>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/signs/window_places.h"
#include "platform/base/text.h"
#include "platform/window/controls.h"

namespace display {

namespace {

constexpr int kList = 1110, kApply = 1111;

enum Column { kNumber, kEnabled, kSign, kRow, kColumn };

// The setup is fetched only to learn whether the sign can be read; its contents are not used.
bool ReadWindows(CLxCmnSS& signs, const std::string& sign, std::vector<WindowRow>& windows) {
    SignSetup setup;
    if (!signs.GetSignConfig(sign, setup)) return false;
    for (int number = 1; number <= kWindowsOfSign; ++number) {
        WindowRow& window = windows.emplace_back();
        window.number = number;
        signs.GetWindowState(sign, number, window);
        // A name of nothing but blanks becomes empty, which WriteWindows takes as no sign.
        window.sign = platform::Trim(window.sign);
    }
    return true;
}

// Windows without a sign show nothing.
bool WriteWindows(CLxCmnSS& signs, const std::string& sign, const std::vector<WindowRow>& windows) {
    for (const WindowRow& window : windows) {
        if (window.sign.empty()) continue;
        // The first refusal ends the loop, but windows before it are written by then. As m_known
        // stays as it was, the next Apply sends those again as well.
        if (!signs.PutWindow(sign, window.number, window.isOpen, window.row, window.column)) return false;
    }
    return true;
}

}  // namespace

CWindowListCtrl::CWindowListCtrl(int number)
    : List(number, {{"#", &WindowRow::number},
                    {"Enabled", &WindowRow::isOpen},
                    {"Sign", &WindowRow::sign},
                    {"Row", &WindowRow::row},
                    {"Column", &WindowRow::column}}) {
    using namespace platform;
    SetGridStyle(GLS_ROWHEADER | GLS_ROWMARKER | GLS_EDITABLE | GLS_CHECKBOXES | GLS_EDITONCLICK | GLS_RETURNEDITS);
}

// The base opens the cell first, then the column decides: the check box flips at once, while Row
// and Column get spinners. A row runs from -2048 to 2048 in steps of 2, a column from -16384 to
// 16384 in steps of 8.
void CWindowListCtrl::EditCell(int item, int column) {
    CGridListCtrl::EditCell(item, column);
    if (column == kEnabled) ToggleCell(item, column);
    const auto edit = [&](int most, int step) {
        if (platform::SpinBox* box = CreateSpinnerIPE(item, column, -most, most))
            box->SetAcceleration({{0, step}, {3, 128}});
    };
    if (column == kRow) edit(2048, 2);
    if (column == kColumn) edit(16384, 8);
}

// Without a text nothing was entered, and the mark stays as it is.
void CWindowListCtrl::EndEditCell(int item, int column, const std::optional<std::string>& text) {
    if (text) SetModified(true);
    CGridListCtrl::EndEditCell(item, column, text);
}

void CWindowListCtrl::SetModified(bool isModified) {
    m_bModified = isModified;
    if (m_heard) m_heard(isModified);
}

CLxDsplyDlgWindowControl::CLxDsplyDlgWindowControl(std::string service, std::string sign, QWidget* parent)
    : CLxCmnDialog(163, "Window Control", parent),
      m_service(std::move(service)),
      m_sign(std::move(sign)),
      m_windows(new CWindowListCtrl(kList)) {
    SetContents(platform::Column({m_windows}), {platform::kOk, platform::kCancel, {kApply, "&Apply"}});
    OnClick(kApply, [this] { Apply(false); });
    auto* apply = Control<QPushButton>(kApply);
    apply->setEnabled(false);
    m_windows->OnModified([apply](bool isModified) { apply->setEnabled(isModified); });
    RememberPlace(platform::Restore::PlaceAndSize);
    resize(480, 520);
    AskService(
        this, m_service,
        [sign = m_sign](CLxCmnSS& signs, std::vector<WindowRow>& windows) { return ReadWindows(signs, sign, windows); },
        [this](std::vector<WindowRow> windows) {
            // The copy must come before the move, which leaves windows without its rows.
            m_known = windows;
            m_windows->SetRows(std::move(windows));
        },
        [this](const std::string& failure) {
            // Without rows there is nothing to edit, so the dialog closes as if canceled.
            ShowFailure(failure);
            reject();
        });
}

void CLxDsplyDlgWindowControl::accept() {
    Apply(true);
}

// What the sign has not taken stays to be applied. Sequences and other consoles may have switched other windows
// meanwhile.
void CLxDsplyDlgWindowControl::Apply(bool closes) {
    // Ends an edit that is still open, so that its value is in Rows() and the modified mark is set
    // before it is looked at.
    platform::FinishCell();
    if (!m_windows->IsModified()) {
        if (closes) done(Accepted);
        return;
    }
    std::vector<WindowRow> changed = m_windows->Rows();
    // With only window 3 edited, fifteen rows are found in m_known and one is sent.
    std::erase_if(changed, [this](const WindowRow& window) { return std::ranges::count(m_known, window) > 0; });
    AskService(
        this, m_service, [sign = m_sign, changed](CLxCmnSS& signs) { return WriteWindows(signs, sign, changed); },
        [=, this, rows = m_windows->Rows()] {
            // These are the rows as they were when the order was given.
            m_known = rows;
            m_windows->SetModified(false);
            if (closes) done(Accepted);
        },
        ShowFailure);
}

}  // namespace display
