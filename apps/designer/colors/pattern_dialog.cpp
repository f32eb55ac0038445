/*
 * Builds the two colour dialogs: one edits a pattern or a single colour with sliders, the other
 * picks slots of a palette. In the first, the grid, sliders, check box and grab buttons change one
 * shared PatternEditor and then call ShowPattern, which writes its state back into the controls.
 * In the second, a click on a cell stores the slot, tells the caller and calls ShowChoice.
 * Controls are found by number, so they must exist before either of these methods runs.
 */
#include "apps/designer/colors/pattern_dialog.h"

#include <QCheckBox>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPushButton>
#include <QSlider>
#include <algorithm>

#include "apps/designer/colors/color_bars.h"

namespace designer {

using namespace platform;

namespace {

constexpr int kGrid = 1124, kGrabForeground = 102, kGrabBackground = 107, kSolid = 2586;
constexpr int kReadout = 2548, kPreview = 2547;
constexpr int kChosenForeground = 33, kChosenBackground = 34;

// Of a level's slider and its label.
struct SliderNumbers {
    int slider, label;
};
// Mono formats keep their level in red, so its slider has the numbers of red although its label
// says White.
SliderNumbers NumbersOf(uint8_t SLxBulbValue::*level) {
    if (level == &SLxBulbValue::red) return {2541, 2544};
    if (level == &SLxBulbValue::green) return {2542, 2545};
    if (level == &SLxBulbValue::blue) return {2543, 2546};
    return {2549, 2550};
}

// Levels above the highest of the format are cut down before the pattern is made: 0xFF becomes 15
// in LX_TRI256. The colour comes by value, so the caller's stays as it is.
BulbPattern Solid(tag_LX_SIGN_COLOR format, SLxBulbValue color) {
    for (uint8_t* level : {&color.red, &color.green, &color.blue, &color.white})
        *level = static_cast<uint8_t>(std::min<uint32_t>(*level, MaxLevel(format)));
    return BulbPattern(format, color);
}

}  // namespace

// The bulbs of a pattern as squares to choose from, by the pointer or the arrow keys.
class PatternGrid : public QWidget {
public:
    PatternGrid(PatternEditor& editor, std::function<void()> chosen) : m_editor(editor), m_chosen(std::move(chosen)) {
        setFixedSize(kBulbs * kSide + 1, kBulbs * kSide + 1);
        setFocusPolicy(Qt::StrongFocus);
    }

protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        // This stays visible as the lines between the squares, which leave one pixel free.
        painter.fillRect(rect(), palette().mid());
        const QImage picture = PictureOf(m_editor.Pattern());
        for (int row = 0; row < kBulbs; ++row)
            for (int column = 0; column < kBulbs; ++column)
                painter.fillRect(PlaceOf(column, row), picture.pixelColor(column, row));
        const QRect chosen = PlaceOf(static_cast<int>(m_editor.Column()), static_cast<int>(m_editor.Row()));
        painter.setPen(QPen(palette().highlight(), hasFocus() ? 3 : 2));
        painter.drawRect(chosen.adjusted(0, 0, -1, -1));
    }
    void mousePressEvent(QMouseEvent* event) override { ChooseAt(event->pos()); }
    // Mouse tracking is off, so Qt sends moves while a button is held: the choice follows a drag,
    // also beyond the edge.
    void mouseMoveEvent(QMouseEvent* event) override { ChooseAt(event->pos()); }
    void keyPressEvent(QKeyEvent* event) override {
        const int column = static_cast<int>(m_editor.Column()), row = static_cast<int>(m_editor.Row());
        switch (event->key()) {
            case Qt::Key_Left:
                return Choose(column - 1, row);
            case Qt::Key_Right:
                return Choose(column + 1, row);
            case Qt::Key_Up:
                return Choose(column, row - 1);
            case Qt::Key_Down:
                return Choose(column, row + 1);
            default:
                QWidget::keyPressEvent(event);
        }
    }

private:
    static constexpr int kBulbs = BulbPattern::kSide, kSide = 17;  // in pixels

    static QRect PlaceOf(int column, int row) { return {column * kSide + 1, row * kSide + 1, kSide - 1, kSide - 1}; }
    // The line left of or above a square counts as part of it: x from 34 to 50 gives column 2. The
    // last line would give kBulbs, which Choose brings back.
    void ChooseAt(QPoint place) { Choose(place.x() / kSide, place.y() / kSide); }
    // Clamping keeps an arrow key at the edge, or a drag outside, on the outermost bulb. Select
    // takes the row first, unlike the methods here.
    void Choose(int column, int row) {
        m_editor.Select(static_cast<uint32_t>(std::clamp(row, 0, kBulbs - 1)),
                        static_cast<uint32_t>(std::clamp(column, 0, kBulbs - 1)));
        m_chosen();
    }

    PatternEditor& m_editor;
    const std::function<void()> m_chosen;
};

// --- Edit Pattern

CDlgEditPattern::CDlgEditPattern(QWidget* parent, const BulbPattern& pattern, const Palette& palette)
    : CLxCmnDialog(5064, "Edit Pattern", parent),
      m_editor(pattern),
      m_grid(new PatternGrid(m_editor, [this] { ShowPattern(); })),
      m_preview(new CPaletteButton(96)) {
    SetNumber(*m_grid, kGrid);
    auto* sides = Column(
        {Make<QPushButton>(kGrabForeground, "Grab &FG"), Make<QPushButton>(kGrabBackground, "Grab &BG"), Stretch()});
    SetContents(Row({
        Column({m_grid, Stretch()}),
        Column({Make<QCheckBox>(kSolid, "&Solid Color"), MakeSliders(), Row({m_preview, sides}), Make<QLabel>(kReadout),
                Stretch()}),
    }));
    OnClick(kSolid, [this] {
        m_editor.SetSolid(Control<QCheckBox>(kSolid)->isChecked());
        ShowPattern();
    });
    // The buttons read the palette when they are clicked, so it must outlive the dialog.
    const auto grab = [&](int button, PaletteSide side) {
        OnClick(button, [this, &palette, side] {
            if (palette.Format() != m_editor.Pattern().Layout().color) return;  // of another sequence by now
            m_editor.SetPattern(palette.Color(side));
            ShowPattern();
        });
    };
    grab(kGrabForeground, kForeground);
    grab(kGrabBackground, kBackground);
    ShowPattern();
}

CDlgEditPattern::CDlgEditPattern(QWidget* parent, tag_LX_SIGN_COLOR format, const SLxBulbValue& color)
    : CLxCmnDialog(5064, "Select Color", parent), m_editor(Solid(format, color)), m_preview(new CPaletteButton(96)) {
    // No grid is made here, so m_grid stays null and the pattern stays solid: a slider changes all
    // its bulbs.
    SetContents(Column({MakeSliders(), Row({m_preview, Make<QLabel>(kReadout), Stretch()}), Stretch()}));
    ShowPattern();
}

QLayout* CDlgEditPattern::MakeSliders() {
    SetNumber(*m_preview, kPreview);
    auto* grid = new QGridLayout;
    for (const auto& [name, level] : LevelsOf(m_editor.Pattern().Layout().color)) {
        const SliderNumbers numbers = NumbersOf(level);
        auto* slider = Make<QSlider>(numbers.slider);
        slider->setOrientation(Qt::Horizontal);
        slider->setRange(0, static_cast<int>(m_editor.MostLevel()));
        // An eighth of the range but at least 1: a highest level of 255 gives 31, while 3 would
        // give 0.
        slider->setPageStep(std::max(1, slider->maximum() / 8));
        slider->setMinimumWidth(220);
        const int row = grid->rowCount();
        grid->addWidget(Make<QLabel>(numbers.label, name), row, 0);
        grid->addWidget(slider, row, 1);
        // The level is captured by copy, as the list it comes from is gone when the slider moves.
        // The range set above keeps the value within what the format holds.
        connect(slider, &QSlider::valueChanged, this, [this, level = level](int value) {
            m_editor.SetLevel(level, static_cast<uint8_t>(value));
            ShowPattern();
        });
    }
    return grid;
}

void CDlgEditPattern::ShowPattern() {
    const SLxBulbValue color = m_editor.Color();
    const tag_LX_SIGN_COLOR format = m_editor.Pattern().Layout().color;
    for (const auto& [name, level] : LevelsOf(format)) {
        const SliderNumbers numbers = NumbersOf(level);
        auto* slider = Control<QSlider>(numbers.slider);
        // setValue would otherwise emit valueChanged and run SetLevel and ShowPattern again while
        // the other sliders still show the former bulb.
        const QSignalBlocker silence(slider);
        slider->setValue(color.*level);
        // For a single bulb of a quad format the sliders show the levels of its whole square, but
        // just the one of its own lamp can be moved.
        slider->setEnabled(m_editor.HasLevel(level));
        Control<QLabel>(numbers.label)->setEnabled(m_editor.HasLevel(level));
    }
    Control<QLabel>(kReadout)->setText(ToQt(TextOf(format, color)));
    m_preview->SetBulbColor(m_editor.Pattern());
    // The dialog for a single colour has neither the grid nor the check box, so looking for kSolid
    // must wait until after this.
    if (!m_grid) return;
    Control<QCheckBox>(kSolid)->setChecked(m_editor.IsSolid());
    m_grid->update();
}

// --- Select Color

CDlgSelectColor::CDlgSelectColor(QWidget* parent, const Palette& palette, int foreground, std::optional<int> background,
                                 Choose choose)
    : CLxCmnDialog(5162, "Select Color", parent),
      m_palette(palette),
      m_foreground(foreground),
      m_background(background) {
    const auto chosen = [this, choose = std::move(choose)](PaletteSide side, int slot) {
        // Empty slots are ignored, and so is the background side when there is none; that also
        // makes the dereference of m_background below valid.
        if (m_palette.Slot(slot).IsEmpty() || (side == kBackground && !m_background)) return;
        (side == kForeground ? m_foreground : *m_background) = slot;
        choose(side, slot);
        ShowChoice();
    };
    m_standard = new ColorCells(palette, 0, Palette::kStandardSlots, chosen);
    m_own = new ColorCells(palette, Palette::kStandardSlots, Palette::kSlots, chosen);
    auto* colors = new QFormLayout;
    const auto addColor = [&](const char* label, int number) {
        auto* color = new CPaletteButton(30);
        SetNumber(*color, number);
        colors->addRow(ToQt(label), color);
    };
    addColor("FG:", kChosenForeground);
    if (background) addColor("BG:", kChosenBackground);
    SetContents(
        Row({Group("Standard", Column({m_standard, Stretch()})), Group("Custom", Column({m_own, Stretch()})), colors}),
        {kOk});
    ShowChoice();
}

void CDlgSelectColor::ShowChoice() {
    const auto show = [this](int number, int slot) {
        if (slot >= 0) Control<CPaletteButton>(number)->SetBulbColor(m_palette.Slot(slot));
    };
    show(kChosenForeground, m_foreground);
    if (m_background) show(kChosenBackground, *m_background);
    // Both groups get both slots, since either choice can lie in either group; -1 stands for no
    // background.
    for (ColorCells* cells : {m_standard, m_own}) cells->ShowColors(m_foreground, m_background.value_or(-1));
}

}  // namespace designer
