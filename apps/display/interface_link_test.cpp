/*
 * Runs the link against a service in the same process that counts the requests for lists. It
 * follows one connection through three stages: no answer yet, lists that arrive as a file, and a
 * folder that is replaced while it is watched.
 */
#include "apps/display/interface_link.h"

#include <QTest>

#include <gtest/gtest.h>

#include "libs/signclient/signclient.h"
#include "platform/files/file.h"
#include "platform/link/call_server.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"
#include "services/sign/sign_testing.h"

namespace display {
namespace {

using namespace platform;
using namespace signclient;

// The computer with the lists may be switched on late, and those of the last game don't count.
TEST(InterfaceLinkTest, AsksForListsUntilTheyCome) {
    signservice::SignComputer computer({.isDriven = true});
    signservice::SuiteKey("File Locations").SetText("DataPath", "C:\\Data");
    for (const char* folder : {"C:\\Data", "C:\\Data\\Stats Interface", "C:\\Data\\Stats Interface\\Hockey"})
        MakeFolder(folder);
    CallServer service(kSignService);
    int asked = 0, shown = 0;
    service.Answer(lxssPing, [] {});
    service.Answer(lxssGetRTDPreviewMode, [](Long, Long& isOn) { isOn = 0; });
    service.Answer(lxssSendRealTimeDataPort, [&](Long, Bytes) { ++asked; });
    ASSERT_EQ(service.Start(), 0u);

    {
        InterfaceLink link({[&] { ++shown; }, [] {}});
        link.Connect({"Local", "Hockey", 0});
        RunWindows(35'000);
        // One request at once and one after each 10 seconds make those at 0, 10, 20 and 30 within
        // the 35 seconds.
        EXPECT_EQ(asked, 4);

        const int before = shown;
        WriteWhole("C:\\Data\\Stats Interface\\Hockey\\Lions.lci", "Number\tName\n7\tSmith\n");
        ASSERT_TRUE(QTest::qWaitFor([&] { return RunWindows(100), shown > before; }));
        asked = 0;
        RunWindows(35'000);
        EXPECT_EQ(asked, 0);

        // Somebody has put a backup into the folder's place.
        ASSERT_EQ(Move("C:\\Data\\Stats Interface\\Hockey", "C:\\Data\\Former"), 0u);
        ASSERT_EQ(MakeFolder("C:\\Data\\Stats Interface\\Hockey"), 0u);
        // Leaves time for several polls of 300 milliseconds, one of which has to put a watcher on
        // the new folder before the file is written. Without it the change could go unseen.
        RunWindows(1000);
        const int again = shown;
        WriteWhole("C:\\Data\\Stats Interface\\Hockey\\Lions.lci", "Number\tName\n8\tJones\n");
        EXPECT_TRUE(QTest::qWaitFor([&] { return RunWindows(100), shown > again; }));
    }
    FinishWork();
}

}  // namespace
}  // namespace display
