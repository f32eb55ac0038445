/*
 * Builds two windows: a picture of a document's corrections that can be zoomed, and a list of
 * commands that are run by double click or by key. The command window keeps references to the
 * caller's hot keys and keyboard switch, so both must outlive it. Its rows are copies, so
 * FillCommandList has to run again when keys change.
 */
#include "apps/calibration/tool_windows.h"

#include <QCheckBox>
#include <QLabel>
#include <QMenu>
#include <QToolButton>
#include <algorithm>

#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/icons.h"
#include "platform/window/prompts.h"
#include "platform/window/standard_commands.h"

namespace calibration {

using platform::Format;
using platform::Make;
using platform::ToQt;

namespace {

// Numbers of the controls in both windows. Two names also exist in platform, where they mean
// standard commands, so those need their prefix here.
enum Control { kZoomIn = 1001, kZoomOut, kCommandList, kDescription, kKeyboard, kOnTop };

// Icon and tip come from a standard command, which must exist, while the button answers to its own
// number.
QToolButton* MakeZoom(int number, int standard) {
    const platform::StandardCommand* command = platform::FindStandardCommand(standard);
    auto* button = Make<QToolButton>(number);
    button->setIcon(platform::LineIcon(command->icon));
    std::string tip(command->text);
    // The ampersand marks a menu letter; a tool tip would show it as it is.
    std::erase(tip, '&');
    button->setToolTip(ToQt(tip));
    return button;
}

QCheckBox* MakeOnTop(QWidget* window) {
    auto* box = Make<QCheckBox>(kOnTop, "Always On &Top");
    QObject::connect(box, &QCheckBox::toggled, window, [window](bool isOnTop) {
        window->setWindowFlag(Qt::WindowStaysOnTopHint, isOnTop);
        // Qt hides a window when its flags change, so it has to be shown again.
        window->show();
    });
    return box;
}

}  // namespace

CDlgBitmapView::CDlgBitmapView(QWidget* parent) : CLxCmnDialog(140, "Bitmap View", parent) {
    m_view->setMinimumSize(64, 32);
    SetContents(
        platform::Column({platform::Row({MakeZoom(kZoomIn, platform::kZoomIn), MakeZoom(kZoomOut, platform::kZoomOut),
                                         platform::Stretch(), MakeOnTop(this)}),
                          {m_view, 1}}),
        {});
    OnClick(kZoomIn, [this] { Zoom(1); });
    OnClick(kZoomOut, [this] { Zoom(-1); });
}

void CDlgBitmapView::SetBits(const CLxCalDocument& document) {
    const SignSize size{document.GetRows(), document.GetCols(), LX_RGB16MB};
    // The window is fitted only when the sign has another size, so new corrections for the same
    // sign do not resize it.
    if (size.rows != m_size.rows || size.columns != m_size.columns) {
        m_size = size;
        m_view->SetSign(size.rows, size.columns, size.color);
        m_view->FitWindow(BulbView::Fit::GrowOrShrink);
    }
    m_view->Show(document.GetBytes());
}

void CDlgBitmapView::Zoom(int step) {
    // Further steps at either end change nothing: zooming out at 1 stays at 1.
    m_view->SetZoom(std::clamp(m_view->Zoom() + step, 1, BulbView::kMostZoom));
    m_view->FitWindow(BulbView::Fit::GrowOrShrink);
}

// --- Commands

CDlgCommands::CDlgCommands(QWidget* parent, const HotKeys& keys, bool& isKeyboardEnabled,
                           std::function<void(int command)> run)
    : CLxCmnDialog(141, "Orvid Calibration Commands", parent),
      m_hotKeys(keys),
      m_list(new platform::List<Row>(kCommandList, {{"Command", &Row::name}, {"Hot Key", &Row::key}})),
      m_keys(*this, TakeHotKeys(keys, run, [&isKeyboardEnabled] { return isKeyboardEnabled; })) {
    m_list->setMinimumSize(380, 300);
    // With this policy Qt makes the context menu out of the list's own actions, so adding the
    // action is enough.
    m_list->setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* save = new QAction(ToQt("&Save as Text..."), m_list);
    m_list->addAction(save);
    connect(save, &QAction::triggered, this, [this] { SaveCommandList(); });
    auto* keyboard = Make<QCheckBox>(kKeyboard, "Enable keyboard for commands");
    keyboard->setChecked(isKeyboardEnabled);
    // Writes straight to the caller's variable, the same one that the function given to m_keys
    // reads.
    connect(keyboard, &QCheckBox::toggled, this, [&isKeyboardEnabled](bool isOn) { isKeyboardEnabled = isOn; });
    auto* description = Make<QLabel>(kDescription);
    description->setWordWrap(true);
    // Room for two lines from the start, so that a longer description does not push the list
    // about.
    description->setMinimumHeight(2 * description->fontMetrics().lineSpacing());
    SetContents(platform::Column({new QLabel(ToQt("Double click on command to execute")),
                                  {m_list, 1},
                                  description,
                                  platform::Row({keyboard, platform::Stretch(), MakeOnTop(this)})}),
                {platform::kClose});
    // Takes its own copy of run, as the parameter is gone once the constructor returns.
    connect(m_list, &QAbstractItemView::doubleClicked, this, [this, run] {
        if (const Row* row = m_list->Selected()) run(row->command);
    });
    connect(m_list->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this, description] {
        const Row* row = m_list->Selected();
        // The list is sorted by name, so the row's place says nothing about the command; the index
        // kept in the row does.
        const char* text = row ? m_hotKeys.Commands()[static_cast<size_t>(row->command)].description : "";
        description->setText(ToQt(text));
    });
    // Last, so that the handlers are connected when the first row is selected.
    FillCommandList();
}

void CDlgCommands::FillCommandList() {
    std::vector<Row> rows;
    for (int command = 0; command < std::ssize(m_hotKeys.Commands()); ++command)
        rows.push_back(
            {m_hotKeys.Commands()[static_cast<size_t>(command)].name, m_hotKeys.GetKeyText(command), command});
    std::ranges::sort(rows, {}, &Row::name);
    m_list->SetRows(std::move(rows));
    // A row that is still selected after refilling is left alone.
    if (m_list->SelectedRow() < 0) m_list->SelectRow(0);
}

void CDlgCommands::SaveCommandList() {
    const auto path = platform::AskForFile(
        {.kind = platform::FileQuestion::Save, .extension = "txt", .filters = {{"Text Files", "*.txt"}}}, this);
    if (!path) return;
    // Names are padded to 32 characters, so the keys line up from the 33rd on. A longer name is
    // not cut but shifts its key.
    std::string text = Format("%-32s%-20s\r\n", "COMMAND", "HOT KEY") + std::string(50, '-') + "\r\n\r\n";
    for (const Row& row : m_list->Rows()) text += Format("%-32s%-20s\r\n", row.name.c_str(), row.key.c_str());
    if (const platform::Error error = platform::WriteWhole(*path, text)) platform::TellFailure(*path, error);
}

}  // namespace calibration
