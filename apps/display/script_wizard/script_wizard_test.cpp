/*
 * Drives the script wizard as an operator without a mouse would: each text goes to whatever has
 * the focus, followed by Enter, and the finished command is compared.
 */
#include "apps/display/script_wizard/script_wizard.h"

#include <QTest>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace display {

namespace {

using testing::ElementsAre;

// Types each text with Enter after it.
std::string Write(std::string_view edited, const std::vector<const char*>& texts) {
    CLxDsplyPSEditScriptCmd wizard;
    wizard.EditLine(edited);
    // Set up before exec(), which does not return until the dialog is closed.
    platform::InNextDialog([&](QDialog&) {
        for (const char* text : texts) {
            QTest::keyClicks(wizard.focusWidget(), platform::ToQt(text));
            QTest::keyClick(wizard.focusWidget(), Qt::Key_Return);
        }
    });
    return wizard.exec() == QDialog::Accepted ? wizard.GetCommand() : "";
}

TEST(ScriptWizard, WritesLinesWithTheKeyboardAlone) {
    platform::TestRoot root;
    platform::Answers answers;
    EXPECT_EQ(Write("", {"Wait", "2000", ""}), "Wait 2000");
    EXPECT_EQ(Write("Wait 500", {"", "", ""}), "Wait 500");
    EXPECT_EQ(Write(" ", {""}), "") << "stands on the first command, which asks for a sign";
    EXPECT_THAT(answers.Texts(), ElementsAre());
    // "Hello" is no command, so the first Enter brings the message and the wizard stays on its
    // page, where "Pause" is then typed.
    EXPECT_EQ(Write("Hello Local", {"", "Pause", ""}), "Pause");
    EXPECT_THAT(answers.Texts(), ElementsAre("Must select scripting command."));
}

}  // namespace

}  // namespace display
