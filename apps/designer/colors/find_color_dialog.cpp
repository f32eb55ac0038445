/*
 * Lets the person pick a colour to look for and a pattern to replace it with, and hands both to a
 * callback that does the work. The constructor fills m_search from the palette, then from what was
 * stored for the format, and the destructor stores both colours again. Grab and adjust buttons
 * write to m_search and then call ShowColors, whereas the frame range and the tolerances are taken
 * from their boxes when Run checks them and calls SaveData. Calibration is a section of its own
 * that takes tie points while it is open.
 */
#include "apps/designer/colors/find_color_dialog.h"

#include <QLabel>
#include <QPushButton>
#include <algorithm>

#include "apps/designer/colors/palette_cell.h"
#include "apps/designer/colors/pattern_dialog.h"
#include "apps/designer/number_rules.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kFindCell = 1070, kChangeCell = 1071, kFindLevels = 2702, kChangeLevels = 2706;
constexpr int kAdjustFind = 2786, kAdjustChange = 2787;
constexpr int kFindForeground = 2789, kFindBackground = 2790, kChangeForeground = 2791, kChangeBackground = 2792;
constexpr int kFirst = 2681, kLast = 2682;
constexpr DialogButton kCurrent{2793, "Find/Change Current"}, kRange{2788, "Find/Change Range"};
constexpr int kAdvanced = 2819, kCalibration = 6603, kTolerances = 2840;
constexpr char kFindBulb[] = "Find Bulb", kChangeBulb[] = "Change Bulb";

// ToleranceOf derives the numbers of the boxes from this order, so a change here renumbers them.
constexpr uint8_t SLxBulbValue::*kLevels[] = {&SLxBulbValue::red, &SLxBulbValue::green, &SLxBulbValue::blue,
                                              &SLxBulbValue::white};

// Boxes are two numbers apart: red has 2840, green 2842, blue 2844 and white 2846. MakeTolerances
// and the constructor both ask here, so that a box and the value bound to it meet under one
// number.
int ToleranceOf(uint8_t SLxBulbValue::*level) {
    return kTolerances + 2 * static_cast<int>(std::ranges::find(kLevels, level) - kLevels);
}

// Enter is for the button below that changes the colour.
QPushButton* MakeButton(int number, std::string_view text) {
    auto* button = Make<QPushButton>(number, text);
    button->setAutoDefault(false);
    return button;
}

// Each format has a key of its own, because WriteColor stores bare bulbs that don't tell their
// format.
std::string KeyFor(tag_LX_SIGN_COLOR format) {
    return std::string("Find/Change Patterns\\") + kSignColorNames[static_cast<size_t>(format)];
}

}  // namespace

// Sums and differences are ints, so they can be clipped before they go back into a byte. Where the
// highest level is 15, a level of 14 with a tolerance of 3 gives 11 to 15. That highest level
// comes from the format of `change`, as `find` has levels but no format.
BulbRange ColorSearch::Range() const {
    const int most = static_cast<int>(MaxLevel(change.Layout().color));
    BulbRange range;
    for (const auto level : kLevels) {
        range.low.*level = static_cast<uint8_t>(std::max(find.*level - tolerance.*level, 0));
        range.high.*level = static_cast<uint8_t>(std::min(find.*level + tolerance.*level, most));
    }
    return range;
}

CDlgFindChangeColor::CDlgFindChangeColor(QWidget* parent, const Palette& palette, int frame, int frameCount,
                                         std::function<void(const ColorSearch&)> change, std::function<void()> divide)
    : CLxCmnDialog(5170, "Find / Change Color", parent),
      m_palette(palette),
      m_format(palette.Format()),
      m_frameCount(frameCount),
      m_change(std::move(change)),
      m_calibration(new CalibrationBox(std::move(divide))) {
    // The palette's colours are the fallback: a stored colour replaces them just where ReadColor
    // finds one, and each of the two on its own.
    BulbPattern found = palette.Color(kForeground);
    m_search.change = palette.Color(kBackground);
    if (CLxRegistryKey key; key.OpenUserRegistryKey("Lxedit", KeyFor(m_format))) {
        found = ReadColor(key, kFindBulb, m_format).value_or(found);
        m_search.change = ReadColor(key, kChangeBulb, m_format).value_or(m_search.change);
    }
    // The search is for one set of levels, so the top left bulb stands for the whole of a pattern.
    m_search.find = ColorAt(found, 0, 0);
    m_search.first = m_search.last = frame;

    auto* first = NumberBox(kFirst, 1, frameCount);
    auto* last = NumberBox(kLast, 1, frameCount);
    QGroupBox* tolerances = MakeTolerances();
    auto* advanced = MakeButton(kAdvanced, "Advanced   >>");
    auto* calibration = MakeButton(kCalibration, "Advanced &Calibration  >>");
    SetContents(Column({MakeColors(), Row({Form({{"&From:", first}}), Form({{"&To:", last}}), Stretch(), advanced}),
                        tolerances, Row({Stretch(), calibration}), m_calibration}),
                {kCurrent, kRange, kClose, kHelp});
    AddSection(advanced, tolerances, "Advanced");
    AddSection(calibration, m_calibration, "Advanced &Calibration");
    calibration->hide();
    // Has to run after the toggle that AddSection connected to the same button, as it reads
    // whether the tolerances are visible now.
    OnClick(kAdvanced, [=, this] {
        // A click rather than a plain hide, so that the text of the calibration button changes
        // along with its section. Otherwise the section would stay open without a button to close
        // it.
        if (m_calibration->isVisible()) calibration->click();
        calibration->setVisible(tolerances->isVisible());
        adjustSize();
    });
    // The controls must exist by now: the boxes are made above, those for the tolerances in
    // MakeTolerances.
    Bind(kFirst, m_search.first);
    Bind(kLast, m_search.last);
    OnClick(kCurrent.number, [this] { Run(false); });
    OnClick(kRange.number, [this] { Run(true); });
    for (const auto& [name, level] : LevelsOf(m_format)) Bind(ToleranceOf(level), m_search.tolerance.*level, 0, 255);

    // Another sequence may have brought its own palette meanwhile.
    const auto grab = [this](int button, PaletteSide side, auto take) {
        OnClick(button, [this, side, take] {
            if (m_palette.Format() == m_format) take(m_palette.Color(side)), ShowColors();
        });
    };
    const auto find = [this](const BulbPattern& color) { m_search.find = ColorAt(color, 0, 0); };
    const auto changeTo = [this](const BulbPattern& color) { m_search.change = color; };
    grab(kFindForeground, kForeground, find);
    grab(kFindBackground, kBackground, find);
    grab(kChangeForeground, kForeground, changeTo);
    grab(kChangeBackground, kBackground, changeTo);
    // Edits a single set of levels, as Range needs. The colour to change to may be a whole
    // pattern, so its dialog below starts from one and gives one back.
    OnClick(kAdjustFind, [this] {
        CDlgEditPattern dialog(this, m_format, m_search.find);
        if (dialog.exec() == Accepted) m_search.find = dialog.Color(), ShowColors();
    });
    OnClick(kAdjustChange, [this] {
        CDlgEditPattern dialog(this, m_search.change, m_palette);
        if (dialog.exec() == Accepted) m_search.change = dialog.GetPattern(), ShowColors();
    });
    ShowColors();
}

// The colour to find is stored as a full pattern of equal bulbs, since ReadColor reads patterns;
// the constructor then takes its first bulb again.
CDlgFindChangeColor::~CDlgFindChangeColor() {
    CLxRegistryKey key;
    if (!key.CreateUserRegistryKey("Lxedit", KeyFor(m_format))) return;
    WriteColor(key, kFindBulb, BulbPattern(m_format, m_search.find));
    WriteColor(key, kChangeBulb, m_search.change);
}

QLayout* CDlgFindChangeColor::MakeColors() {
    const auto group = [](const char* title, int cell, int levels, int foreground, int background,
                          const DialogButton& adjust) {
        auto* color = new CPaletteButton(48);
        SetNumber(*color, cell);
        auto* text = Make<QLabel>(levels);
        // Four lines are the most that TextOf gives, for formats with red, green, blue and white.
        text->setMinimumHeight(4 * text->fontMetrics().lineSpacing());  // or the dialog would jump
        text->setMinimumWidth(text->fontMetrics().horizontalAdvance(QStringLiteral("Pattern")));
        auto* buttons = Column({MakeButton(foreground, "Grab FG"), MakeButton(background, "Grab BG")});
        return Group(title, Column({Row({color, text, Stretch(), buttons}), MakeButton(adjust.number, adjust.text)}));
    };
    auto* groups = Row({
        group("Color To Find", kFindCell, kFindLevels, kFindForeground, kFindBackground,
              {kAdjustFind, "Adjust Find Color"}),
        group("Color To Change To", kChangeCell, kChangeLevels, kChangeForeground, kChangeBackground,
              {kAdjustChange, "Adjust Change Color"}),
    });
    return groups;
}

// Those that the format has.
QGroupBox* CDlgFindChangeColor::MakeTolerances() {
    QHBoxLayout* row = Row({});
    for (const auto& [name, level] : LevelsOf(m_format)) {
        auto* box = NumberBox(ToleranceOf(level), 0, static_cast<int>(MaxLevel(m_format)));
        row->addLayout(Form({{std::string(name) + ":", box}}));
    }
    row->addStretch();
    return Group("Tolerance", row);
}

// Shown and hidden by the button.
void CDlgFindChangeColor::AddSection(QPushButton* button, QWidget* section, const char* name) {
    section->hide();
    // The lambda keeps `name` as a bare pointer, so the text must live as long as the dialog, as a
    // literal does. It goes from "Advanced  >>" to "<<  Advanced" and back.
    connect(button, &QPushButton::clicked, this, [=, this] {
        section->setVisible(!section->isVisible());
        button->setText(ToQt(section->isVisible() ? std::string("<<  ") + name : std::string(name) + "  >>"));
        adjustSize();
    });
}

// The result tells the caller whether the bulb was taken as a tie point, which depends on the
// calibration section being open.
bool CDlgFindChangeColor::AddTiePoint(Point bulb) {
    if (!m_calibration->isVisible()) return false;
    m_calibration->AddTiePoint(bulb);
    return true;
}

// Both the limits of the boxes and m_frameCount have to follow, as IsRight compares with the
// latter.
void CDlgFindChangeColor::SetFrameCount(int count) {
    m_frameCount = count;
    for (int number : {kFirst, kLast}) Control<SpinBox>(number)->SetStepRange(1, count);
}

// Call this after any change of the colours in m_search; the cells and texts don't follow by
// themselves.
void CDlgFindChangeColor::ShowColors() {
    const auto show = [this](int cell, int levels, const BulbPattern& color) {
        Control<CPaletteButton>(cell)->SetBulbColor(color);
        Control<QLabel>(levels)->setText(ToQt(TextOf(color)));
    };
    show(kFindCell, kFindLevels, BulbPattern(m_format, m_search.find));
    show(kChangeCell, kChangeLevels, m_search.change);
}

// Reads the boxes and not m_search, because Run calls this before SaveData. Equal ends are
// accepted: from 4 to 4 is a range of one frame.
bool CDlgFindChangeColor::IsRight() {
    const int first = Control<SpinBox>(kFirst)->value(), last = Control<SpinBox>(kLast)->value();
    const std::initializer_list<NumberRule> rules = {
        {first > m_frameCount, kFirst,
         "The first frame in the range of frames to change must be\nless than or equal to the total number of frames."},
        {first > last, kFirst, "The first frame in the range of frames to\nchange must be less than the last frame."},
        {last > m_frameCount, kLast,
         "The last frame in the range of frames to change must be\nless than or equal to the total number of frames."},
    };
    return AreKept(rules, *this, "Find/Change Color Error");
}

// For the frame on show the range doesn't matter, so its rules are skipped. If a rule is broken or
// SaveData fails, the callback isn't called.
void CDlgFindChangeColor::Run(bool isRange) {
    if ((isRange && !IsRight()) || !SaveData()) return;
    m_search.isRange = isRange;
    m_change(m_search);
}

}  // namespace designer
