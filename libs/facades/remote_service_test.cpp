/*
 * Runs the facade against a service in another process, since one connection serves the whole
 * process under test. The first test goes through the states in order: no service, a service that
 * starts later, a call that it refuses, and a service that was killed. The others check that
 * signals reach the callback and that a missing shared folder makes Initialize fail.
 */
#include "libs/facades/remote_service.h"

#include <atomic>
#include <filesystem>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/base/root.h"
#include "platform/link/call_server.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace {

using namespace remoteclient;
using testing::ElementsAre;

// A remote service with many entries, of which none can be asked for its services.
int Serve() {
    platform::CallServer server(kRemoteService);
    server.Answer(lxrsPing, [] {});
    server.Answer(lxrsGetChangeFlag, [](Long& changes) { changes = 7; });
    server.Answer(lxrsListConnectedPhoneEntries, [](OutBytes& entries) {
        // Entries 10 to 59 make 50 lines; with the one already in the test's list, that gives 51.
        for (int i = 10; i < 60; ++i)
            if (!entries.AddLine("Entry " + std::to_string(i))) return false;
        return true;
    });
    // Fails the call while the connection works, which brings out the query's own failure text
    // instead of the one for an unavailable service.
    server.Answer(lxrsListServices, [](OutBytes&) { return false; });
    if (server.Start()) return 1;
    platform::OtherProcess::Rest();
}

TEST(RemoteFacade, ConnectsWhenItHasTo) {
    platform::TestRoot root;
    CLxCmnRS remote;
    std::vector<std::string> list{"known before"};
    int32_t changes = 0;
    EXPECT_FALSE(remote.GetChangeFlag(changes));
    EXPECT_EQ(remote.GetLastError(), "Remote service unavailable.");
    EXPECT_FALSE(remote.GetRemoteServices(list));
    EXPECT_EQ(remote.GetLastError(), "Remote service unavailable.");

    platform::OtherProcess service(Serve);
    EXPECT_TRUE(remote.GetChangeFlag(changes));
    EXPECT_EQ(changes, 7);
    EXPECT_EQ(remote.GetLastError(), "");
    { CLxCmnRS(); }
    // The temporary object above is gone by now. The connection belongs to the process and not to
    // an object, so this query must still succeed.
    EXPECT_TRUE(remote.GetConnectedPhoneEntries(list));
    ASSERT_EQ(list.size(), 51u);
    EXPECT_EQ(list.back(), "Entry 59");

    EXPECT_FALSE(remote.GetRemoteServices(list));
    EXPECT_EQ(remote.GetLastError(), "Could not get remote sign services list from remote service.");
    EXPECT_EQ(list.size(), 51u);
    service.Kill();
    // The open connection no longer answers and a new one cannot be made, so both attempts in Ask
    // fail.
    EXPECT_FALSE(remote.GetConnectedPhoneEntries(list));
    EXPECT_EQ(remote.GetLastError(), "Remote service unavailable.");
}

TEST(RemoteThread, TellsOfSignalsOfTheService) {
    platform::TestRoot root;
    platform::OtherProcess service([] {
        platform::NamedEvent event(kRemoteNotificationEvent);
        platform::OtherProcess::LetGoOn();
        for (;;) {
            event.Set();
            event.Reset();
            platform::Sleep(10);
        }
        return 0;
    });
    platform::Event told(platform::Event::Auto);
    // `never` is destroyed without Initialize, which its destructor has to bear. `told` is
    // declared earlier because the callback uses it until the thread has ended.
    CLxCmnRemoteThread never, thread;
    ASSERT_TRUE(thread.Initialize([&] { told.Set(); }));
    for (int i = 0; i < 3; ++i) EXPECT_TRUE(told.Wait(20'000));
}

TEST(RemoteThread, SaysThatItCannotHearTheService) {
    platform::TestRoot root;
    std::filesystem::remove(platform::RootFolder("shared"));  // where their event would be
    CLxCmnRemoteThread thread;
    EXPECT_FALSE(thread.Initialize([] {}));
}

}  // namespace
