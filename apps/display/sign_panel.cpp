/*
 * Shows what a sign is doing beside the controls for it: the current sequence, the queue, the
 * buttons of the page and a box for a frame number. The constructor makes the widgets once;
 * ShowPage then picks the buttons and their texts, ShowState fills in what the sign reports, and
 * ShowPreview handles the two preview buttons. Buttons are bound to the shared commands, so what a
 * click does is decided there. While `m_isFrameTyped` is set, a number that the operator is typing
 * is not overwritten by the sign's own.
 */
#include "apps/display/sign_panel.h"

#include <QFocusEvent>
#include <QSignalBlocker>
#include <algorithm>
#include <iterator>
#include <utility>

#include "apps/display/large_text.h"
#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/window/command_button.h"
#include "platform/window/controls.h"
#include "platform/window/layout.h"

namespace display {

using platform::Make;
using platform::ToQt;

namespace {

struct PanelButton {
    int command;
    // Bits of PageMode. A command may have several rows, each with the text and tip for its own
    // pages.
    unsigned modes;
    const char* text;
    const char* tip;
};

// From the top.
constexpr PanelButton kButtons[] = {
    {kPlay, kFiles, "Play Seq", "Play selected sequence (Hotkeys: P, Alt-P, <Enter>)"},
    {kPlay, kSchedules, "Play Schedule", "Play selected schedule (Hotkeys: P, Alt-P, <Enter>)"},
    {kEndSchedule, kSchedules, "End Schedule", "End schedule (Hotkeys: E, Alt-E)"},
    {kNext, kCells, "Next", "Play the next item in the display queue (Hotkeys: N, Alt-N)"},
    {kStop, kFiles | kSchedules, "Stop/Default", "Stop the sign and play default sequence. (Hotkeys: S, Alt-S)"},
    {kStop, kCells, "Stop",
     "Stop the current sequence, clear the queue, and play the default sequence (Hotkeys: S, Alt-S)"},
    {kClearQueue, kCells, "Clr Q", "Clear the queue but leave the current sequence running.(Hotkeys: C, Alt-C)"},
    {kBlank, kFiles | kSchedules, "Blank", "Blank the sign (Hotkeys: B, Alt-B)"},
    {kBlank, kCells, "Blank", "Blank the sign and clear the queue. (Hotkeys: B, Alt-B)"},
    {kPlayScript, kScripts, "Play Script", "Select script and play it. (Hotkeys: P, Alt-P, <Enter>)"},
    {kRefresh, kInterface, "Refresh", "Refresh interface selections."},
    {kEnablePreview, kInterface, "Enable Preview", "Enable/Disable preview script option."},
    {kEndScript, kScripts | kInterface, "End Script", "End script (Hotkeys: E, Alt-E)"},
    {kEditScript, kScripts | kInterface, "Edit Script", "Edit script (Hotkeys: D, Alt-D)"},
};

constexpr double kLarge = 1.4, kLargest = 1.7;

void SetTip(QWidget& widget, std::string_view tip) {
    widget.setToolTip(ToQt(tip));
}

QListWidget* MakeShortList(int number) {
    auto* list = Make<QListWidget>(number);
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    return list;
}

}  // namespace

SignPanel::SignPanel(platform::Commands& commands, std::function<void()> displayModeChanged)
    : m_commands(commands),
      m_current(new FittingLabel(kCurrent, 2.5, kLargest / kLarge)),
      m_modes(MakeShortList(kDisplayMode)),
      m_queue(MakeShortList(kQueue)),
      m_stepping(new QWidget),
      m_frameLabel(Make<QLabel>(kFrameLabel)),
      m_frame(Make<QSpinBox>(kFrame)) {
    // Comes before the buttons and the queue, whose sizes are worked out from fontMetrics().
    Enlarge(*this, kLarge);
    m_showFrame = MakeButton(kShowFrame, "Show Frame");
    m_current->setAlignment(Qt::AlignCenter);
    m_current->setAutoFillBackground(true);
    m_current->setFrameShape(QFrame::StyledPanel);

    for (const char* name : kDisplayModeNames) m_modes->addItem(ToQt(name));
    SetTip(*m_modes, "Display mode selection");
    m_modes->setSizeAdjustPolicy(QAbstractScrollArea::AdjustToContents);
    m_modes->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    // Set before the signal is connected, so the first selection does not call
    // `displayModeChanged`.
    SetMode(DisplayMode::Continuous);
    connect(m_modes, &QListWidget::currentRowChanged, this, [changed = std::move(displayModeChanged)] { changed(); });

    SetTip(*m_queue, "Queued quick display commands");
    m_queue->setFocusPolicy(Qt::NoFocus);
    m_queue->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Expanding);
    m_queue->setMinimumHeight(2 * fontMetrics().height());
    m_queue->setSelectionMode(QAbstractItemView::NoSelection);

    m_frame->setButtonSymbols(QSpinBox::NoButtons);
    m_frame->installEventFilter(this);
    // Comes for values set by the program as well as for typed ones. ShowState and ShowFrame
    // therefore block the signals of the box, or each report of the sign would pass for typing.
    connect(m_frame, &QSpinBox::textChanged, this, [this] { m_isFrameTyped = true; });
    for (QWidget* part : {static_cast<QWidget*>(m_frame), static_cast<QWidget*>(m_showFrame)})
        platform::KeepRoom(*part);
    SetTip(*m_frame, "Frame number to display");
    SetTip(*m_showFrame, "Display selected frame");
    QPushButton* previous = MakeButton(kPreviousFrame, "<");
    QPushButton* next = MakeButton(kNextFrame, ">");
    for (QPushButton* step : {previous, next})
        SetTip(*step, "Show previous or next frame (Hotkeys: F11, F12, <Space>)");
    auto* stepping = platform::Column({m_frameLabel, platform::Row({previous, {m_frame, 1}, next}), m_showFrame});
    stepping->setContentsMargins(0, 0, 0, 0);
    m_stepping->setLayout(stepping);

    auto* column = platform::Column({m_current, {m_queue, 1}, m_modes});
    for (const PanelButton& row : kButtons) {
        // One button serves all rows of its command and stands where the first of them does: kPlay
        // has two rows but gets one button. Its text comes later, from ShowPage.
        if (!m_buttons.contains(row.command)) column->addWidget(m_buttons[row.command] = MakeButton(row.command));
    }
    m_buttons[kEnablePreview]->setCheckable(true);
    // These two have no row in kButtons, so ShowPage hides them on every page. ShowPreview has to
    // be called after it for them to be seen.
    for (const auto& [command, text] :
         {std::pair(kDisplayStatic, "Display Static"), std::pair(kDisplayLive, "Display Live")})
        column->addWidget(m_buttons[command] = MakeButton<CLxDsplyCellButton>(command, text));
    column->addWidget(m_stepping);
    column->addStretch();
    setLayout(column);
    setMinimumWidth(17 * fontMetrics().averageCharWidth() + 40);
    // Gives the label its text and the box its range, from which the widths below are taken.
    ShowState({});
    for (QWidget* part : {static_cast<QWidget*>(m_frameLabel), static_cast<QWidget*>(m_frame)})
        part->setMinimumWidth(part->sizeHint().width());  // also for sequences with fewer frames
}

// Keys stay with what has the focus.
template <class Button>
Button* SignPanel::MakeButton(int command, const char* text) {
    auto* button = Make<Button>(command, text);
    button->setFocusPolicy(Qt::NoFocus);
    button->setMinimumHeight(7 * fontMetrics().height() / 4);
    platform::BindToCommand(*button, m_commands, command);
    return button;
}

void SignPanel::ShowPage(PageMode mode) {
    for (const auto& [command, button] : m_buttons) {
        const auto* row = std::ranges::find_if(kButtons, [command = command, mode](const PanelButton& candidate) {
            return candidate.command == command && (candidate.modes & mode);
        });
        button->setVisible(row != std::end(kButtons));
        // isHidden() tells what was just set for the button itself; isVisible() would also be
        // false as long as the whole panel is not shown yet.
        if (button->isHidden()) continue;
        button->setText(ToQt(row->text));
        SetTip(*button, row->tip);
    }
    platform::KeepRoom(*m_stepping, mode & (kFiles | kCells));
    m_modes->setVisible(mode == kFiles);
    m_queue->setVisible(mode == kCells);
    m_current->setVisible(!(mode & (kScripts | kInterface)));
}

void SignPanel::ShowState(const SignState& state) {
    const std::string& sequence = state.play.sequence;
    // Highlighted only for a sequence that somebody chose. Trouble, an empty sign and the default
    // sequence get the plain colours, and the text of a trouble goes before any name.
    const bool isOwn = state.trouble.empty() && !sequence.empty() && !state.playsDefault;
    m_current->setBackgroundRole(isOwn ? QPalette::Highlight : QPalette::Button);
    m_current->setForegroundRole(isOwn ? QPalette::HighlightedText : QPalette::ButtonText);
    const std::string file = CLxFiles(sequence).GetFile();  // a test picture has none
    m_current->Show(!state.trouble.empty() ? state.trouble : file.empty() ? sequence : file);
    SetTip(*m_current,
           state.playsDefault ? "The default sequence is running on the sign" : "Current sequence running on the sign");

    m_queue->clear();
    for (const LX_DISPLAY_QUEUE& entry : state.queue) m_queue->addItem(ToQt(QueueText(entry)));

    m_frameLabel->setText(ToQt(platform::Format("Frame (0-%d)", state.lastFrame)));
    m_selectedFrame = state.SelectedFrame();
    // A typed number is meant for the sequence that was running, so it is dropped when another one
    // plays or the sign's state is not known.
    if (std::exchange(m_sequence, sequence) != sequence || !state.isKnown) m_isFrameTyped = false;
    {
        const QSignalBlocker quiet(m_frame);
        m_frame->setRange(0, state.lastFrame);
    }
    // Comes after the new range: with a box that still ends at 10, frame 20 would be cut to 10.
    // The flag has to be settled by now, too.
    ShowFrame();
    m_stepping->setVisible(state.CanStep());
    const bool selects = state.play.mode == LX_PLAY_SEL_FRAME;
    m_frame->setVisible(selects);
    m_showFrame->setVisible(selects);
}

void SignPanel::ShowFrame() {
    if (m_isFrameTyped) return;
    const QSignalBlocker quiet(m_frame);
    m_frame->setValue(m_selectedFrame);
}

int SignPanel::TakeFrame() {
    // The number is used up, so the next ShowState may show the sign's own frame again.
    m_isFrameTyped = false;
    if (m_frame->hasFocus()) m_frame->selectAll();  // the next number takes its place
    return m_frame->value();
}

// Menus take the focus for a moment only.
bool SignPanel::eventFilter(QObject* object, QEvent* event) {
    if (object == m_frame && event->type() == QEvent::FocusOut) {
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        // For these three reasons the focus comes back, and a half typed number stays. After a
        // click elsewhere or Tab the flag falls, and ShowFrame puts the sign's frame back; with
        // the flag still set it does nothing.
        m_isFrameTyped &=
            reason == Qt::PopupFocusReason || reason == Qt::MenuBarFocusReason || reason == Qt::ActiveWindowFocusReason;
        ShowFrame();
    }
    // The box still gets the event and can finish its own handling.
    return QWidget::eventFilter(object, event);
}

void SignPanel::ShowPreview(std::optional<bool> isStatic, const std::string& script) {
    const std::pair<int, const char*> buttons[] = {{kDisplayStatic, "stays static"}, {kDisplayLive, "goes live"}};
    for (const auto& [command, what] : buttons) {
        auto* button = static_cast<CLxDsplyCellButton*>(m_buttons[command]);
        // With `isStatic` false, kDisplayLive compares false with false and turns green, while
        // kDisplayStatic gets the plain colours. Without a value there is no preview, and both are
        // hidden.
        const bool isNow = isStatic && *isStatic == (command == kDisplayStatic);
        button->setVisible(isStatic.has_value());
        button->SetColors(isNow ? CellColors{QColor(0, 255, 0), Qt::black} : CellColors());
        SetTip(*button,
               platform::Format("Rtd %s. Displays previewed script: %s", what, CLxFiles(script).GetFile().c_str()));
    }
}

}  // namespace display
