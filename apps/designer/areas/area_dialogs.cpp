/*
 * Builds two dialogs that hand the person's settings to a callback and stay open for the next try.
 * Each constructor makes numbered controls, ties them to members with Bind() and BindChoice(), and
 * gives Check() a test of what the boxes hold. Each accept() then calls SaveData() and runs the
 * callback only when that succeeds. Neither accept() calls the one of the base class, which is why
 * applying does not close the dialog.
 */
#include "apps/designer/areas/area_dialogs.h"

#include <QRadioButton>
#include <QToolButton>

#include "apps/designer/number_rules.h"
#include "platform/base/text.h"
#include "platform/window/icons.h"

namespace designer {

using namespace platform;

namespace {

constexpr DialogButton kApplyNow{1, "&Apply"};
constexpr int kCurrentFrame = 2611, kRange = 2612, kFirst = 2617, kLast = 2618, kOutline = 2610;
constexpr int kAngle = 2681, kClockwise = 2723, kAnticlockwise = 2724;
// The boxes are made with these limits and the checks compare with them again. The messages spell
// the numbers out, so they have to change along with them.
constexpr int kMostOutline = 25, kMostAngle = 359;

// A bulb with its shadow.
constexpr struct {
    // The order of the rows counts: the buttons go to BindChoice() in this order, and
    // ShadowChoice::direction is the place in it. Moving a row would give a stored direction
    // another meaning.
    int button;
    const char* tip;
    const char* icon;
} kDirections[] = {
    {2614, "Outline", "<path d='M3 3h10v10h-10z' fill='currentColor' opacity='.45' stroke='none'/>"},
    {2609, "Shadow to the upper left", "<path d='M2 2h7v7h-7z' fill='currentColor' opacity='.45' stroke='none'/>"},
    {2613, "Shadow to the upper right", "<path d='M7 2h7v7h-7z' fill='currentColor' opacity='.45' stroke='none'/>"},
    {2616, "Shadow to the lower right", "<path d='M7 7h7v7h-7z' fill='currentColor' opacity='.45' stroke='none'/>"},
    {2615, "Shadow to the lower left", "<path d='M2 7h7v7h-7z' fill='currentColor' opacity='.45' stroke='none'/>"},
};

}  // namespace

// --- Shadow

CDlgShadow::CDlgShadow(QWidget* parent, int frame, int frameCount, const ShadowChoice& choice,
                       std::function<void(const ShadowChoice&)> apply)
    : CLxCmnDialog(3037, "Shadow", parent), m_count(frameCount), m_choice(choice), m_apply(std::move(apply)) {
    // The direction, the outline and the kind of range stay as the caller gave them, but both ends
    // of the range start anew at the frame on show.
    m_choice.first = m_choice.last = frame;
    QHBoxLayout* directions = Row({});
    std::vector<int> buttons;
    for (const auto& direction : kDirections) {
        auto* button = Make<QToolButton>(direction.button);
        // The square of the bulb comes after the shadow, so it is painted over it.
        button->setIcon(LineIcon(std::string(direction.icon) + "<path d='M5.5 5.5h5v5h-5z' fill='currentColor'/>"));
        button->setIconSize({32, 32});
        button->setToolTip(ToQt(direction.tip));
        button->setCheckable(true);
        directions->addWidget(button);
        buttons.push_back(direction.button);
    }
    directions->addStretch();
    SetContents(Column({
                    Group("&Direction", directions),
                    Form({{"&Outline Size", NumberBox(kOutline, 1, kMostOutline)}}),
                    Group("Apply To", Column({
                                          Make<QRadioButton>(kCurrentFrame, "&Current Frame"),
                                          Make<QRadioButton>(kRange, "&Range of Frames"),
                                          Row({Form({{"&From", NumberBox(kFirst, 1, frameCount)}}),
                                               Form({{"&to", NumberBox(kLast, 1, frameCount)}}), Stretch()}),
                                      })),
                }),
                {kApplyNow, {2, "C&lose"}, kHelp});
    BindChoice(buttons, m_choice.direction);
    Bind(kOutline, m_choice.outline);
    // The place in the list is the value, so the second button, the range, stands for 1 in
    // isRange.
    BindChoice({kCurrentFrame, kRange}, m_choice.isRange);
    Bind(kFirst, m_choice.first);
    Bind(kLast, m_choice.last);
    EnableWith(kRange, {kFirst, kLast});
    Check([this] { return IsRight(); });
}

// The count is held twice: m_count serves the rules and messages of IsRight(), the range serves
// the two boxes. Both have to follow when frames come or go while the dialog is open.
void CDlgShadow::SetFrameCount(int count) {
    m_count = count;
    for (int number : {kFirst, kLast}) Control<SpinBox>(number)->SetStepRange(1, count);
}

// Reads the boxes and not m_choice, which may still hold the values of the last time. A rule is
// broken when its condition is true. With 10 frames, 8 to 12 passes the rules for the first frame
// and breaks the one for the last. A last frame below 1 needs no rule of its own, since the first
// must be at least 1 and not above it.
bool CDlgShadow::IsRight() {
    const int first = Control<SpinBox>(kFirst)->value(), last = Control<SpinBox>(kLast)->value();
    const std::initializer_list<NumberRule> rules = {
        {Control<SpinBox>(kOutline)->value() > kMostOutline, kOutline, "Shadow Outline can not exceed 25."},
        {first < 1 || first > m_count, kFirst,
         Format("The first frame in the range of frames to shadow must be between 1 and %d.", m_count)},
        {first > last, kFirst,
         "The first frame in the range of frames to shadow cannot be greater than the last frame."},
        {last > m_count, kLast,
         Format("The last frame in the range of frames to shadow must be between 1 and %d.", m_count)},
    };
    return AreKept(rules, *this, "Shadow Error");
}

void CDlgShadow::accept() {
    if (SaveData()) m_apply(m_choice);
}

// --- Arbitrary Rotate

CDlgArbitraryRotate::CDlgArbitraryRotate(QWidget* parent, std::function<void(int)> apply)
    : CLxCmnDialog(5155, "Arbitrary Rotate", parent), m_apply(std::move(apply)) {
    auto* angle = NumberBox(kAngle, 0, kMostAngle);
    // The second text is split after \xB0 because a hex escape takes in all hex digits that
    // follow, and C is one of them. In the first text the & ends the escape.
    SetContents(Column({Form({{"A&ngle:", angle}}), Row({Make<QRadioButton>(kClockwise, "\xB0&CW"),
                                                         Make<QRadioButton>(kAnticlockwise,
                                                                            "\xB0"
                                                                            "CC&W"),
                                                         Stretch()})}),
                {kApplyNow, kClose, kHelp});
    Bind(kAngle, m_angle);
    BindChoice({kClockwise, kAnticlockwise}, m_isAnticlockwise);
    Check([this, angle] {
        return AreKept({{angle->value() > kMostAngle, kAngle, "The angle must be between 0\xB0 and 359\xB0."}}, *this,
                       "Arbitrary Rotate Error");
    });
}

// The callback counts anticlockwise, so 90 clockwise is passed on as -90.
void CDlgArbitraryRotate::accept() {
    if (SaveData()) m_apply(m_isAnticlockwise ? m_angle : -m_angle);
}

}  // namespace designer
