// Signs that are changed again and again in their sheet, up to the lamps.
#include <QComboBox>
#include <QLineEdit>
#include <QRadioButton>
#include <random>

#include <gtest/gtest.h>

#include "apps/shell/config/output_page.h"
#include "apps/shell/config/sign_page.h"
#include "apps/shell/config/sign_sheet.h"
#include "common/bulb_formats.h"
#include "driver/card/virtual_cards.h"
#include "libs/datafile/registry.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace shell {
namespace {

using namespace platform;

// Drives the sign sheet with random changes and then runs the sign on a virtual card. The fixed
// seed repeats the same changes on each run, so a failure can be reproduced, and m_changes notes
// them for the message.
class ChangedSigns : public testing::Test {
protected:
    // The members exist before this body runs, so the card is registered after m_root has been set
    // up. It is the device that Lights looks at.
    explicit ChangedSigns(uint32_t seed = 1) : m_random(seed) { CLxRegistry::SetDriverConfig("Mavec_0", {.board = 1}); }
    // Runs before the members are destroyed, so that work still going on finds the clock and the
    // root in place.
    ~ChangedSigns() override { FinishWork(); }

    // Gives 0 up to below - 1, so below must be positive.
    int Pick(int below) { return static_cast<int>(m_random() % static_cast<uint32_t>(below)); }
    const char* PickText(std::initializer_list<const char*> texts) {
        return texts.begin()[Pick(static_cast<int>(texts.size()))];
    }

    // With RGB bulbs and the last protocol, Auto Set opens a dialog for sizes. The row of the
    // color choice is used directly as the enum's value.
    static bool AsksForSizes(const QWidget& page) {
        const auto color = tag_LX_SIGN_COLOR(Control<QComboBox>(page, SignPage::kColors)->currentIndex());
        return KindOf(color) == BulbKind::RGB && Control<QRadioButton>(page, SignPage::kLastProtocol)->isChecked();
    }

    void Change(SignSheet& sheet) {
        // 0 to 6 belong to the sign page and 7 to 9 to the first output page. Rows, colors and
        // Auto Set have two numbers each and so come up twice as often as the others.
        const int what = Pick(10);
        // A failed assertion leaves just this function; the loop of the test then ends through
        // HasFailure.
        ASSERT_TRUE(sheet.SetActive(what < 7 ? SignSheet::kSignPage : SignSheet::kFirstOutputPage));
        QWidget& page = *sheet.ActivePage();
        m_changes += " " + std::to_string(what);
        switch (what) {
            case 0:
            case 1:
                Type(page, SignPage::kRows, PickText({"7", "8", "16", "24", "48", "64", "96", "200", "256", "1024"}));
                break;
            case 2:
                Type(page, SignPage::kColumns,
                     PickText({"16", "48", "80", "256", "320", "704", "1040", "2048", "4096"}));
                break;
            case 3:
            case 4:
                Control<QComboBox>(page, SignPage::kColors)->setCurrentIndex(Pick(LX_NO_COLOR));
                break;
            case 5: {
                auto* protocol = Control<QRadioButton>(page, SignPage::kFirstProtocol + Pick(3));
                // A protocol may be disabled for the current settings; the change then does
                // nothing but is still noted.
                if (protocol->isEnabled()) protocol->click();
                break;
            }
            case 6: {
                auto* file = Control<QComboBox>(page, SignPage::kDownloadFile);
                // Gives -1 up to the last row: with 3 files, -1 to 2, where -1 selects none.
                file->setCurrentIndex(Pick(file->count() + 1) - 1);
                break;
            }
            case 7:
            case 8:
                // The output page is active, so the sign page is asked for by its number. The
                // answer has to be arranged before the click, because the dialog opens during it.
                if (AsksForSizes(*sheet.PageAt(SignSheet::kSignPage)))
                    InNextDialog([](QDialog& sizes) { Click(sizes, kOk.number); });
                Click(page, OutputPage::kAutoSet);
                break;
            case 9:
                // The list of rows can be changed only while the page enables it.
                if (Control<QWidget>(page, OutputPage::kRowList)->isEnabled())
                    Type(page, OutputPage::kRowList, PickText({"8, 8", "16", "48, 16", ""}));
                break;
        }
    }

    // Starts the sign "Main" from its saved settings, sends it one frame and compares that with
    // what the card shows. The virtual cards are made first, so that the service finds them when
    // it starts.
    bool Lights() {
        const VirtualCards cards;
        signservice::ServiceContext service;
        service.ReadServiceSettings();
        service.signs.push_back(std::make_unique<signservice::CSign>(service));
        signservice::CSign& sign = *service.signs.back();
        EXPECT_TRUE(sign.Start("Main", 1));
        service.log.Start(service.purgeMonths);
        sign.Resume();
        Sleep(20'000);
        std::string picture(sign.Config().FrameBytes(), '\0');
        // Random bytes rather than a plain picture, so that rows or columns in the wrong place
        // show up as a difference.
        for (char& bulbs : picture) bulbs = static_cast<char>(m_random());
        EXPECT_TRUE(sign.ShowFrame(picture));
        Sleep(2000);
        const SignPicture shown = cards.Find("\\\\.\\Mavec_0")->Picture();
        // Both sides are raised to at least 8, so 7 rows match a block of 8, while 16 against 24
        // still fails.
        const uint32_t rows = std::max(sign.Config().rows, 8u);  // 7 are sometimes told as a block of 8
        return std::max(shown.rows, 8u) == rows && shown.columns == sign.Config().columns &&
               std::string_view(reinterpret_cast<const char*>(shown.bulbs.data()), shown.bulbs.size()) == picture;
    }

    TestRoot m_root;
    DrivenClock m_clock;
    std::mt19937 m_random;
    std::string m_changes;
};

// The steps share one sign, so each starts from the settings that the steps before have saved.
// Either the sheet raises a question, or the sign must light.
TEST_F(ChangedSigns, LightOrTheSheetSaysWhyNot) {
    for (int step = 0; step < 20 && !HasFailure(); ++step) {
        const PromptAnswer answer = Pick(2) ? PromptAnswer::Yes : PromptAnswer::No;
        // Has to exist before the click on OK, which may bring up the prompt.
        const Answers answers({answer});
        m_changes.clear();
        SignSheet sheet("Main", nullptr);
        sheet.show();
        Control<QComboBox>(*sheet.ActivePage(), SignPage::kDevice)->setCurrentIndex(1);
        for (int changes = Pick(3) + 1; changes > 0; --changes) Change(sheet);
        Click(sheet, kOk.number);
        const bool isAsked = !answers.Texts().empty();
        // The sheet stays open exactly when it has asked something and the answer was No;
        // otherwise it closes.
        EXPECT_EQ(sheet.isVisible(), isAsked && answer == PromptAnswer::No);
        // After a Yes the sheet is closed, too, but it has given its warning, so the lamps are not
        // checked.
        if (sheet.isVisible() || isAsked) continue;
        SignSettings sign;
        CLxRegistry::GetSignConfig("Main", sign);
        // The message names the step, the changes and the saved settings, enough to repeat the
        // case by hand.
        EXPECT_TRUE(Lights()) << "step " << step << ", changes" << m_changes << ": " << sign.rows << " x "
                              << sign.columns << " " << kSignColorNames[static_cast<size_t>(sign.color)] << " DODE "
                              << sign.dodeType << " " << sign.epldFile;
    }
}

}  // namespace
}  // namespace shell
