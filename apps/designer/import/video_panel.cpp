/*
 * Shows a VideoChoice in fields and reports what the person changes. A handler copies m_choice,
 * alters one member and calls Change, which fits the copy, shows it with Set and then hands it to
 * m_changed. The level sliders take a shorter way, since levels need no fitting. The constructor
 * fills in no values: the owner calls Set for that, and until then the list of rates is empty.
 */
#include "apps/designer/import/video_panel.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QRadioButton>
#include <utility>

#include "libs/commondlg/fields.h"
#include "libs/commondlg/pictures/level_sliders.h"
#include "platform/base/text.h"
#include "platform/window/layout.h"

namespace designer {

using namespace platform;

VideoPanel::VideoPanel(const VideoBounds& bounds, std::function<void(const VideoChoice&)> changed)
    : m_bounds(bounds), m_changed(std::move(changed)), m_choice(bounds.sign), m_fields(new QWidget) {
    auto *height = NumberField(kHeight), *width = NumberField(kWidth), *left = NumberField(kLeft),
         *top = NumberField(kTop);
    auto* rate = Make<QComboBox>(kRate);
    auto* inputs = Grid({
        {LabelOf("Standard"), Make<QRadioButton>(kNtsc, "NTSC"), Make<QRadioButton>(kPal, "PAL")},
        {LabelOf("Signal"), Make<QRadioButton>(kComposite, "Composite"), Make<QRadioButton>(kSVideo, "SVideo")},
        {LabelOf("Fra&mes/Sec", rate), rate},
    });
    // The column behind the last field takes the spare width, so the fields stay together on the
    // left.
    inputs->setColumnStretch(3, 1);
    auto* numbers = Grid({
        {LabelOf("H&eight", height), height, LabelOf("&X Pos", left), left},
        {LabelOf("&Width", width), width, LabelOf("&Y Pos", top), top},
    });
    numbers->setColumnStretch(4, 1);
    auto* checks = Grid({
        {Make<QCheckBox>(kShowVideo, "Show &Video"), Make<QCheckBox>(kScaleVideo, "Sc&ale Video")},
        {Make<QCheckBox>(kKeepAspect, "&Keep Aspect")},
    });
    auto* fields = Column({inputs, numbers, checks});
    fields->setContentsMargins(0, 0, 0, 0);
    m_fields->setLayout(fields);
    // Levels go straight into m_choice and out to the listener, without writing back to the
    // sliders that are being moved.
    m_levels = new LevelSliders(kMostVideoLevel, [this](const PictureLevels& levels) {
        m_choice.levels = levels;
        m_changed(m_choice);
    });
    auto* column = Column({m_fields, {m_levels, 1}});
    column->setContentsMargins(0, 0, 0, 0);
    // The fields have to belong to this panel before Control can find them by number, so the
    // button pairs and the handlers come afterwards.
    setLayout(column);
    // Buttons beside each other exclude each other, and here are two pairs.
    for (const auto& [first, second] : {std::pair{kNtsc, kPal}, {kComposite, kSVideo}}) {
        auto* pair = new QButtonGroup(this);
        pair->addButton(Control<QRadioButton>(*this, first));
        pair->addButton(Control<QRadioButton>(*this, second));
    }
    AddHandlers();
}

void VideoPanel::AddHandlers() {
    // Works on a copy, so m_choice changes only once the result is fitted. `side` tells Fitted
    // which side leads when the aspect is kept.
    const auto onNumber = [this](int number, int VideoChoice::*value, VideoSide side) {
        connect(Control<SpinBox>(*this, number), &QSpinBox::valueChanged, this, [this, value, side](int typed) {
            VideoChoice choice = m_choice;
            choice.*value = typed;
            Change(choice, side);
        });
    };
    onNumber(kHeight, &VideoChoice::height, VideoSide::Height);
    onNumber(kWidth, &VideoChoice::width, VideoSide::Width);
    onNumber(kLeft, &VideoChoice::x, VideoSide::None);
    onNumber(kTop, &VideoChoice::y, VideoSide::None);
    // For standard and signal, isOn becomes 0 or 1, which are the values of the two choices. One
    // button of each pair is enough: a click on NTSC switches PAL off, and that arrives here as 0.
    // A handler on both would report the change twice.
    const auto onButton = [this](int number, auto VideoChoice::*value) {
        connect(Control<QAbstractButton>(*this, number), &QAbstractButton::toggled, this, [this, value](bool isOn) {
            VideoChoice choice = m_choice;
            choice.*value = isOn;
            Change(choice);
        });
    };
    onButton(kPal, &VideoChoice::standard);
    onButton(kSVideo, &VideoChoice::signal);
    onButton(kShowVideo, &VideoChoice::showsVideo);
    onButton(kScaleVideo, &VideoChoice::isScaled);
    onButton(kKeepAspect, &VideoChoice::keepsAspect);
    connect(Control<QComboBox>(*this, kRate), &QComboBox::currentIndexChanged, this, [this](int row) {
        VideoChoice choice = m_choice;
        choice.rate = row;
        Change(choice);
    });
}

void VideoPanel::Change(const VideoChoice& choice, VideoSide side) {
    // Set comes first, so the listener gets the fitted choice and not the typed one.
    Set(Fitted(choice, m_bounds, side));
    m_changed(m_choice);
}

void VideoPanel::Set(const VideoChoice& choice) {
    m_choice = choice;
    // Without the colons kPal would be the button number of this class, 2623, and the comparison
    // would not hold for PAL.
    const VideoLimits& most = m_bounds.most[choice.standard == ::kPal];
    const VideoPlaces places = PlacesOf(choice, m_bounds);
    const auto showNumber = [this](int number, int value, int least, int highest) {
        auto* field = Control<SpinBox>(*this, number);
        // Keeps the range from turning upside down when the sign is larger than the video: 800
        // columns against a width of 640 give 800 to 800.
        field->SetStepRange(least, std::max(least, highest));
        ShowValue(*field, value);
    };
    // The names follow the order of the members in SignSize, rows first.
    const auto& [rows, columns, color] = m_bounds.sign;
    showNumber(kHeight, choice.height, static_cast<int>(rows), static_cast<int>(most.height));
    showNumber(kWidth, choice.width, static_cast<int>(columns), static_cast<int>(most.width));
    showNumber(kLeft, choice.x, 0, places.mostX);
    showNumber(kTop, choice.y, 0, places.mostY);
    // Unscaled video is placed by its full size, so there is no size or aspect to choose.
    for (const int number : {kHeight, kWidth, kKeepAspect})
        Control<QWidget>(*this, number)->setEnabled(choice.isScaled);

    const auto showButton = [this](int number, bool isOn) {
        ShowValue(*Control<QAbstractButton>(*this, number), isOn);
    };
    showButton(kNtsc, choice.standard == 0);
    showButton(kPal, choice.standard == 1);
    showButton(kComposite, choice.signal == 0);
    showButton(kSVideo, choice.signal == 1);
    showButton(kShowVideo, choice.showsVideo);
    showButton(kScaleVideo, choice.isScaled);
    showButton(kKeepAspect, choice.keepsAspect);

    auto* rates = Control<QComboBox>(*this, kRate);
    // Clearing and refilling moves the current row, which would reach the handler as a choice of
    // the person and overwrite the rate. The list is refilled because it depends on the standard:
    // row 1 is 15 for NTSC and 12 for PAL.
    const QSignalBlocker quiet(rates);
    rates->clear();
    for (const int rate : RatesOf(choice.standard)) rates->addItem(QString::number(rate));
    rates->setCurrentIndex(choice.rate);
    m_levels->Set(choice.levels);
}

void VideoPanel::SetRecording(bool isRecording) {
    // The sliders lie outside m_fields and therefore stay usable.
    m_fields->setEnabled(!isRecording);
}

}  // namespace designer
