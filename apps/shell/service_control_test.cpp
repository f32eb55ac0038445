#include "apps/shell/service_control.h"

#include <filesystem>

#include <gmock/gmock.h>

#include "libs/commondlg/switch_service.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace shell {
namespace {

using platform::PromptAnswer;
using platform::ServiceManager;
using platform::ServiceState;
using testing::ElementsAre;

class ServiceControl : public testing::Test {
protected:
    ServiceControl() {
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "platform_service_testee";
        const std::vector<std::string> onSign = {"LxSign"};
        for (const auto& [name, needs] :
             {std::pair("LxSign", std::vector<std::string>()), {"LxRemote", onSign}, {"LxGroup", onSign}}) {
            const std::string own = root.Folder() / name;  // services are known by the names of their programs
            std::filesystem::create_symlink(program, own);
            ServiceManager::Install({name, std::string("Orvid ") + name, own, needs});
        }
    }
    ~ServiceControl() override { StopServiceWithDependents("LxSign"); }

    static std::vector<ServiceState> States() {
        return {ServiceManager::State("LxSign"), ServiceManager::State("LxRemote"), ServiceManager::State("LxGroup")};
    }

    platform::TestRoot root;
};

TEST_F(ServiceControl, RestartsWhatRanAndNothingElse) {
    using enum ServiceState;
    EXPECT_FALSE(RestartServiceWithDependents("LxSign"));
    EXPECT_TRUE(StartServiceAndWait("LxRemote")) << "it starts what it needs";
    EXPECT_THAT(States(), ElementsAre(Running, Running, Stopped));
    EXPECT_TRUE(RestartServiceWithDependents("LxSign"));
    EXPECT_THAT(States(), ElementsAre(Running, Running, Stopped));
    EXPECT_TRUE(StopServiceWithDependents("LxSign"));
    EXPECT_THAT(States(), ElementsAre(Stopped, Stopped, Stopped));
    EXPECT_FALSE(StartServiceAndWait("LxCRtdS")) << "it is not installed";
}

TEST_F(ServiceControl, AsksBeforeItStopsAServiceAndThoseThatNeedIt) {
    platform::Answers answers({PromptAnswer::No, PromptAnswer::Yes, PromptAnswer::Cancel});
    EXPECT_TRUE(AgreesToStop(kSignService));
    EXPECT_THAT(answers.Texts(), ElementsAre()) << "it stands still";
    StartServiceAndWait("LxRemote");
    EXPECT_FALSE(AgreesToStop(kSignService));
    EXPECT_FALSE(AgreesToStop(kSignService));
    const char question[] = "Any signs running will stop.  Stop Sign Service?";
    EXPECT_THAT(
        answers.Texts(),
        ElementsAre(question, question,
                    "The following services will also be stopped:\n\nOrvid LxRemote\n\nDo you wish to continue?"));
}

}  // namespace
}  // namespace shell
