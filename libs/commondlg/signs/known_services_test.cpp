/*
 * Runs a search against simulated sign and remote services on a driven clock. An event holds the
 * sign service in its ping, so the test first sees the list while "Local" hangs, then after its
 * release, and at last when the service has no signs to name. Found() is compared as short texts
 * made by Texts.
 */
#include "libs/commondlg/signs/known_services.h"

#include <atomic>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "libs/remoteclient/remoteclient.h"
#include "libs/signclient/signclient.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace {

// "?" stands for not yet known and ":" for known; then come the signs, or " away" where there is
// no list. "Local? away" has not been heard, "Local:" answered with an empty list.
std::vector<std::string> Texts(const std::vector<ServiceSigns>& services) {
    std::vector<std::string> texts;
    for (const ServiceSigns& service : services) {
        texts.push_back(service.service + (service.isKnown ? ":" : "?"));
        for (const std::string& sign : service.signs.value_or(std::vector<std::string>{" away"})) texts.back() += sign;
    }
    return texts;
}

TEST(ServiceSearch, ListsWhoAnswersWhileOthersHang) {
    using testing::ElementsAre;
    platform::TestRoot root;
    platform::DrivenClock clock;
    CLxRegistry::SetRegistryServers("", ".");
    CLxRegistry::SetRegistryServers("", "North");
    platform::Event mayAnswer;
    // The handler reads this outside the test's own thread, hence atomic.
    std::atomic hasSigns = true;
    platform::CallServer signs(signclient::kSignService), remote(remoteclient::kRemoteService);
    signs.Answer(signclient::lxssPing, [&] { mayAnswer.Wait(); });
    signs.Answer(signclient::lxssListSigns,
                 [&](platform::OutBytes& names) { return hasSigns && names.AddLine("Main"); });
    remote.Answer(remoteclient::lxrsPing, [] {});
    // Names "Local" as well, which the search has to drop: only "Arena" may show up as remote.
    remote.Answer(remoteclient::lxrsListServices,
                  [](platform::OutBytes& names) { return names.SetText("Arena\nLocal"); });
    ASSERT_EQ(signs.Start(), 0u);
    ASSERT_EQ(remote.Start(), 0u);

    int told = 0;
    ServiceSearch search([&] { ++told; });
    search.Start();
    EXPECT_THAT(Texts(search.Found().local), ElementsAre("Local? away", "North? away"));
    for (int i = 0; i < 2; ++i) {  // a service that hangs is not asked again
        platform::RunWindows(10);
        EXPECT_THAT(Texts(search.Found().local), ElementsAre("Local? away", "North: away"));
        EXPECT_THAT(Texts(search.Found().remote), ElementsAre("Arena: away"));
        EXPECT_FALSE(search.IsOver());
        // Clears the result while "Local" still owes its first answer. That answer, when released
        // below, has to land in the new list.
        search.Start();
    }
    mayAnswer.Set();
    // Forgets earlier calls, so that the check below needs a fresh one.
    told = 0;
    platform::RunWindows(10);
    EXPECT_THAT(Texts(search.Found().local), ElementsAre("Local:Main", "North: away"));
    EXPECT_TRUE(search.IsOver());
    EXPECT_GT(told, 0);

    hasSigns = false;  // and is there all the same
    search.Start();
    platform::RunWindows(10);
    EXPECT_THAT(Texts(search.Found().local), ElementsAre("Local:", "North: away"));
    platform::FinishWork();
}

}  // namespace
