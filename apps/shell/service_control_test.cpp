/*
 * Checks which questions AgreesToStop puts, and in which order, with prepared answers in place of
 * a person.
 */
#include "apps/shell/service_control.h"

#include <gmock/gmock.h>

#include "libs/commondlg/signs/services_testing.h"
#include "platform/window/testing/window_testing.h"

namespace shell {
namespace {

using platform::PromptAnswer;
using testing::ElementsAre;

class ServiceControl : public ServicesTest {};

TEST_F(ServiceControl, AsksBeforeItStopsAServiceAndThoseThatNeedIt) {
    // The stopped service uses up no answer. The first call after the start takes No and ends; the
    // second takes Yes, is asked about the dependent service, and takes Cancel.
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
