/*
 * Drives the sheet as a person would: settings are put into the registry, the sheet is opened, its
 * controls are filled in, OK is clicked and the registry is read back. Several tests also write to
 * the registry while the sheet is open, to see whose values survive and whether the person is
 * asked. Others look at what the sheet works out by itself, such as the color and the part of the
 * sign that each output gets.
 */
#include "apps/shell/config/sign_sheet.h"

#include <QLabel>
#include <numeric>

#include <gmock/gmock.h>

#include "apps/shell/config/advanced_page.h"
#include "apps/shell/config/config_testing.h"
#include "apps/shell/config/sign_page.h"
#include "platform/files/path.h"

namespace shell {
namespace {

using namespace platform;
using testing::HasSubstr;

TEST_F(Configuration, ASignKeepsWhatWasPlayedWhileItWasSetUp) {
    CLxRegistry::SetSignConfig("Main", {});
    SignPlaySettings play{.defaultSequence = "C:\\Old.SQX", .powerFailSequence = "C:\\Old.SQX"};
    CLxRegistry::SetAdvSignConfig("Main", play);
    SignSheet sign("Main", nullptr);
    sign.show();
    sign.SetActive(SignSheet::kAdvancedPage);
    Type(*sign.ActivePage(), AdvancedPage::kSignNumber, "7");
    Type(*sign.ActivePage(), AdvancedPage::kDefaultSequence, "C:\\Chosen.SQX");
    // Written after the sheet has read the sign, as if it had been played meanwhile. The default
    // sequence is now changed on both sides and the typed one wins; the power fail values were not
    // touched in the sheet, so the new ones must survive.
    play.defaultSequence = play.powerFailSequence = "C:\\New.SQX";
    play.powerFailMode = LX_PLAY_NUM_TIMES;
    CLxRegistry::SetAdvSignConfig("Main", play);
    Click(sign, kOk.number);
    CLxRegistry::GetAdvSignConfig("Main", play);
    EXPECT_EQ(play.signNumber, 7u);
    EXPECT_EQ(play.defaultSequence, "C:\\Chosen.SQX");
    EXPECT_EQ(play.powerFailSequence, "C:\\New.SQX");
    EXPECT_EQ(play.powerFailMode, LX_PLAY_NUM_TIMES);
}

TEST_F(Configuration, ASignKeepsWhatOthersHaveSetUpMeanwhile) {
    CLxRegistry::SetSignConfig("Main", {.rows = 64, .columns = 128, .dodeType = 1});
    // Changes one control while the stored rows change behind the sheet, and returns how many
    // questions were asked. Each is answered with No, so the rows stored meanwhile must remain
    // either way.
    const auto edit = [](int page, int control, const char* typed, uint32_t meanwhile) {
        SignSheet sheet("Main", nullptr);
        sheet.show();
        sheet.SetActive(page);
        Type(*sheet.ActivePage(), control, typed);
        CLxRegistry::SetSignConfig("Main", {.rows = meanwhile, .columns = 128, .dodeType = 1});
        const Answers no({PromptAnswer::No});
        Click(sheet, kOk.number);
        // A No keeps the sheet open; without a question it closes.
        EXPECT_EQ(sheet.isVisible(), !no.Texts().empty());
        SignSettings sign;
        CLxRegistry::GetSignConfig("Main", sign);
        EXPECT_EQ(sign.rows, meanwhile);
        return no.Texts().size();
    };
    // Only the sign number was typed, so the sheet takes over the 32 rows without asking. In the
    // next call the columns were typed too late to go with the 16 rows, and the person is asked.
    EXPECT_EQ(edit(SignSheet::kAdvancedPage, AdvancedPage::kSignNumber, "7", 32), 0u);
    EXPECT_EQ(edit(SignSheet::kSignPage, SignPage::kColumns, "256", 16), 1u) << "it may replace the other sign";
    SignPlaySettings play;
    CLxRegistry::GetAdvSignConfig("Main", play);
    // The 7 from the first call is still there, as the second was refused.
    EXPECT_EQ(play.signNumber, 7u);

    for (const auto& [answer, stays] : {std::pair(PromptAnswer::No, 9u), {PromptAnswer::Yes, 8u}}) {
        // Each round starts from 7 again, because the one before leaves 9 or 8. The person makes
        // it 8 and somebody else 9, which is a true conflict and brings one question.
        CLxRegistry::SetAdvSignConfig("Main", {.signNumber = 7});
        SignSheet sheet("Main", nullptr);
        sheet.show();
        sheet.SetActive(SignSheet::kAdvancedPage);
        Type(*sheet.ActivePage(), AdvancedPage::kSignNumber, "8");
        CLxRegistry::SetAdvSignConfig("Main", {.signNumber = 9, .rtdInput = 3});
        const Answers answers({answer});
        Click(sheet, kOk.number);
        CLxRegistry::GetAdvSignConfig("Main", play);
        EXPECT_EQ(answers.Texts().size(), 1u);
        EXPECT_EQ(play.signNumber, stays);
        // The person left rtdInput alone, so the 3 stands whether the answer is No or Yes.
        EXPECT_EQ(play.rtdInput, 3u) << "only one of them has changed it";
    }
}

TEST_F(Configuration, ASignThatWasStoppedStaysSoUntilASequenceIsChosen) {
    CLxRegistry::SetSignConfig("Main", {});
    CLxRegistry::SetAdvSignConfig("Main", {.powerFailMode = LX_PLAY_STOP});
    // The empty text has to come first: it leaves the sign stopped, which the second round needs
    // as its start. Choosing a sequence then makes it play continuously.
    for (const char* const chosen : {"", "C:\\New.SQX"}) {
        SignSheet sign("Main", nullptr);
        sign.show();
        sign.SetActive(SignSheet::kAdvancedPage);
        Type(*sign.ActivePage(), AdvancedPage::kSequence, chosen);
        Click(sign, kOk.number);
        SignPlaySettings play;
        CLxRegistry::GetAdvSignConfig("Main", play);
        EXPECT_EQ(play.powerFailMode, *chosen ? LX_PLAY_CONTINUOUS : LX_PLAY_STOP);
    }
}

TEST_F(Configuration, ASignWithoutAColorIsMonochrome) {
    CLxRegistry::SetDriverConfig("Mavec_0", {.board = 1});
    SignSheet sheet("North", nullptr);
    sheet.show();
    Choose(*sheet.ActivePage(), SignPage::kDevice, "\\\\.\\Mavec_0");
    auto* file = Control<QComboBox>(*sheet.ActivePage(), SignPage::kDownloadFile);
    const QString proposed = file->currentText();
    // Emptying the file brings up the warning at once, without OK. The proposed name is put back
    // afterwards so that the sign can be stored.
    file->setEditText({});
    EXPECT_THAT(FromQt(Control<QLabel>(*sheet.ActivePage(), SignPage::kDownloadFault)->text()), HasSubstr("dark"));
    file->setEditText(proposed);
    Click(sheet, kOk.number);
    SignSettings sign;
    // "North" was not stored before, so OK must have created it. The checks below make sense only
    // if it is there.
    ASSERT_TRUE(CLxRegistry::GetSignConfig("North", sign));
    EXPECT_EQ(sign.color, LX_MONO1);
    EXPECT_EQ(sign.epldFile, "C256P1a.mav");
    std::string programs;
    CLxRegistry::GetExePath(programs);
    EXPECT_TRUE(Exists(Join(programs, sign.epldFile)));
}

// Nobody has opened the pages of the outputs.
TEST_F(Configuration, EveryOutputGetsItsPartOfTheSign) {
    SignSettings settings{.rows = 64, .columns = 320, .color = LX_RGB16MB, .pixelTech = LX_LED};
    settings.device = "\\\\.\\Tolan0_0";
    settings.dodeType = 3;
    CLxRegistry::SetSignConfig("North", settings);
    // The first output starts with pieces that add up to the whole sign, 48 + 16 = 64 rows and 256
    // + 64 = 320 columns.
    CLxRegistry::SetSignOutput("North", 1, {{48, 16}, {256, 64}, {}});
    const auto sum = [](const auto& list) { return std::accumulate(list.begin(), list.end(), 0u); };
    const struct {
        const char* outputs;
        const char* orientation;
        // The expected totals for each output: Vertical divides the rows, Horizontal the columns
        // and Quad both. Three outputs share 64 rows as 24 + 24 + 16, not in equal parts.
        std::vector<uint32_t> rows, columns;
    } steps[] = {
        {"2", "Vertical", {32, 32}, {320, 320}},
        {"2", "Horizontal", {64, 64}, {160, 160}},
        {"4", "Quad", {32, 32, 32, 32}, {160, 160, 160, 160}},
        {"3", "Vertical", {24, 24, 16}, {320, 320, 320}},
        {"1", "Vertical", {64}, {320}},
    };
    for (const auto& [outputs, orientation, rows, columns] : steps) {
        SCOPED_TRACE(std::string(outputs) + " " + orientation);
        // Each step opens what the step before has stored, so the outputs are also divided anew
        // from an earlier division, and the last step brings them back to one.
        SignSheet sheet("North", nullptr);
        sheet.show();
        Type(*sheet.ActivePage(), SignPage::kOutputs, outputs);
        Choose(*sheet.ActivePage(), SignPage::kOrientation, orientation);
        Click(sheet, kOk.number);
        for (size_t i = 0; i < rows.size(); ++i) {
            SignOutputSettings output;
            // The registry counts outputs from 1, the lists here from 0.
            CLxRegistry::GetSignOutput("North", static_cast<int>(i) + 1, output);
            // Compares totals, so it does not matter into how many pieces an output is cut.
            EXPECT_EQ(sum(output.rowList), rows[i]) << i;
            EXPECT_EQ(sum(output.columnList), columns[i]) << i;
        }
    }
}

}  // namespace
}  // namespace shell
