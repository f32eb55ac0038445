/*
 * Edits the windows of a sign, one row of the list for each, with fields below for the selected
 * one. Enter fills the choice of signs and ShowWindow copies the selected row into the fields;
 * what a person changes there goes back into the row through Change. m_isShowing parts the two
 * directions. Leave checks the rows against the current draft, and Accept writes those that differ
 * from m_stored.
 */
#include "apps/shell/config/windows_page.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <algorithm>
#include <utility>

#include "apps/shell/config/config_page.h"
#include "common/bulb_layout.h"
#include "libs/commondlg/fields.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/window/spin_box.h"

namespace shell {

using namespace platform;

namespace {

// Nothing about windows that show no sign.
std::string PlaceText(const WindowRow& row) {
    return row.window.sign.empty() ? "" : Format("%d, %d", row.window.row, row.window.column);
}
std::string EnabledText(const WindowRow& row) {
    return row.window.sign.empty() ? "" : row.window.isEnabled ? "Enabled" : "Disabled";
}

}  // namespace

// The draft is held by reference and must outlive the page; its colour and size are read again
// whenever limits are needed.
WindowsPage::WindowsPage(SignDraft& sign)
    : Page(122),
      m_sign(sign),
      m_list(new List<WindowRow>(kWindows,
                                 {{"Window", [](const WindowRow& row) { return Format("Window%d", row.number); }},
                                  {"Sign", [](const WindowRow& row) { return row.window.sign; }},
                                  {"Position", PlaceText},
                                  {"State", EnabledText}})) {
    std::vector<WindowRow> rows;
    // Windows count from 1 and m_stored from 0. The row gets a copy, so m_stored keeps what was
    // read.
    for (int number = 1; SignWindowSettings & window : m_stored) {
        CLxRegistry::GetSignWindow(sign.name, number, window);
        rows.push_back({number++, window});
    }
    m_list->setSelectionMode(QAbstractItemView::SingleSelection);
    // Leave finds a window by its number less one, so the rows must keep this order.
    m_list->setSortingEnabled(false);
    m_list->SetRows(std::move(rows));
    m_list->SelectRow(0);

    auto* source = Make<QComboBox>(kSource);
    auto* row = Make<SpinBox>(kRow);
    // These bounds are wide enough for a window that begins above the sign. The true limits depend
    // on the window selected and come from the step hook and Leave.
    row->SetStepRange(1 - static_cast<int>(kMaxRows), static_cast<int>(kMaxRows));
    row->SetAcceleration({{0, 1}, {1, 8}, {3, 16}});
    row->SetStepHook(
        [this](int value, int step) { return NextWindowRow(m_sign.settings.color, Range(), value, step); });
    auto* column = Make<SpinBox>(kColumn);
    column->SetStepRange(1 - static_cast<int>(kMaxColumns), static_cast<int>(kMaxColumns));
    // The steps are multiples of 8, so a column on a boundary stays on one: 1 goes to 9, or to 17
    // with a step of 16.
    column->SetAcceleration({{0, 8}, {1, 16}, {3, 32}});
    column->SetStepHook([this](int value, int step) { return NextWindowColumn(Range(), value, step); });
    auto* enabled = Make<QCheckBox>(kEnabled, "&Enabled");
    SetContents(Column({Form({{"Sign Name:", Make<QLabel>(kName, sign.name)}}),
                        LabelOf("&Windows:", m_list),
                        {m_list, 1},
                        Form({{"Window &Sign:", source}, {"&Row:", row}, {"&Column:", column}, {"", enabled}})}));

    // Connected after the first row is selected, so that selection does not fill the fields; Enter
    // does.
    connect(m_list->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { ShowWindow(); });
    connect(source, &QComboBox::currentIndexChanged, this,
            [this](int index) { Change([&](SignWindowSettings& window) { window.sign = m_sources.at(index); }); });
    connect(row, &SpinBox::valueChanged, this,
            [this](int value) { Change([=](SignWindowSettings& window) { window.row = value; }); });
    connect(column, &SpinBox::valueChanged, this,
            [this](int value) { Change([=](SignWindowSettings& window) { window.column = value; }); });
    connect(enabled, &QCheckBox::toggled, this,
            [this](bool value) { Change([=](SignWindowSettings& window) { window.isEnabled = value; }); });
    // A typed row is moved to a permitted one when the field is left. setValue then signals the
    // change, which stores it in the list.
    OnLeft(kRow, [=, this] { row->setValue(NearestWindowRow(m_sign.settings.color, row->value())); });
    OnLeft(kColumn, [=] { column->setValue(NearestWindowColumn(column->value())); });
}

void WindowsPage::Enter() {
    Page::Enter();
    // Built again at each entry, as the colour in the draft decides what fits and may have changed
    // since.
    m_sources = WindowSources(m_sign);
    // What windows show already stays on offer.
    for (const WindowRow& row : m_list->Rows())
        if (std::ranges::find(m_sources, row.window.sign) == m_sources.end() && !row.window.sign.empty())
            m_sources.push_back(row.window.sign);
    // Index 0 becomes the choice of no sign, and the indexes of m_sources match those of the combo
    // box.
    m_sources.insert(m_sources.begin(), "");
    // Clearing the box signals index -1, for which m_sources.at would throw. With the flag set,
    // Change returns before it gets that far. The former value is put back, so that nested uses do
    // not end the guard early.
    const bool wasShowing = std::exchange(m_isShowing, true);
    auto* source = Control<QComboBox>(kSource);
    source->clear();
    for (const std::string& name : m_sources) source->addItem(ToQt(name));
    m_isShowing = wasShowing;
    ShowWindow();
}

void WindowsPage::ShowWindow() {
    const WindowRow* selected = m_list->Selected();
    // Until the first Enter there are no sources, and so nothing to choose from.
    if (!selected || m_sources.empty()) return;
    const bool wasShowing = std::exchange(m_isShowing, true);
    const SignWindowSettings& window = selected->window;
    // The search finds the name, because Enter has put the signs of the windows on offer.
    const auto source = std::ranges::find(m_sources, window.sign);
    Control<QComboBox>(kSource)->setCurrentIndex(static_cast<int>(source - m_sources.begin()));
    Control<SpinBox>(kRow)->setValue(window.row);
    Control<SpinBox>(kColumn)->setValue(window.column);
    Control<QCheckBox>(kEnabled)->setChecked(window.isEnabled);
    m_isShowing = wasShowing;
}

WindowRange WindowsPage::Range() const {
    // Needs a selected row.
    return RangeOfWindow(m_sign.settings, m_list->Selected()->window.sign);
}

// Changes a copy of the selected row and hands it back to the list. Does nothing while the fields
// are being filled, or without a selection.
void WindowsPage::Change(const std::function<void(SignWindowSettings& window)>& change) {
    if (m_isShowing || !m_list->Selected()) return;
    WindowRow row = *m_list->Selected();
    change(row.window);
    m_list->Change(m_list->SelectedRow(), row);
}

bool WindowsPage::Leave() {
    for (const WindowRow& row : m_list->Rows()) {
        const std::string fault = row.window.sign.empty() ? "" : WindowFault(row.window, m_sign.settings);
        if (fault.empty()) continue;
        // Selecting the row shows the faulty window in the fields before the message comes.
        m_list->SelectRow(row.number - 1);
        return Refuse(kRow, fault);
    }
    return Page::Leave();
}

void WindowsPage::Accept() {
    bool isWritten = true;
    // The rows are copied, so what is settled below goes to the registry but not back into the
    // list.
    for (auto [number, window] : m_list->Rows()) {
        SignWindowSettings& stored = m_stored[number - 1];
        // Two windows without a sign count as equal, whatever their places.
        if (window == stored || (window.sign.empty() && stored.sign.empty())) continue;
        SignWindowSettings now = stored;
        CLxRegistry::GetSignWindow(m_sign.name, number, now);
        KeepOthersOrAsk(window, stored, now, &SignWindowSettings::sign);
        // Row and column go together, lest a position be mixed from two people's.
        KeepOthersOrAsk(window, stored, now, &SignWindowSettings::row, &SignWindowSettings::column);
        KeepOthersOrAsk(window, stored, now, &SignWindowSettings::isEnabled);
        // Written with &=, so one failure does not keep the later windows from being written.
        isWritten &= CLxRegistry::SetSignWindow(m_sign.name, number, window);
        // A second Accept then compares with this state and does not write the window again.
        stored = window;
    }
    ReportWriting(isWritten, "Signs");
}

}  // namespace shell
