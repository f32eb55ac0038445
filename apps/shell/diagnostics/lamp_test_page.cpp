/*
 * Runs a lamp test on the sign, from the choices on the page. Start and the timer lead to
 * ShowNext, which builds the test anew from the controls, shows picture or dimming step m_next and
 * counts on. ShowState therefore locks the choices while the timer runs, so that a round stays one
 * test. Stop and a change of sign both end in SignChanged, which halts the timer and begins again
 * at zero. CreateSequence hands the same test to StoreLampTest.
 */
#include "apps/shell/diagnostics/lamp_test_page.h"

#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

#include "libs/commondlg/files/file_selection_dialog.h"
#include "platform/base/prompt.h"

namespace shell {

using namespace platform;

LampTestPage::LampTestPage() : SignTestPage(152), m_keys(*this, [this](const QKeyEvent& key) { return TakeKey(key); }) {
    SetContents(Column({
        SignControls(),
        Row({{Group("Lamp Test Type", Column({
                                          Make<QRadioButton>(kDriverTest, "&Driver Pattern Test"),
                                          Make<QRadioButton>(kBrightDimTest, "&Bright / Dim Test"),
                                          Make<QRadioButton>(kColorTest, "&Color Pattern Test"),
                                          Make<QRadioButton>(kColumnTest, "P&attern Test"),
                                          Make<QRadioButton>(kGradientTest, "&Gradient Test"),
                                      })),
              1},
             Group("Driver Size", Column({Make<QRadioButton>(kSmallDrivers, "&8 x 16"),
                                          Make<QRadioButton>(kLargeDrivers, "&16 x 32"), Stretch()})),
             Column({Make<QPushButton>(kStart, "Start &Test"), Make<QPushButton>(kStop, "St&op Test"),
                     Make<QPushButton>(kCreateSequence, "Create Se&quence"), Stretch()})}),
        Form({{"Sign Status:", Make<QLabel>(kSignStatus)}, {"Test Status:", Make<QLabel>(kTestStatus)}}),
        Stretch(),
    }));
    // One button of each group is checked from the start, since ChosenKind and Chosen read the
    // test from the buttons.
    for (const int choice : {int{kDriverTest}, int{kSmallDrivers}}) Control<QRadioButton>(choice)->setChecked(true);
    OnClick(kStart, [this] { Start(); });
    OnClick(kStop, [this] { Stop(); });
    OnClick(kCreateSequence, [this] { CreateSequence(); });
    SignChanged();
}

// Walks the buttons in the order of the kinds, so both enums must keep the same order. Gradients
// is the answer when none of the four before it is checked.
LampTest::Kind LampTestPage::ChosenKind() const {
    int kind = LampTest::Drivers;
    while (kind < LampTest::Gradients && !Control<QRadioButton>(kDriverTest + kind)->isChecked()) ++kind;
    return static_cast<LampTest::Kind>(kind);
}

LampTest LampTestPage::Chosen() const {
    return {ChosenKind(), Setup(), kDriverSizes[Control<QRadioButton>(kLargeDrivers)->isChecked()]};
}

// Also serves the constructor and Stop. The timer must halt before ShowState, which asks it
// whether a test runs.
void LampTestPage::SignChanged() {
    m_timer.Stop();
    m_next = 0;
    ShowState();
}

void LampTestPage::Start() {
    m_next = 0;
    m_timer.Start(Chosen().Period());
    // Comes after the timer's start, to see it running, and before the focus moves, because a
    // disabled button cannot take it.
    ShowState();
    Control<QWidget>(kStop)->setFocus();
    Sign().Blank();
    // Shows the first picture at once instead of after a whole period.
    ShowNext();
}

void LampTestPage::Stop() {
    Sign().GoOn();
    SignChanged();
    // ShowState has just written "Blank" here, which is wrong for a sign that goes on, so this has
    // to follow SignChanged.
    Control<QLabel>(kSignStatus)->clear();
    Control<QWidget>(kStart)->setFocus();
}

void LampTestPage::ShowNext() {
    const LampTest test = Chosen();
    std::string status;
    // A bright and dim test draws its picture once; later steps change only the dimming.
    if (ChosenKind() != LampTest::BrightDim || m_next == 0) {
        status = test.Draw(Canvas(), m_next);
        ShowCanvas();
    }
    if (ChosenKind() == LampTest::BrightDim) {
        const LampTest::Dimming dimming = test.DimmingAt(m_next);
        Sign().SetDimming(dimming.mode, dimming.level);
        status = dimming.description;
    }
    // Grows without wrapping here; Draw and DimmingAt take remainders of it.
    ++m_next;
    Control<QLabel>(kSignStatus)->setText(ToQt(status));
}

void LampTestPage::ShowState() {
    const bool isRunning = m_timer.Runs();
    for (int choice = kDriverTest; choice <= kLargeDrivers; ++choice) Control<QWidget>(choice)->setEnabled(!isRunning);
    Control<QWidget>(kSign)->setEnabled(!isRunning);
    for (const int button : {kStart, kCreateSequence}) Control<QWidget>(button)->setEnabled(HasSign() && !isRunning);
    Control<QWidget>(kStop)->setEnabled(isRunning);
    Control<QLabel>(kTestStatus)->setText(ToQt(isRunning ? "Test Running" : "No Test Running"));
    if (!isRunning) Control<QLabel>(kSignStatus)->setText(ToQt("Blank"));
}

// A person who looks for a lamp in the columns has them change when he wants.
bool LampTestPage::TakeKey(const QKeyEvent& key) {
    if (key.key() != Qt::Key_F5 || !HasSign() || ChosenKind() != LampTest::Columns) return false;
    ShowNext();
    return true;
}

void LampTestPage::CreateSequence() {
    const SignSetup& sign = Setup();
    CLxCmnDlgFileSel dialog(this);
    dialog.SetMode(LX_FILE_SAVE_AS);
    dialog.SetType(LX_FILE_SEQUENCE);
    dialog.SetShowSignDirOnly(true);
    if (!dialog.SetSignParams(static_cast<uint32_t>(sign.rows), static_cast<uint32_t>(sign.columns), sign.color,
                              sign.pixelTech))
        return;
    const std::string path = dialog.DoFileSelection();
    if (path.empty()) return;
    // The work gets its own copies of test, sign and path, so it does not depend on the page's
    // controls.
    const auto failure = RunWithProgress(
        this, "Creating Test Frames...",
        [test = Chosen(), sign, path](Progress& progress) { return StoreLampTest(test, sign, path, progress); });
    // StoreLampTest returns an empty text both for success and for a cancelled run, and neither
    // needs a message.
    if (failure && !failure->empty()) Ask({*failure, "Error", PromptIcon::Error});
}

}  // namespace shell
