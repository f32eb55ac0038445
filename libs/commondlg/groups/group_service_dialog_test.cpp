/*
 * Clicks through the dialog against the services of ServicesTest and checks the state, the buttons
 * and the texts shown.
 */
#include "libs/commondlg/groups/group_service_dialog.h"

#include <gmock/gmock.h>

#include "libs/commondlg/signs/services_testing.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;

constexpr int kRestart = 1288, kStop = 1289, kStart = 1290;

class GroupServiceDialog : public ServicesTest {};

TEST_F(GroupServiceDialog, SwitchesTheServiceWhenThePersonAgrees) {
    CLxCmnDlgGroupService dialog;
    Click(dialog, kStart);
    EXPECT_TRUE(CLxCmnDlgGroupService::IsRunning());
    EXPECT_FALSE(Control<QWidget>(dialog, kStart)->isEnabled());

    // Used in order: No goes to the restart, which leaves the service running, and Yes to the
    // stop. The start above needed no answer.
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    Click(dialog, kRestart);
    EXPECT_TRUE(CLxCmnDlgGroupService::IsRunning());
    EXPECT_EQ(answers.Texts().size(), 1u) << "nothing is started that was not stopped";
    Click(dialog, kStop);
    EXPECT_FALSE(CLxCmnDlgGroupService::IsRunning());
    EXPECT_FALSE(Control<QWidget>(dialog, kStop)->isEnabled());

    // Start is still enabled after the stop, so the click reaches StartLxGS and its error message.
    ServiceManager::Remove("LxGroup");
    Click(dialog, kStart);
    EXPECT_EQ(answers.Texts().back(), "Error starting group service! (error=1060)");
}

}  // namespace
