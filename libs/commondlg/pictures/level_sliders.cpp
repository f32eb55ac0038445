/*
 * Builds a column of label, slider and field for each row of kLevels and keeps slider and field
 * equal. A change in either one is stored in m_levels, shown in both by Set and then reported
 * through m_changed. Set called from outside only shows the levels and reports nothing, so an
 * owner can call it in answer to a report without going round in circles.
 */
#include "libs/commondlg/pictures/level_sliders.h"

#include <QGridLayout>
#include <QLabel>
#include <QSignalBlocker>
#include <QSlider>
#include <utility>

#include "libs/commondlg/fields.h"

using platform::Control;
using platform::Make;
using platform::SpinBox;

namespace {

// The pointer to a member lets one loop serve all levels. A color of 0 leaves the label plain;
// black bulbs would still be 0xFF000000, because opaque colors have their top byte set.
struct Level {
    int PictureLevels::*value;
    const char* label;
    int field;
    int slider;
    QRgb color = 0;  // of bulbs
    QRgb text = 0;
    const char* tip;
};
constexpr Level kLevels[] = {
    {&PictureLevels::brightness, "&Brt", 1049, 1000, 0, 0, "Brightness"},
    {&PictureLevels::contrast, "Co&n", 1050, 1003, 0, 0, "Contrast"},
    {&PictureLevels::hue, "H&ue", 1051, 1005, 0, 0, "Hue"},
    {&PictureLevels::saturation, "&Sat", 1052, 1007, 0, 0, "Saturation"},
    {&PictureLevels::red, "Re&d", 1045, 1037, 0xFFC00000, 0xFFFFFFFF, "How bright red bulbs are"},
    {&PictureLevels::green, "&Grn", 1046, 1039, 0xFF00E000, 0xFF000000, "How bright green bulbs are"},
    {&PictureLevels::blue, "B&lu", 1047, 1041, 0xFF0000E0, 0xFFFFFFFF, "How bright blue bulbs are"},
    {&PictureLevels::white, "Wh&t", 1048, 1043, 0xFFFFFFFF, 0xFF000000, "How bright white bulbs are"},
};

}  // namespace

LevelSliders::LevelSliders(int most, std::function<void(const PictureLevels&)> changed)
    : m_changed(std::move(changed)) {
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(4);
    int column = 0;
    for (const Level& level : kLevels) {
        auto* label = new QLabel(platform::ToQt(level.label));
        label->setAlignment(Qt::AlignCenter);
        if (level.color) {
            QPalette colors;
            colors.setColor(QPalette::Window, QColor(level.color));
            colors.setColor(QPalette::WindowText, QColor(level.text));
            label->setPalette(colors);
            // Without this a label does not paint the Window color of its palette.
            label->setAutoFillBackground(true);
        }
        auto* slider = Make<QSlider>(level.slider);
        slider->setOrientation(Qt::Vertical);
        slider->setRange(0, most);
        slider->setFocusPolicy(Qt::ClickFocus);  // the field is enough for who goes through with Tab
        SpinBox* field = CountBox(level.field, 0, most);
        field->setButtonSymbols(QAbstractSpinBox::NoButtons);
        field->setAlignment(Qt::AlignCenter);
        field->setKeyboardTracking(false);
        label->setBuddy(field);
        for (QWidget* control : {static_cast<QWidget*>(slider), static_cast<QWidget*>(field)})
            control->setToolTip(platform::ToQt(level.tip));

        grid->addWidget(label, 0, column);
        grid->addWidget(slider, 1, column, Qt::AlignHCenter);
        grid->addWidget(field, 2, column, Qt::AlignHCenter);
        ++column;

        // Holding the row by reference is possible because kLevels is static and outlives the
        // widget.
        const auto change = [this, &level](int value) {
            m_levels.*level.value = value;
            // Brings the partner along: a slider dragged from 10 to 11 puts 11 into the field
            // before the owner hears of it, once.
            Set(m_levels);
            m_changed(m_levels);
        };
        connect(slider, &QSlider::valueChanged, this, change);
        connect(field, &QSpinBox::valueChanged, this, change);
    }
}

void LevelSliders::Set(const PictureLevels& levels) {
    m_levels = levels;
    for (const Level& level : kLevels) {
        const auto show = [&](auto* control) {
            // Otherwise setValue would emit valueChanged and run the change handler again. A level
            // above the range is shown as the highest, 200 as 128 if that is `most`, while
            // m_levels keeps 200.
            const QSignalBlocker quiet(control);
            control->setValue(levels.*level.value);
        };
        show(Control<QSlider>(*this, level.slider));
        show(Control<SpinBox>(*this, level.field));
    }
}
