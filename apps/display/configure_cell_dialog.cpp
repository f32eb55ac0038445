/*
 * Edits one cell of a page: a sequence with its way of playing, or a command to a window with its
 * place. The constructor copies the stored cell to members, binds these to the controls of two
 * tabs, and only then connects the signals. What the sign service answers arrives through
 * callbacks and replaces m_sign and m_range, which the steps, the snapping and CheckPlace share.
 * On acceptance the members are saved, made into a new cell by Entered, and written through the
 * page.
 */
#include "apps/display/configure_cell_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>
#include <algorithm>

#include "apps/display/sign_files.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/datafile/file_names.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/window/path_edit.h"
#include "platform/window/posted_calls.h"
#include "platform/window/spin_box.h"

namespace display {

using platform::Format;
using platform::FromQt;
using platform::Make;
using platform::SpinBox;
using platform::ToQt;

namespace {

// The numbers run on from 1001, so kWindow is 1010 and kColumn 1016; one put in between shifts
// those after it.
enum Number {
    kName = 1001,
    kCategory,
    kType,
    kPath,
    kBrowse,
    kMode,
    kTimes,
    kFrame,
    kPlayTime,
    kWindow,
    kWindowSign,
    kOpen,
    kCloseWindow,
    kMoves,
    kRow,
    kColumn,
};

// Used for the counters and for the bindings of the same fields, so that both have the same
// limits.
constexpr int kMostTimes = 10000, kMostFrames = 5000;

SpinBox* MakeCounter(int number, int most) {
    auto* box = Make<SpinBox>(number);
    box->SetStepRange(0, most);
    return box;
}

}  // namespace

CLxDsplyDlgConfigureCell::CLxDsplyDlgConfigureCell(CLxFileDCPage& page, int cell, const CLxFileDCConfig& categories,
                                                   QWidget* parent)
    : CLxCmnDialog(110, "Configure Cell", parent), m_page(page), m_number(cell) {
    // A failed read is only reported; the dialog then opens with what the page holds as its cell.
    if (!m_page.ReadCell(cell)) platform::Ask({"Error reading button data from file."});
    const SCell& stored = m_page.GetCell();
    m_name = stored.name;
    // An empty category is shown as kNoCategory, the first entry of the list, so that there is
    // always one to select.
    m_category = stored.category.empty() ? kNoCategory : stored.category;
    if (stored.type == kWindowCell) {
        // Windows count from 1 in the cell and from 0 in the list: a stored 3 becomes 2, and a
        // stored 0 is held at 0, the first window.
        m_window = std::clamp(stored.winNum - 1, 0, kWindowsOfSign - 1);
        // Anything but "Open" counts as closing.
        m_closes = stored.mode != "Open";
        // A place needs both numbers. If either is 0 the cell moves nothing, and row and column
        // keep their initial 1.
        m_moves = stored.row != 0 && stored.col != 0;
        if (m_moves) m_row = stored.row, m_column = stored.col;
    } else {
        m_path = stored.path;
        // A negative answer, for a mode that is not known, selects the first one.
        m_mode = std::max(0, ModeOf(stored));
        m_times = stored.numTimes;
        m_frame = stored.selFrame;
    }

    auto* category = Make<QComboBox>(kCategory);
    category->addItem(ToQt(kNoCategory));
    for (int i = 0; i < categories.GetNumCategories(); ++i) category->addItem(ToQt(categories.GetCategoryName(i)));
    if (category->findText(ToQt(m_category)) < 0) category->addItem(ToQt(m_category));  // it has been deleted
    auto* types = Make<QTabWidget>(kType);
    types->addTab(MakeSequencePage(), ToQt(kSequenceCell));
    types->addTab(MakeWindowPage(), ToQt(kWindowCell));
    // The comparison gives 0 or 1, which are the places of the two tabs as added above. IsWindow
    // relies on the same order.
    types->setCurrentIndex(stored.type == kWindowCell);
    SetContents(platform::Column(
        {platform::Form({{"Cell &Name:", Make<QLineEdit>(kName)}, {"&Category:", category}}), {types, 1}}));

    Bind(kName, m_name);
    Bind(kCategory, m_category);
    Bind(kPath, m_path);
    Bind(kMode, m_mode);
    Bind(kTimes, m_times, 0, kMostTimes);
    Bind(kFrame, m_frame, 0, kMostFrames);
    Bind(kWindow, m_window);
    // The place in this list is the value: 0 opens, 1 closes.
    BindChoice({kOpen, kCloseWindow}, m_closes);
    Bind(kMoves, m_moves);
    Bind(kRow, m_row);
    Bind(kColumn, m_column);
    Check([this] { return CheckPlace(); });
    ShowData();

    // Connected only after ShowData, so that filling the controls doesn't replace the stored name.
    const auto rename = [this] { UpdateCellName(); };
    connect(types, &QTabWidget::currentChanged, this, rename);
    connect(Control<QComboBox>(kMode), &QComboBox::currentIndexChanged, this, [this] { EnableControls(); });
    // This signal comes only from a choice of the user, not from a change made by code.
    connect(Control<QComboBox>(kWindow), &QComboBox::activated, this, [=, this] { rename(), AskForWindow(); });
    auto* path = Control<QLineEdit>(kPath);
    // The name follows the path as long as it is empty or still the file name of the former path.
    // For that the lambda keeps the path as it was before each change, starting with the stored
    // one.
    connect(path, &QLineEdit::textChanged, this, [this, former = m_path](const QString& typed) mutable {
        const std::string name = FromQt(Control<QLineEdit>(kName)->text());
        if (name.empty() || name == CLxFiles(former).GetFile()) UpdateCellName();  // else it was typed
        former = FromQt(typed);
    });
    // When the typing is finished, not at each letter, since the file is read for it.
    connect(path, &QLineEdit::editingFinished, this, [this] { UpdatePlayTime(); });
    OnClick(kBrowse, [this] { Browse(); });
    OnClick(kOpen, rename);
    OnClick(kCloseWindow, rename);
    EnableWith(kMoves, {kRow, kColumn});
    OnClick(kMoves, [this] { AskForWindow(); });
    auto* places = Control<SpinBox>(kRow);
    places->SetAcceleration({{0, 1}, {2, 8}, {4, 16}});
    // The hooks read m_sign and m_range at each step, so a later answer of the service counts
    // without setting them again.
    places->SetStepHook([this](int row, int step) { return NextWindowRow(m_sign.color, m_range, row, step); });
    places = Control<SpinBox>(kColumn);
    places->SetAcceleration({{0, 8}, {2, 16}, {4, 32}});
    places->SetStepHook([this](int column, int step) { return NextWindowColumn(m_range, column, step); });
    // Typed numbers go to the nearest permitted one when the box is left. This doesn't look at the
    // range, which CheckPlace still has to test.
    OnLeft(kRow, [this] {
        auto* row = Control<SpinBox>(kRow);
        row->setValue(NearestWindowRow(m_sign.color, row->value()));
    });
    OnLeft(kColumn, [this] {
        auto* column = Control<SpinBox>(kColumn);
        column->setValue(NearestWindowColumn(column->value()));
    });
    // The stored values were shown before the signals were connected, so what depends on them is
    // brought up to date here once.
    EnableControls();
    UpdatePlayTime();
    AskForSign();
}

QWidget* CLxDsplyDlgConfigureCell::MakeSequencePage() {
    auto* mode = Make<QComboBox>(kMode);
    // The entries stand in the order of kDisplayModeNames: the index is m_mode, is cast to
    // DisplayMode in EnableControls, and finds the name again in Entered.
    for (const char* name : kDisplayModeNames) mode->addItem(ToQt(name));
    auto* browse = Make<QPushButton>(kBrowse, "...");
    browse->setToolTip(ToQt("Choose a sequence or a video"));
    auto* path = Make<platform::PathEdit>(kPath);
    path->setMinimumWidth(400);
    auto* page = new QWidget;
    page->setLayout(platform::Form({{"&File:", platform::Row({path, browse})},
                                    {"Display &Mode:", mode},
                                    {"# &Times:", MakeCounter(kTimes, kMostTimes)},
                                    {"Sel F&rame:", MakeCounter(kFrame, kMostFrames)},
                                    {"Play Time:", Make<QLabel>(kPlayTime)}}));
    return page;
}

QWidget* CLxDsplyDlgConfigureCell::MakeWindowPage() {
    auto* window = Make<QComboBox>(kWindow);
    for (int i = 1; i <= kWindowsOfSign; ++i) window->addItem(ToQt(Format("Window %d", i)));
    auto* page = new QWidget;
    page->setLayout(
        platform::Form({{"&Window#:", window},
                        {"Window Sign:", Make<QLabel>(kWindowSign)},
                        {"", platform::Row({Make<QRadioButton>(kOpen, "&Open"),
                                            Make<QRadioButton>(kCloseWindow, "Clo&se"), platform::Stretch()})},
                        {"", Make<QCheckBox>(kMoves, "Set Window Loc&ation")},
                        {"&Row:", Make<SpinBox>(kRow)},
                        {"Co&l:", Make<SpinBox>(kColumn)}}));
    return page;
}

bool CLxDsplyDlgConfigureCell::IsWindow() const {
    return Control<QTabWidget>(kType)->currentIndex() == 1;
}

// --- The sign

// While its service is away, the sign counts for which the page was made.
void CLxDsplyDlgConfigureCell::AskForSign() {
    m_sign.rows = static_cast<int32_t>(m_page.GetSignRows());
    m_sign.columns = static_cast<int32_t>(m_page.GetSignCols());
    m_sign.color = m_page.GetSignColor();
    m_sign.pixelTech = m_page.GetSignPixel();
    ShowRange(m_sign);
    // The request has its own copy of the sign's name and doesn't touch the dialog; only the
    // answer changes members and controls. The window is asked for after the setup is known,
    // because its range is worked out from m_sign.
    AskService(
        this, m_page.GetServiceName(),
        [sign = m_page.GetSignName()](CLxCmnSS& signs, SignSetup& setup) { return signs.GetSignConfig(sign, setup); },
        [this](const SignSetup& setup) {
            m_sign = setup;
            ShowRange(m_sign);
            AskForWindow();
        });
}

// For a window with such a picture; while that is not known, with one like the sign's.
void CLxDsplyDlgConfigureCell::ShowRange(const SignSetup& shown) {
    m_range = RangeOfWindow(m_sign, shown.rows, shown.columns);
    Control<SpinBox>(kRow)->SetStepRange(m_range.leastRow, m_range.mostRow);
    Control<SpinBox>(kColumn)->SetStepRange(m_range.leastColumn, m_range.mostColumn);
}

void CLxDsplyDlgConfigureCell::AskForWindow() {
    const int window = Control<QComboBox>(kWindow)->currentIndex();
    AskService(
        this, m_page.GetServiceName(),
        [sign = m_page.GetSignName(), window](CLxCmnSS& signs, SignWindow& state, SignSetup& shown) {
            // The service counts windows from 1, the list from 0.
            if (!signs.GetWindowState(sign, window + 1, state)) return false;
            signs.GetSignConfig(state.sign, shown);
            return true;
        },
        [=, this](const SignWindow& state, const SignSetup& shown) {
            // An answer can come after another window was chosen. If Window 2 was asked for and
            // Window 3 is now selected, 1 differs from 2 and the answer is dropped.
            if (window == Control<QComboBox>(kWindow)->currentIndex()) ShowWindow(state, shown);
        });
}

void CLxDsplyDlgConfigureCell::ShowWindow(const SignWindow& window, const SignSetup& shown) {
    Control<QLabel>(kWindowSign)->setText(ToQt(window.sign));
    ShowRange(shown);
    // A place that the cell sets is left as entered. Otherwise the boxes show where the window is
    // now, and a 0 there becomes 1.
    if (Control<QCheckBox>(kMoves)->isChecked()) return;
    Control<SpinBox>(kRow)->setValue(window.row ? window.row : 1);
    Control<SpinBox>(kColumn)->setValue(window.column ? window.column : 1);
}

// Of no interest where the cell doesn't move its window.
bool CLxDsplyDlgConfigureCell::CheckPlace() {
    if (!IsWindow() || !Control<QCheckBox>(kMoves)->isChecked()) return true;
    const int row = Control<SpinBox>(kRow)->value(), column = Control<SpinBox>(kColumn)->value();
    const auto message = [](int least, int most) { return Format("Enter a whole number from %d to %d.", least, most); };
    if (row < m_range.leastRow || row > m_range.mostRow)
        return Refuse(kRow, message(m_range.leastRow, m_range.mostRow));
    if (column < m_range.leastColumn || column > m_range.mostColumn)
        return Refuse(kColumn, message(m_range.leastColumn, m_range.mostColumn));
    // Reached only when the range itself lets 0 through; it has a message of its own.
    if (row == 0) return Refuse(kRow, kRowWithoutMove);
    // The same functions correct a number when its box is left, so the check and the correction
    // follow one rule.
    if (NearestWindowRow(m_sign.color, row) != row)
        return Refuse(kRow, "For Quad color signs, windows must be on odd boundry");
    if (NearestWindowColumn(column) != column)
        return Refuse(kColumn, "Window column must be on boundary of 8. (1 based)");
    return true;
}

// --- The dialog

void CLxDsplyDlgConfigureCell::EnableControls() {
    // A disabled counter keeps its number, and Entered stores both in each mode, so a change of
    // mode loses neither.
    const auto mode = static_cast<DisplayMode>(Control<QComboBox>(kMode)->currentIndex());
    Control<QWidget>(kTimes)->setEnabled(mode == DisplayMode::NumTimes);
    Control<QWidget>(kFrame)->setEnabled(mode == DisplayMode::SelFrame);
}

// Replaces the name without asking whether it was typed; callers that care test that first. The
// third window with Close chosen gives "Close Window 3".
void CLxDsplyDlgConfigureCell::UpdateCellName() {
    const char* command = Control<QRadioButton>(kCloseWindow)->isChecked() ? "Close" : "Open";
    const std::string name = IsWindow()
                                 ? Format("%s Window %d", command, Control<QComboBox>(kWindow)->currentIndex() + 1)
                                 : CLxFiles(FromQt(Control<QLineEdit>(kPath)->text())).GetFile();
    auto* edit = Control<QLineEdit>(kName);
    edit->setText(ToQt(name));
    // While the name is being edited all of it is selected, so that typing replaces the
    // suggestion.
    if (edit->hasFocus()) edit->selectAll();
}

void CLxDsplyDlgConfigureCell::UpdatePlayTime() {
    const std::string path = FromQt(Control<QLineEdit>(kPath)->text());
    // The path is copied for the background work, which reads no control. A file without frames
    // leaves the time empty.
    platform::InBackground(
        this, [path] { return ReadSignFile(path); },
        [this](const SignFile& file) {
            Control<QLabel>(kPlayTime)->setText(file.frames ? ToQt(file.SecondsText()).trimmed() : QString());
        });
}

void CLxDsplyDlgConfigureCell::Browse() {
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(LX_FILE_SEQUENCE_OR_VIDEO);
    dialog.SetPath(FromQt(Control<QLineEdit>(kPath)->text()));
    dialog.SetShowSignDirOnly(true);
    // Without a pixel technology the sign is not known, and the dialog opens without its
    // parameters. If it refuses known ones, nothing is chosen.
    const bool isKnown = m_sign.pixelTech != 0;
    if (isKnown && !dialog.SetSignParams(static_cast<uint32_t>(m_sign.rows), static_cast<uint32_t>(m_sign.columns),
                                         m_sign.color, m_sign.pixelTech))
        return;
    const std::string path = dialog.DoFileSelection();
    if (path.empty()) return;
    Control<QLineEdit>(kPath)->setText(ToQt(path));
    // Unlike typing in the path, choosing a file renames the cell even when its name was typed.
    // The time needs a call as well, since setText doesn't finish an edit.
    UpdateCellName();
    UpdatePlayTime();
}

// Starts from an empty cell, so that fields of the other kind aren't carried over from the stored
// one. The tab in front decides the kind.
SCell CLxDsplyDlgConfigureCell::Entered() const {
    SCell cell;
    cell.type = IsWindow() ? kWindowCell : kSequenceCell;
    cell.name = m_name;
    cell.category = m_category;
    // The dialog doesn't show this count; it is taken over so that editing doesn't reset it.
    cell.numTimesPlayed = m_page.GetCellNumTimesPlayed(m_number);
    if (IsWindow()) {
        cell.mode = m_closes ? "Close" : "Open";
        cell.winNum = m_window + 1;
        if (m_moves) cell.row = m_row, cell.col = m_column;
    } else {
        cell.mode = kDisplayModeNames[static_cast<size_t>(m_mode)];
        cell.path = m_path;
        cell.numTimes = m_times;
        cell.selFrame = m_frame;
    }
    return cell;
}

// If the data is refused nothing is written. After a failed write the dialog stays open with the
// entries, except when the page says that the cell is of others: then it closes as accepted, after
// the message.
void CLxDsplyDlgConfigureCell::accept() {
    if (!SaveData()) return;
    m_page.SetCell(Entered());
    if (m_page.WriteCell(m_number)) return done(Accepted);
    platform::Ask({WriteFailure(m_page, "Error writing button data")});
    if (m_page.IsCellOfOthers()) done(Accepted);
}

}  // namespace display
