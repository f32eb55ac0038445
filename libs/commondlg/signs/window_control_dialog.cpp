/*
 * Reads the places of a sign's windows from its service, lets a person edit them and sends them
 * back. The constructor builds the controls and starts Read, whose result Show puts into m_state
 * and the boxes; until then OK and Apply are off. Both buttons lead to Apply, where SaveData
 * checks the boxes and brings them into m_state, and Write sends a copy of the windows. Read and
 * Write are static and work on their arguments alone, not on the dialog.
 */
#include "libs/commondlg/signs/window_control_dialog.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "libs/asking/ask_service.h"
#include "platform/base/text.h"
#include "platform/window/spin_box.h"

using platform::Make;
using platform::SpinBox;

namespace {

// Of the first window; those of the others follow.
constexpr int kApply = 3, kEnable = 1015, kSign = 1023, kRow = 1031, kColumn = 1039;

}  // namespace

CLxCmnDlgWindowControl::CLxCmnDlgWindowControl(std::string_view service, std::string_view sign, QWidget* parent)
    : CLxCmnDlgDllBase(107, "Window Control", parent), m_service(service), m_sign(sign) {
    auto* grid = new QGridLayout;
    for (int column = 2; const char* title : {"Sign", "Row", "Column"})
        grid->addWidget(new QLabel(platform::ToQt(title)), 0, column++);
    for (int i = 0; i < kWindows; ++i) {
        auto* name = Make<QLineEdit>(kSign + i);
        name->setReadOnly(true);
        name->setFocusPolicy(Qt::ClickFocus);
        grid->addWidget(new QLabel(QString::number(i + 1)), i + 1, 0);
        grid->addWidget(Make<QCheckBox>(kEnable + i, "Enable"), i + 1, 1);
        grid->addWidget(name, i + 1, 2);
        grid->addWidget(Make<SpinBox>(kRow + i), i + 1, 3);
        grid->addWidget(Make<SpinBox>(kColumn + i), i + 1, 4);
    }
    SetContents(platform::Column({grid, platform::Stretch()}), {platform::kOk, {kApply, "&Apply"}, platform::kCancel});
    OnClick(kApply, [this] { Apply(false); });

    Check([this] { return CheckPlaces(); });
    for (int i = 0; i < kWindows; ++i) {
        // The bindings refer to fields inside m_state. Show assigns a new state to the same
        // object, so they still hold afterwards.
        SignWindow& window = m_state.windows[i];
        Bind(kEnable + i, window.isOpen);
        Bind(kSign + i, window.sign);
        Bind(kRow + i, window.row);
        Bind(kColumn + i, window.column);
        auto *row = Control<SpinBox>(kRow + i), *column = Control<SpinBox>(kColumn + i);
        // The colour is looked up when the person leaves the box, since it is not yet known here.
        OnLeft(kRow + i, [=, this] { row->setValue(NearestWindowRow(m_state.sign.color, row->value())); });
        OnLeft(kColumn + i, [=] { column->setValue(NearestWindowColumn(column->value())); });
    }
    for (int button : {platform::kOk.number, kApply}) Control<QWidget>(button)->setEnabled(false);  // until it is read
    AskService(
        this, m_service, [sign = m_sign](CLxCmnSS& signs, State& state) { return Read(signs, sign, state); },
        [this](const State& state) { Show(state); },
        [this](const std::string& failure) {
            // Without the sign's setup there is nothing to edit, so the dialog closes after the
            // message.
            ShowFailure(failure);
            reject();
        });
}

// Gives false only when the sign's own setup cannot be read. A shown sign whose size stays 0
// leaves the least row and column of its window at 1.
bool CLxCmnDlgWindowControl::Read(CLxCmnSS& signs, const std::string& sign, State& state) {
    if (!signs.GetSignConfig(sign, state.sign)) return false;
    for (int i = 0; i < kWindows; ++i) {
        SignWindow& window = state.windows[i];
        signs.GetWindowState(sign, i + 1, window);
        // A name of blanks means no sign; once trimmed, empty() tells so, here and in Write.
        window.sign = platform::Trim(window.sign);
        SignSetup shown;
        if (!window.sign.empty()) signs.GetSignConfig(window.sign, shown);
        state.ranges[i] = RangeOfWindow(state.sign, shown.rows, shown.columns);
    }
    return true;
}

bool CLxCmnDlgWindowControl::Write(CLxCmnSS& signs, const std::string& sign,
                                   const std::array<SignWindow, kWindows>& windows) {
    // Stops at the first failure; the windows before it have been told already and are not set
    // back.
    for (int i = 0; i < kWindows; ++i) {
        const SignWindow& window = windows[i];
        const bool isDone = window.sign.empty()
                                ? signs.SetWindowState(sign, i + 1, window.isOpen, 0, 0)  // it has no place yet
                                : signs.PutWindow(sign, i + 1, window.isOpen, window.row, window.column);
        if (!isDone) return false;
    }
    return true;
}

void CLxCmnDlgWindowControl::Show(const State& state) {
    m_state = state;
    for (int i = 0; i < kWindows; ++i) {
        const WindowRange range = state.ranges[i];
        auto *row = Control<SpinBox>(kRow + i), *column = Control<SpinBox>(kColumn + i);
        // The range binds the arrows, not the value: 33 can stand in a box whose last row is 31,
        // and CheckPlaces then refuses it.
        row->SetStepRange(range.leastRow, range.mostRow);
        row->SetAcceleration({{0, 1}, {2, 8}, {4, 16}});
        column->SetStepRange(range.leastColumn, range.mostColumn);
        column->SetAcceleration({{0, 8}, {2, 16}, {4, 32}});
        // On a quad sign NextWindowRow turns a step of 1 into 2. The hooks hold their own copies
        // of range and colour.
        row->SetStepHook(
            [=, color = state.sign.color](int place, int step) { return NextWindowRow(color, range, place, step); });
        column->SetStepHook([=](int place, int step) { return NextWindowColumn(range, place, step); });
    }
    ShowData();
    for (int button : {platform::kOk.number, kApply}) Control<QWidget>(button)->setEnabled(true);
}

// Goes through the ranges of all windows before it looks at the grid, so a number out of range in
// window 8 is reported before an even row in window 1. The first refusal ends the check.
bool CLxCmnDlgWindowControl::CheckPlaces() {
    auto isWithin = [this](int number, int least, int most) {
        const int value = Control<SpinBox>(number)->value();
        return (value >= least && value <= most) ||
               Refuse(number, platform::Format("Enter a whole number from %d to %d.", least, most));
    };
    for (int i = 0; i < kWindows; ++i) {
        const WindowRange& range = m_state.ranges[i];
        if (!isWithin(kRow + i, range.leastRow, range.mostRow) ||
            !isWithin(kColumn + i, range.leastColumn, range.mostColumn))
            return false;
    }
    for (int i = 0; i < kWindows; ++i) {
        const int row = Control<SpinBox>(kRow + i)->value(), column = Control<SpinBox>(kColumn + i)->value();
        const std::string_view fault = WindowPlaceFault(m_state.sign.color, row, column);
        if (!fault.empty()) return Refuse(kRow + i, fault);
    }
    return true;
}

void CLxCmnDlgWindowControl::accept() {
    Apply(true);
}

void CLxCmnDlgWindowControl::Apply(bool closes) {
    if (!SaveData()) return;
    AskService(
        this, m_service,
        [sign = m_sign, windows = m_state.windows](CLxCmnSS& signs) { return Write(signs, sign, windows); },
        [=, this] {
            // Names the base class, because accept() of this class would send everything again.
            if (closes) QDialog::accept();
        },
        ShowFailure);
}
