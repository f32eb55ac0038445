/*
 * Starts, restarts and stops services and compares the states of three of them in a fixed order,
 * then looks at the message that follows a failed start.
 */
#include "libs/commondlg/signs/switch_service.h"

#include <gmock/gmock.h>

#include "libs/commondlg/signs/services_testing.h"
#include "platform/window/testing/window_testing.h"

namespace {

using platform::ServiceManager;
using platform::ServiceState;

std::vector<ServiceState> States() {
    return {ServiceManager::State("LxSign"), ServiceManager::State("LxRemote"), ServiceManager::State("LxGroup")};
}

class SwitchedServices : public ServicesTest {};

TEST_F(SwitchedServices, RestartWithWhatRanAndNothingElse) {
    using enum ServiceState;
    using testing::ElementsAre;
    // LxSign is not running yet, and a restart does not start what was stopped.
    EXPECT_FALSE(RestartServiceWithDependents("LxSign"));
    EXPECT_TRUE(StartServiceAndWait("LxRemote")) << "it starts what it needs";
    EXPECT_THAT(States(), ElementsAre(Running, Running, Stopped));
    // LxRemote comes back because it ran before; LxGroup was stopped and stays so.
    EXPECT_TRUE(RestartServiceWithDependents("LxSign"));
    EXPECT_THAT(States(), ElementsAre(Running, Running, Stopped));
    EXPECT_TRUE(StopServiceWithDependents("LxSign"));
    EXPECT_THAT(States(), ElementsAre(Stopped, Stopped, Stopped));
    EXPECT_FALSE(StartServiceAndWait("LxCRtdS")) << "it is not installed";
}

TEST_F(SwitchedServices, SayWhyTheyDoNotRun) {
    platform::Answers answers;
    EXPECT_TRUE(StartServiceAndWait("LxSign"));
    TellWhetherItRuns("LxSign");
    // Without its file the service cannot start, and the message gives that as the reason. LxSign
    // runs and adds no message.
    std::filesystem::remove(root.Folder() / "LxGroup");
    EXPECT_FALSE(StartServiceAndWait("LxGroup"));
    TellWhetherItRuns("LxGroup");
    EXPECT_THAT(answers.Texts(), testing::ElementsAre("Orvid LxGroup did not start.\n\nThe file was not found."));
}

}  // namespace
